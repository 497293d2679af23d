export const GMAIL_HOST = 'smtp.gmail.com'
export const YAHOO_HOST = 'smtp.mail.yahoo.com'

/** The ports that mail is sent through, each with its encryption. */
export const MAIL_PORTS = [
  [465, '465 · TLS'],
  [587, '587 · STARTTLS'],
] as const

/** Where Google explains app passwords, and the sign-in in two steps that they take. */
export const GMAIL_HELP = {
  gmail: 'https://myaccount.google.com/apppasswords',
  'gmail-security': 'https://myaccount.google.com/signinoptions/two-step-verification',
} as const
