import type { Rows } from './row.ts'

/** Saving, printing and checking customer documents. */
export default {
  'Printing cancelled.': {
    ru: 'Печать отменена.',
    uk: 'Друк скасовано.',
    pl: 'Drukowanie anulowano.',
    de: 'Drucken abgebrochen.',
    cy: 'Canslwyd yr argraffu.',
  },
  'Choose a known invoice guide.': {
    ru: 'Выберите одно из доступных руководств по счетам.',
    uk: 'Виберіть один із доступних посібників щодо рахунків.',
    pl: 'Wybierz jeden z dostępnych przewodników po fakturach.',
    de: 'Wählen Sie eine der verfügbaren Anleitungen zu Rechnungen.',
    cy: 'Dewiswch un o’r canllawiau anfonebau sydd ar gael.',
  },
} as const satisfies Rows
