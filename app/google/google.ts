// Google's published addresses and names.

export const AUTHORIZATION = 'https://accounts.google.com/o/oauth2/v2/auth'
export const TOKEN = 'https://oauth2.googleapis.com/token'
export const GMAIL_SEND = 'https://gmail.googleapis.com/gmail/v1/users/me/messages/send'
/** The keys with which Google signs what it says of people. */
export const SIGNING_KEYS = 'https://www.googleapis.com/oauth2/v3/certs'

/** Lets a program send letters in somebody's name, and read none. */
export const SEND_SCOPE = 'https://www.googleapis.com/auth/gmail.send'

export const isGoogle = (issuer: unknown) => issuer === 'accounts.google.com' || issuer === 'https://accounts.google.com'
