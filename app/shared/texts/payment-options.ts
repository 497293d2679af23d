import type { Rows } from './row.ts'

/** The saved ways to pay the business. */
export default {
  'Choose an existing payment option.': {
    ru: 'Выберите существующий способ оплаты.',
    uk: 'Виберіть наявний спосіб оплати.',
    pl: 'Wybierz istniejący sposób płatności.',
    de: 'Wählen Sie eine vorhandene Zahlungsart.',
    cy: 'Dewiswch un o’r dulliau talu a gadwyd.',
  },
  'Confirm removal.': {
    ru: 'Подтвердите удаление.',
    uk: 'Підтвердьте видалення.',
    pl: 'Potwierdź usunięcie.',
    de: 'Bestätigen Sie das Entfernen.',
    cy: 'Cadarnhewch eich bod am ei dynnu.',
  },
  'Invalid payment option identifier.': {
    ru: 'Неверный идентификатор способа оплаты.',
    uk: 'Неправильний ідентифікатор способу оплати.',
    pl: 'Nieprawidłowy identyfikator sposobu płatności.',
    de: 'Ungültige Kennung einer Zahlungsart.',
    cy: 'Mae dynodwr dull talu yn annilys.',
  },
  'Invalid saved payment options.': {
    ru: 'Сохранённые способы оплаты повреждены.',
    uk: 'Збережені способи оплати пошкоджені.',
    pl: 'Zapisane sposoby płatności są nieprawidłowe.',
    de: 'Die gespeicherten Zahlungsarten sind ungültig.',
    cy: 'Mae’r dulliau talu a gadwyd yn annilys.',
  },
  'Maximum 30 saved payment options.': {
    ru: 'Можно сохранить не больше 30 способов оплаты.',
    uk: 'Можна зберегти щонайбільше 30 способів оплати.',
    pl: 'Można zapisać najwyżej 30 sposobów płatności.',
    de: 'Es lassen sich höchstens 30 Zahlungsarten speichern.',
    cy: 'Gellir cadw hyd at 30 dull talu.',
  },
  'Name this payment option.': {
    ru: 'Дайте название способу оплаты.',
    uk: 'Дайте назву способу оплати.',
    pl: 'Nazwij ten sposób płatności.',
    de: 'Geben Sie der Zahlungsart einen Namen.',
    cy: 'Rhowch enw i’r dull talu hwn.',
  },
  'Payment option not found.': {
    ru: 'Способ оплаты не найден.',
    uk: 'Спосіб оплати не знайдено.',
    pl: 'Nie znaleziono sposobu płatności.',
    de: 'Zahlungsart nicht gefunden.',
    cy: 'Heb ddod o hyd i’r dull talu.',
  },
  'Use a 6-digit UK sort code. For international details use Other with instructions.': {
    ru: 'Введите британский код банка (sort code) из 6 цифр. Для зарубежных реквизитов выберите «Другое» и опишите оплату текстом.',
    uk: 'Введіть британський код банку (sort code) із 6 цифр. Для закордонних реквізитів виберіть «Інше» й опишіть оплату текстом.',
    pl: 'Wpisz brytyjski sort code z 6 cyfr. Dla danych zagranicznych wybierz „Inne” i opisz płatność słowami.',
    de: 'Geben Sie einen britischen Sort Code mit 6 Ziffern ein. Für Bankdaten im Ausland wählen Sie „Sonstiges“ und beschreiben die Zahlung im Text.',
    cy: 'Rhowch god didoli’r DU â 6 digid. Ar gyfer manylion rhyngwladol, dewiswch “Arall” ac ysgrifennwch gyfarwyddiadau.',
  },
  'Use an 8-digit UK account number. For international details use Other with instructions.': {
    ru: 'Введите номер британского банковского счёта из 8 цифр. Для зарубежных реквизитов выберите «Другое» и опишите оплату текстом.',
    uk: 'Введіть номер британського банківського рахунку з 8 цифр. Для закордонних реквізитів виберіть «Інше» й опишіть оплату текстом.',
    pl: 'Wpisz numer rachunku w Wielkiej Brytanii z 8 cyfr. Dla danych zagranicznych wybierz „Inne” i opisz płatność słowami.',
    de: 'Geben Sie eine britische Kontonummer mit 8 Ziffern ein. Für Bankdaten im Ausland wählen Sie „Sonstiges“ und beschreiben die Zahlung im Text.',
    cy: 'Rhowch rif cyfrif y DU ag 8 digid. Ar gyfer manylion rhyngwladol, dewiswch “Arall” ac ysgrifennwch gyfarwyddiadau.',
  },
  'Removed @option': {
    ru: 'удалено',
    uk: 'видалено',
    pl: 'usunięto',
    de: 'entfernt',
    cy: 'wedi’i ddileu',
  },
} as const satisfies Rows
