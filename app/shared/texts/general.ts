import type { Rows } from './row.ts'

/** Buttons and words that stand on many screens. */
export default {
  Back: { ru: 'Назад', uk: 'Назад', pl: 'Wstecz', de: 'Zurück', cy: 'Yn ôl' },
  Cancel: { ru: 'Отмена', uk: 'Скасувати', pl: 'Anuluj', de: 'Abbrechen', cy: 'Canslo' },
  Close: { ru: 'Закрыть', uk: 'Закрити', pl: 'Zamknij', de: 'Schließen', cy: 'Cau' },
  Continue: { ru: 'Продолжить', uk: 'Продовжити', pl: 'Kontynuuj', de: 'Weiter', cy: 'Parhau' },
  Delete: { ru: 'Удалить', uk: 'Видалити', pl: 'Usuń', de: 'Löschen', cy: 'Dileu' },
  Edit: { ru: 'Изменить', uk: 'Змінити', pl: 'Edytuj', de: 'Bearbeiten', cy: 'Golygu' },
  Folder: {
    ru: 'Папка',
    uk: 'Папка',
    pl: 'Folder',
    de: 'Ordner',
    cy: 'Ffolder',
  },
  No: { ru: 'Нет', uk: 'Ні', pl: 'Nie', de: 'Nein', cy: 'Na' },
  Open: { ru: 'Открыть', uk: 'Відкрити', pl: 'Otwórz', de: 'Öffnen', cy: 'Agor' },
  Save: { ru: 'Сохранить', uk: 'Зберегти', pl: 'Zapisz', de: 'Speichern', cy: 'Cadw' },
  Search: { ru: 'Поиск', uk: 'Пошук', pl: 'Szukaj', de: 'Suchen', cy: 'Chwilio' },
  '{shown} of {total}': {
    ru: '{shown} из {total}',
    uk: '{shown} з {total}',
    pl: '{shown} z {total}',
    de: '{shown} von {total}',
    cy: '{shown} o {total}',
  },
} as const satisfies Rows
