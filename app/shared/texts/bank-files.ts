import type { Rows } from './row.ts'

/** What is said of statement files and their lines. */
export default {
  'Statement PDF exceeds 100 pages.': {
    ru: 'В PDF выписки больше 100 страниц.',
    uk: 'У PDF виписки понад 100 сторінок.',
    pl: 'Wyciąg w PDF ma ponad 100 stron.',
    de: 'Der Kontoauszug als PDF hat mehr als 100 Seiten.',
    cy: 'Mae’r gyfriflen PDF yn hirach na 100 tudalen.',
  },
  'This PDF asks for a password. Save it without one and choose it again.': {
    ru: 'Этот PDF защищён паролем. Сохраните его без пароля и выберите снова.',
    uk: 'Цей PDF захищено паролем. Збережіть його без пароля й виберіть знову.',
    pl: 'Ten plik PDF wymaga hasła. Zapisz go bez hasła i wybierz ponownie.',
    de: 'Diese PDF verlangt ein Passwort. Speichern Sie sie ohne Passwort und wählen Sie sie noch einmal.',
    cy: 'Mae’r PDF hwn yn gofyn am gyfrinair. Cadwch ef heb un a’i ddewis eto.',
  },
  'This PDF is damaged or is no PDF.': {
    ru: 'Этот файл повреждён или не является PDF.',
    uk: 'Цей файл пошкоджено або це не PDF.',
    pl: 'Ten plik jest uszkodzony lub nie jest plikiem PDF.',
    de: 'Diese Datei ist beschädigt oder keine PDF.',
    cy: 'Mae’r ffeil hon wedi’i difrodi neu nid PDF yw hi.',
  },
  'The date is missing or unclear.': {
    ru: 'Даты нет, или она неясна.',
    uk: 'Дати немає, або вона нечітка.',
    pl: 'Brak daty lub jest niejasna.',
    de: 'Das Datum fehlt oder ist unklar.',
    cy: 'Mae’r dyddiad ar goll neu’n aneglur.',
  },
  'The amount is missing or unclear.': {
    ru: 'Суммы нет, или она неясна.',
    uk: 'Суми немає, або вона нечітка.',
    pl: 'Brak kwoty lub jest niejasna.',
    de: 'Der Betrag fehlt oder ist unklar.',
    cy: 'Mae’r swm ar goll neu’n aneglur.',
  },
} as const satisfies Rows
