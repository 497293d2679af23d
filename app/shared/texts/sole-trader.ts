import type { Rows } from './row.ts'

/** The sole trader’s own records. */
export default {
  'Invalid sole-trader settings.': {
    ru: 'Ошибка в настройках ИП (sole trader).',
    uk: 'Помилка в налаштуваннях ФОП (sole trader).',
    pl: 'Błąd w ustawieniach jednoosobowej działalności.',
    de: 'Fehlerhafte Einstellungen für Einzelunternehmer.',
    cy: 'Gosodiadau unig fasnachwr annilys.',
  },
  'Invalid MTD income.': {
    ru: 'Ошибка в сумме дохода для MTD.',
    uk: 'Помилка в сумі доходу для MTD.',
    pl: 'Błędna kwota przychodu dla MTD.',
    de: 'Fehlerhafte Einnahmen für MTD.',
    cy: 'Incwm MTD annilys.',
  },
  'Invalid sole-trader record.': {
    ru: 'Ошибка в записи ИП (sole trader).',
    uk: 'Помилка в записі ФОП (sole trader).',
    pl: 'Błąd we wpisie jednoosobowej działalności.',
    de: 'Fehlerhafter Eintrag des Einzelunternehmers.',
    cy: 'Cofnod unig fasnachwr annilys.',
  },
  'Duplicate monthly home claim.': {
    ru: 'Работа из дома за один месяц учтена дважды.',
    uk: 'Роботу з дому за один місяць враховано двічі.',
    pl: 'Praca z domu za jeden miesiąc jest ujęta dwa razy.',
    de: 'Die Arbeit zu Hause steht für einen Monat zweimal da.',
    cy: 'Mae gweithio gartref wedi’i gofnodi ddwywaith ar gyfer yr un mis.',
  },
  'Inconsistent vehicle type.': {
    ru: 'Одно транспортное средство записано с разными типами.',
    uk: 'Один транспортний засіб записано з різними типами.',
    pl: 'Jeden pojazd jest zapisany z różnymi typami.',
    de: 'Ein Fahrzeug steht mit verschiedenen Arten da.',
    cy: 'Mae un cerbyd wedi’i gofnodi fel dau fath gwahanol.',
  },
  'Invalid cash record.': {
    ru: 'Ошибка в записи о деньгах.',
    uk: 'Помилка в записі про гроші.',
    pl: 'Błąd we wpisie o pieniądzach.',
    de: 'Fehlerhafter Geldeintrag.',
    cy: 'Cofnod arian annilys.',
  },
  'Invalid mileage record.': {
    ru: 'Ошибка в записи о поездке.',
    uk: 'Помилка в записі про поїздку.',
    pl: 'Błąd we wpisie o przejeździe.',
    de: 'Fehlerhafter Fahrteneintrag.',
    cy: 'Cofnod milltiroedd annilys.',
  },
  'Invalid home record.': {
    ru: 'Ошибка в записи о работе из дома.',
    uk: 'Помилка в записі про роботу з дому.',
    pl: 'Błąd we wpisie o pracy z domu.',
    de: 'Fehlerhafter Eintrag zur Arbeit zu Hause.',
    cy: 'Cofnod gweithio gartref annilys.',
  },
  'Invalid tax plan.': {
    ru: 'Ошибка в налоговом плане.',
    uk: 'Помилка в податковому плані.',
    pl: 'Błąd w planie podatkowym.',
    de: 'Fehlerhafte Steuerplanung.',
    cy: 'Cynllun treth annilys.',
  },
  'Invalid expense business percentage.': {
    ru: 'Ошибка в доле расхода на бизнес.',
    uk: 'Помилка в частці витрати на бізнес.',
    pl: 'Błędny udział firmowy wydatku.',
    de: 'Fehlerhafter geschäftlicher Anteil einer Ausgabe.',
    cy: 'Canran fusnes annilys ar dreuliau.',
  },
  'Invalid expense treatment.': {
    ru: 'Ошибка в налоговом учёте расхода.',
    uk: 'Помилка в податковому обліку витрати.',
    pl: 'Błędne ujęcie podatkowe wydatku.',
    de: 'Fehlerhafte steuerliche Behandlung einer Ausgabe.',
    cy: 'Triniaeth dreth annilys ar dreuliau.',
  },
  'Invalid expense payment date.': {
    ru: 'Ошибка в дате оплаты расхода.',
    uk: 'Помилка в даті оплати витрати.',
    pl: 'Błędna data zapłaty wydatku.',
    de: 'Fehlerhaftes Zahlungsdatum einer Ausgabe.',
    cy: 'Dyddiad talu annilys ar dreuliau.',
  },
} as const satisfies Rows
