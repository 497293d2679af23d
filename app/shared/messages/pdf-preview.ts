import type { Messages } from './row.ts'

export default {
  'Preview is unavailable. Save the original to open it separately.': {
    codes: [
      'PDF_ENGINE_UNAVAILABLE',
      'PDF_INVALID_INPUT',
      'PDF_PREVIEW_CANCELLED',
      'PDF_PAGE_OUT_OF_RANGE',
      'PDF_PAGE_TOO_LARGE',
      'PDF_DOCUMENT_UNREADABLE',
      'PDF_PREVIEW_TIMEOUT',
      'PDF_PREVIEW_RESULT_INVALID',
      'PDF_PREVIEW_UNAVAILABLE',
    ],
    ru: 'Просмотр недоступен. Сохраните оригинал и откройте отдельно.',
    uk: 'Перегляд недоступний. Збережіть оригінал і відкрийте окремо.',
    pl: 'Podgląd jest niedostępny. Zapisz oryginał i otwórz go w innym programie.',
    de: 'Die Vorschau ist nicht verfügbar. Speichern Sie das Original und öffnen Sie es in einem anderen Programm.',
    cy: 'Nid oes rhagolwg ar gael. Cadwch y ffeil wreiddiol i’w hagor ar wahân.',
  },
  'This PDF needs a password. Save the original to open it in a PDF reader.': {
    codes: ['PDF_PASSWORD_REQUIRED'],
    ru: 'Этот PDF защищён паролем. Сохраните оригинал и откройте его в программе для чтения PDF.',
    uk: 'Цей PDF захищено паролем. Збережіть оригінал і відкрийте його в програмі для читання PDF.',
    pl: 'Ten plik PDF wymaga hasła. Zapisz oryginał i otwórz go w czytniku PDF.',
    de: 'Diese PDF-Datei ist passwortgeschützt. Speichern Sie das Original und öffnen Sie es in einem PDF-Programm.',
    cy: 'Mae angen cyfrinair ar y PDF hwn. Cadwch y ffeil wreiddiol i’w hagor mewn darllenydd PDF.',
  },
} as const satisfies Messages
