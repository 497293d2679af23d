import type { Rows } from './row.ts'

/** Refusals of the private worker hours behind the lines of an invoice. */
export default {
  'Too many private worker entries.': {
    ru: 'Слишком много записей о часах работников.',
    uk: 'Забагато записів про години працівників.',
    pl: 'Za dużo wpisów godzin pracowników.',
    de: 'Zu viele Einträge mit Mitarbeiterstunden.',
    cy: 'Gormod o gofnodion oriau gweithwyr.',
  },
  'Enter valid non-negative worker hours.': {
    ru: 'Введите правильное количество часов, не меньше нуля.',
    uk: 'Введіть правильну кількість годин, не менше нуля.',
    pl: 'Wpisz poprawną liczbę godzin, nie mniejszą niż zero.',
    de: 'Geben Sie gültige Stunden ein, nicht unter null.',
    cy: 'Rhowch nifer dilys o oriau, heb fod yn llai na sero.',
  },
  'Choose a worker for the private hours.': {
    ru: 'Выберите работника для этих часов.',
    uk: 'Виберіть працівника для цих годин.',
    pl: 'Wybierz pracownika dla tych godzin.',
    de: 'Wählen Sie einen Mitarbeiter für diese Stunden.',
    cy: 'Dewiswch weithiwr ar gyfer yr oriau hyn.',
  },
  'Check worker dates, hours and work rows.': {
    ru: 'Проверьте даты, часы и позиции работников.',
    uk: 'Перевірте дати, години та позиції працівників.',
    pl: 'Sprawdź daty, godziny i pozycje pracowników.',
    de: 'Prüfen Sie Arbeitstage, Stunden und Positionen der Mitarbeiter.',
    cy: 'Gwiriwch ddyddiadau, oriau a llinellau’r gweithwyr.',
  },
  'Worker hours on one day cannot exceed 24.': {
    ru: 'Часов работника за один день не может быть больше 24.',
    uk: 'Годин працівника за один день не може бути більше 24.',
    pl: 'Godziny pracownika w jednym dniu nie mogą przekraczać 24.',
    de: 'Die Stunden eines Mitarbeiters an einem Tag dürfen 24 nicht übersteigen.',
    cy: 'Ni all oriau gweithiwr mewn un diwrnod fod yn fwy na 24.',
  },
  'Check the hourly rate.': {
    ru: 'Проверьте почасовую ставку.',
    uk: 'Перевірте погодинну ставку.',
    pl: 'Sprawdź stawkę godzinową.',
    de: 'Prüfen Sie den Stundensatz.',
    cy: 'Gwiriwch y gyfradd fesul awr.',
  },
  'Invalid worker hours.': {
    ru: 'Ошибка в списке рабочих часов счёта.',
    uk: 'Помилка у списку робочих годин рахунку.',
    pl: 'Błąd na liście godzin pracy w fakturze.',
    de: 'Fehlerhafte Stundenliste einer Rechnung.',
    cy: 'Oriau gweithiwr annilys ar anfoneb.',
  },
  'Invalid private invoice work record.': {
    ru: 'Ошибка в записи о работе, связанной со счётом.',
    uk: 'Помилка в записі про роботу, пов’язану з рахунком.',
    pl: 'Błąd we wpisie o pracy powiązanej z fakturą.',
    de: 'Fehlerhafter interner Arbeitseintrag einer Rechnung.',
    cy: 'Cofnod gwaith preifat annilys ar anfoneb.',
  },
  'Invalid worker attribution history.': {
    ru: 'Ошибка в истории распределения выручки между работниками.',
    uk: 'Помилка в історії розподілу виручки між працівниками.',
    pl: 'Błąd w historii podziału przychodu między pracowników.',
    de: 'Fehlerhafter Verlauf der Umsatzzuordnung zu Mitarbeitern.',
    cy: 'Hanes annilys o rannu refeniw rhwng gweithwyr.',
  },
  'Worker attribution must preserve invoice revenue.': {
    ru: 'Распределение между работниками не должно менять выручку по счёту.',
    uk: 'Розподіл між працівниками не має змінювати виручку за рахунком.',
    pl: 'Podział między pracowników nie może zmieniać przychodu z faktury.',
    de: 'Die Zuordnung zu Mitarbeitern darf den Rechnungsumsatz nicht verändern.',
    cy: 'Rhaid i gyfanswm y symiau a rennir rhwng gweithwyr fod yr un fath â refeniw’r anfoneb.',
  },
} as const satisfies Rows
