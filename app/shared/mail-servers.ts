export const GMAIL_HOST = 'smtp.gmail.com'
