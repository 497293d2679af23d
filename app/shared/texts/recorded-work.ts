import type { Rows } from './row.ts'

/** What is doubtful about recorded hours. */
export default {
  'Linked records disagree. Confirm the actual hours and rate before using totals.': {
    ru: 'Связанные записи расходятся. Проверьте фактические часы и ставку, прежде чем использовать итоги.',
    uk: 'Пов’язані записи розходяться. Перевірте фактичні години й ставку, перш ніж використовувати підсумки.',
    pl: 'Powiązane wpisy są niezgodne. Sprawdź faktyczne godziny i stawkę, zanim użyjesz sum.',
    de: 'Verknüpfte Einträge widersprechen sich. Prüfen Sie Stunden und Stundenlohn, bevor Sie die Summen verwenden.',
    cy: 'Nid yw’r cofnodion cysylltiedig yn cytuno. Cadarnhewch yr oriau a’r gyfradd wirioneddol cyn defnyddio’r cyfansymiau.',
  },
  'A legacy recorded amount differs by one penny from precise rounding. The recorded amount is retained; review before payroll.': {
    ru: 'Ранее записанная сумма отличается на один пенс от точного округления. Записанная сумма сохранена; проверьте её до расчёта зарплаты.',
    uk: 'Раніше записана сума відрізняється на один пенс від точного округлення. Записану суму збережено; перевірте її до розрахунку зарплати.',
    pl: 'Wcześniej zapisana kwota różni się o jeden pens od dokładnego zaokrąglenia. Zapisaną kwotę zachowano; sprawdź ją przed naliczeniem płac.',
    de: 'Ein früher erfasster Betrag weicht um einen Penny von der genauen Rundung ab. Der erfasste Betrag bleibt; prüfen Sie ihn vor der Lohnabrechnung.',
    cy: 'Mae swm a gofnodwyd yn gynharach yn wahanol o un geiniog i’r talgrynnu manwl. Cedwir y swm a gofnodwyd; adolygwch ef cyn y gyflogres.',
  },
  'Two separate records may describe the same work. Link them only after checking the job, hours and rate.': {
    ru: 'Две отдельные записи могут описывать одну и ту же работу. Связывайте их только после проверки работы, часов и ставки.',
    uk: 'Два окремі записи можуть описувати одну й ту саму роботу. Пов’язуйте їх лише після перевірки роботи, годин і ставки.',
    pl: 'Dwa osobne wpisy mogą opisywać tę samą pracę. Połącz je dopiero po sprawdzeniu zlecenia, godzin i stawki.',
    de: 'Zwei getrennte Einträge beschreiben vielleicht dieselbe Arbeit. Verknüpfen Sie sie erst, wenn Sie Auftrag, Stunden und Stundenlohn geprüft haben.',
    cy: 'Gall dau gofnod ar wahân ddisgrifio’r un gwaith. Gwiriwch y gwaith, yr oriau a’r gyfradd cyn eu cysylltu.',
  },
  'Invalid canonical work records.': {
    ru: 'Ошибка в сводке записанной работы.',
    uk: 'Помилка у зведенні записаної роботи.',
    pl: 'Błąd w zestawieniu zapisanej pracy.',
    de: 'Fehlerhafte Übersicht der erfassten Arbeit.',
    cy: 'Rhestr annilys o waith a gofnodwyd.',
  },
  'Invalid canonical work identity or amount.': {
    ru: 'Ошибка в идентификаторе или сумме записанной работы.',
    uk: 'Помилка в ідентифікаторі або сумі записаної роботи.',
    pl: 'Błędny identyfikator lub kwota zapisanej pracy.',
    de: 'Fehlerhafte Kennung oder fehlerhafter Betrag bei erfasster Arbeit.',
    cy: 'Dull adnabod neu swm annilys ar gyfer gwaith a gofnodwyd.',
  },
  'Choose a valid work date and weekly/monthly period.': {
    ru: 'Выберите правильную дату работы и период: неделю или месяц.',
    uk: 'Виберіть правильну дату роботи та період: тиждень або місяць.',
    pl: 'Wybierz poprawną datę pracy i okres: tydzień lub miesiąc.',
    de: 'Wählen Sie ein gültiges Arbeitsdatum und als Zeitraum Woche oder Monat.',
    cy: 'Dewiswch ddyddiad gwaith dilys a chyfnod wythnosol neu fisol.',
  },
  'Choose valid pay-period boundaries.': {
    ru: 'Выберите правильные границы расчётного периода.',
    uk: 'Виберіть правильні межі розрахункового періоду.',
    pl: 'Wybierz poprawne granice okresu rozliczeniowego.',
    de: 'Wählen Sie gültige Grenzen für den Abrechnungszeitraum.',
    cy: 'Dewiswch ffiniau dilys ar gyfer y cyfnod cyflog.',
  },
  'Choose a valid month.': {
    ru: 'Выберите правильный месяц.',
    uk: 'Виберіть правильний місяць.',
    pl: 'Wybierz poprawny miesiąc.',
    de: 'Wählen Sie einen gültigen Monat.',
    cy: 'Dewiswch fis dilys.',
  },
} as const satisfies Rows
