import type { Rows } from './row.ts'

/** What needs doing today, and the search. */
export default {
  'Add a deadline title and date.': {
    ru: 'Укажите название и дату срока.',
    uk: 'Укажіть назву й дату строку.',
    pl: 'Podaj nazwę i datę terminu.',
    de: 'Geben Sie Bezeichnung und Datum der Frist an.',
    cy: 'Ychwanegwch deitl a dyddiad ar gyfer y dyddiad cau.',
  },
  'Deadline not found.': {
    ru: 'Срок не найден.',
    uk: 'Строк не знайдено.',
    pl: 'Nie znaleziono terminu.',
    de: 'Frist nicht gefunden.',
    cy: 'Heb ddod o hyd i’r dyddiad cau.',
  },
  'Invalid deadline.': {
    ru: 'Ошибка в записи о сроке.',
    uk: 'Помилка в записі про строк.',
    pl: 'Błąd we wpisie o terminie.',
    de: 'Fehlerhafte Frist.',
    cy: 'Dyddiad cau annilys.',
  },
  'Maximum 1,000 deadlines.': {
    ru: 'Не больше 1 000 сроков.',
    uk: 'Не більше ніж 1 000 строків.',
    pl: 'Najwyżej 1 000 terminów.',
    de: 'Höchstens 1.000 Fristen.',
    cy: 'Uchafswm o 1,000 o ddyddiadau cau.',
  },
} as const satisfies Rows
