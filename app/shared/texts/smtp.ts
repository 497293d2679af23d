import type { Rows } from './row.ts'

/** The account that e-mail is sent with. */
export default {
  'Enter the app password again when changing the server or account.': {
    ru: 'При смене сервера или учётной записи введите пароль приложения ещё раз.',
    uk: 'Змінюючи сервер або обліковий запис, введіть пароль додатка ще раз.',
    pl: 'Przy zmianie serwera lub konta wpisz ponownie hasło aplikacji.',
    de: 'Geben Sie das App-Passwort erneut ein, wenn Sie Server oder Konto ändern.',
    cy: 'Rhowch gyfrinair yr ap eto wrth newid y gweinydd neu’r cyfrif.',
  },
  'Gmail requires the 16-letter app password from Google, not your normal Google password.': {
    ru: 'Для Gmail нужен пароль приложения Google из 16 букв, а не ваш обычный пароль Google.',
    uk: 'Для Gmail потрібен пароль додатка Google із 16 літер, а не ваш звичайний пароль Google.',
    pl: 'Gmail wymaga 16-literowego hasła aplikacji Google, a nie zwykłego hasła do Google.',
    de: 'Gmail verlangt das App-Passwort von Google mit 16 Buchstaben, nicht Ihr normales Google-Passwort.',
    cy: 'Mae Gmail yn gofyn am y cyfrinair ap 16 llythyren gan Google, nid eich cyfrinair Google arferol.',
  },
  'Use a valid SMTP host, port 465 or 587 and sender address.': {
    ru: 'Укажите правильный SMTP-сервер, порт 465 или 587 и адрес отправителя.',
    uk: 'Укажіть правильний SMTP-сервер, порт 465 або 587 та адресу відправника.',
    pl: 'Podaj poprawny serwer SMTP, port 465 lub 587 i adres nadawcy.',
    de: 'Geben Sie einen gültigen SMTP-Server, Port 465 oder 587 und eine Absenderadresse an.',
    cy: 'Defnyddiwch weinydd SMTP dilys, porth 465 neu 587 a chyfeiriad anfonwr.',
  },
} as const satisfies Rows
