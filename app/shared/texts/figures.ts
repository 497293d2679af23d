import type { Rows } from './row.ts'

/** Refusals of the figures of a period. */
export default {
  'Choose a valid period.': {
    ru: 'Выберите правильный период.',
    uk: 'Виберіть правильний період.',
    pl: 'Wybierz poprawny okres.',
    de: 'Wählen Sie einen gültigen Zeitraum.',
    cy: 'Dewiswch gyfnod dilys.',
  },
  'Choose invoiced or received basis. Forecasts are separate scenarios.': {
    ru: 'Выберите расчёт по выставленным счетам или по полученным деньгам. Прогнозы — это отдельные сценарии.',
    uk: 'Виберіть розрахунок за виставленими рахунками або за отриманими коштами. Прогнози — це окремі сценарії.',
    pl: 'Wybierz ujęcie według wystawionych faktur lub otrzymanych wpłat. Prognozy to osobne scenariusze.',
    de: 'Wählen Sie die Berechnung nach Rechnungen oder nach Zahlungseingängen. Prognosen sind eigene Szenarien.',
    cy: 'Dewiswch y sail anfonebau neu’r sail arian a dderbyniwyd. Senarios ar wahân yw rhagolygon.',
  },
  'Sole-trader charts support 6 April 2025 to 5 April 2027.': {
    ru: 'Графики индивидуального предпринимателя охватывают период с 6 апреля 2025 по 5 апреля 2027.',
    uk: 'Графіки ФОП (sole trader) охоплюють період від 6 квітня 2025 до 5 квітня 2027.',
    pl: 'Wykresy jednoosobowej działalności obejmują okres od 6 kwietnia 2025 do 5 kwietnia 2027.',
    de: 'Diagramme für Einzelunternehmer reichen vom 6. April 2025 bis zum 5. April 2027.',
    cy: 'Mae siartiau unig fasnachwyr yn cwmpasu 6 Ebrill 2025 i 5 Ebrill 2027.',
  },
  'Invalid summary date.': {
    ru: 'Неверная дата сводки.',
    uk: 'Неправильна дата зведення.',
    pl: 'Nieprawidłowa data podsumowania.',
    de: 'Ungültiges Datum der Übersicht.',
    cy: 'Mae dyddiad y crynodeb yn annilys.',
  },
} as const satisfies Rows
