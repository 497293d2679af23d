import type { Rows } from './row.ts'

/** Refusals of rises of hourly rates. The settings' own texts stand with the numbers. */
export default {
  'Rates changed after the preview. Preview again before applying.': {
    ru: 'После просмотра ставки изменились. Просмотрите повышение ещё раз, прежде чем применять.',
    uk: 'Після перегляду ставки змінилися. Перегляньте підвищення ще раз, перш ніж застосовувати.',
    pl: 'Po podglądzie stawki się zmieniły. Wyświetl podgląd jeszcze raz, zanim zastosujesz podwyżkę.',
    de: 'Seit der Vorschau haben sich Stundensätze geändert. Sehen Sie sich die Erhöhung noch einmal an, bevor Sie sie anwenden.',
    cy: 'Newidiodd y cyfraddau ar ôl y rhagolwg. Edrychwch ar y rhagolwg eto cyn eu rhoi ar waith.',
  },
  'Choose a valid effective date.': {
    ru: 'Выберите правильную дату вступления в силу.',
    uk: 'Виберіть правильну дату набрання чинності.',
    pl: 'Wybierz poprawną datę wejścia w życie.',
    de: 'Wählen Sie ein gültiges Datum, ab dem es gilt.',
    cy: 'Dewiswch ddyddiad dod i rym dilys.',
  },
  'Confirm the increase before applying it.': {
    ru: 'Подтвердите повышение, прежде чем применять его.',
    uk: 'Підтвердьте підвищення, перш ніж застосовувати його.',
    pl: 'Potwierdź podwyżkę, zanim ją zastosujesz.',
    de: 'Bestätigen Sie die Erhöhung, bevor Sie sie anwenden.',
    cy: 'Cadarnhewch y codiad cyn ei roi ar waith.',
  },
  'Bulk increases apply today. Schedule a rate plan for another date.': {
    ru: 'Общее повышение действует с сегодняшнего дня. Для другой даты составьте график повышений.',
    uk: 'Спільне підвищення діє від сьогодні. Для іншої дати складіть графік підвищень.',
    pl: 'Wspólna podwyżka obowiązuje od dziś. Dla innej daty utwórz harmonogram podwyżek.',
    de: 'Gemeinsame Erhöhungen gelten ab heute. Für ein anderes Datum legen Sie einen Erhöhungsplan an.',
    cy: 'Mae codiadau ar y cyd yn dod i rym heddiw. Trefnwch gynllun codi ar gyfer dyddiad arall.',
  },
  'Choose today or a future UK date.': {
    ru: 'Выберите сегодняшнюю или будущую дату по Великобритании.',
    uk: 'Виберіть сьогоднішню або майбутню дату за Великою Британією.',
    pl: 'Wybierz dzisiejszą lub przyszłą datę według czasu brytyjskiego.',
    de: 'Wählen Sie das heutige oder ein künftiges britisches Datum.',
    cy: 'Dewiswch heddiw neu ddyddiad yn y dyfodol yn ôl amser y DU.',
  },
  'Maximum 100 rate plans.': {
    ru: 'Графиков повышений может быть не больше 100.',
    uk: 'Графіків підвищень може бути не більше 100.',
    pl: 'Może być najwyżej 100 harmonogramów podwyżek.',
    de: 'Es sind höchstens 100 Erhöhungspläne möglich.',
    cy: 'Uchafswm o 100 cynllun codi.',
  },
  'Select workers, clients, or both.': {
    ru: 'Выберите работников, клиентов или тех и других.',
    uk: 'Виберіть працівників, клієнтів або і тих, і тих.',
    pl: 'Wybierz pracowników, klientów albo jednych i drugich.',
    de: 'Wählen Sie Mitarbeiter, Kunden oder beide.',
    cy: 'Dewiswch weithwyr, cleientiaid, neu’r ddau.',
  },
  'Rate plan not found.': {
    ru: 'График повышения не найден.',
    uk: 'Графік підвищення не знайдено.',
    pl: 'Nie znaleziono harmonogramu podwyżki.',
    de: 'Erhöhungsplan nicht gefunden.',
    cy: 'Ni chafwyd hyd i’r cynllun codi.',
  },
  'This one-time increase is already complete.': {
    ru: 'Это разовое повышение уже выполнено.',
    uk: 'Це разове підвищення вже виконано.',
    pl: 'Ta jednorazowa podwyżka została już zastosowana.',
    de: 'Diese einmalige Erhöhung ist bereits erfolgt.',
    cy: 'Mae’r codiad un tro hwn eisoes wedi’i gwblhau.',
  },
  'Invalid rate plans.': {
    ru: 'Ошибка в списке графиков повышений.',
    uk: 'Помилка в списку графіків підвищень.',
    pl: 'Błąd na liście harmonogramów podwyżek.',
    de: 'Fehlerhafte Liste der Erhöhungspläne.',
    cy: 'Cynlluniau codi annilys.',
  },
  'Invalid rate plan.': {
    ru: 'Ошибка в графике повышения.',
    uk: 'Помилка у графіку підвищення.',
    pl: 'Błędny harmonogram podwyżki.',
    de: 'Fehlerhafter Erhöhungsplan.',
    cy: 'Cynllun codi annilys.',
  },
  'Invalid client hourly rate.': {
    ru: 'Неверная почасовая ставка клиента.',
    uk: 'Неправильна погодинна ставка клієнта.',
    pl: 'Nieprawidłowa stawka godzinowa klienta.',
    de: 'Ungültiger Stundensatz eines Kunden.',
    cy: 'Cyfradd fesul awr annilys i gleient.',
  },
} as const satisfies Rows
