export const GMAIL_HOST = 'smtp.gmail.com'
export const YAHOO_HOST = 'smtp.mail.yahoo.com'
