import type { Rows } from './row.ts'

/** What is wrong with proposals to credit an invoice or refund a payment. */
export default {
  'Invalid financial proposal.': {
    ru: 'Ошибка в предложенной кредит-ноте или возврате денег.',
    uk: 'Помилка в запропонованій кредит-ноті або поверненні коштів.',
    pl: 'Błąd w propozycji korekty lub zwrotu.',
    de: 'Fehlerhafter Vorschlag für eine Gutschrift oder Rückerstattung.',
    cy: 'Cynnig credyd neu ad-daliad annilys.',
  },
  'Invalid credit proposal amounts/source.': {
    ru: 'Ошибка в суммах или счёте предложенной кредит-ноты.',
    uk: 'Помилка в сумах або рахунку запропонованої кредит-ноти.',
    pl: 'Błąd w kwotach lub fakturze proponowanej korekty.',
    de: 'Fehlerhafte Beträge oder Rechnung bei einer vorgeschlagenen Gutschrift.',
    cy: 'Symiau neu anfoneb annilys mewn nodyn credyd arfaethedig.',
  },
  'Credit proposal exceeds the invoice.': {
    ru: 'Предложенная кредит-нота больше счёта.',
    uk: 'Запропонована кредит-нота більша за рахунок.',
    pl: 'Proponowana korekta przekracza kwotę faktury.',
    de: 'Die vorgeschlagene Gutschrift übersteigt die Rechnung.',
    cy: 'Mae’r nodyn credyd arfaethedig yn fwy na’r anfoneb.',
  },
  'Invalid refund proposal source.': {
    ru: 'Ошибка в платеже или кредит-ноте предложенного возврата.',
    uk: 'Помилка в платежі або кредит-ноті запропонованого повернення.',
    pl: 'Błąd w płatności lub fakturze korygującej proponowanego zwrotu.',
    de: 'Fehlerhafte Zahlung oder Gutschrift bei einer vorgeschlagenen Rückerstattung.',
    cy: 'Taliad neu nodyn credyd annilys ar gyfer ad-daliad arfaethedig.',
  },
  'Refund proposal exceeds the active credit or available payment amount.': {
    ru: 'Предложенный возврат больше действующей кредит-ноты или остатка платежа.',
    uk: 'Запропоноване повернення більше за чинну кредит-ноту або залишок платежу.',
    pl: 'Proponowany zwrot przekracza kwotę faktury korygującej lub pozostałą część płatności.',
    de: 'Die vorgeschlagene Rückerstattung übersteigt die offene Gutschrift oder den Rest der Zahlung.',
    cy: 'Mae’r ad-daliad arfaethedig yn fwy na’r nodyn credyd gweithredol neu weddill y taliad.',
  },
  'Unknown financial proposal type.': {
    ru: 'Неизвестный вид предложения: не кредит-нота и не возврат денег.',
    uk: 'Невідомий вид пропозиції: не кредит-нота й не повернення коштів.',
    pl: 'Nieznany rodzaj propozycji korekty lub zwrotu.',
    de: 'Unbekannte Art eines Vorschlags für eine Gutschrift oder Rückerstattung.',
    cy: 'Math anhysbys o gynnig credyd neu ad-daliad.',
  },
} as const satisfies Rows
