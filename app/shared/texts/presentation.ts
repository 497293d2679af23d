import type { Rows } from './row.ts'

/** View modes and the names of pages. */
export default {
  Background: { ru: 'Фоновая работа', uk: 'Фонова робота', pl: 'Praca w tle', de: 'Hintergrundmodus', cy: 'Cefndir' },
  Users: { ru: 'Пользователи', uk: 'Користувачі', pl: 'Użytkownicy', de: 'Benutzer', cy: 'Defnyddwyr' },
  'Choose a presentation mode.': {
    ru: 'Выберите режим отображения.',
    uk: 'Виберіть режим відображення.',
    pl: 'Wybierz tryb widoku.',
    de: 'Wählen Sie eine Ansicht.',
    cy: 'Dewiswch fodd dangos.',
  },
  'Invalid presentation preferences.': {
    ru: 'Неверные настройки отображения.',
    uk: 'Неправильні налаштування відображення.',
    pl: 'Nieprawidłowe ustawienia widoku.',
    de: 'Ungültige Einstellungen der Ansicht.',
    cy: 'Mae’r gosodiadau dangos yn annilys.',
  },
} as const satisfies Rows
