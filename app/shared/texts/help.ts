import type { Rows } from './row.ts'

/**
 * Help and its topics. What the screens call a page or a button stands as a name in braces: it is filled in with their own text, so
 * that help says what the reader sees.
 */
export default {
  'Help and instructions': {
    ru: 'Справка и инструкции',
    uk: 'Довідка та інструкції',
    pl: 'Pomoc i instrukcje',
    de: 'Hilfe und Anleitungen',
    cy: 'Cymorth a chyfarwyddiadau',
  },
  'Find a task and follow its steps. Storage and access depend on the selected business and its cloud settings.': {
    ru: 'Найдите задачу и выполните шаги. Хранение и доступ зависят от выбранного бизнеса и его настроек облака.',
    uk: 'Знайдіть завдання й виконайте кроки. Зберігання й доступ залежать від вибраного бізнесу та його налаштувань хмари.',
    pl: 'Znajdź zadanie i wykonaj kolejne kroki. Przechowywanie i dostęp zależą od wybranej firmy i jej ustawień chmury.',
    de: 'Suchen Sie eine Aufgabe und folgen Sie den Schritten. Speicherort und Zugriff hängen vom gewählten Unternehmen und seinen Cloud-Einstellungen ab.',
    cy: 'Dewch o hyd i dasg a dilynwch ei chamau. Mae storio a mynediad yn dibynnu ar y busnes a ddewiswyd a’i osodiadau cwmwl.',
  },
  'Search instructions': {
    ru: 'Поиск в инструкциях',
    uk: 'Пошук в інструкціях',
    pl: 'Szukaj w instrukcjach',
    de: 'Anleitungen durchsuchen',
    cy: 'Chwilio’r cyfarwyddiadau',
  },
  'Clear search': { ru: 'Очистить поиск', uk: 'Очистити пошук', pl: 'Wyczyść', de: 'Suche löschen', cy: 'Clirio’r chwiliad' },
  'Matching topics': { ru: 'Найдено тем', uk: 'Знайдено тем', pl: 'Znalezione tematy', de: 'Gefundene Themen', cy: 'Pynciau sy’n cyfateb' },
  'No matching help topic. Try another word.': {
    ru: 'Такой темы нет. Попробуйте другое слово.',
    uk: 'Такої теми немає. Спробуйте інше слово.',
    pl: 'Nie ma takiego tematu. Spróbuj innego słowa.',
    de: 'Kein passendes Thema gefunden. Versuchen Sie es mit einem anderen Wort.',
    cy: 'Dim pwnc sy’n cyfateb. Rhowch gynnig ar air arall.',
  },
  'Open this section': {
    ru: 'Открыть этот раздел',
    uk: 'Відкрити цей розділ',
    pl: 'Otwórz tę stronę',
    de: 'Diese Seite öffnen',
    cy: 'Agor yr adran hon',
  },
  'This section is hidden in your current view. Choose Full or adjust Custom to show it.': {
    ru: 'В выбранном режиме этот раздел скрыт. Чтобы он появился, выберите «Полный» или настройте «Свой».',
    uk: 'У вибраному режимі цей розділ прихований. Щоб він з’явився, виберіть «Повний» або налаштуйте «Власний».',
    pl: 'W obecnym widoku ta strona jest ukryta. Aby ją pokazać, wybierz „Pełny” lub dostosuj „Własny”.',
    de: 'In der jetzigen Ansicht ist diese Seite ausgeblendet. Wählen Sie „Vollständig“ oder passen Sie „Eigene Auswahl“ an, um sie zu sehen.',
    cy: 'Mae’r adran hon wedi’i chuddio yn eich golwg bresennol. Dewiswch “Llawn” neu addaswch “Personol” i’w dangos.',
  },
  'Describe what you clicked, what you expected and what happened. Include the version and a screenshot with personal data removed. The button opens a draft; you review and send it yourself. No business records are attached automatically.':
    {
      ru: 'Опишите, что вы нажали, чего ожидали и что произошло. Укажите версию и приложите снимок экрана без личных данных. Кнопка откроет черновик письма: вы сами проверите и отправите его. Записи бизнеса сами не прикрепляются.',
      uk: 'Опишіть, що ви натиснули, чого очікували і що сталося. Зазначте версію та додайте знімок екрана без особистих даних. Кнопка відкриє чернетку листа: ви самі перевірите й надішлете її. Записи бізнесу самі не прикріплюються.',
      pl: 'Opisz, co klikasz, czego oczekujesz i co się dzieje. Podaj wersję i dołącz zrzut ekranu bez danych osobowych. Przycisk otwiera szkic wiadomości: sprawdzasz go i wysyłasz samodzielnie. Dane firmy nie są dołączane automatycznie.',
      de: 'Beschreiben Sie, worauf Sie geklickt haben, was Sie erwartet haben und was geschehen ist. Nennen Sie die Version und fügen Sie ein Bildschirmfoto ohne persönliche Daten bei. Die Schaltfläche öffnet einen Entwurf, den Sie selbst prüfen und senden. Daten Ihres Unternehmens werden nicht automatisch angehängt.',
      cy: 'Disgrifiwch yr hyn y clicioch arno, yr hyn roeddech yn ei ddisgwyl a’r hyn a ddigwyddodd. Nodwch y fersiwn ac ychwanegwch sgrinlun heb ddata personol. Mae’r botwm yn agor drafft; chi sy’n ei wirio a’i anfon. Nid oes cofnodion busnes yn cael eu hatodi’n awtomatig.',
    },
  'Private pilot': {
    ru: 'Закрытое тестирование',
    uk: 'Закрите тестування',
    pl: 'Zamknięty pilotaż',
    de: 'Geschlossener Test',
    cy: 'Cynllun peilot preifat',
  },
  'Read / accept pilot documents': {
    ru: 'Прочитать / принять документы тестирования',
    uk: 'Прочитати / прийняти документи тестування',
    pl: 'Przeczytaj / zaakceptuj dokumenty pilotażu',
    de: 'Testdokumente lesen / annehmen',
    cy: 'Darllen / derbyn dogfennau’r peilot',
  },

  'Diagnostic report saved': {
    ru: 'Отчёт о неполадках сохранён',
    uk: 'Звіт про неполадки збережено',
    pl: 'Raport diagnostyczny zapisany',
    de: 'Diagnosebericht gespeichert',
    cy: 'Adroddiad diagnostig wedi’i gadw',
  },

  // At the end of every page
  'ZRN Pane contacts': {
    ru: 'Контакты ZRN Pane',
    uk: 'Контакти ZRN Pane',
    pl: 'Kontakt ZRN Pane',
    de: 'ZRN Pane Kontakt',
    cy: 'Manylion cyswllt ZRN Pane',
  },
  'Open ZRN Pane website': {
    ru: 'Открыть сайт ZRN Pane',
    uk: 'Відкрити сайт ZRN Pane',
    pl: 'Otwórz stronę ZRN Pane',
    de: 'ZRN Pane Website öffnen',
    cy: 'Agor gwefan ZRN Pane',
  },
  'Switch off Offline mode to open the website.': {
    ru: 'Для открытия сайта выключите офлайн-режим.',
    uk: 'Щоб відкрити сайт, вимкніть офлайн-режим.',
    pl: 'Wyłącz tryb offline, aby otworzyć stronę.',
    de: 'Deaktivieren Sie den Offline-Modus, um die Website zu öffnen.',
    cy: 'Diffoddwch y modd all-lein i agor y wefan.',
  },

  'Financial reports and accountant handover': {
    ru: 'Финансовые отчёты и передача бухгалтеру',
    uk: 'Фінансові звіти й передача бухгалтеру',
    pl: 'Raporty finansowe i przekazanie księgowemu',
    de: 'Finanzberichte und Übergabe an den Steuerberater',
    cy: 'Adroddiadau ariannol a’u rhoi i’r cyfrifydd',
  },
  'Figures by invoices use the dates of invoices and posted corrections. Figures by payments use the dates of payments and refunds. VAT in “{accountant}” has its own method: tax points for standard VAT, payment dates for cash VAT.':
    {
      ru: 'Показатели «По счетам» рассчитываются по датам счетов и проведённых исправлений, «По платежам» — по датам платежей и возвратов. У НДС на странице «{accountant}» свой метод: налоговые даты (tax point) при обычном учёте, даты платежей при кассовом.',
      uk: 'Показники за рахунками беруться за датами рахунків і проведених виправлень, показники за платежами — за датами платежів і повернень. ПДВ на сторінці «{accountant}» має свій метод: податкові дати (tax point) за звичайного обліку, дати платежів за касового.',
      pl: 'O kwotach według faktur decydują daty faktur i zaksięgowanych korekt, a o kwotach według wpłat daty płatności i zwrotów. VAT na stronie „{accountant}” ma własną metodę: data obowiązku podatkowego przy zwykłym rozliczeniu, data zapłaty przy kasowym.',
      de: 'Zahlen nach Rechnungen richten sich nach den Daten der Rechnungen und gebuchten Korrekturen. Zahlen nach Zahlungen richten sich nach den Daten der Zahlungen und Rückerstattungen. Die MwSt. unter „{accountant}“ hat ihre eigene Methode: Steuerzeitpunkte, oder Zahlungsdaten bei Abrechnung nach Zahlungseingang.',
      cy: 'Mae ffigurau yn ôl anfonebau’n defnyddio dyddiadau anfonebau a chywiriadau. Mae ffigurau yn ôl taliadau’n defnyddio dyddiadau taliadau ac ad-daliadau. Mae gan TAW yn “{accountant}” ei dull ei hun: pwyntiau treth ar gyfer TAW safonol, dyddiadau’r taliadau ar gyfer TAW ar sail arian parod.',
    },
  'Choose the period and basis in “{accountant}”. The file of financial controls in the pack explains its totals to the penny and what is left out. Receipts, private invoice allocation with the UTR, and the full audit are included only if you tick them.':
    {
      ru: 'Выберите период и метод на странице «{accountant}». Файл с контрольными итогами в пакете объясняет суммы до пенса и то, что в них не вошло. Чеки, внутреннее распределение счетов вместе с UTR и полный журнал попадают в пакет, только если вы их отметите.',
      uk: 'Виберіть період і метод на сторінці «{accountant}». Файл із контрольними сумами в пакеті пояснює підсумки з точністю до пенса й те, що до них не ввійшло. Чеки, внутрішній розподіл рахунків разом з UTR і повний журнал потрапляють до пакета, лише якщо ви їх позначите.',
      pl: 'Wybierz okres i metodę na stronie „{accountant}”. Plik z sumami kontrolnymi w pakiecie wyjaśnia kwoty co do pensa oraz to, co pominięto. Dowody zakupu, wewnętrzny podział faktur wraz z UTR i pełna historia trafiają do pakietu tylko po zaznaczeniu.',
      de: 'Wählen Sie Zeitraum und Methode unter „{accountant}“. Die Datei mit den Kontrollsummen im Paket erklärt die Beträge auf den Penny genau und was nicht enthalten ist. Belege, interne Aufteilung der Rechnungen samt UTR und der ganze Verlauf kommen nur hinein, wenn Sie sie ankreuzen.',
      cy: 'Dewiswch y cyfnod a’r sail yn “{accountant}”. Mae’r ffeil rheolaethau ariannol yn y pecyn yn egluro’r cyfansymiau i’r geiniog a’r hyn a adawyd allan. Dim ond os ticiwch nhw y caiff derbynebau, dyraniad preifat anfonebau gyda’r UTR, a’r hanes llawn eu cynnwys.',
    },
  'Enter a worker’s company cost once, with “{recordWage}”, and not again as an expense. Looking through a bank statement records nothing by itself. Proposed credits and refunds, and forecasts, do not change recorded totals.':
    {
      ru: 'Вносите расходы компании на работника один раз, кнопкой «{recordWage}», и не повторяйте их как расход. Просмотр банковской выписки сам ничего не записывает. Предложенные кредит-ноты и возвраты, а также прогнозы не меняют записанных итогов.',
      uk: 'Вносьте витрати компанії на працівника один раз, кнопкою «{recordWage}», і не повторюйте їх як витрату. Перегляд банківської виписки сам нічого не записує. Запропоновані кредит-ноти й повернення, а також прогнози не змінюють записаних підсумків.',
      pl: 'Koszt pracownika wpisz raz, przyciskiem „{recordWage}”, a nie ponownie jako wydatek. Samo przeglądanie wyciągu bankowego niczego nie zapisuje. Proponowane korekty i zwroty oraz prognozy nie zmieniają zapisanych sum.',
      de: 'Erfassen Sie die Kosten für einen Mitarbeiter einmal, mit „{recordWage}“, und nicht noch einmal als Ausgabe. Das Durchsehen eines Kontoauszugs erfasst von selbst nichts. Vorgeschlagene Gutschriften und Rückerstattungen sowie Prognosen ändern erfasste Summen nicht.',
      cy: 'Cofnodwch gost gweithiwr i’r cwmni unwaith, gyda “{recordWage}”, ac nid eto fel traul. Nid yw edrych drwy gyfriflen banc yn cofnodi dim ynddo’i hun. Nid yw credydau ac ad-daliadau arfaethedig, na rhagolygon, yn newid cyfansymiau a gofnodwyd.',
    },

  'Start here': { ru: 'С чего начать', uk: 'З чого почати', pl: 'Od czego zacząć', de: 'Erste Schritte', cy: 'Dechrau yma' },
  'Open “{settings} → {myBusiness}” and enter your name and address. A logo is optional. Fill in the VAT details only if you are VAT registered.':
    {
      ru: 'Откройте «{settings} → {myBusiness}» и укажите имя и адрес. Логотип не обязателен. Данные НДС заполняйте, только если вы плательщик НДС.',
      uk: 'Відкрийте «{settings} → {myBusiness}» і вкажіть ім’я та адресу. Логотип не обов’язковий. Дані ПДВ заповнюйте, лише якщо ви платник ПДВ.',
      pl: 'Otwórz „{settings} → {myBusiness}” i wpisz nazwę oraz adres. Logo jest opcjonalne. Dane VAT podaj tylko wtedy, gdy firma jest zarejestrowana do VAT.',
      de: 'Öffnen Sie „{settings} → {myBusiness}“ und geben Sie Name und Adresse ein. Ein Logo ist optional. Füllen Sie die Angaben zur MwSt. nur aus, wenn Sie für die MwSt. registriert sind.',
      cy: 'Agorwch “{settings} → {myBusiness}” a rhowch eich enw a’ch cyfeiriad. Mae logo’n ddewisol. Dim ond os ydych wedi cofrestru ar gyfer TAW y mae angen llenwi’r manylion TAW.',
    },
  'Open “{clients}” and choose “{addClient}”. Check the name and address, then save.': {
    ru: 'Откройте раздел «{clients}» и нажмите «{addClient}». Проверьте имя и адрес, затем сохраните.',
    uk: 'Відкрийте розділ «{clients}» і натисніть «{addClient}». Перевірте ім’я та адресу, потім збережіть.',
    pl: 'Otwórz stronę „{clients}” i wybierz „{addClient}”. Sprawdź nazwę i adres, a potem zapisz.',
    de: 'Öffnen Sie „{clients}“ und wählen Sie „{addClient}“. Prüfen Sie Name und Adresse und speichern Sie.',
    cy: 'Agorwch “{clients}” a dewiswch “{addClient}”. Gwiriwch yr enw a’r cyfeiriad, yna cadwch.',
  },
  'Before you enter real records, open “{settings} → {security}”. Choose “{recoveryKey}” and keep that file apart from this computer. Then choose “{saveBackup}”.':
    {
      ru: 'Прежде чем вносить настоящие записи, откройте «{settings} → {security}». Нажмите «{recoveryKey}» и храните этот файл отдельно от компьютера. Затем нажмите «{saveBackup}».',
      uk: 'Перш ніж вносити справжні записи, відкрийте «{settings} → {security}». Натисніть «{recoveryKey}» і зберігайте цей файл окремо від комп’ютера. Потім натисніть «{saveBackup}».',
      pl: 'Zanim wprowadzisz prawdziwe dane, otwórz „{settings} → {security}”. Wybierz „{recoveryKey}” i przechowuj ten plik poza tym komputerem. Potem wybierz „{saveBackup}”.',
      de: 'Bevor Sie echte Daten eingeben, öffnen Sie „{settings} → {security}“. Wählen Sie „{recoveryKey}“ und bewahren Sie diese Datei getrennt vom Computer auf. Wählen Sie dann „{saveBackup}“.',
      cy: 'Cyn cofnodi data go iawn, agorwch “{settings} → {security}”. Dewiswch “{recoveryKey}” a chadwch y ffeil honno ar wahân i’r cyfrifiadur. Yna dewiswch “{saveBackup}”.',
    },
  'Choose how much you see: “{simple}” for everyday invoicing, “{full}” for every module, “{custom}” for the modules that you pick. Changing this deletes no records.':
    {
      ru: 'Выберите, сколько показывать: «{simple}» — для повседневных счетов, «{full}» — все разделы, «{custom}» — только выбранные вами. Смена режима не удаляет записей.',
      uk: 'Виберіть, скільки показувати: «{simple}» — для щоденних рахунків, «{full}» — усі розділи, «{custom}» — лише вибрані вами. Зміна режиму не видаляє записів.',
      pl: 'Wybierz, ile chcesz widzieć: „{simple}” do codziennego fakturowania, „{full}” ze wszystkimi modułami, „{custom}” z wybranymi. Zmiana trybu nie usuwa żadnych danych.',
      de: 'Wählen Sie, wie viel Sie sehen: „{simple}“ für alltägliche Rechnungen, „{full}“ für alle Bereiche, „{custom}“ für die Bereiche Ihrer Wahl. Der Wechsel löscht keine Daten.',
      cy: 'Dewiswch faint a welwch: “{simple}” ar gyfer anfonebu bob dydd, “{full}” ar gyfer pob modiwl, “{custom}” ar gyfer y modiwlau a ddewiswch. Nid yw newid hyn yn dileu cofnodion.',
    },

  'Importing clients': {
    ru: 'Импорт клиентов',
    uk: 'Імпорт клієнтів',
    pl: 'Importowanie klientów',
    de: 'Kunden importieren',
    cy: 'Mewnforio cleientiaid',
  },
  'Open “{clients}”, choose “{importClients}” and select an XLSX or CSV file. You see a preview before anything is saved.': {
    ru: 'Откройте раздел «{clients}», нажмите «{importClients}» и выберите файл XLSX или CSV. Вы увидите список до того, как что-либо сохранится.',
    uk: 'Відкрийте розділ «{clients}», натисніть «{importClients}» і виберіть файл XLSX або CSV. Ви побачите список до того, як щось збережеться.',
    pl: 'Otwórz stronę „{clients}”, wybierz „{importClients}” i wskaż plik XLSX lub CSV. Zobaczysz podgląd, zanim cokolwiek się zapisze.',
    de: 'Öffnen Sie „{clients}“, wählen Sie „{importClients}“ und dann eine XLSX- oder CSV-Datei. Sie sehen eine Vorschau, bevor etwas gespeichert wird.',
    cy: 'Agorwch “{clients}”, dewiswch “{importClients}” a dewiswch ffeil XLSX neu CSV. Cewch ragolwg cyn i ddim gael ei gadw.',
  },
  'Check names, addresses, email addresses and phone numbers. If a value is in the wrong field, choose the right column under “{adjust}”.':
    {
      ru: 'Проверьте имена, адреса, адреса почты и номера телефонов. Если значение попало не в то поле, выберите нужный столбец в разделе «{adjust}».',
      uk: 'Перевірте імена, адреси, адреси пошти й номери телефонів. Якщо значення потрапило не в те поле, виберіть потрібний стовпець у розділі «{adjust}».',
      pl: 'Sprawdź nazwy, adresy, adresy e-mail i numery telefonów. Jeśli wartość trafiła do złego pola, wybierz właściwą kolumnę w sekcji „{adjust}”.',
      de: 'Prüfen Sie Namen, Adressen, E-Mail-Adressen und Telefonnummern. Steht ein Wert im falschen Feld, wählen Sie unter „{adjust}“ die richtige Spalte.',
      cy: 'Gwiriwch enwau, cyfeiriadau, cyfeiriadau e-bost a rhifau ffôn. Os yw gwerth yn y maes anghywir, dewiswch y golofn gywir o dan “{adjust}”.',
    },
  'One column may hold the names of both people and companies. Under “{adjust}”, choose separate columns for first and last names only if your file has them. Optional fields may stay blank.':
    {
      ru: 'В одном столбце могут быть и люди, и компании. Отдельные столбцы для имени и фамилии выбирайте в разделе «{adjust}», только если они есть в файле. Необязательные поля можно оставить пустыми.',
      uk: 'В одному стовпці можуть бути і люди, і компанії. Окремі стовпці для імені та прізвища вибирайте в розділі «{adjust}», лише якщо вони є у файлі. Необов’язкові поля можна залишити порожніми.',
      pl: 'Jedna kolumna może zawierać nazwiska osób i nazwy firm. Osobne kolumny na imię i nazwisko wybierz w sekcji „{adjust}” tylko wtedy, gdy są w pliku. Pola opcjonalne mogą pozostać puste.',
      de: 'Eine Spalte darf die Namen von Personen und Firmen enthalten. Wählen Sie unter „{adjust}“ nur dann eigene Spalten für Vor- und Nachnamen, wenn Ihre Datei sie hat. Optionale Felder dürfen leer bleiben.',
      cy: 'Gall un golofn gynnwys enwau pobl a chwmnïau. Os oes colofnau ar wahân ar gyfer enwau cyntaf a chyfenwau yn eich ffeil, dewiswch nhw o dan “{adjust}”. Gall meysydd dewisol aros yn wag.',
    },
  '“{willAdd}” shows how many clients will be added. Duplicates are skipped unless you choose otherwise. “{doImport}” saves the clients; closing the window cancels.':
    {
      ru: '«{willAdd}» показывает, сколько клиентов появится. Повторы пропускаются, если вы не выберете иное. «{doImport}» сохраняет клиентов; если закрыть окно, ничего не сохранится.',
      uk: '«{willAdd}» показує, скільки клієнтів з’явиться. Повтори пропускаються, якщо ви не виберете інше. «{doImport}» зберігає клієнтів; якщо закрити вікно, нічого не збережеться.',
      pl: '„{willAdd}” pokazuje, ilu klientów przybędzie. Powtórzenia są pomijane, chyba że wybierzesz inaczej. „{doImport}” zapisuje klientów; zamknięcie okna anuluje import.',
      de: '„{willAdd}“ zeigt, wie viele Kunden dazukommen. Doppelte werden übersprungen, wenn Sie nichts anderes wählen. „{doImport}“ speichert die Kunden; wer das Fenster schließt, bricht ab.',
      cy: 'Mae “{willAdd}” yn dangos faint o gleientiaid a gaiff eu hychwanegu. Caiff dyblygiadau eu hepgor oni ddewiswch fel arall. Mae “{doImport}” yn cadw’r cleientiaid; mae cau’r ffenestr yn canslo.',
    },
  '“{importHistory}” shows what came of each import. Owners and Admins choose “{undo}” there and see what can be undone before it happens.':
    {
      ru: '«{importHistory}» показывает, чем закончился каждый импорт. Владельцы и администраторы могут нажать там «{undo}» и сначала увидеть, что можно отменить.',
      uk: '«{importHistory}» показує, чим закінчився кожен імпорт. Власники й адміністратори можуть натиснути там «{undo}» і спершу побачити, що можна скасувати.',
      pl: '„{importHistory}” pokazuje wynik każdego importu. Właściciele i administratorzy mogą tam wybrać „{undo}” i najpierw zobaczyć, co da się cofnąć.',
      de: '„{importHistory}“ zeigt, was aus jedem Import wurde. Inhaber und Administratoren wählen dort „{undo}“ und sehen vorher, was sich rückgängig machen lässt.',
      cy: 'Mae “{importHistory}” yn dangos canlyniad pob mewnforiad. Gall Perchnogion a Gweinyddwyr ddewis “{undo}” yno a gweld yr hyn y gellir ei ddadwneud cyn i hynny ddigwydd.',
    },

  'Import: a row needs correction': {
    ru: 'Импорт: строку нужно исправить',
    uk: 'Імпорт: рядок треба виправити',
    pl: 'Import: wiersz wymaga poprawki',
    de: 'Import: Eine Zeile muss korrigiert werden',
    cy: 'Mewnforio: mae angen cywiro rhes',
  },
  'If an email address is not valid, choose “{blank}” beside that row, check the updated preview and import the clients. No other field changes, and your file stays as it is.':
    {
      ru: 'Если адрес почты неверный, нажмите «{blank}» рядом со строкой, проверьте обновлённый список и импортируйте клиентов. Другие поля не изменятся, и ваш файл останется прежним.',
      uk: 'Якщо адреса пошти неправильна, натисніть «{blank}» поруч із рядком, перевірте оновлений список та імпортуйте клієнтів. Інші поля не зміняться, і ваш файл залишиться таким самим.',
      pl: 'Jeśli adres e-mail jest nieprawidłowy, wybierz „{blank}” przy tym wierszu, sprawdź odświeżony podgląd i zaimportuj klientów. Inne pola się nie zmienią, a plik pozostanie taki sam.',
      de: 'Ist eine E-Mail-Adresse ungültig, wählen Sie neben der Zeile „{blank}“, prüfen Sie die neue Vorschau und importieren Sie die Kunden. Kein anderes Feld ändert sich, und Ihre Datei bleibt, wie sie ist.',
      cy: 'Os nad yw cyfeiriad e-bost yn ddilys, dewiswch “{blank}” wrth ymyl y rhes, gwiriwch y rhagolwg newydd a mewnforiwch y cleientiaid. Nid oes maes arall yn newid, ac mae’ch ffeil yn aros fel y mae.',
    },
  'The row number counts the heading row of your file. An error about the number of columns usually means a comma without quotation marks or the wrong separator: check “{layout}”, or correct the list in the program that it comes from.':
    {
      ru: 'Номер строки считается вместе со строкой заголовков. Ошибка в числе столбцов обычно означает запятую без кавычек или не тот разделитель: проверьте «{layout}» или исправьте список в программе, из которой он взят.',
      uk: 'Номер рядка рахується разом із рядком заголовків. Помилка в кількості стовпців зазвичай означає кому без лапок або не той роздільник: перевірте «{layout}» або виправте список у програмі, з якої він узятий.',
      pl: 'Numer wiersza liczy się razem z wierszem nagłówków. Błąd liczby kolumn zwykle oznacza przecinek bez cudzysłowu lub zły znak rozdzielający: sprawdź „{layout}” albo popraw listę w programie, z którego pochodzi.',
      de: 'Die Zeilennummer zählt die Kopfzeile Ihrer Datei mit. Ein Fehler bei der Zahl der Spalten bedeutet meist ein Komma ohne Anführungszeichen oder ein falsches Trennzeichen: Prüfen Sie „{layout}“ oder korrigieren Sie die Liste in dem Programm, aus dem sie stammt.',
      cy: 'Mae rhif y rhes yn cyfrif rhes benawdau’ch ffeil. Mae gwall yn nifer y colofnau fel arfer yn golygu coma heb ddyfynodau neu’r gwahanydd anghywir: gwiriwch “{layout}”, neu cywirwch y rhestr yn y rhaglen y daw ohoni.',
    },
  'A client needs no email address: None, null and n/a count as blank. Correct any other address that is not valid, or choose “{blank}”. Never guess one.':
    {
      ru: 'Адрес почты клиенту не обязателен: None, null и n/a считаются пустыми. Любой другой неверный адрес исправьте или нажмите «{blank}». Никогда не угадывайте адрес.',
      uk: 'Адреса пошти клієнту не обов’язкова: None, null і n/a вважаються порожніми. Будь-яку іншу неправильну адресу виправте або натисніть «{blank}». Ніколи не вгадуйте адресу.',
      pl: 'Klient nie musi mieć adresu e-mail: None, null i n/a liczą się jako puste. Każdy inny nieprawidłowy adres popraw albo wybierz „{blank}”. Nigdy nie zgaduj adresu.',
      de: 'Ein Kunde braucht keine E-Mail-Adresse: None, null und n/a gelten als leer. Korrigieren Sie jede andere ungültige Adresse oder wählen Sie „{blank}“. Raten Sie nie.',
      cy: 'Nid oes angen cyfeiriad e-bost ar gleient: mae None, null ac n/a yn cyfrif fel gwag. Cywirwch unrhyw gyfeiriad arall nad yw’n ddilys, neu dewiswch “{blank}”. Peidiwch byth â dyfalu.',
    },
  'Tick “{validOnly}” to leave out the rows with errors. The result says how many were not imported. Correct them in your file and import it again with “{skip}”.':
    {
      ru: 'Отметьте «{validOnly}», чтобы пропустить строки с ошибками. В итоге будет сказано, сколько строк не импортировано. Исправьте их в файле и импортируйте его снова с выбором «{skip}».',
      uk: 'Позначте «{validOnly}», щоб пропустити рядки з помилками. У підсумку буде сказано, скільки рядків не імпортовано. Виправте їх у файлі та імпортуйте його знову з вибором «{skip}».',
      pl: 'Zaznacz „{validOnly}”, aby pominąć wiersze z błędami. Wynik pokaże, ilu nie zaimportowano. Popraw je w pliku i zaimportuj go ponownie z opcją „{skip}”.',
      de: 'Kreuzen Sie „{validOnly}“ an, um Zeilen mit Fehlern auszulassen. Das Ergebnis sagt, wie viele nicht importiert wurden. Korrigieren Sie diese in Ihrer Datei und importieren Sie sie noch einmal mit „{skip}“.',
      cy: 'Ticiwch “{validOnly}” i adael y rhesi â gwallau allan. Mae’r canlyniad yn dweud faint na chawsant eu mewnforio. Cywirwch nhw yn eich ffeil a’i mewnforio eto gyda “{skip}”.',
    },

  'Create, repeat and correct an invoice': {
    ru: 'Создать, повторить и исправить счёт',
    uk: 'Створити, повторити й виправити рахунок',
    pl: 'Tworzenie, powtarzanie i korygowanie faktury',
    de: 'Rechnung erstellen, wiederholen und korrigieren',
    cy: 'Creu, ailadrodd a chywiro anfoneb',
  },
  'Open “{documents}”, choose “{newInvoice}” and then a client. If you have no clients yet, enter the client’s details and choose “{saveContinue}”.':
    {
      ru: 'Откройте раздел «{documents}», нажмите «{newInvoice}» и выберите клиента. Если клиентов ещё нет, внесите данные клиента и нажмите «{saveContinue}».',
      uk: 'Відкрийте розділ «{documents}», натисніть «{newInvoice}» і виберіть клієнта. Якщо клієнтів ще немає, внесіть дані клієнта й натисніть «{saveContinue}».',
      pl: 'Otwórz stronę „{documents}”, wybierz „{newInvoice}”, a potem klienta. Jeśli nie masz jeszcze klientów, wpisz dane klienta i wybierz „{saveContinue}”.',
      de: 'Öffnen Sie „{documents}“, wählen Sie „{newInvoice}“ und dann einen Kunden. Haben Sie noch keine Kunden, geben Sie die Angaben des Kunden ein und wählen Sie „{saveContinue}“.',
      cy: 'Agorwch “{documents}”, dewiswch “{newInvoice}” ac yna gleient. Os nad oes gennych gleientiaid eto, rhowch fanylion y cleient a dewiswch “{saveContinue}”.',
    },
  'Enter the dates, description, quantity and unit price. “{savePreview}” saves a draft. Check the total, VAT, discount and payment details.':
    {
      ru: 'Укажите даты, описание, количество и цену за единицу. «{savePreview}» сохраняет черновик. Проверьте итог, НДС, скидку и данные для оплаты.',
      uk: 'Укажіть дати, опис, кількість і ціну за одиницю. «{savePreview}» зберігає чернетку. Перевірте підсумок, ПДВ, знижку й дані для оплати.',
      pl: 'Wpisz daty, opis, ilość i cenę jednostkową. „{savePreview}” zapisuje wersję roboczą. Sprawdź sumę, VAT, rabat i dane do płatności.',
      de: 'Geben Sie Daten, Beschreibung, Menge und Einzelpreis ein. „{savePreview}“ speichert einen Entwurf. Prüfen Sie Summe, MwSt., Rabatt und Zahlungsangaben.',
      cy: 'Rhowch y dyddiadau, y disgrifiad, y nifer a’r pris uned. Mae “{savePreview}” yn cadw drafft. Gwiriwch y cyfanswm, y TAW, y gostyngiad a’r manylion talu.',
    },
  'Choose “{issue}”. If required details are missing, complete them there, or choose “{keepDraft}” and finish later.': {
    ru: 'Нажмите «{issue}». Если не хватает обязательных данных, внесите их там же или нажмите «{keepDraft}» и закончите позже.',
    uk: 'Натисніть «{issue}». Якщо бракує обов’язкових даних, внесіть їх там само або натисніть «{keepDraft}» і закінчіть пізніше.',
    pl: 'Wybierz „{issue}”. Jeśli brakuje wymaganych danych, uzupełnij je od razu albo wybierz „{keepDraft}” i dokończ później.',
    de: 'Wählen Sie „{issue}“. Fehlen nötige Angaben, ergänzen Sie sie dort, oder wählen Sie „{keepDraft}“ und machen Sie später weiter.',
    cy: 'Dewiswch “{issue}”. Os oes manylion gofynnol ar goll, llenwch nhw yno, neu dewiswch “{keepDraft}” a gorffennwch yn nes ymlaen.',
  },
  '“{issueNow}” gives the invoice its permanent number. If only optional details are missing, choose “{anyway}”. “{savePdf}” saves a copy. Sending it to the client is a separate step.':
    {
      ru: '«{issueNow}» присваивает счёту постоянный номер. Если не хватает только необязательных данных, нажмите «{anyway}». «{savePdf}» сохраняет копию. Отправка клиенту — отдельный шаг.',
      uk: '«{issueNow}» присвоює рахунку постійний номер. Якщо бракує лише необов’язкових даних, натисніть «{anyway}». «{savePdf}» зберігає копію. Надсилання клієнту — окремий крок.',
      pl: '„{issueNow}” nadaje fakturze stały numer. Jeśli brakuje tylko danych opcjonalnych, wybierz „{anyway}”. „{savePdf}” zapisuje kopię. Wysłanie do klienta to osobny krok.',
      de: '„{issueNow}“ gibt der Rechnung ihre endgültige Nummer. Fehlen nur optionale Angaben, wählen Sie „{anyway}“. „{savePdf}“ speichert eine Kopie. Das Senden an den Kunden ist ein eigener Schritt.',
      cy: 'Mae “{issueNow}” yn rhoi ei rhif parhaol i’r anfoneb. Os mai dim ond manylion dewisol sydd ar goll, dewiswch “{anyway}”. Mae “{savePdf}” yn cadw copi. Cam ar wahân yw ei hanfon at y cleient.',
    },
  'For similar work, start a new invoice, choose the client and then “{repeat}” where it is offered. Check the new dates and hours.': {
    ru: 'Для похожей работы начните новый счёт, выберите клиента и нажмите «{repeat}», если эта кнопка есть. Проверьте новые даты и часы.',
    uk: 'Для схожої роботи почніть новий рахунок, виберіть клієнта й натисніть «{repeat}», якщо ця кнопка є. Перевірте нові дати й години.',
    pl: 'Przy podobnej pracy zacznij nową fakturę, wybierz klienta, a potem „{repeat}”, jeśli jest dostępne. Sprawdź nowe daty i godziny.',
    de: 'Bei ähnlicher Arbeit beginnen Sie eine neue Rechnung, wählen den Kunden und dann „{repeat}“, wo es angeboten wird. Prüfen Sie die neuen Daten und Stunden.',
    cy: 'Ar gyfer gwaith tebyg, dechreuwch anfoneb newydd, dewiswch y cleient ac yna “{repeat}” lle cynigir hynny. Gwiriwch y dyddiadau a’r oriau newydd.',
  },
  'A quote proposes a price; it has its own numbers and asks for no payment. To change an issued invoice, open it and choose “{editInvoice}” or “{correct}”. The earlier version is kept. Read the warning and tell your client about the correction.':
    {
      ru: 'В предложении вы называете цену; у него своя нумерация, и оплаты оно не требует. Чтобы изменить выставленный счёт, откройте его и нажмите «{editInvoice}» или «{correct}». Прежняя версия сохранится. Прочитайте предупреждение и сообщите клиенту об исправлении.',
      uk: 'Пропозиція називає ціну; вона має свою нумерацію й не вимагає оплати. Щоб змінити виставлений рахунок, відкрийте його й натисніть «{editInvoice}» або «{correct}». Попередня версія збережеться. Прочитайте попередження й повідомте клієнта про виправлення.',
      pl: 'Oferta proponuje cenę; ma własną numerację i nie jest podstawą zapłaty. Aby zmienić wystawioną fakturę, otwórz ją i wybierz „{editInvoice}” lub „{correct}”. Wcześniejsza wersja zostaje. Przeczytaj ostrzeżenie i powiadom klienta o korekcie.',
      de: 'Ein Angebot nennt einen Preis; es hat eigene Nummern und verlangt keine Zahlung. Um eine ausgestellte Rechnung zu ändern, öffnen Sie sie und wählen „{editInvoice}“ oder „{correct}“. Die frühere Fassung bleibt erhalten. Lesen Sie den Hinweis und sagen Sie Ihrem Kunden von der Korrektur.',
      cy: 'Mae dyfynbris yn cynnig pris; mae ganddo ei rifau ei hun ac nid yw’n gofyn am daliad. I newid anfoneb a gyhoeddwyd, agorwch hi a dewiswch “{editInvoice}” neu “{correct}”. Cedwir y fersiwn flaenorol. Darllenwch y rhybudd a dywedwch wrth eich cleient am y cywiriad.',
    },

  'Delete or mark inactive': {
    ru: 'Удалить или сделать неактивным',
    uk: 'Видалити або зробити неактивним',
    pl: 'Usunąć czy oznaczyć jako nieaktywne',
    de: 'Löschen oder als inaktiv markieren',
    cy: 'Dileu neu farcio’n anweithredol',
  },
  'Clients: choose “{delete}” on one client, or tick several and choose “{deleteSelected}”, then confirm once with your login password. Their invoices and payments are kept. “{markInactive}” keeps a client under the filter “{inactive}”.':
    {
      ru: 'Клиенты: нажмите «{delete}» у одного клиента или отметьте нескольких и нажмите «{deleteSelected}», затем один раз подтвердите паролем для входа. Их счета и платежи сохраняются. «{markInactive}» оставляет клиента в фильтре «{inactive}».',
      uk: 'Клієнти: натисніть «{delete}» в одного клієнта або позначте кількох і натисніть «{deleteSelected}», потім один раз підтвердьте паролем для входу. Їхні рахунки й платежі зберігаються. «{markInactive}» залишає клієнта у фільтрі «{inactive}».',
      pl: 'Klienci: wybierz „{delete}” przy jednym kliencie albo zaznacz kilku i wybierz „{deleteSelected}”, a potem potwierdź raz hasłem logowania. Ich faktury i płatności zostają. „{markInactive}” pozostawia klienta w filtrze „{inactive}”.',
      de: 'Kunden: Wählen Sie bei einem Kunden „{delete}“, oder haken Sie mehrere an und wählen Sie „{deleteSelected}“; bestätigen Sie einmal mit Ihrem Anmeldepasswort. Ihre Rechnungen und Zahlungen bleiben erhalten. „{markInactive}“ behält einen Kunden unter dem Filter „{inactive}“.',
      cy: 'Cleientiaid: dewiswch “{delete}” ar un cleient, neu ticiwch sawl un a dewiswch “{deleteSelected}”, yna cadarnhewch unwaith gyda’ch cyfrinair mewngofnodi. Cedwir eu hanfonebau a’u taliadau. Mae “{markInactive}” yn cadw cleient o dan yr hidlydd “{inactive}”.',
    },
  'Invoices: “{delete}” moves a draft to “{deleted}”, where you choose “{restore}” or “{purge}”. Nothing there goes by itself unless you turn on automatic cleanup. Issued invoices cannot be deleted: correct or cancel them. Deleting a draft refunds no payment.':
    {
      ru: 'Счета: «{delete}» переносит черновик в «{deleted}», где можно нажать «{restore}» или «{purge}». Само оттуда ничего не исчезает, если вы не включите автоматическую очистку. Выставленные счета удалить нельзя: исправьте или аннулируйте их. Удаление черновика не возвращает платёж.',
      uk: 'Рахунки: «{delete}» переносить чернетку в «{deleted}», де можна натиснути «{restore}» або «{purge}». Само звідти нічого не зникає, якщо ви не ввімкнете автоматичне очищення. Виставлені рахунки видалити не можна: виправте або анулюйте їх. Видалення чернетки не повертає грошей.',
      pl: 'Faktury: „{delete}” przenosi wersję roboczą do „{deleted}”, gdzie wybierasz „{restore}” lub „{purge}”. Nic stamtąd nie znika samo, dopóki nie włączysz automatycznego porządkowania. Wystawionych faktur nie można usunąć: popraw je lub anuluj. Usunięcie wersji roboczej nie zwraca płatności.',
      de: 'Rechnungen: „{delete}“ verschiebt einen Entwurf nach „{deleted}“, wo Sie „{restore}“ oder „{purge}“ wählen. Von selbst verschwindet dort nichts, solange Sie das automatische Löschen nicht einschalten. Ausgestellte Rechnungen lassen sich nicht löschen: Korrigieren oder stornieren Sie sie. Wer einen Entwurf löscht, erstattet keine Zahlung.',
      cy: 'Anfonebau: mae “{delete}” yn symud drafft i “{deleted}”, lle dewiswch “{restore}” neu “{purge}”. Nid oes dim yn diflannu oddi yno ohono’i hun oni bai eich bod yn troi tacluso awtomatig ymlaen. Ni ellir dileu anfonebau a gyhoeddwyd: cywirwch neu canslwch nhw. Nid yw dileu drafft yn ad-dalu taliad.',
    },

  'Selecting clients and inactive clients': {
    ru: 'Выбор клиентов и неактивные клиенты',
    uk: 'Вибір клієнтів і неактивні клієнти',
    pl: 'Zaznaczanie klientów i klienci nieaktywni',
    de: 'Kunden auswählen und inaktive Kunden',
    cy: 'Dewis cleientiaid a chleientiaid anweithredol',
  },
  '“{selectShown}” ticks only the clients that are shown. A new search or filter drops hidden clients from the selection. “{selectEvery}” clears the search, then ticks all clients, active and inactive.':
    {
      ru: '«{selectShown}» отмечает только клиентов на экране. При новом поиске или фильтре скрытые клиенты выпадают из выбора. «{selectEvery}» очищает поиск и отмечает всех клиентов, активных и неактивных.',
      uk: '«{selectShown}» позначає лише клієнтів на екрані. За нового пошуку чи фільтра приховані клієнти випадають із вибору. «{selectEvery}» очищає пошук і позначає всіх клієнтів, активних і неактивних.',
      pl: '„{selectShown}” zaznacza tylko widocznych klientów. Nowe wyszukiwanie lub filtr usuwa ukrytych klientów z zaznaczenia. „{selectEvery}” czyści wyszukiwanie i zaznacza wszystkich klientów, aktywnych i nieaktywnych.',
      de: '„{selectShown}“ hakt nur die angezeigten Kunden an. Bei einer neuen Suche oder einem neuen Filter fallen ausgeblendete Kunden aus der Auswahl. „{selectEvery}“ leert die Suche und hakt dann alle Kunden an, aktive und inaktive.',
      cy: 'Mae “{selectShown}” yn ticio’r cleientiaid a ddangosir yn unig. Mae chwiliad neu hidlydd newydd yn tynnu cleientiaid cudd o’r dewis. Mae “{selectEvery}” yn clirio’r chwiliad, yna’n ticio pob cleient, gweithredol ac anweithredol.',
    },
  'Choose “{markInactive}” for clients that you no longer serve, with a note if you like. “{show}” → “{inactive}” finds them, and “{makeActive}” brings them back. Deleting a client does not delete their invoices.':
    {
      ru: 'Нажмите «{markInactive}» для клиентов, с которыми больше не работаете; можно добавить заметку. «{show}» → «{inactive}» находит их, а «{makeActive}» возвращает. Удаление клиента не удаляет его счетов.',
      uk: 'Натисніть «{markInactive}» для клієнтів, з якими більше не працюєте; можна додати нотатку. «{show}» → «{inactive}» знаходить їх, а «{makeActive}» повертає. Видалення клієнта не видаляє його рахунків.',
      pl: 'Wybierz „{markInactive}” dla klientów, których już nie obsługujesz; możesz dodać notatkę. „{show}” → „{inactive}” ich znajduje, a „{makeActive}” przywraca. Usunięcie klienta nie usuwa jego faktur.',
      de: 'Wählen Sie „{markInactive}“ für Kunden, für die Sie nicht mehr arbeiten, auf Wunsch mit einer Notiz. „{show}“ → „{inactive}“ findet sie, und „{makeActive}“ holt sie zurück. Wer einen Kunden löscht, löscht nicht dessen Rechnungen.',
      cy: 'Dewiswch “{markInactive}” ar gyfer cleientiaid nad ydych yn gweithio iddynt mwyach, gyda nodyn os dymunwch. Mae “{show}” → “{inactive}” yn dod o hyd iddynt, a “{makeActive}” yn dod â nhw’n ôl. Nid yw dileu cleient yn dileu ei anfonebau.',
    },

  'Payments and unpaid invoices': {
    ru: 'Платежи и неоплаченные счета',
    uk: 'Платежі й неоплачені рахунки',
    pl: 'Płatności i nieopłacone faktury',
    de: 'Zahlungen und unbezahlte Rechnungen',
    cy: 'Taliadau ac anfonebau heb eu talu',
  },
  'Choose “{recordPayment}” only after the money has arrived. Part payments reduce the amount due. “{unpaid}” shows what is owed by client and invoice: amber is overdue, red is 60 or more days overdue.':
    {
      ru: 'Нажимайте «{recordPayment}» только после того, как деньги пришли. Частичная оплата уменьшает остаток к оплате. «{unpaid}» показывает долги по клиентам и счетам: жёлтый — просрочено, красный — просрочено на 60 дней и больше.',
      uk: 'Натискайте «{recordPayment}» лише після того, як гроші надійшли. Часткова оплата зменшує залишок до сплати. «{unpaid}» показує борги за клієнтами й рахунками: жовтим — прострочені, червоним — прострочені на 60 днів і більше.',
      pl: 'Wybierz „{recordPayment}” dopiero wtedy, gdy pieniądze wpłyną. Wpłaty częściowe zmniejszają kwotę do zapłaty. „{unpaid}” pokazuje zaległości według klientów i faktur: kolor żółty to po terminie, czerwony to 60 dni po terminie lub więcej.',
      de: 'Wählen Sie „{recordPayment}“ erst, wenn das Geld da ist. Teilzahlungen verringern den offenen Betrag. „{unpaid}“ zeigt nach Kunden und Rechnungen, was offen ist: Gelb ist überfällig, Rot ist seit 60 oder mehr Tagen überfällig.',
      cy: 'Dim ond ar ôl i’r arian gyrraedd y dylech ddewis “{recordPayment}”. Mae taliadau rhannol yn lleihau’r swm sy’n weddill. Mae “{unpaid}” yn dangos yr hyn sy’n ddyledus fesul cleient ac anfoneb: ystyr ambr yw hwyr, ac ystyr coch yw 60 diwrnod neu fwy yn hwyr.',
    },
  'Whether an invoice is paid and whether it was sent are two things. Saving a PDF or opening an email draft does not mark it as sent. If you sent it outside the program, choose “{markSent}”.':
    {
      ru: 'Оплачен ли счёт и отправлен ли он — разные вещи. Сохранение PDF или открытие черновика письма не отмечает счёт как отправленный. Если вы отправили его не из программы, нажмите «{markSent}».',
      uk: 'Чи оплачено рахунок і чи надіслано його — різні речі. Збереження PDF або відкриття чернетки листа не позначає рахунок як надісланий. Якщо ви надіслали його не через програму, натисніть «{markSent}».',
      pl: 'Opłacenie faktury i jej wysłanie to dwie różne rzeczy. Zapisanie PDF lub otwarcie szkicu wiadomości nie oznacza jej jako wysłanej. Jeśli wysyłasz ją poza programem, wybierz „{markSent}”.',
      de: 'Ob eine Rechnung bezahlt ist und ob sie gesendet wurde, ist zweierlei. Wer ein PDF speichert oder einen E-Mail-Entwurf öffnet, markiert sie nicht als gesendet. Haben Sie sie außerhalb des Programms gesendet, wählen Sie „{markSent}“.',
      cy: 'Dau beth gwahanol yw a dalwyd anfoneb ac a anfonwyd hi. Nid yw cadw PDF neu agor drafft e-bost yn ei marcio fel un a anfonwyd. Os anfonoch hi y tu allan i’r rhaglen, dewiswch “{markSent}”.',
    },

  'Workers, hours and private invoice details': {
    ru: 'Работники, часы и внутренние данные счёта',
    uk: 'Працівники, години та внутрішні дані рахунку',
    pl: 'Pracownicy, godziny i wewnętrzne dane faktury',
    de: 'Mitarbeiter, Stunden und interne Angaben zur Rechnung',
    cy: 'Gweithwyr, oriau a manylion anfoneb preifat',
  },
  'Choose “{addWorker}” and enter the rate, employment details and holiday pattern. Record dated hours in the profile with “{recordHours}”, or assign workers and their actual hours inside an invoice, under “{privateWorkers}”. The client’s PDF never shows them.':
    {
      ru: 'Нажмите «{addWorker}» и укажите ставку, условия работы и порядок отпуска. Записывайте часы по датам в карточке кнопкой «{recordHours}» или назначайте работников и их часы внутри счёта, в разделе «{privateWorkers}». В PDF клиента их никогда нет.',
      uk: 'Натисніть «{addWorker}» і вкажіть ставку, умови роботи й порядок відпустки. Записуйте години за датами в картці кнопкою «{recordHours}» або призначайте працівників та їхні години в самому рахунку, у розділі «{privateWorkers}». У PDF клієнта їх ніколи немає.',
      pl: 'Wybierz „{addWorker}” i wpisz stawkę, dane zatrudnienia i rodzaj urlopu. Godziny z datami zapisuj w profilu przyciskiem „{recordHours}” albo przypisz pracowników i ich godziny w fakturze, w sekcji „{privateWorkers}”. PDF klienta nigdy ich nie pokazuje.',
      de: 'Wählen Sie „{addWorker}“ und geben Sie Stundenlohn, Beschäftigung und Urlaubsregelung ein. Erfassen Sie Stunden mit Datum im Profil mit „{recordHours}“, oder ordnen Sie Mitarbeiter und ihre Stunden in einer Rechnung zu, unter „{privateWorkers}“. Das PDF des Kunden zeigt sie nie.',
      cy: 'Dewiswch “{addWorker}” a rhowch y gyfradd, manylion cyflogaeth a’r patrwm gwyliau. Cofnodwch oriau â dyddiad yn y proffil gyda “{recordHours}”, neu neilltuwch weithwyr a’u horiau y tu mewn i anfoneb, o dan “{privateWorkers}”. Nid yw PDF y cleient byth yn eu dangos.',
    },
  '“{openProfile}” shows recorded hours, payments and the share of invoiced revenue. That share and the pay and tax calculators are estimates. A worker’s statement is for your own use: it is no PAYE payslip and no report to HMRC.':
    {
      ru: '«{openProfile}» показывает записанные часы, выплаты и долю выручки по счетам. Эта доля, как и калькуляторы зарплаты и налогов, даёт приблизительный расчёт. Отчёт о работнике только для вас: это не расчётный листок PAYE и не отчёт для HMRC.',
      uk: '«{openProfile}» показує записані години, виплати й частку у виручці за рахунками. Ця частка, як і калькулятори зарплати та податків, дає приблизний розрахунок. Звіт про працівника лише для вас: це не розрахунковий листок PAYE і не звіт для HMRC.',
      pl: '„{openProfile}” pokazuje zapisane godziny, wypłaty i udział w zafakturowanym przychodzie. Ten udział oraz kalkulatory płac i podatków to szacunki. Zestawienie pracownika jest na własny użytek: to nie odcinek wypłaty PAYE ani raport do HMRC.',
      de: '„{openProfile}“ zeigt erfasste Stunden, Zahlungen und den Anteil am fakturierten Umsatz. Dieser Anteil und die Rechner für Lohn und Steuer sind Schätzungen. Die Aufstellung eines Mitarbeiters ist für Sie selbst: Sie ist kein Lohnzettel für PAYE und keine Meldung an HMRC.',
      cy: 'Mae “{openProfile}” yn dangos oriau a gofnodwyd, taliadau a’r gyfran o’r refeniw a anfonebwyd. Amcangyfrifon yw’r gyfran honno a’r cyfrifianellau cyflog a threth. At eich defnydd eich hun y mae datganiad gweithiwr: nid slip cyflog TWE (PAYE) nac adroddiad i CThEF (HMRC) mohono.',
    },
  'Under “{editProfile} → {payPeriods}”, set the day on which the week ends, or the day on which the month starts (1–28), as the contract says. Changed periods need a new review. Saved wages and invoice amounts are never rewritten.':
    {
      ru: 'В разделе «{editProfile} → {payPeriods}» укажите день окончания недели или день начала месяца (1–28), как в договоре. Изменённые периоды нужно проверить заново. Сохранённые зарплаты и суммы счетов никогда не переписываются.',
      uk: 'У розділі «{editProfile} → {payPeriods}» укажіть день закінчення тижня або день початку місяця (1–28), як у договорі. Змінені періоди треба перевірити знову. Збережені зарплати й суми рахунків ніколи не переписуються.',
      pl: 'W sekcji „{editProfile} → {payPeriods}” ustaw dzień końca tygodnia lub dzień początku miesiąca (1–28), zgodnie z umową. Zmienione okresy trzeba sprawdzić ponownie. Zapisane wypłaty i kwoty faktur nigdy się nie zmieniają.',
      de: 'Legen Sie unter „{editProfile} → {payPeriods}“ fest, an welchem Tag die Woche endet oder der Monat beginnt (1–28), wie es im Vertrag steht. Geänderte Zeiträume müssen neu geprüft werden. Gespeicherte Löhne und Rechnungsbeträge werden nie umgeschrieben.',
      cy: 'O dan “{editProfile} → {payPeriods}”, gosodwch y diwrnod y daw’r wythnos i ben, neu’r diwrnod y mae’r mis yn dechrau (1–28), fel y dywed y contract. Mae angen adolygu cyfnodau a newidiwyd eto. Nid yw cyflogau na symiau anfonebau a gadwyd byth yn cael eu hailysgrifennu.',
    },
  'For irregular hours, enter under “{payPeriods}” the yearly holiday cap in hours that you have checked, and confirm the standard case before you rely on the balance. Sickness, family leave, carry-over and better contracts need an adjusted calculation. An unknown cap never means unlimited holiday.':
    {
      ru: 'При нерегулярных часах укажите в разделе «{payPeriods}» проверенный годовой предел отпуска в часах и подтвердите обычный случай, прежде чем полагаться на остаток. Болезнь, семейный отпуск, перенос дней и особые договоры требуют отдельного расчёта. Неизвестный предел не означает отпуск без ограничений.',
      uk: 'За нерегулярних годин укажіть у розділі «{payPeriods}» перевірену річну межу відпустки в годинах і підтвердьте звичайний випадок, перш ніж покладатися на залишок. Хвороба, сімейна відпустка, перенесення днів та особливі договори потребують окремого розрахунку. Невідома межа не означає відпустку без обмежень.',
      pl: 'Przy nieregularnych godzinach wpisz w sekcji „{payPeriods}” sprawdzony roczny limit urlopu w godzinach i potwierdź, że to zwykły przypadek, zanim zaufasz wyliczeniu. Choroba, urlop rodzinny, przeniesienie i korzystniejsze umowy wymagają osobnego obliczenia. Nieznany limit nigdy nie oznacza urlopu bez ograniczeń.',
      de: 'Bei unregelmäßigen Stunden geben Sie unter „{payPeriods}“ die geprüfte Obergrenze des Jahresurlaubs in Stunden ein und bestätigen den Normalfall, bevor Sie sich auf den Resturlaub verlassen. Krankheit, Elternzeit, Übertrag und bessere Verträge brauchen eine eigene Berechnung. Eine unbekannte Obergrenze heißt nie unbegrenzter Urlaub.',
      cy: 'Ar gyfer oriau afreolaidd, rhowch o dan “{payPeriods}” yr uchafswm gwyliau blynyddol mewn oriau a wiriwyd gennych, a chadarnhewch yr achos safonol cyn dibynnu ar y gwyliau sy’n weddill. Mae angen cyfrifiad wedi’i addasu ar gyfer salwch, absenoldeb teulu, cario drosodd a chontractau gwell. Nid yw uchafswm anhysbys byth yn golygu gwyliau diderfyn.',
    },
  '“{holidayPay}” opens a table of complete weeks and changes no records. Enter eligible gross pay and mark unpaid, sickness and family weeks. Add earlier weeks until 52 count, within 104 weeks or the time employed, if that is shorter. If weeks are missing, there is no average. Net payments are never used.':
    {
      ru: '«{holidayPay}» открывает таблицу полных недель и не меняет записей. Внесите учитываемую зарплату до вычетов и отметьте недели без оплаты, болезни и семейного отпуска. Добавляйте более ранние недели, пока не наберётся 52, в пределах 104 недель или срока работы, если он короче. Если недель не хватает, среднего не будет. Выплаты на руки в расчёт не берутся.',
      uk: '«{holidayPay}» відкриває таблицю повних тижнів і не змінює записів. Внесіть нараховану зарплату до утримань і позначте неоплачувані, лікарняні та сімейні тижні. Додавайте попередні тижні, доки не набереться 52, у межах 104 тижнів або часу роботи у вас, якщо він коротший. Якщо тижнів бракує, середнього не буде. Виплати на руки ніколи не беруться.',
      pl: '„{holidayPay}” otwiera tabelę pełnych tygodni i nie zmienia danych. Wpisz uwzględniane wynagrodzenie brutto i zaznacz tygodnie bezpłatne, chorobowe i rodzinne. Dodawaj wcześniejsze tygodnie, aż będą 52 zaliczone, w granicach 104 tygodni lub okresu zatrudnienia, jeśli jest krótszy. Gdy tygodni brakuje, nie ma średniej. Wypłaty netto nigdy się nie liczą.',
      de: '„{holidayPay}“ öffnet eine Tabelle ganzer Wochen und ändert keine Daten. Geben Sie den anrechenbaren Bruttolohn ein und markieren Sie unbezahlte Wochen, Krankheit und Elternzeit. Ergänzen Sie frühere Wochen, bis 52 zählen, innerhalb von 104 Wochen oder der Beschäftigungszeit, wenn diese kürzer ist. Fehlen Wochen, gibt es keinen Durchschnitt. Nettozahlungen zählen nie.',
      cy: 'Mae “{holidayPay}” yn agor tabl o wythnosau cyfan ac nid yw’n newid cofnodion. Rhowch y cyflog gros cymwys a marciwch wythnosau di-dâl, salwch a theulu. Ychwanegwch wythnosau cynharach nes bod 52 yn cyfrif, o fewn 104 wythnos neu gyfnod y gyflogaeth, os yw’n fyrrach. Os oes wythnosau ar goll, nid oes cyfartaledd. Ni ddefnyddir taliadau net byth.',
    },
  '“{settings}” has “{raiseRates}”, by a fixed amount or a percentage, for the active workers or clients that you choose. Check names, old and new rates, then choose “{applyRates}”. If anything changes after the preview, preview again. A planned increase runs once on its day or at the next login. Earlier amounts stay as recorded.':
    {
      ru: 'На странице «{settings}» есть раздел «{raiseRates}»: на сумму или на процент, для выбранных активных работников или клиентов. Проверьте имена, старые и новые ставки, затем нажмите «{applyRates}». Если после просмотра что-то изменилось, откройте просмотр снова. Запланированное повышение срабатывает один раз: в свой день или при следующем входе. Прежние суммы остаются как были.',
      uk: 'На сторінці «{settings}» є розділ «{raiseRates}»: на суму або на відсоток, для вибраних активних працівників чи клієнтів. Перевірте імена, старі й нові ставки, потім натисніть «{applyRates}». Якщо після перегляду щось змінилося, відкрийте перегляд знову. Заплановане підвищення спрацьовує один раз: у свій день або під час наступного входу. Попередні суми залишаються як були.',
      pl: 'Na stronie „{settings}” jest sekcja „{raiseRates}”: o kwotę lub procent, dla wybranych aktywnych pracowników lub klientów. Sprawdź nazwiska, stare i nowe stawki, a potem wybierz „{applyRates}”. Jeśli po podglądzie coś się zmieni, zrób go ponownie. Zaplanowana podwyżka działa raz, w swoim dniu lub przy następnym logowaniu. Wcześniejsze kwoty pozostają bez zmian.',
      de: 'Unter „{settings}“ steht „{raiseRates}“: um einen festen Betrag oder Prozentsatz, für ausgewählte aktive Mitarbeiter oder Kunden. Prüfen Sie Namen, alte und neue Stundensätze und wählen Sie „{applyRates}“. Ändert sich nach der Vorschau etwas, rufen Sie sie neu auf. Eine geplante Erhöhung gilt einmal, an ihrem Tag oder bei der nächsten Anmeldung. Frühere Beträge bleiben, wie sie erfasst sind.',
      cy: 'Mae “{raiseRates}” yn “{settings}”, yn ôl swm penodol neu ganran, ar gyfer y gweithwyr neu’r cleientiaid gweithredol a ddewiswch. Gwiriwch enwau, hen gyfraddau a rhai newydd, yna dewiswch “{applyRates}”. Os bydd unrhyw beth yn newid ar ôl y rhagolwg, gwnewch ragolwg eto. Mae codiad a gynlluniwyd yn digwydd unwaith, ar ei ddiwrnod neu wrth fewngofnodi nesaf. Mae symiau cynharach yn aros fel y’u cofnodwyd.',
    },

  'Send email now or later': {
    ru: 'Отправить письмо сейчас или позже',
    uk: 'Надіслати лист зараз або пізніше',
    pl: 'Wysłanie wiadomości teraz lub później',
    de: 'E-Mail jetzt oder später senden',
    cy: 'Anfon e-bost nawr neu’n hwyrach',
  },
  'In the preview you can type a subject for one message or for all selected ones, then choose “{updatePreview}”. If the subject stays blank, the saved template for invoices, quotes or reminders is used.':
    {
      ru: 'При просмотре можно ввести тему для одного письма или для всех выбранных, затем нажать «{updatePreview}». Если тема пуста, берётся сохранённый шаблон для счетов, предложений или напоминаний.',
      uk: 'Під час перегляду можна ввести тему для одного листа або для всіх вибраних, потім натиснути «{updatePreview}». Якщо тема порожня, береться збережений шаблон для рахунків, пропозицій або нагадувань.',
      pl: 'W podglądzie możesz wpisać temat jednej wiadomości lub wszystkich zaznaczonych, a potem wybrać „{updatePreview}”. Jeśli temat pozostanie pusty, użyty zostanie zapisany szablon faktury, oferty lub przypomnienia.',
      de: 'In der Vorschau können Sie einen Betreff für eine Nachricht oder für alle ausgewählten eingeben; wählen Sie dann „{updatePreview}“. Bleibt der Betreff leer, gilt die gespeicherte Vorlage für Rechnungen, Angebote oder Erinnerungen.',
      cy: 'Yn y rhagolwg gallwch deipio pwnc ar gyfer un neges neu’r holl rai a ddewiswyd, yna dewis “{updatePreview}”. Os yw’r pwnc yn aros yn wag, defnyddir y templed a gadwyd ar gyfer anfonebau, dyfynbrisiau neu nodiadau atgoffa.',
    },
  'Times are those of Europe/London. A missed message waits until you are logged in and online again: check the queue before you choose “{resume}”. An email that has been handed over cannot be called back.':
    {
      ru: 'Время указано по Лондону. Пропущенное письмо ждёт, пока вы снова войдёте и будете в сети: проверьте очередь, прежде чем нажать «{resume}». Переданное письмо отозвать нельзя.',
      uk: 'Час указано за Лондоном. Пропущений лист чекає, доки ви знову ввійдете й будете в мережі: перевірте чергу, перш ніж натиснути «{resume}». Переданий лист відкликати не можна.',
      pl: 'Godziny podano według czasu londyńskiego (Europe/London). Pominięta wiadomość czeka, aż znów się zalogujesz i będziesz online: sprawdź kolejkę, zanim wybierzesz „{resume}”. Przekazanej wiadomości nie można cofnąć.',
      de: 'Alle Uhrzeiten sind Londoner Zeit. Eine verpasste Nachricht wartet, bis Sie wieder angemeldet und online sind: Prüfen Sie die Warteschlange, bevor Sie „{resume}“ wählen. Eine übergebene E-Mail lässt sich nicht zurückrufen.',
      cy: 'Amser Llundain yw pob amser. Os collir amser anfon, bydd y neges yn aros nes eich bod wedi mewngofnodi ac ar-lein eto: gwiriwch y ciw cyn dewis “{resume}”. Ni ellir galw yn ôl e-bost sydd eisoes wedi’i drosglwyddo.',
    },
  'In “{setUpEmail}”, save the settings first, then choose “{testConnection}”. The test sends no email.': {
    ru: 'В окне «{setUpEmail}» сначала сохраните настройки, затем нажмите «{testConnection}». Проверка не отправляет писем.',
    uk: 'У вікні «{setUpEmail}» спершу збережіть налаштування, потім натисніть «{testConnection}». Перевірка не надсилає листів.',
    pl: 'W oknie „{setUpEmail}” najpierw zapisz ustawienia, a potem wybierz „{testConnection}”. Test nie wysyła żadnej wiadomości.',
    de: 'Speichern Sie unter „{setUpEmail}“ zuerst die Einstellungen und wählen Sie dann „{testConnection}“. Der Test sendet keine E-Mail.',
    cy: 'Yn “{setUpEmail}”, cadwch y gosodiadau yn gyntaf, yna dewiswch “{testConnection}”. Nid yw’r prawf yn anfon e-bost.',
  },
  'Confirming messages pauses the queue, including the new ones: choose “{resume}” in “{emailCentre}” to send them. A message on its way may still finish. If the result is unknown, the program does not try again by itself.':
    {
      ru: 'Подтверждение писем приостанавливает очередь вместе с новыми письмами: чтобы отправить их, нажмите «{resume}» на странице «{emailCentre}». Письмо, которое уже отправляется, может ещё уйти. Если исход неизвестен, программа сама не повторяет отправку.',
      uk: 'Підтвердження листів призупиняє чергу разом із новими листами: щоб надіслати їх, натисніть «{resume}» на сторінці «{emailCentre}». Лист, який уже надсилається, може ще піти. Якщо результат невідомий, програма сама не повторює надсилання.',
      pl: 'Potwierdzenie wiadomości wstrzymuje kolejkę, także z nowymi: aby je wysłać, wybierz „{resume}” na stronie „{emailCentre}”. Wysyłana właśnie wiadomość może jeszcze wyjść. Jeśli wynik jest nieznany, program nie ponawia wysyłki sam.',
      de: 'Das Bestätigen hält die Warteschlange an, auch die neuen Nachrichten: Wählen Sie „{resume}“ unter „{emailCentre}“, um sie zu senden. Eine Nachricht, die gerade unterwegs ist, geht vielleicht noch hinaus. Ist das Ergebnis unbekannt, versucht es das Programm nicht von selbst noch einmal.',
      cy: 'Mae cadarnhau negeseuon yn oedi’r ciw, gan gynnwys y rhai newydd: dewiswch “{resume}” yn “{emailCentre}” i’w hanfon. Gall neges sydd ar ei ffordd orffen o hyd. Os yw’r canlyniad yn anhysbys, nid yw’r rhaglen yn rhoi cynnig arall arni ohoni’i hun.',
    },
  'To send with Gmail or another provider, open “{settings} → {emailSending}” and enter the provider’s server and, where it is needed, an app password. Go online and check the sender address.':
    {
      ru: 'Чтобы отправлять через Gmail или другую почту, откройте «{settings} → {emailSending}» и укажите сервер почты и, где это нужно, пароль приложения. Разрешите интернет и проверьте адрес отправителя.',
      uk: 'Щоб надсилати через Gmail або іншу пошту, відкрийте «{settings} → {emailSending}» і вкажіть сервер пошти та, де це потрібно, пароль додатка. Увійдіть у мережу й перевірте адресу відправника.',
      pl: 'Aby wysyłać przez Gmail lub innego dostawcę, otwórz „{settings} → {emailSending}” i wpisz serwer dostawcy oraz, gdzie trzeba, hasło aplikacji. Przejdź w tryb online i sprawdź adres nadawcy.',
      de: 'Um mit Gmail oder einem anderen Anbieter zu senden, öffnen Sie „{settings} → {emailSending}“ und geben den Server des Anbieters und, wo nötig, ein App-Passwort ein. Gehen Sie online und prüfen Sie die Absenderadresse.',
      cy: 'I anfon gyda Gmail neu ddarparwr arall, agorwch “{settings} → {emailSending}” a rhowch weinydd y darparwr a, lle bo angen, gyfrinair ap. Ewch ar-lein a gwiriwch gyfeiriad yr anfonwr.',
    },
  'Issue the invoice and check the recipient before you queue or schedule it. Messages in “{emailCentre}” go out while the computer is awake and online and you are logged in. Closing the program, locking it or sleep pauses them.':
    {
      ru: 'Выставьте счёт и проверьте получателя, прежде чем ставить письмо в очередь или назначать время. Письма со страницы «{emailCentre}» уходят, пока компьютер работает и в сети, а вы вошли. Закрытие программы, блокировка и спящий режим приостанавливают отправку.',
      uk: 'Виставте рахунок і перевірте одержувача, перш ніж ставити лист у чергу або призначати час. Листи зі сторінки «{emailCentre}» надсилаються, поки комп’ютер працює й у мережі, а ви ввійшли. Закриття програми, блокування або сплячий режим призупиняють надсилання.',
      pl: 'Wystaw fakturę i sprawdź odbiorcę, zanim dodasz wiadomość do kolejki lub zaplanujesz wysyłkę. Wiadomości ze strony „{emailCentre}” wychodzą, gdy komputer działa i jest online, a firma jest otwarta w programie. Zamknięcie programu, blokada i uśpienie wstrzymują wysyłkę.',
      de: 'Stellen Sie die Rechnung aus und prüfen Sie den Empfänger, bevor Sie das Senden vormerken oder planen. Nachrichten unter „{emailCentre}“ gehen hinaus, solange der Computer wach und online ist und Sie angemeldet sind. Schließen, Sperren und Ruhezustand halten sie an.',
      cy: 'Cyhoeddwch yr anfoneb a gwiriwch y derbynnydd cyn ei rhoi yn y ciw neu amserlennu’r e-bost. Mae negeseuon yn “{emailCentre}” yn mynd allan tra bo’r cyfrifiadur yn effro ac ar-lein a chithau wedi mewngofnodi. Mae cau neu gloi’r rhaglen, neu roi’r cyfrifiadur i gysgu, yn eu hoedi.',
    },
  '“{smtpAccepted}” means that the provider took the message, not that your client has read it. If a result is uncertain, ask your provider before you try again, so that nothing is sent twice.':
    {
      ru: '«{smtpAccepted}» означает, что почтовый провайдер принял письмо, а не что клиент его прочитал. Если исход неясен, уточните у провайдера, прежде чем повторять, чтобы ничего не ушло дважды.',
      uk: '«{smtpAccepted}» означає, що поштовий провайдер прийняв лист, а не що клієнт його прочитав. Якщо результат неясний, запитайте свого поштового провайдера, перш ніж повторювати, щоб нічого не надіслалося двічі.',
      pl: '„{smtpAccepted}” oznacza, że dostawca przyjął wiadomość, a nie że klient ją przeczytał. Jeśli wynik jest niepewny, zapytaj dostawcę, zanim spróbujesz ponownie, aby nic nie wyszło dwa razy.',
      de: '„{smtpAccepted}“ heißt, dass der Anbieter die Nachricht übernommen hat, nicht, dass Ihr Kunde sie gelesen hat. Ist ein Ergebnis unklar, fragen Sie Ihren Anbieter, bevor Sie es noch einmal versuchen, damit nichts doppelt gesendet wird.',
      cy: 'Ystyr “{smtpAccepted}” yw bod y darparwr wedi derbyn y neges, nid bod eich cleient wedi’i darllen. Os yw canlyniad yn ansicr, gofynnwch i’ch darparwr cyn rhoi cynnig arall arni, fel nad oes dim yn cael ei anfon ddwywaith.',
    },

  'Encrypted backups and password recovery': {
    ru: 'Зашифрованные резервные копии и восстановление пароля',
    uk: 'Зашифровані резервні копії та відновлення пароля',
    pl: 'Szyfrowane kopie zapasowe i odzyskiwanie hasła',
    de: 'Verschlüsselte Sicherungen und vergessenes Passwort',
    cy: 'Copïau wrth gefn wedi’u hamgryptio ac adfer cyfrinair',
  },
  'Open “{settings} → {security}” and choose “{saveBackup}”. A backup is an encrypted file; keep a copy on another drive. PDF, CSV, accountant ZIP and receipt exports are readable files, not backups.':
    {
      ru: 'Откройте «{settings} → {security}» и нажмите «{saveBackup}». Резервная копия — это зашифрованный файл; держите её копию на другом диске. Файлы PDF, CSV, ZIP для бухгалтера и чеки не зашифрованы: это не резервные копии.',
      uk: 'Відкрийте «{settings} → {security}» і натисніть «{saveBackup}». Резервна копія — це зашифрований файл; тримайте її копію на іншому диску. Файли PDF, CSV, ZIP для бухгалтера й чеки не зашифровані: це не резервні копії.',
      pl: 'Otwórz „{settings} → {security}” i wybierz „{saveBackup}”. Kopia zapasowa to zaszyfrowany plik; trzymaj jej kopię na innym dysku. Pliki PDF, CSV, ZIP dla księgowego i dowody zakupu każdy może odczytać, to nie są kopie zapasowe.',
      de: 'Öffnen Sie „{settings} → {security}“ und wählen Sie „{saveBackup}“. Eine Sicherung ist eine verschlüsselte Datei; bewahren Sie eine Kopie auf einem anderen Laufwerk auf. Exporte (PDF, CSV, ZIP für den Steuerberater, Belege) kann jeder lesen; sie sind keine Sicherungen.',
      cy: 'Agorwch “{settings} → {security}” a dewiswch “{saveBackup}”. Ffeil wedi’i hamgryptio yw copi wrth gefn; cadwch gopi ar yriant arall. Ffeiliau darllenadwy yw allforion PDF, CSV, ZIP y cyfrifydd a derbynebau, nid copïau wrth gefn.',
    },
  'Restoring needs the password that the backup was saved with. If you have forgotten your login password, choose “{withKey}” on the login screen. After changing or resetting a password, save a new recovery key. Older copies may need their original password or key.':
    {
      ru: 'Для восстановления нужен пароль, с которым копия была сохранена. Если вы забыли пароль для входа, нажмите «{withKey}» на экране входа. После смены или сброса пароля сохраните новый ключ восстановления. Старым копиям могут понадобиться прежний пароль или ключ.',
      uk: 'Для відновлення потрібен пароль, з яким копію було збережено. Якщо ви забули пароль для входу, натисніть «{withKey}» на екрані входу. Після зміни або скидання пароля збережіть новий ключ відновлення. Для старіших копій може знадобитися тодішній пароль або ключ.',
      pl: 'Do przywrócenia potrzebne jest hasło, z którym zapisano kopię. Jeśli nie pamiętasz hasła logowania, wybierz „{withKey}” na ekranie logowania. Po zmianie lub zresetowaniu hasła zapisz nowy klucz odzyskiwania. Starsze kopie mogą wymagać dawnego hasła lub klucza.',
      de: 'Zum Wiederherstellen brauchen Sie das Passwort, mit dem die Sicherung gespeichert wurde. Haben Sie Ihr Anmeldepasswort vergessen, wählen Sie beim Anmelden „{withKey}“. Speichern Sie nach jedem neuen Passwort einen neuen Wiederherstellungsschlüssel. Ältere Kopien brauchen vielleicht ihr damaliges Passwort oder ihren Schlüssel.',
      cy: 'Mae adfer yn gofyn am y cyfrinair y cadwyd y copi ag ef. Os ydych wedi anghofio’ch cyfrinair mewngofnodi, dewiswch “{withKey}” ar y sgrin mewngofnodi. Ar ôl newid neu ailosod cyfrinair, cadwch allwedd adfer newydd. Gall copïau hŷn ofyn am eu cyfrinair neu eu hallwedd wreiddiol.',
    },
  'If you lose both your password and the matching recovery key, nobody can open your records: there is no master key. So choose “{recoveryKey}” and keep that file safe. Never send passwords, keys or real records to support.':
    {
      ru: 'Если вы потеряете и пароль, и подходящий ключ восстановления, ваши записи не откроет никто: главного ключа не существует. Поэтому нажмите «{recoveryKey}» и берегите этот файл. Никогда не отправляйте в поддержку пароли, ключи или настоящие записи.',
      uk: 'Якщо ви втратите і пароль, і відповідний ключ відновлення, ваші записи не відкриє ніхто: головного ключа не існує. Тому натисніть «{recoveryKey}» і бережіть цей файл. Ніколи не надсилайте до підтримки паролі, ключі чи справжні записи.',
      pl: 'Jeśli stracisz i hasło, i pasujący klucz odzyskiwania, nikt nie otworzy twoich danych: klucz główny nie istnieje. Dlatego wybierz „{recoveryKey}” i dobrze przechowuj ten plik. Nigdy nie wysyłaj do pomocy technicznej haseł, kluczy ani prawdziwych danych.',
      de: 'Verlieren Sie das Passwort und den passenden Wiederherstellungsschlüssel, kann niemand Ihre Daten öffnen: Es gibt keinen Hauptschlüssel. Wählen Sie darum „{recoveryKey}“ und bewahren Sie diese Datei sicher auf. Senden Sie dem Support nie Passwörter, Schlüssel oder echte Daten.',
      cy: 'Os collwch eich cyfrinair a’r allwedd adfer sy’n cyfateb, ni all neb agor eich cofnodion: nid oes prif allwedd. Felly dewiswch “{recoveryKey}” a chadwch y ffeil honno’n ddiogel. Peidiwch byth ag anfon cyfrineiriau, allweddi na chofnodion go iawn at y tîm cymorth.',
    },
  'Owners and Admins open “{activity}” to see who changed or deleted a record or exported a file. Search by name or file path, or filter by user or date. Restoring an older backup does not erase this history. Copies made outside the program are not tracked.':
    {
      ru: 'Владельцы и администраторы видят в разделе «{activity}», кто изменил или удалил запись или экспортировал файл. Ищите по имени или пути к файлу, отбирайте по пользователю или дате. Восстановление старой копии не стирает этот журнал. Копии, сделанные вне программы, не отслеживаются.',
      uk: 'Власники й адміністратори бачать у розділі «{activity}», хто змінив або видалив запис чи експортував файл. Шукайте за іменем або шляхом до файлу, відбирайте за користувачем або датою. Відновлення старої копії не стирає цей журнал. Копії, зроблені поза програмою, не відстежуються.',
      pl: 'Właściciele i administratorzy widzą na stronie „{activity}”, kto zmienił lub usunął wpis albo wyeksportował plik. Szukaj po nazwie lub ścieżce pliku, filtruj po użytkowniku lub dacie. Przywrócenie starszej kopii nie usuwa tej historii. Kopie zrobione poza programem nie są śledzone.',
      de: 'Inhaber und Administratoren sehen unter „{activity}“, wer einen Eintrag geändert oder gelöscht oder eine Datei exportiert hat. Suchen Sie nach Name oder Dateipfad, oder filtern Sie nach Benutzer oder Datum. Eine ältere Sicherung wiederherzustellen löscht diesen Verlauf nicht. Kopien außerhalb des Programms werden nicht verfolgt.',
      cy: 'Mae Perchnogion a Gweinyddwyr yn agor “{activity}” i weld pwy a newidiodd neu a ddileodd gofnod neu a allforiodd ffeil. Chwiliwch yn ôl enw neu lwybr ffeil, neu hidlwch yn ôl defnyddiwr neu ddyddiad. Nid yw adfer copi hŷn yn dileu’r hanes hwn. Nid yw copïau a wnaed y tu allan i’r rhaglen yn cael eu dilyn.',
    },

  'Manual expenses, statements and document export': {
    ru: 'Расходы, выписки и экспорт документов',
    uk: 'Витрати, виписки й експорт документів',
    pl: 'Wydatki, wyciągi i eksport dokumentów',
    de: 'Ausgaben, Kontoauszüge und Export von Dokumenten',
    cy: 'Treuliau, cyfriflenni ac allforio dogfennau',
  },
  'Choose “{addExpense}”, attach a photo or PDF of the receipt, check the preview and enter the date, the total and the VAT included. “{onlyDocument}” keeps the file as “{unfilled}”: it stays out of your totals.':
    {
      ru: 'Нажмите «{addExpense}», приложите фото или PDF чека, проверьте его на экране и внесите дату, сумму и НДС в ней. «{onlyDocument}» хранит файл с пометкой «{unfilled}»: в итоги он не входит.',
      uk: 'Натисніть «{addExpense}», додайте фото або PDF чека, перевірте його на екрані та внесіть дату, суму й ПДВ у ній. «{onlyDocument}» зберігає файл із позначкою «{unfilled}»: до підсумків він не входить.',
      pl: 'Wybierz „{addExpense}”, dołącz zdjęcie lub PDF dowodu zakupu, sprawdź podgląd i wpisz datę, sumę oraz zawarty w niej VAT. „{onlyDocument}” zachowuje plik jako „{unfilled}”: nie wchodzi on do sum.',
      de: 'Wählen Sie „{addExpense}“, fügen Sie ein Foto oder PDF des Belegs hinzu, prüfen Sie die Vorschau und geben Sie Datum, Summe und enthaltene MwSt. ein. „{onlyDocument}“ behält die Datei als „{unfilled}“: Sie zählt nicht zu Ihren Summen.',
      cy: 'Dewiswch “{addExpense}”, atodwch lun neu PDF o’r dderbynneb, gwiriwch y rhagolwg a rhowch y dyddiad, y cyfanswm a’r TAW a gynhwysir. Mae “{onlyDocument}” yn cadw’r ffeil fel “{unfilled}”: nid yw’n cyfrif yn eich cyfansymiau.',
    },
  '“{bank}” keeps the original statement as a PDF or picture. Check its payments and expenses before you record them. One statement can back several records.':
    {
      ru: '«{bank}» хранит оригинал выписки в виде PDF или картинки. Проверяйте платежи и расходы, прежде чем записывать их. Одна выписка может подтверждать несколько записей.',
      uk: '«{bank}» зберігає оригінал виписки як PDF або зображення. Перевіряйте платежі й витрати, перш ніж записувати їх. Одна виписка може підтверджувати кілька записів.',
      pl: '„{bank}” przechowuje oryginał wyciągu jako PDF lub obraz. Sprawdź płatności i wydatki, zanim je zapiszesz. Jeden wyciąg może potwierdzać kilka wpisów.',
      de: '„{bank}“ bewahrt den Kontoauszug im Original als PDF oder Bild auf. Prüfen Sie Zahlungen und Ausgaben, bevor Sie sie erfassen. Ein Kontoauszug kann mehrere Einträge belegen.',
      cy: 'Mae “{bank}” yn cadw’r gyfriflen wreiddiol fel PDF neu lun. Gwiriwch ei thaliadau a’i threuliau cyn eu cofnodi. Gall un gyfriflen gefnogi sawl cofnod.',
    },
  'In “{accountant}”, choose a period and review the control totals. The export is a working data pack, not a tax return. Tax, VAT, holiday and pay figures need a review. Nothing is submitted to HMRC.':
    {
      ru: 'На странице «{accountant}» выберите период и проверьте контрольные итоги. Экспорт — это рабочие данные, а не налоговая декларация. Цифры по налогам, НДС, отпускам и зарплате нужно проверить. В HMRC ничего не отправляется.',
      uk: 'На сторінці «{accountant}» виберіть період і перевірте контрольні суми. Експорт — це робочі дані, а не податкова декларація. Суми податків, ПДВ, відпускних і зарплати треба перевірити. До HMRC нічого не надсилається.',
      pl: 'Na stronie „{accountant}” wybierz okres i sprawdź sumy kontrolne. Eksport to dane robocze, a nie deklaracja podatkowa. Kwoty podatków, VAT, urlopów i płac wymagają sprawdzenia. Nic nie trafia do HMRC.',
      de: 'Wählen Sie unter „{accountant}“ einen Zeitraum und prüfen Sie die Kontrollsummen. Der Export ist ein Arbeitspaket, keine Steuererklärung. Zahlen zu Steuer, MwSt., Urlaub und Lohn müssen geprüft werden. An HMRC wird nichts übermittelt.',
      cy: 'Yn “{accountant}”, dewiswch gyfnod ac adolygwch y cyfansymiau rheoli. Pecyn data gwaith yw’r allforiad, nid Ffurflen Dreth. Mae angen adolygu ffigurau treth, TAW, gwyliau a chyflog. Nid oes dim yn cael ei gyflwyno i CThEF (HMRC).',
    },

  'Storage folder, cloud sync and cleanup': {
    ru: 'Папка хранения, облако и очистка',
    uk: 'Папка зберігання, хмара й очищення',
    pl: 'Folder danych, chmura i czyszczenie',
    de: 'Speicherordner, Cloud und Aufräumen',
    cy: 'Ffolder storio, cydamseru â’r cwmwl a thacluso',
  },
  '“{storage}” shows where this business is stored. “{folderDetails}” shows its folder, which the program chooses by itself. The Owner can take another one with “{changeFolder}”. Invoices and clients always stay inside the encrypted file, never in separate files that could be edited.':
    {
      ru: '«{storage}» показывает, где хранится этот бизнес. «{folderDetails}» показывает папку, которую программа выбирает сама. Владелец может взять другую кнопкой «{changeFolder}». Счета и клиенты всегда остаются внутри зашифрованного файла, а не в отдельных файлах, которые можно изменить.',
      uk: '«{storage}» показує, де зберігається цей бізнес. «{folderDetails}» показує папку, яку програма вибирає сама. Власник може взяти іншу кнопкою «{changeFolder}». Рахунки й клієнти завжди залишаються всередині зашифрованого файлу, а не в окремих файлах, які можна змінити.',
      pl: '„{storage}” pokazuje, gdzie są dane tej firmy. „{folderDetails}” pokazuje folder, który program wybiera sam. Właściciel może wskazać inny przyciskiem „{changeFolder}”. Faktury i klienci zawsze pozostają w zaszyfrowanym pliku, nigdy w osobnych plikach do edycji.',
      de: '„{storage}“ zeigt, wo dieses Unternehmen gespeichert ist. „{folderDetails}“ zeigt den Ordner, den das Programm selbst wählt. Der Inhaber kann mit „{changeFolder}“ einen anderen nehmen. Rechnungen und Kunden bleiben immer in der verschlüsselten Datei, nie in einzelnen Dateien, die man ändern könnte.',
      cy: 'Mae “{storage}” yn dangos ble mae’r busnes hwn wedi’i storio. Mae “{folderDetails}” yn dangos ei ffolder, y mae’r rhaglen yn ei dewis ei hun. Gall y Perchennog ddewis un arall gyda “{changeFolder}”. Mae anfonebau a chleientiaid bob amser yn aros yn y ffeil wedi’i hamgryptio, byth mewn ffeiliau ar wahân y gellid eu golygu.',
    },

  '“{thisComputer}” means that your records stay here: this version uploads nothing and has no cloud storage to clean up.': {
    ru: '«{thisComputer}» означает, что записи остаются здесь: эта версия ничего не отправляет в облако, и очищать там нечего.',
    uk: '«{thisComputer}» означає, що записи залишаються тут: ця версія нічого не надсилає до хмари, і очищати там нічого.',
    pl: '„{thisComputer}” oznacza, że dane zostają tutaj: ta wersja niczego nie wysyła do chmury i nie ma tam czego czyścić.',
    de: '„{thisComputer}“ heißt, dass Ihre Daten hier bleiben: Diese Version lädt nichts in eine Cloud hoch, und dort gibt es nichts aufzuräumen.',
    cy: 'Ystyr “{thisComputer}” yw bod eich cofnodion yn aros yma: nid yw’r fersiwn hon yn uwchlwytho dim ac nid oes storfa cwmwl i’w thacluso.',
  },

  'Businesses and their users': {
    ru: 'Бизнесы и их пользователи',
    uk: 'Бізнеси та їхні користувачі',
    pl: 'Firmy i ich użytkownicy',
    de: 'Unternehmen und ihre Benutzer',
    cy: 'Busnesau a’u defnyddwyr',
  },
  'Each business has its own records, its own password and its own recovery key. Whoever is added under “{users}” belongs to this business alone and logs in with a password of their own. The profile of a worker records work and pay: it is no login.':
    {
      ru: 'У каждого бизнеса свои записи, свой пароль и свой ключ восстановления. Тот, кого добавили в разделе «{users}», относится только к этому бизнесу и входит со своим паролем. Карточка работника хранит часы и выплаты: входа в программу она не даёт.',
      uk: 'Кожен бізнес має власні записи, власний пароль і власний ключ відновлення. Той, кого додали в розділі «{users}», належить лише до цього бізнесу й входить зі своїм паролем. Картка працівника зберігає години та виплати: входу в програму вона не дає.',
      pl: 'Każda firma ma własne dane, własne hasło i własny klucz odzyskiwania. Osoba dodana w sekcji „{users}” należy tylko do tej firmy i loguje się własnym hasłem. Profil pracownika zapisuje pracę i wypłaty: nie służy do logowania.',
      de: 'Jedes Unternehmen hat eigene Daten, ein eigenes Passwort und einen eigenen Wiederherstellungsschlüssel. Wer unter „{users}“ hinzugefügt wird, gehört nur zu diesem Unternehmen und meldet sich mit einem eigenen Passwort an. Das Profil eines Mitarbeiters hält Arbeit und Lohn fest: Es ist keine Anmeldung.',
      cy: 'Mae gan bob busnes ei gofnodion ei hun, ei gyfrinair ei hun a’i allwedd adfer ei hun. Mae pwy bynnag a ychwanegir o dan “{users}” yn perthyn i’r busnes hwn yn unig ac yn mewngofnodi â’i gyfrinair ei hun. Mae proffil gweithiwr yn cofnodi gwaith a chyflog: nid yw’n rhoi mynediad i’r rhaglen.',
    },
  'Charts and printed reports': {
    ru: 'Графики и печать отчётов',
    uk: 'Графіки та друк звітів',
    pl: 'Wykresy i drukowane raporty',
    de: 'Diagramme und gedruckte Berichte',
    cy: 'Siartiau ac adroddiadau wedi’u hargraffu',
  },
  'Open “{reports}” and choose data, period and basis before you read a total. “{compare}” is a separate comparison. “{print}” prints the chart that is shown. An empty chart means that there are no matching records in that period.':
    {
      ru: 'Откройте раздел «{reports}» и выберите данные, период и метод, прежде чем смотреть на итог. «{compare}» — отдельное сравнение. «{print}» печатает график, который на экране. Пустой график означает, что за этот период нет подходящих записей.',
      uk: 'Відкрийте розділ «{reports}» і виберіть дані, період і метод, перш ніж дивитися на підсумок. «{compare}» — окреме порівняння. «{print}» друкує графік, який на екрані. Порожній графік означає, що за цей період немає відповідних записів.',
      pl: 'Otwórz stronę „{reports}” i wybierz dane, okres i metodę, zanim odczytasz sumę. „{compare}” to osobne porównanie. „{print}” drukuje widoczny wykres. Pusty wykres oznacza, że w tym okresie nie ma pasujących danych.',
      de: 'Öffnen Sie „{reports}“ und wählen Sie Daten, Zeitraum und Methode, bevor Sie eine Summe lesen. „{compare}“ ist ein eigener Vergleich. „{print}“ druckt das angezeigte Diagramm. Ein leeres Diagramm heißt, dass es in diesem Zeitraum keine passenden Daten gibt.',
      cy: 'Agorwch “{reports}” a dewiswch ddata, cyfnod a sail cyn darllen cyfanswm. Cymhariaeth ar wahân yw “{compare}”. Mae “{print}” yn argraffu’r siart a ddangosir. Mae siart wag yn golygu nad oes cofnodion sy’n cyfateb yn y cyfnod hwnnw.',
    },

  'Invoice or quote?': {
    ru: 'Счёт или предложение?',
    uk: 'Рахунок чи пропозиція?',
    pl: 'Faktura czy oferta?',
    de: 'Rechnung oder Angebot?',
    cy: 'Anfoneb neu ddyfynbris?',
  },
  'A quote proposes work and a price before the sale and is not money owed. An issued invoice requests payment. Use “{quotes}” for proposals and “{documents}” for billing, and never count the same work twice.':
    {
      ru: 'Предложение описывает работу и цену до продажи; денег вам по нему ещё не должны. Выставленный счёт требует оплаты. Для предложений есть раздел «{quotes}», для счетов — «{documents}»; не считайте одну работу дважды.',
      uk: 'Пропозиція називає роботу й ціну до продажу; грошей вам за нею ще не винні. Виставлений рахунок вимагає оплати. Для пропозицій є розділ «{quotes}», для рахунків — «{documents}»; не рахуйте одну роботу двічі.',
      pl: 'Oferta proponuje pracę i cenę przed sprzedażą i nie jest należnością. Wystawiona faktura jest podstawą zapłaty. Do ofert służy „{quotes}”, do faktur „{documents}”; nigdy nie licz tej samej pracy dwa razy.',
      de: 'Ein Angebot nennt Arbeit und Preis vor dem Auftrag; noch schuldet Ihnen niemand Geld. Eine ausgestellte Rechnung verlangt Zahlung. Nutzen Sie „{quotes}“ für Angebote und „{documents}“ für Rechnungen, und zählen Sie dieselbe Arbeit nie doppelt.',
      cy: 'Mae dyfynbris yn cynnig gwaith a phris cyn y gwerthiant ac nid yw’n arian sy’n ddyledus. Mae anfoneb a gyhoeddwyd yn gofyn am daliad. Defnyddiwch “{quotes}” ar gyfer cynigion a “{documents}” ar gyfer bilio, a pheidiwch byth â chyfrif yr un gwaith ddwywaith.',
    },

  'Tax, pay and holiday estimates': {
    ru: 'Приблизительный расчёт налогов, зарплаты и отпуска',
    uk: 'Приблизний розрахунок податків, зарплати й відпустки',
    pl: 'Szacunki podatków, płac i urlopów',
    de: 'Schätzungen für Steuer, Lohn und Urlaub',
    cy: 'Amcangyfrifon treth, cyflog a gwyliau',
  },
  '“{calculators}” are planning tools. Check the supported country, the tax year, the method and any warning about missing history. An estimate is no filed tax return, no RTI submission and no certified payslip. Review the figures with an accountant before you pay or file.':
    {
      ru: '«{calculators}» нужны для планирования. Проверьте страну, налоговый год, метод и предупреждения о нехватке данных. Приблизительный расчёт — это не поданная декларация, не отчёт RTI и не официальный расчётный листок. Обсудите цифры с бухгалтером, прежде чем платить или подавать отчётность.',
      uk: '«{calculators}» потрібні для планування. Перевірте країну, податковий рік, метод і попередження про брак даних. Приблизний розрахунок — це не подана декларація, не звіт RTI і не офіційний розрахунковий листок. Обговоріть цифри з бухгалтером, перш ніж платити чи подавати звітність.',
      pl: '„{calculators}” służą do planowania. Sprawdź obsługiwany kraj, rok podatkowy, metodę i ostrzeżenia o brakujących danych. Szacunek to nie złożona deklaracja, zgłoszenie RTI ani urzędowy odcinek wypłaty. Sprawdź kwoty z księgowym, zanim zapłacisz lub coś złożysz.',
      de: 'Die Seite „{calculators}“ ist zum Planen da. Prüfen Sie Land, Steuerjahr, Methode und Hinweise auf fehlende Angaben. Eine Schätzung ist keine abgegebene Steuererklärung, keine RTI-Meldung und kein amtlicher Lohnzettel. Gehen Sie die Zahlen mit einem Steuerberater durch, bevor Sie zahlen oder etwas abgeben.',
      cy: 'Offer cynllunio yw “{calculators}”. Gwiriwch y wlad a gefnogir, y flwyddyn dreth, y dull ac unrhyw rybudd am hanes coll. Nid yw amcangyfrif yn Ffurflen Dreth a gyflwynwyd, yn gyflwyniad RTI nac yn slip cyflog ardystiedig. Adolygwch y ffigurau gyda chyfrifydd cyn talu neu gyflwyno.',
    },
  'Import old sales invoices': {
    ru: 'Импорт старых счетов клиентам',
    uk: 'Імпорт старих рахунків клієнтам',
    pl: 'Import starych faktur sprzedaży',
    de: 'Alte Ausgangsrechnungen importieren',
    cy: 'Mewnforio hen anfonebau gwerthu',
  },
  'In “{documents}”, choose “{importOld}” and the folder or archive with their PDFs. What is clear is saved together, the rest you check one by one. A CSV or XLSX list opens row by row. “{enterOld}” is for single invoices.':
    {
      ru: 'В разделе «{documents}» выберите «{importOld}» и папку или архив с их PDF. Всё понятное сохраняется сразу, остальное вы проверяете по одному. Список в CSV или XLSX открывается строка за строкой. Отдельные счета вводите через «{enterOld}».',
      uk: 'У розділі «{documents}» виберіть «{importOld}» і папку або архів з їхніми PDF. Усе зрозуміле зберігається разом, решту ви перевіряєте по одному. Список у CSV або XLSX відкривається рядок за рядком. Окремі рахунки вводьте через «{enterOld}».',
      pl: 'W „{documents}” wybierz „{importOld}” i folder lub archiwum z plikami PDF. To, co jasne, zapisuje się razem, resztę sprawdzasz po kolei. Lista CSV lub XLSX otwiera się wiersz po wierszu. Pojedyncze faktury wpiszesz przez „{enterOld}”.',
      de: 'Wählen Sie unter „{documents}“ erst „{importOld}“ und dann den Ordner oder das Archiv mit den PDFs. Was klar ist, wird zusammen gespeichert, den Rest prüfen Sie einzeln. Eine Liste als CSV oder XLSX öffnet sich Zeile für Zeile. Einzelne Rechnungen geben Sie mit „{enterOld}“ ein.',
      cy: 'Yn “{documents}”, dewiswch “{importOld}” a’r ffolder neu’r archif sy’n cynnwys eu ffeiliau PDF. Caiff yr hyn sy’n glir ei gadw gyda’i gilydd, a byddwch yn gwirio’r gweddill fesul un. Mae rhestr CSV neu XLSX yn agor fesul rhes. Mae “{enterOld}” ar gyfer anfonebau unigol.',
    },
  '“{oldInvoices}” shows what is still owed and records payments. Old turnover is not added to your current reports. What was saved by mistake can be taken back in “{importedOld}” until it has payments.':
    {
      ru: '«{oldInvoices}» показывает, что ещё не оплачено, и там же записывают платежи. Прежняя выручка не входит в текущие отчёты. Сохранённое по ошибке можно убрать в «{importedOld}», пока по счёту нет платежей.',
      uk: '«{oldInvoices}» показує, що ще не сплачено, і там само записують платежі. Колишня виручка не входить до поточних звітів. Збережене помилково можна прибрати в «{importedOld}», доки за рахунком немає платежів.',
      pl: '„{oldInvoices}” pokazuje, co trzeba jeszcze zapłacić, i tam zapisuje się płatności. Dawny przychód nie jest doliczany do bieżących raportów. To, co zapisano przez pomyłkę, można cofnąć w „{importedOld}”, dopóki nie ma płatności.',
      de: '„{oldInvoices}“ zeigt, was noch offen ist, und dort erfassen Sie Zahlungen. Früherer Umsatz zählt nicht in den aktuellen Berichten. Was irrtümlich gespeichert wurde, nehmen Sie unter „{importedOld}“ zurück, solange es keine Zahlungen gibt.',
      cy: 'Mae “{oldInvoices}” yn dangos yr hyn sy’n weddill ac yn cofnodi taliadau. Nid yw hen drosiant yn cael ei ychwanegu at eich adroddiadau cyfredol. Gellir tynnu’n ôl yr hyn a gadwyd drwy gamgymeriad yn “{importedOld}” nes bod ganddo daliadau.',
    },
  'Take PDFs of invoices that this business has issued, and save photos as PDFs first. Receipts belong in “{expenses}”, statements in “{bank}”. Folders within the folder are checked too. To open a RAR archive, the computer needs 7-Zip.':
    {
      ru: 'Берите PDF счетов, которые выставил этот бизнес; фотографии сначала сохраните как PDF. Чеки добавляйте в разделе «{expenses}», выписки — в разделе «{bank}». Вложенные папки тоже проверяются. Чтобы открыть архив RAR, на компьютере нужен 7-Zip.',
      uk: 'Беріть PDF рахунків, які виставив цей бізнес; фотографії спершу збережіть як PDF. Чекам місце в розділі «{expenses}», випискам — у розділі «{bank}». Вкладені папки теж перевіряються. Щоб відкрити архів RAR, на комп’ютері потрібен 7-Zip.',
      pl: 'Wybieraj pliki PDF faktur wystawionych przez tę firmę, a zdjęcia zapisz najpierw jako PDF. Dowody zakupu dodawaj na stronie „{expenses}”, a wyciągi na stronie „{bank}”. Podfoldery też są sprawdzane. Do otwarcia archiwum RAR komputer potrzebuje programu 7-Zip.',
      de: 'Nehmen Sie PDFs von Rechnungen, die dieses Unternehmen ausgestellt hat, und speichern Sie Fotos zuerst als PDF. Belege gehören zu „{expenses}“, Kontoauszüge zu „{bank}“. Unterordner werden mitgeprüft. Für ein RAR-Archiv braucht der Computer 7-Zip.',
      cy: 'Defnyddiwch ffeiliau PDF o anfonebau a gyhoeddwyd gan y busnes hwn, a chadwch luniau fel PDF yn gyntaf. Mae derbynebau’n perthyn i “{expenses}” a chyfriflenni i “{bank}”. Caiff ffolderi o fewn y ffolder eu gwirio hefyd. I agor archif RAR, mae angen 7-Zip ar y cyfrifiadur.',
    },
  'You need not wait for the check: choose “{continueWorking}”. If “{watchFolder}” is ticked, new files are looked for while the business is open. Files that have not changed are not read again.':
    {
      ru: 'Ждать конца проверки не нужно: выберите «{continueWorking}». Если отмечено «{watchFolder}», новые файлы ищутся, пока бизнес открыт. Файлы, которые не изменились, заново не читаются.',
      uk: 'Чекати кінця перевірки не потрібно: виберіть «{continueWorking}». Якщо позначено «{watchFolder}», нові файли шукаються, доки бізнес відкрито. Файли, які не змінилися, заново не читаються.',
      pl: 'Nie musisz czekać na koniec sprawdzania: wybierz „{continueWorking}”. Jeśli zaznaczono „{watchFolder}”, nowe pliki są wyszukiwane, dopóki firma jest otwarta. Pliki, które się nie zmieniły, nie są czytane ponownie.',
      de: 'Sie müssen die Prüfung nicht abwarten: Wählen Sie „{continueWorking}“. Ist „{watchFolder}“ angehakt, wird nach neuen Dateien gesucht, solange das Unternehmen geöffnet ist. Unveränderte Dateien werden nicht noch einmal gelesen.',
      cy: 'Nid oes angen aros i’r gwirio orffen: dewiswch “{continueWorking}”. Os yw “{watchFolder}” wedi’i dicio, chwilir am ffeiliau newydd tra bo’r busnes ar agor. Ni chaiff ffeiliau sydd heb newid eu darllen eto.',
    },
  'A scanned invoice holds no text that can be read. Choose “{openPdf}”, enter its details from the original, check the amounts and save it.':
    {
      ru: 'В отсканированном счёте нет текста, который можно прочитать. Выберите «{openPdf}», введите данные с оригинала, проверьте суммы и сохраните.',
      uk: 'У відсканованому рахунку немає тексту, який можна прочитати. Виберіть «{openPdf}», введіть дані з оригіналу, перевірте суми та збережіть.',
      pl: 'Zeskanowana faktura nie zawiera tekstu, który da się odczytać. Wybierz „{openPdf}”, wpisz dane z oryginału, sprawdź kwoty i zapisz.',
      de: 'Eine eingescannte Rechnung enthält keinen lesbaren Text. Wählen Sie „{openPdf}“, geben Sie die Angaben vom Original ein, prüfen Sie die Beträge und speichern Sie.',
      cy: 'Nid oes testun y gellir ei ddarllen mewn anfoneb wedi’i sganio. Dewiswch “{openPdf}”, rhowch ei manylion o’r gwreiddiol, gwiriwch y symiau a’i chadw.',
    },
  '“{reviewDocument}” shows an invoice beside its original. If several of your clients could be meant, choose the right ones under “{customerCards}”, then “{confirmCustomers}”.':
    {
      ru: '«{reviewDocument}» показывает счёт рядом с оригиналом. Если подходят несколько ваших клиентов, выберите нужных в «{customerCards}», затем «{confirmCustomers}».',
      uk: '«{reviewDocument}» показує рахунок поруч з оригіналом. Якщо підходять кілька ваших клієнтів, виберіть потрібних у «{customerCards}», а потім «{confirmCustomers}».',
      pl: '„{reviewDocument}” pokazuje fakturę obok oryginału. Jeśli pasuje kilku twoich klientów, wybierz właściwych w „{customerCards}”, a potem „{confirmCustomers}”.',
      de: '„{reviewDocument}“ zeigt eine Rechnung neben ihrem Original. Kommen mehrere Ihrer Kunden in Frage, wählen Sie unter „{customerCards}“ die richtigen und dann „{confirmCustomers}“.',
      cy: 'Mae “{reviewDocument}” yn dangos anfoneb wrth ochr y gwreiddiol. Os gallai mwy nag un o’ch cleientiaid gyfateb, dewiswch y rhai cywir o dan “{customerCards}”, yna “{confirmCustomers}”.',
    },
  'Check the number and the total of the invoices that are ready. “{reviewSales}” shows them line by line, “{saveReady}” saves them together. Copies of one file are left out.':
    {
      ru: 'Проверьте, сколько счетов готово и на какую сумму. «{reviewSales}» показывает их по строкам, «{saveReady}» сохраняет все сразу. Копии одного файла пропускаются.',
      uk: 'Перевірте, скільки рахунків готово й на яку суму. «{reviewSales}» показує їх рядок за рядком, «{saveReady}» зберігає всі разом. Копії одного файлу пропускаються.',
      pl: 'Sprawdź, ile faktur jest gotowych i na jaką kwotę. „{reviewSales}” pokazuje je wiersz po wierszu, a „{saveReady}” zapisuje wszystkie razem. Kopie tego samego pliku są pomijane.',
      de: 'Prüfen Sie Anzahl und Summe der fertigen Rechnungen. „{reviewSales}“ zeigt sie Zeile für Zeile, „{saveReady}“ speichert sie zusammen. Kopien einer Datei werden ausgelassen.',
      cy: 'Gwiriwch nifer a chyfanswm yr anfonebau sy’n barod. Mae “{reviewSales}” yn eu dangos fesul llinell, a “{saveReady}” yn eu cadw gyda’i gilydd. Caiff copïau o’r un ffeil eu hepgor.',
    },
} as const satisfies Rows
