import type { Rows } from './row.ts'

/** Settings taken from one business to another. */
export default {
  'Confirm unencrypted profile export.': {
    ru: 'Подтвердите экспорт настроек без шифрования.',
    uk: 'Підтвердьте експорт налаштувань без шифрування.',
    pl: 'Potwierdź eksport ustawień bez szyfrowania.',
    de: 'Bestätigen Sie den unverschlüsselten Export.',
    cy: 'Cadarnhewch yr allforio heb ei amgryptio.',
  },
  'Profile must be below 25 MB.': {
    ru: 'Файл настроек должен быть меньше 25 МБ.',
    uk: 'Файл налаштувань має бути меншим за 25 МБ.',
    pl: 'Plik ustawień musi mieć mniej niż 25 MB.',
    de: 'Die Datei muss kleiner als 25 MB sein.',
    cy: 'Rhaid i’r ffeil fod yn llai na 25 MB.',
  },
  'Unsupported business setup.': {
    ru: 'Этот файл настроек не подходит.',
    uk: 'Цей файл налаштувань не підходить.',
    pl: 'Nieobsługiwany plik ustawień firmy.',
    de: 'Diese Datei mit Unternehmenseinstellungen wird nicht unterstützt.',
    cy: 'Ni chefnogir y ffeil osodiadau hon.',
  },
  'Invalid company logo.': {
    ru: 'Неверные данные компании или логотип в файле.',
    uk: 'Неправильні дані компанії або логотип у файлі.',
    pl: 'Nieprawidłowe dane firmy lub logo w pliku.',
    de: 'Ungültige Firmendaten oder ungültiges Logo in der Datei.',
    cy: 'Manylion cwmni neu logo annilys yn y ffeil.',
  },
  'Invalid service.': {
    ru: 'Неверная услуга в файле.',
    uk: 'Неправильна послуга у файлі.',
    pl: 'Nieprawidłowa usługa w pliku.',
    de: 'Ungültige Leistung in der Datei.',
    cy: 'Gwasanaeth annilys yn y ffeil.',
  },
  'Invalid saved client hourly rate.': {
    ru: 'Неверная почасовая ставка клиента в файле.',
    uk: 'Неправильна погодинна ставка клієнта у файлі.',
    pl: 'Nieprawidłowa stawka godzinowa klienta w pliku.',
    de: 'Ungültiger Stundensatz eines Kunden in der Datei.',
    cy: 'Cyfradd fesul awr annilys i gleient yn y ffeil.',
  },
  'Invalid profile appearance.': {
    ru: 'Неверные настройки вида в файле.',
    uk: 'Неправильні налаштування вигляду у файлі.',
    pl: 'Nieprawidłowe ustawienia wyglądu w pliku.',
    de: 'Ungültige Darstellung in der Datei.',
    cy: 'Gosodiadau golwg annilys yn y ffeil.',
  },
  'Choose a business setup first.': {
    ru: 'Сначала выберите файл настроек.',
    uk: 'Спочатку виберіть файл налаштувань.',
    pl: 'Najpierw wybierz plik ustawień firmy.',
    de: 'Wählen Sie zuerst eine Datei mit Unternehmenseinstellungen.',
    cy: 'Dewiswch ffeil osodiadau yn gyntaf.',
  },
  'Confirm the selected setup categories.': {
    ru: 'Подтвердите выбранные разделы настроек.',
    uk: 'Підтвердьте вибрані розділи налаштувань.',
    pl: 'Potwierdź wybrane kategorie ustawień.',
    de: 'Bestätigen Sie die gewählten Bereiche.',
    cy: 'Cadarnhewch y categorïau a ddewiswyd.',
  },
  'Client setup has invalid or ambiguous rows. Review the source profile.': {
    ru: 'В файле есть неверные или неоднозначные клиенты. Проверьте исходный файл.',
    uk: 'У файлі є неправильні або неоднозначні клієнти. Перевірте вихідний файл.',
    pl: 'W pliku są nieprawidłowi lub niejednoznaczni klienci. Sprawdź plik źródłowy.',
    de: 'Die Datei enthält ungültige oder mehrdeutige Kunden. Prüfen Sie die Quelldatei.',
    cy: 'Mae cleientiaid annilys neu amwys yn y ffeil. Gwiriwch y ffeil wreiddiol.',
  },
  '{clients} clients · {services} services · {matching} matching clients': {
    ru: 'Клиентов: {clients} · Услуг: {services} · Совпадающих клиентов: {matching}',
    uk: 'Клієнтів: {clients} · Послуг: {services} · Клієнтів, що збігаються: {matching}',
    pl: 'Klienci: {clients} · Usługi: {services} · Pasujący klienci: {matching}',
    de: 'Kunden: {clients} · Leistungen: {services} · Übereinstimmende Kunden: {matching}',
    cy: 'Cleientiaid: {clients} · Gwasanaethau: {services} · Cleientiaid sy’n cyfateb: {matching}',
  },
  'Explicitly confirm updating existing clients after reviewing the changes.': {
    ru: 'Просмотрите изменения и подтвердите обновление существующих клиентов.',
    uk: 'Перегляньте зміни й підтвердьте оновлення наявних клієнтів.',
    pl: 'Sprawdź zmiany i potwierdź aktualizację istniejących klientów.',
    de: 'Prüfen Sie die Änderungen und bestätigen Sie, dass vorhandene Kunden aktualisiert werden.',
    cy: 'Adolygwch y newidiadau a chadarnhewch ddiweddaru’r cleientiaid presennol.',
  },
  'Issued history changed unexpectedly.': {
    ru: 'Выставленные документы неожиданно изменились. Ничего не сохранено.',
    uk: 'Виставлені документи неочікувано змінилися. Нічого не збережено.',
    pl: 'Wystawione dokumenty niespodziewanie się zmieniły. Niczego nie zapisano.',
    de: 'Ausgestellte Dokumente haben sich unerwartet geändert. Nichts wurde gespeichert.',
    cy: 'Newidiodd dogfennau a gyhoeddwyd yn annisgwyl. Ni chadwyd dim.',
  },
  'The file holds how your business is set up, without invoices or payments. Client contacts are private: they are left out unless you choose them.':
    {
      ru: 'В файле — настройки вашего бизнеса, без счетов и платежей. Контакты клиентов личные: они попадут в файл, только если вы их выберете.',
      uk: 'У файлі — налаштування вашого бізнесу, без рахунків і платежів. Контакти клієнтів особисті: вони потраплять у файл, лише якщо ви їх виберете.',
      pl: 'Plik zawiera ustawienia firmy, bez faktur i płatności. Dane kontaktowe klientów są prywatne: trafią do pliku tylko wtedy, gdy je wybierzesz.',
      de: 'Die Datei enthält die Einstellungen Ihres Unternehmens, ohne Rechnungen und Zahlungen. Kontaktdaten von Kunden sind privat und nur dabei, wenn Sie sie auswählen.',
      cy: 'Mae’r ffeil yn cynnwys gosodiadau eich busnes, heb anfonebau na thaliadau. Mae manylion cyswllt cleientiaid yn breifat: ni chânt eu cynnwys oni bai eich bod yn eu dewis.',
    },
} as const satisfies Rows
