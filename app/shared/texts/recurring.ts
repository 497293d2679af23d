import type { Rows } from './row.ts'

/** Invoices that repeat. */
export default {
  'Choose a valid recurring schedule.': {
    ru: 'Выберите правильное расписание повторов.',
    uk: 'Виберіть правильний розклад повторів.',
    pl: 'Wybierz poprawny harmonogram.',
    de: 'Wählen Sie gültige Angaben für die Wiederholung.',
    cy: 'Dewiswch amserlen ailadrodd ddilys.',
  },
  'Choose an invoice and valid recurrence.': {
    ru: 'Выберите счёт и правильный повтор.',
    uk: 'Виберіть рахунок і правильний повтор.',
    pl: 'Wybierz fakturę i poprawne powtarzanie.',
    de: 'Wählen Sie eine Rechnung und eine gültige Wiederholung.',
    cy: 'Dewiswch anfoneb ac amlder dilys.',
  },
  'Confirm cancelling this recurring invoice.': {
    ru: 'Подтвердите отмену этого регулярного счёта.',
    uk: 'Підтвердьте скасування цього регулярного рахунку.',
    pl: 'Potwierdź anulowanie tej faktury cyklicznej.',
    de: 'Bestätigen Sie, dass diese wiederkehrende Rechnung beendet werden soll.',
    cy: 'Cadarnhewch ganslo’r anfoneb gylchol hon.',
  },
  'Due dates changed. Review them again.': {
    ru: 'Даты выставления изменились. Проверьте их ещё раз.',
    uk: 'Дати виставлення змінилися. Перевірте їх ще раз.',
    pl: 'Terminy się zmieniły. Sprawdź je jeszcze raz.',
    de: 'Die fälligen Termine haben sich geändert. Prüfen Sie sie noch einmal.',
    cy: 'Mae’r dyddiadau wedi newid. Adolygwch nhw eto.',
  },
  'Recurring invoice not found.': {
    ru: 'Регулярный счёт не найден.',
    uk: 'Регулярний рахунок не знайдено.',
    pl: 'Nie znaleziono faktury cyklicznej.',
    de: 'Wiederkehrende Rechnung nicht gefunden.',
    cy: 'Heb ddod o hyd i’r anfoneb gylchol.',
  },
  'Resume this recurring invoice first.': {
    ru: 'Сначала возобновите этот регулярный счёт.',
    uk: 'Спершу поновіть цей регулярний рахунок.',
    pl: 'Najpierw wznów tę fakturę cykliczną.',
    de: 'Setzen Sie diese wiederkehrende Rechnung zuerst fort.',
    cy: 'Ailddechreuwch yr anfoneb gylchol hon yn gyntaf.',
  },
  'The client is inactive or deleted. Choose another client.': {
    ru: 'Клиент неактивен или удалён. Выберите другого клиента.',
    uk: 'Клієнт неактивний або видалений. Виберіть іншого клієнта.',
    pl: 'Klient jest nieaktywny lub usunięty. Wybierz innego klienta.',
    de: 'Der Kunde ist inaktiv oder gelöscht. Wählen Sie einen anderen Kunden.',
    cy: 'Mae’r cleient yn anweithredol neu wedi’i ddileu. Dewiswch gleient arall.',
  },
  'This date already has a draft.': {
    ru: 'На эту дату уже есть черновик.',
    uk: 'На цю дату вже є чернетка.',
    pl: 'Na ten termin jest już wersja robocza.',
    de: 'Für diesen Termin gibt es schon einen Entwurf.',
    cy: 'Mae drafft eisoes ar gyfer y dyddiad hwn.',
  },
  'Invalid recurring occurrence.': {
    ru: 'Ошибка в датах регулярного счёта.',
    uk: 'Помилка в датах регулярного рахунку.',
    pl: 'Błąd w terminach faktury cyklicznej.',
    de: 'Fehlerhafter Termin einer wiederkehrenden Rechnung.',
    cy: 'Dyddiad annilys mewn anfoneb gylchol.',
  },
  'Invalid recurring schedule.': {
    ru: 'Ошибка в расписании регулярного счёта.',
    uk: 'Помилка в розкладі регулярного рахунку.',
    pl: 'Błąd w harmonogramie faktury cyklicznej.',
    de: 'Fehlerhafter Zeitplan einer wiederkehrenden Rechnung.',
    cy: 'Amserlen annilys mewn anfoneb gylchol.',
  },
} as const satisfies Rows
