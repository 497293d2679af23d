import type { Rows } from './row.ts'

/** Refusals of the client and the company form. */
export default {
  'Enter a second address of up to 1,000 characters.': {
    ru: 'Введите второй адрес длиной не более 1000 знаков.',
    uk: 'Введіть другу адресу довжиною не більше 1000 знаків.',
    pl: 'Wpisz drugi adres, najwyżej 1000 znaków.',
    de: 'Geben Sie eine zweite Adresse mit höchstens 1.000 Zeichen ein.',
    cy: 'Rhowch ail gyfeiriad o hyd at 1,000 o nodau.',
  },
  'Enter a valid client email.': {
    ru: 'Введите правильный адрес электронной почты клиента.',
    uk: 'Введіть правильну адресу електронної пошти клієнта.',
    pl: 'Wpisz poprawny adres e-mail klienta.',
    de: 'Geben Sie eine gültige E-Mail-Adresse des Kunden ein.',
    cy: 'Rhowch gyfeiriad e-bost dilys i’r cleient.',
  },
  'Enter one valid plain email address, for example name@example.com, without comments, names or routing syntax.': {
    ru: 'Введите один обычный адрес электронной почты, например name@example.com, без примечаний, имён и правил пересылки.',
    uk: 'Введіть одну звичайну адресу електронної пошти, наприклад name@example.com, без приміток, імен і правил пересилання.',
    pl: 'Wpisz jeden zwykły adres e-mail, na przykład name@example.com, bez komentarzy, nazwisk i zasad przekazywania.',
    de: 'Geben Sie eine einzelne einfache E-Mail-Adresse ein, zum Beispiel name@example.com, ohne Kommentare, Namen oder Weiterleitungsangaben.',
    cy: 'Rhowch un cyfeiriad e-bost plaen, er enghraifft name@example.com, heb sylwadau, enwau na chyfarwyddiadau llwybro.',
  },
  'Add the client name.': {
    ru: 'Введите имя клиента.',
    uk: 'Введіть ім’я клієнта.',
    pl: 'Wpisz nazwę klienta.',
    de: 'Geben Sie den Namen des Kunden ein.',
    cy: 'Ychwanegwch enw’r cleient.',
  },
  'Enter a valid website URL.': {
    ru: 'Введите правильный адрес сайта.',
    uk: 'Введіть правильну адресу сайту.',
    pl: 'Wpisz poprawny adres strony internetowej.',
    de: 'Geben Sie eine gültige Internetadresse ein.',
    cy: 'Rhowch gyfeiriad gwefan dilys.',
  },
  'Customer documents currently support English only.': {
    ru: 'Документы для клиентов пока составляются только на английском языке.',
    uk: 'Документи для клієнтів поки що складаються лише англійською мовою.',
    pl: 'Dokumenty dla klientów są na razie dostępne tylko po angielsku.',
    de: 'Kundendokumente gibt es derzeit nur auf Englisch.',
    cy: 'Dim ond yn Saesneg y mae dogfennau cwsmeriaid ar gael ar hyn o bryd.',
  },
  'Choose a logo width from 60 to 320 pixels.': {
    ru: 'Выберите ширину логотипа от 60 до 320 пикселей.',
    uk: 'Виберіть ширину логотипа від 60 до 320 пікселів.',
    pl: 'Wybierz szerokość logo od 60 do 320 pikseli.',
    de: 'Wählen Sie eine Logobreite von 60 bis 320 Pixeln.',
    cy: 'Dewiswch led logo rhwng 60 a 320 picsel.',
  },
} as const satisfies Rows
