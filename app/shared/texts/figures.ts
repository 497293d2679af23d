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
  'Sole-trader charts support 6 April {first} to 5 April {last}.': {
    ru: 'Графики индивидуального предпринимателя охватывают период с 6 апреля {first} по 5 апреля {last}.',
    uk: 'Графіки ФОП (sole trader) охоплюють період від 6 квітня {first} до 5 квітня {last}.',
    pl: 'Wykresy jednoosobowej działalności obejmują okres od 6 kwietnia {first} do 5 kwietnia {last}.',
    de: 'Diagramme für Einzelunternehmer reichen vom 6. April {first} bis zum 5. April {last}.',
    cy: 'Mae siartiau unig fasnachwyr yn cwmpasu 6 Ebrill {first} i 5 Ebrill {last}.',
  },
  'Sole-trader figures begin on {day}.': {
    ru: 'Данные индивидуального предпринимателя начинаются с {day}.',
    uk: 'Дані ФОП (sole trader) починаються з {day}.',
    pl: 'Dane jednoosobowej działalności zaczynają się od {day}.',
    de: 'Die Zahlen des Einzelunternehmers beginnen am {day}.',
    cy: 'Mae ffigurau unig fasnachwr yn dechrau ar {day}.',
  },
  'Invalid summary date.': {
    ru: 'Неверная дата сводки.',
    uk: 'Неправильна дата зведення.',
    pl: 'Nieprawidłowa data podsumowania.',
    de: 'Ungültiges Datum der Übersicht.',
    cy: 'Mae dyddiad y crynodeb yn annilys.',
  },
} as const satisfies Rows
