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
  'Clear search': { ru: 'Очистить поиск', uk: 'Очистити пошук', pl: 'Wyczyść', de: 'Suche leeren', cy: 'Clirio’r chwiliad' },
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
    de: 'Kontakt zu ZRN Pane',
    cy: 'Manylion cyswllt ZRN Pane',
  },
  'Open ZRN Pane website': {
    ru: 'Открыть сайт ZRN Pane',
    uk: 'Відкрити сайт ZRN Pane',
    pl: 'Otwórz stronę ZRN Pane',
    de: 'ZRN-Pane-Website öffnen',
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
  'Figures “by invoices” count money on the date of the invoice. Figures “by payments” count it on the day it was paid or refunded. VAT in “{accountant}” follows the method (scheme) chosen under “{taxPlanning} → {taxSettings}”: standard or cash accounting.':
    {
      ru: 'Показатели «По счетам» учитывают деньги по дате счёта, «По платежам» — в день оплаты или возврата. НДС на странице «{accountant}» считается по методу, выбранному в «{taxPlanning} → {taxSettings}»: стандартному или кассовому.',
      uk: 'Показники «За рахунками» враховують гроші за датою рахунку, «За платежами» — у день оплати або повернення. ПДВ на сторінці «{accountant}» рахується за методом, вибраним у «{taxPlanning} → {taxSettings}»: стандартним або касовим.',
      pl: 'Kwoty „Według faktur” liczą pieniądze w dniu wystawienia faktury, a „Według wpłat” w dniu zapłaty lub zwrotu. VAT na stronie „{accountant}” jest liczony metodą wybraną w „{taxPlanning} → {taxSettings}”: standardową albo kasową.',
      de: 'Zahlen „Nach Rechnungen“ zählen Geld am Datum der Rechnung, Zahlen „Nach Zahlungseingang“ an dem Tag, an dem es gezahlt oder zurückgezahlt wurde. Die MwSt. unter „{accountant}“ folgt der Methode, die unter „{taxPlanning} → {taxSettings}“ gewählt ist: Standard oder nach Zahlung.',
      cy: 'Mae ffigurau “Yn ôl anfonebau” yn cyfrif arian ar ddyddiad yr anfoneb. Mae ffigurau “Yn ôl taliadau” yn ei gyfrif ar y diwrnod y cafodd ei dalu neu ei ad-dalu. Mae TAW yn “{accountant}” yn dilyn y dull (cynllun) a ddewiswyd dan “{taxPlanning} → {taxSettings}”: safonol neu sail arian parod.',
    },
  'Choose the period in “{accountant}”, and whether to count invoices or payments. One file in the pack shows how the totals are made up. Receipts, your tax reference (UTR) and the full history are included only if you tick them.':
    {
      ru: 'На странице «{accountant}» выберите период и то, что считать: счета или платежи. Один из файлов в пакете показывает, как получены итоги. Чеки, ваш налоговый номер (UTR) и полный журнал попадают в пакет, только если вы их отметите.',
      uk: 'На сторінці «{accountant}» виберіть період і те, що рахувати: рахунки чи платежі. Один із файлів у пакеті показує, як отримано підсумки. Чеки, ваш податковий номер (UTR) і повний журнал потрапляють до пакета, лише якщо ви їх позначите.',
      pl: 'Na stronie „{accountant}” wybierz okres oraz to, czy liczyć faktury, czy płatności. Jeden z plików w pakiecie pokazuje, z czego składają się sumy. Dowody zakupu, twój numer podatkowy (UTR) i pełna historia trafiają do pakietu tylko po zaznaczeniu.',
      de: 'Wählen Sie unter „{accountant}“ den Zeitraum und ob Rechnungen oder Zahlungen zählen. Eine Datei im Paket zeigt, woraus sich die Summen ergeben. Belege, Ihre Steuernummer (UTR) und der ganze Verlauf kommen nur hinein, wenn Sie sie ankreuzen.',
      cy: 'Dewiswch y cyfnod yn “{accountant}”, ac a ddylid cyfrif anfonebau neu daliadau. Mae un ffeil yn y pecyn yn dangos o beth y daw’r cyfansymiau. Dim ond os ticiwch nhw y caiff derbynebau, eich cyfeirnod treth (UTR) a’r hanes llawn eu cynnwys.',
    },
  'Enter a worker’s company cost once, with “{recordWage}”, and not again as an expense. Looking through a bank statement records nothing by itself. Proposed credits and refunds, and forecasts, do not change recorded totals.':
    {
      ru: 'Вносите расходы компании на работника один раз, кнопкой «{recordWage}», и не повторяйте их как расход. Просмотр банковской выписки сам ничего не записывает. Предложенные кредит-ноты и возвраты, а также прогнозы не меняют записанных итогов.',
      uk: 'Вносьте витрати компанії на працівника один раз, кнопкою «{recordWage}», і не повторюйте їх як витрату. Перегляд банківської виписки сам нічого не записує. Запропоновані кредит-ноти й повернення, а також прогнози не змінюють записаних підсумків.',
      pl: 'Koszt pracownika wpisz raz, przyciskiem „{recordWage}”, a nie ponownie jako wydatek. Samo przeglądanie wyciągu bankowego niczego nie zapisuje. Proponowane korekty i zwroty oraz prognozy nie zmieniają zapisanych sum.',
      de: 'Erfassen Sie die Kosten für einen Mitarbeiter einmal, mit „{recordWage}“, und nicht noch einmal als Ausgabe. Das Durchsehen eines Kontoauszugs erfasst von selbst nichts. Vorgeschlagene Gutschriften und Rückerstattungen sowie Prognosen ändern erfasste Summen nicht.',
      cy: 'Cofnodwch gost gweithiwr i’r cwmni unwaith, gyda “{recordWage}”, ac nid eto fel traul. Nid yw edrych drwy gyfriflen banc yn cofnodi dim ynddo’i hun. Nid yw credydau ac ad-daliadau arfaethedig, na rhagolygon, yn newid cyfansymiau a gofnodwyd.',
    },

  'Money that you lend to your limited company, get back from it or take as a dividend is neither income nor a cost: do not enter it under “{expenses}”, and tell your accountant. What you paid for the company out of your own pocket is an expense like any other.':
    {
      ru: 'Деньги, которые вы даёте своей компании Ltd в долг, получаете от неё обратно или берёте как дивиденды, — не доход и не расход. Не записывайте их в «{expenses}» и сообщите о них бухгалтеру. То, что вы оплатили для компании из своих денег, — обычный расход.',
      uk: 'Гроші, які ви позичаєте своїй компанії Ltd, отримуєте від неї назад або берете як дивіденди, — не дохід і не витрата. Не записуйте їх у «{expenses}» і повідомте про них бухгалтера. Те, що ви оплатили для компанії власними грошима, — звичайна витрата.',
      pl: 'Pieniądze, które pożyczasz swojej spółce Ltd, odbierasz od niej lub bierzesz jako dywidendę, nie są przychodem ani kosztem. Nie wpisuj ich w „{expenses}” i powiedz o nich księgowemu. To, co płacisz za spółkę z własnej kieszeni, jest zwykłym wydatkiem.',
      de: 'Geld, das Sie Ihrer Ltd leihen, von ihr zurückbekommen oder als Dividende nehmen, ist weder Einnahme noch Ausgabe. Erfassen Sie es nicht unter „{expenses}“, und sagen Sie es Ihrem Steuerberater. Was Sie für die Ltd aus eigener Tasche bezahlt haben, ist eine Ausgabe wie jede andere.',
      cy: 'Nid yw arian rydych yn ei fenthyg i’ch cwmni cyfyngedig, yn ei gael yn ôl ganddo neu’n ei gymryd fel difidend yn incwm nac yn gost. Peidiwch â’i gofnodi dan “{expenses}”, a dywedwch wrth eich cyfrifydd. Mae’r hyn a daloch dros y cwmni o’ch poced eich hun yn draul fel unrhyw un arall.',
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
  'Enter your bank details once, under “{paymentOptions}”: new invoices show them. If you had invoices before, enter the next number under “{continueNumbers}”.':
    {
      ru: 'Банковские реквизиты введите один раз в разделе «{paymentOptions}»: они появятся в новых счетах. Если счета у вас были и раньше, введите следующий номер в разделе «{continueNumbers}».',
      uk: 'Банківські реквізити введіть один раз у розділі «{paymentOptions}»: вони з’являться в нових рахунках. Якщо рахунки у вас були й раніше, введіть наступний номер у розділі «{continueNumbers}».',
      pl: 'Dane bankowe wpisz raz, w części „{paymentOptions}”: pojawią się na nowych fakturach. Jeśli faktury były już wcześniej, wpisz kolejny numer w części „{continueNumbers}”.',
      de: 'Ihre Bankverbindung geben Sie einmal ein, unter „{paymentOptions}“: Neue Rechnungen zeigen sie. Gab es schon früher Rechnungen, tragen Sie die nächste Nummer unter „{continueNumbers}“ ein.',
      cy: 'Rhowch eich manylion banc unwaith, o dan “{paymentOptions}”: bydd anfonebau newydd yn eu dangos. Os oedd gennych anfonebau o’r blaen, rhowch y rhif nesaf o dan “{continueNumbers}”.',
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
      de: 'Geben Sie Datum, Beschreibung, Menge und Einzelpreis ein. „{savePreview}“ speichert einen Entwurf. Prüfen Sie Summe, MwSt., Rabatt und Zahlungsangaben.',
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
  'For the same work every week or month, open an issued invoice and choose “{repeatWork}”. “{repeatInvoices}” (view “{full}”) offers the next draft when its day comes.':
    {
      ru: 'Если та же работа повторяется каждую неделю или каждый месяц, откройте выставленный счёт и выберите «{repeatWork}». Раздел «{repeatInvoices}» (режим «{full}») предложит следующий черновик, когда подойдёт его день.',
      uk: 'Якщо та сама робота повторюється щотижня чи щомісяця, відкрийте виставлений рахунок і виберіть «{repeatWork}». Розділ «{repeatInvoices}» (режим «{full}») запропонує наступну чернетку, коли настане її день.',
      pl: 'Jeśli ta sama praca powtarza się co tydzień lub co miesiąc, otwórz wystawioną fakturę i wybierz „{repeatWork}”. Strona „{repeatInvoices}” (widok „{full}”) zaproponuje kolejną wersję roboczą, gdy nadejdzie jej dzień.',
      de: 'Wiederholt sich dieselbe Arbeit jede Woche oder jeden Monat, öffnen Sie eine ausgestellte Rechnung und wählen „{repeatWork}“. „{repeatInvoices}“ (Ansicht „{full}“) bietet den nächsten Entwurf an, sobald sein Tag da ist.',
      cy: 'Ar gyfer yr un gwaith bob wythnos neu bob mis, agorwch anfoneb a gyhoeddwyd a dewiswch “{repeatWork}”. Bydd “{repeatInvoices}” (golwg “{full}”) yn cynnig y drafft nesaf pan ddaw ei ddiwrnod.',
    },
  'For similar work, start a new invoice, choose the client and then “{repeat}” where it is offered. Check the new dates and hours.': {
    ru: 'Для похожей работы начните новый счёт, выберите клиента и нажмите «{repeat}», если эта кнопка есть. Проверьте новые даты и часы.',
    uk: 'Для схожої роботи почніть новий рахунок, виберіть клієнта й натисніть «{repeat}», якщо ця кнопка є. Перевірте нові дати й години.',
    pl: 'Przy podobnej pracy zacznij nową fakturę, wybierz klienta, a potem „{repeat}”, jeśli jest dostępne. Sprawdź nowe daty i godziny.',
    de: 'Bei ähnlicher Arbeit beginnen Sie eine neue Rechnung, wählen den Kunden und dann „{repeat}“, wo es angeboten wird. Prüfen Sie die neuen Arbeitstage und Stunden.',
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
  'If a client pays late, choose “{reminders}” in “{emailCentre}” (view “{full}”): you see every message before it goes. To give money back, or to undo a payment that was entered by mistake or a cheque that bounced, open the invoice and choose “{refund}” beside the payment.':
    {
      ru: 'Если клиент задерживает оплату, выберите «{reminders}» в разделе «{emailCentre}» (режим «{full}»): каждое письмо вы увидите до отправки. Чтобы вернуть деньги или отменить платёж, записанный по ошибке или по чеку, который банк не оплатил, откройте счёт и выберите «{refund}» рядом с платежом.',
      uk: 'Якщо клієнт затримує оплату, виберіть «{reminders}» у розділі «{emailCentre}» (режим «{full}»): кожен лист ви побачите до надсилання. Щоб повернути гроші або скасувати платіж, записаний помилково або за чеком, який банк не оплатив, відкрийте рахунок і виберіть «{refund}» поруч із платежем.',
      pl: 'Jeśli klient spóźnia się z płatnością, wybierz „{reminders}” w „{emailCentre}” (widok „{full}”): każdą wiadomość zobaczysz przed wysłaniem. Aby zwrócić pieniądze lub cofnąć wpłatę wpisaną przez pomyłkę lub z czeku bez pokrycia, otwórz fakturę i wybierz „{refund}” przy wpłacie.',
      de: 'Zahlt ein Kunde zu spät, wählen Sie „{reminders}“ unter „{emailCentre}“ (Ansicht „{full}“): Sie sehen jede Nachricht, bevor sie hinausgeht. Um Geld zu erstatten oder eine irrtümlich erfasste Zahlung oder einen geplatzten Scheck zurückzunehmen, öffnen Sie die Rechnung und wählen neben der Zahlung „{refund}“.',
      cy: 'Os yw cleient yn hwyr yn talu, dewiswch “{reminders}” yn “{emailCentre}” (golwg “{full}”): cewch weld pob neges cyn iddi fynd. I roi arian yn ôl, neu i wrthdroi taliad a gofnodwyd drwy gamgymeriad neu siec a wrthodwyd, agorwch yr anfoneb a dewiswch “{refund}” wrth ymyl y taliad.',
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
  '“{openProfile}” shows recorded hours, payments and the share of invoiced revenue. That share and the pay and tax calculators are estimates. A worker’s statement is for your own use: it is not a PAYE payslip or a report to HMRC.':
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
      ru: 'При нерегулярных часах укажите в разделе «{payPeriods}» проверенный годовой предел отпуска в часах и подтвердите обычный случай, прежде чем полагаться на остаток. Болезнь, отпуск по уходу за ребёнком, перенос дней и особые договоры требуют отдельного расчёта. Неизвестный предел не означает отпуск без ограничений.',
      uk: 'За нерегулярних годин укажіть у розділі «{payPeriods}» перевірену річну межу відпустки в годинах і підтвердьте звичайний випадок, перш ніж покладатися на залишок. Хвороба, відпустка для догляду за дитиною, перенесення днів та особливі договори потребують окремого розрахунку. Невідома межа не означає відпустку без обмежень.',
      pl: 'Przy nieregularnych godzinach wpisz w sekcji „{payPeriods}” sprawdzony roczny limit urlopu w godzinach i potwierdź, że to zwykły przypadek, zanim zaufasz wyliczeniu. Choroba, urlop rodzicielski, przeniesienie i korzystniejsze umowy wymagają osobnego obliczenia. Nieznany limit nigdy nie oznacza urlopu bez ograniczeń.',
      de: 'Bei unregelmäßigen Stunden geben Sie unter „{payPeriods}“ die geprüfte Obergrenze des Jahresurlaubs in Stunden ein und bestätigen den Normalfall, bevor Sie sich auf den Resturlaub verlassen. Krankheit, Elternzeit, Übertrag und bessere Verträge brauchen eine eigene Berechnung. Eine unbekannte Obergrenze heißt nie unbegrenzter Urlaub.',
      cy: 'Ar gyfer oriau afreolaidd, rhowch o dan “{payPeriods}” yr uchafswm gwyliau blynyddol mewn oriau a wiriwyd gennych, a chadarnhewch yr achos safonol cyn dibynnu ar y gwyliau sy’n weddill. Mae angen cyfrifiad wedi’i addasu ar gyfer salwch, absenoldeb teulu, cario drosodd a chontractau gwell. Nid yw uchafswm anhysbys byth yn golygu gwyliau diderfyn.',
    },
  '“{holidayPay}” opens a table of complete weeks and changes no records. Enter eligible gross pay and mark unpaid, sickness and family weeks. Add earlier weeks until 52 count, within 104 weeks or the time employed, if that is shorter. If weeks are missing, there is no average. Net payments are never used.':
    {
      ru: '«{holidayPay}» открывает таблицу полных недель и не меняет записей. Внесите учитываемую зарплату до вычетов и отметьте недели без оплаты, болезни и отпуска по уходу за ребёнком. Добавляйте более ранние недели, пока не наберётся 52, в пределах 104 недель или срока работы, если он короче. Если недель не хватает, среднего не будет. Выплаты на руки в расчёт не берутся.',
      uk: '«{holidayPay}» відкриває таблицю повних тижнів і не змінює записів. Внесіть нараховану зарплату до утримань і позначте тижні без оплати, хвороби та відпустки для догляду за дитиною. Додавайте попередні тижні, доки не набереться 52, у межах 104 тижнів або часу роботи у вас, якщо він коротший. Якщо тижнів бракує, середнього не буде. Виплати на руки ніколи не беруться.',
      pl: '„{holidayPay}” otwiera tabelę pełnych tygodni i nie zmienia danych. Wpisz uwzględniane wynagrodzenie brutto i zaznacz tygodnie bezpłatne, choroby i urlopu rodzicielskiego. Dodawaj wcześniejsze tygodnie, aż będą 52 zaliczone, w granicach 104 tygodni lub okresu zatrudnienia, jeśli jest krótszy. Gdy tygodni brakuje, nie ma średniej. Wypłaty netto nigdy się nie liczą.',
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
  'Times are London time. An email that missed its time waits until you are logged in and online again. Check the queue before you choose “{resume}”. You cannot recall an email once it has been sent.':
    {
      ru: 'Время указано по Лондону. Письмо, время которого прошло, ждёт, пока вы снова войдёте и будете в сети. Проверьте очередь, прежде чем нажать «{resume}». Отправленное письмо отозвать нельзя.',
      uk: 'Час указано за Лондоном. Лист, час якого минув, чекає, доки ви знову ввійдете й будете в мережі. Перевірте чергу, перш ніж натиснути «{resume}». Надісланий лист відкликати не можна.',
      pl: 'Godziny podano według czasu londyńskiego. E-mail, którego pora minęła, czeka, aż znów się zalogujesz i będziesz online. Sprawdź kolejkę, zanim wybierzesz „{resume}”. Wysłanego e-maila nie można cofnąć.',
      de: 'Alle Uhrzeiten sind Londoner Zeit. Eine E-Mail, deren Zeit vorbei ist, wartet, bis Sie wieder angemeldet und online sind. Prüfen Sie die Warteschlange, bevor Sie „{resume}“ wählen. Eine gesendete E-Mail lässt sich nicht zurückholen.',
      cy: 'Amser Llundain yw pob amser. Bydd e-bost a gollodd ei amser yn aros nes eich bod wedi mewngofnodi ac ar-lein eto. Gwiriwch y ciw cyn dewis “{resume}”. Ni allwch alw e-bost yn ôl ar ôl ei anfon.',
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
  'With Gmail it is one click where the menu has “{googleSignIn}”: open it, choose “{connectGmail}” and tick the box in your browser that lets the program send email. “{disconnectGmail}” forgets that permission here; you withdraw it in the settings of your Google account.':
    {
      ru: 'С Gmail хватит одного нажатия, если в меню есть «{googleSignIn}»: откройте его, выберите «{connectGmail}» и поставьте в браузере галочку, которая разрешает программе отправлять почту. «{disconnectGmail}» стирает это разрешение здесь; отозвать его можно в настройках учётной записи Google.',
      uk: 'З Gmail досить одного натискання, якщо в меню є «{googleSignIn}»: відкрийте його, виберіть «{connectGmail}» і поставте в браузері позначку, яка дозволяє програмі надсилати пошту. «{disconnectGmail}» стирає цей дозвіл тут; відкликати його можна в налаштуваннях облікового запису Google.',
      pl: 'Z Gmailem wystarczy jedno kliknięcie, jeśli w menu jest „{googleSignIn}”: otwórz tę pozycję, wybierz „{connectGmail}” i zaznacz w przeglądarce pole, które pozwala programowi wysyłać e-maile. „{disconnectGmail}” usuwa tę zgodę tutaj; wycofasz ją w ustawieniach konta Google.',
      de: 'Mit Gmail genügt ein Klick, wenn im Menü „{googleSignIn}“ steht: Öffnen Sie es, wählen Sie „{connectGmail}“ und setzen Sie im Browser das Häkchen, das dem Programm das Senden von E-Mails erlaubt. „{disconnectGmail}“ vergisst diese Erlaubnis hier; entziehen können Sie sie in den Einstellungen Ihres Google-Kontos.',
      cy: 'Gyda Gmail, un clic sydd ei angen os oes “{googleSignIn}” yn y ddewislen: agorwch ef, dewiswch “{connectGmail}” a thiciwch y blwch yn eich porwr sy’n gadael i’r rhaglen anfon e-bost. Mae “{disconnectGmail}” yn anghofio’r caniatâd hwnnw yma; gallwch ei dynnu’n ôl yng ngosodiadau eich cyfrif Google.',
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
      cy: 'Agorwch “{settings} → {security}” a dewiswch “{saveBackup}”. Ffeil wedi’i hamgryptio yw copi wrth gefn; cadwch gopi ar yriant arall. Nid yw allforion PDF, CSV, ZIP y cyfrifydd na derbynebau wedi’u hamgryptio, ac nid copïau wrth gefn ydynt.',
    },
  'On a new computer, choose “{bringBack}” on the first screen and type a password of that business, or its recovery key. Then choose the saved backup, or the newest copy from the backups folder of the old computer or of your second drive. Bring that whole folder along: the receipts lie beside the copies. If receipts are missing, or you have begun a new business already, use “{restoreBackup}” in “{settings} → {security}”.':
    {
      ru: 'На новом компьютере выберите на первом экране «{bringBack}» и введите пароль того бизнеса или его ключ восстановления. Затем выберите сохранённую резервную копию или самую новую копию из папки резервных копий старого компьютера или второго диска. Берите эту папку целиком: чеки лежат рядом с копиями. Если не хватает чеков или вы уже начали новый бизнес, нажмите «{restoreBackup}» в разделе «{settings} → {security}».',
      uk: 'На новому комп’ютері виберіть на першому екрані «{bringBack}» і введіть пароль того бізнесу або його ключ відновлення. Потім виберіть збережену резервну копію або найновішу копію з папки резервних копій старого комп’ютера чи другого диска. Беріть цю папку цілком: чеки лежать поруч із копіями. Якщо бракує чеків або ви вже почали новий бізнес, натисніть «{restoreBackup}» у розділі «{settings} → {security}».',
      pl: 'Na nowym komputerze wybierz na pierwszym ekranie „{bringBack}” i wpisz hasło tamtej firmy albo jej klucz odzyskiwania. Potem wybierz zapisaną kopię zapasową lub najnowszą kopię z folderu kopii starego komputera albo drugiego dysku. Weź cały ten folder: dowody zakupu leżą obok kopii. Jeśli brakuje dowodów zakupu albo masz już tu nową firmę, użyj „{restoreBackup}” w „{settings} → {security}”.',
      de: 'Auf einem neuen Computer wählen Sie auf dem ersten Bildschirm „{bringBack}“ und geben ein Passwort dieses Unternehmens oder seinen Wiederherstellungsschlüssel ein. Wählen Sie dann die gespeicherte Sicherung oder die neueste Kopie aus dem Sicherungsordner des alten Computers oder des zweiten Laufwerks. Bringen Sie den ganzen Ordner mit: Die Belege liegen neben den Kopien. Fehlen Belege oder haben Sie schon ein neues Unternehmen begonnen, nehmen Sie „{restoreBackup}“ unter „{settings} → {security}“.',
      cy: 'Ar gyfrifiadur newydd, dewiswch “{bringBack}” ar y sgrin gyntaf a theipiwch gyfrinair y busnes hwnnw, neu ei allwedd adfer. Yna dewiswch y copi wrth gefn a gadwyd, neu’r copi diweddaraf o ffolder copïau’r hen gyfrifiadur neu’ch ail yriant. Dewch â’r ffolder gyfan: mae’r derbynebau wrth ymyl y copïau. Os oes derbynebau ar goll, neu os ydych eisoes wedi dechrau busnes newydd, defnyddiwch “{restoreBackup}” yn “{settings} → {security}”.',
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
  'Sole traders find more under “{soleTrader}” (view “{full}”): “{addMiles}” for trips with their own car or van, and “{incomeWithout}” for jobs paid in cash without an invoice.':
    {
      ru: 'ИП найдут ещё кое-что на странице «{soleTrader}» (режим «{full}»): «{addMiles}» — для поездок на своей машине, «{incomeWithout}» — для работ, оплаченных наличными без счёта.',
      uk: 'ФОП знайдуть більше на сторінці «{soleTrader}» (режим «{full}»): «{addMiles}» — для поїздок власним авто, «{incomeWithout}» — для робіт, оплачених готівкою без рахунку.',
      pl: 'Przy jednoosobowej działalności zajrzyj też na stronę „{soleTrader}” (widok „{full}”): „{addMiles}” służy do przejazdów własnym samochodem, a „{incomeWithout}” do prac opłaconych gotówką bez faktury.',
      de: 'Einzelunternehmer finden mehr unter „{soleTrader}“ (Ansicht „{full}“): „{addMiles}“ für Fahrten mit dem eigenen Wagen und „{incomeWithout}“ für Arbeiten, die bar und ohne Rechnung bezahlt wurden.',
      cy: 'Mae rhagor i unig fasnachwyr o dan “{soleTrader}” (golwg “{full}”): “{addMiles}” ar gyfer teithiau yn eu car neu fan eu hunain, ac “{incomeWithout}” ar gyfer gwaith y talwyd amdano ag arian parod heb anfoneb.',
    },
  'A shop enters its takings there once a day as “{incomeWithout}”, cash and card sales together. What reaches the bank later is the same money: do not record it again.':
    {
      ru: 'Магазин записывает там выручку раз в день как «{incomeWithout}», наличные и карты вместе. То, что позже поступит в банк, — те же деньги: не записывайте их ещё раз.',
      uk: 'Магазин записує там виторг раз на день як «{incomeWithout}», готівку й картки разом. Те, що пізніше надійде в банк, — ті самі гроші: не записуйте їх ще раз.',
      pl: 'Sklep wpisuje tam utarg raz dziennie jako „{incomeWithout}”, gotówkę i karty razem. To, co później wpłynie do banku, to te same pieniądze: nie zapisuj ich jeszcze raz.',
      de: 'Ein Laden trägt dort einmal am Tag seine Einnahmen als „{incomeWithout}“ ein, Barverkäufe und Kartenzahlungen zusammen. Was später auf dem Konto ankommt, ist dasselbe Geld: Erfassen Sie es nicht noch einmal.',
      cy: 'Mae siop yn nodi ei derbyniadau yno unwaith y dydd fel “{incomeWithout}”, gwerthiannau arian parod a cherdyn gyda’i gilydd. Yr un arian yw’r hyn sy’n cyrraedd y banc wedyn: peidiwch â’i gofnodi eto.',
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
      uk: 'На сторінці «{accountant}» виберіть період і перевірте контрольні підсумки. Експорт — це робочі дані, а не податкова декларація. Суми податків, ПДВ, відпускних і зарплати треба перевірити. До HMRC нічого не надсилається.',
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

  'Accounts and updates': {
    ru: 'Учётные записи и обновления',
    uk: 'Облікові записи та оновлення',
    pl: 'Konta i aktualizacje',
    de: 'Benutzerkonten und Updates',
    cy: 'Cyfrifon a diweddariadau',
  },
  'Each business has its own records, password and recovery key. People you add under “{users}” can open only this business, each with their own password. A worker’s profile records work and pay. It does not let them log in.':
    {
      ru: 'У каждого бизнеса свои записи, пароль и ключ восстановления. Те, кого вы добавили в разделе «{users}», могут открыть только этот бизнес, каждый со своим паролем. Карточка работника хранит часы и выплаты. Войти в программу она не позволяет.',
      uk: 'Кожен бізнес має власні записи, пароль і ключ відновлення. Ті, кого ви додали в розділі «{users}», можуть відкрити лише цей бізнес, кожен зі своїм паролем. Картка працівника зберігає години та виплати. Увійти в програму вона не дозволяє.',
      pl: 'Każda firma ma własne dane, hasło i klucz odzyskiwania. Osoby dodane w sekcji „{users}” mogą otworzyć tylko tę firmę, każda własnym hasłem. Profil pracownika zapisuje pracę i wypłaty. Nie pozwala się zalogować.',
      de: 'Jedes Unternehmen hat eigene Daten, ein eigenes Passwort und einen eigenen Wiederherstellungsschlüssel. Wen Sie unter „{users}“ hinzufügen, der kann nur dieses Unternehmen öffnen, mit eigenem Passwort. Das Profil eines Mitarbeiters hält Arbeit und Lohn fest. Anmelden kann er sich damit nicht.',
      cy: 'Mae gan bob busnes ei gofnodion, ei gyfrinair a’i allwedd adfer ei hun. Dim ond y busnes hwn y gall pobl a ychwanegwch o dan “{users}” ei agor, pob un â’i gyfrinair ei hun. Mae proffil gweithiwr yn cofnodi gwaith a chyflog. Nid yw’n gadael iddo fewngofnodi.',
    },
  'On Windows, choose “{updateProgram}” below or in the menu now and then: the program never looks for a new version by itself. It shows what is new and asks before it installs it. It saves a backup first, closes, and starts again with all your records. If it says that a signature is wrong, install nothing and ask support.':
    {
      ru: 'В Windows время от времени выбирайте «{updateProgram}» ниже или в меню: сама программа новую версию не ищет. Она покажет, что нового, и спросит, прежде чем устанавливать. Сначала она сохранит резервную копию, затем закроется и снова откроется со всеми записями. Если она сообщит о неверной подписи, ничего не устанавливайте и обратитесь в поддержку.',
      uk: 'У Windows час від часу вибирайте «{updateProgram}» нижче або в меню: сама програма нової версії не шукає. Вона покаже, що нового, і спитає, перш ніж установлювати. Спершу вона збереже резервну копію, потім закриється й знову відкриється з усіма записами. Якщо вона повідомить про хибний підпис, нічого не встановлюйте й зверніться до підтримки.',
      pl: 'W systemie Windows wybierz co jakiś czas „{updateProgram}” poniżej lub w menu: program sam nie szuka nowej wersji. Pokaże, co nowego, i zapyta przed instalacją. Najpierw zapisze kopię zapasową, potem zamknie się i otworzy ponownie ze wszystkimi danymi. Jeśli zgłosi błędny podpis, niczego nie instaluj i skontaktuj się z pomocą techniczną.',
      de: 'Wählen Sie unter Windows von Zeit zu Zeit „{updateProgram}“, unten oder im Menü: Von selbst sucht das Programm nie nach einer neuen Version. Es zeigt, was neu ist, und fragt vor der Installation. Es speichert erst eine Sicherung, schließt sich und startet wieder mit allen Ihren Daten. Meldet es eine falsche Signatur, installieren Sie nichts und fragen Sie den Support.',
      cy: 'Ar Windows, dewiswch “{updateProgram}” isod neu yn y ddewislen o bryd i’w gilydd: nid yw’r rhaglen byth yn chwilio am fersiwn newydd heb i chi ofyn. Mae’n dangos beth sy’n newydd ac yn gofyn cyn ei gosod. Mae’n cadw copi wrth gefn yn gyntaf, yn cau, ac yn dechrau eto gyda’ch holl gofnodion. Os yw’n dweud bod llofnod yn anghywir, peidiwch â gosod dim a gofynnwch am gymorth.',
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
  'Sole traders see under “{soleTrader}” (view “{full}”) what is due next, on 31 January or 31 July, and about how much. That is worked out from the income and costs recorded here.':
    {
      ru: 'ИП видят на странице «{soleTrader}» (режим «{full}»), что платить следующим, 31 января или 31 июля, и примерно сколько. Это считается по записанным здесь доходам и расходам.',
      uk: 'ФОП бачать на сторінці «{soleTrader}» (режим «{full}»), що сплачувати наступним, 31 січня чи 31 липня, і приблизно скільки. Це рахується за записаними тут доходами й витратами.',
      pl: 'Przy jednoosobowej działalności strona „{soleTrader}” (widok „{full}”) pokazuje, co trzeba zapłacić najbliżej, 31 stycznia lub 31 lipca, i mniej więcej ile. Kwota wynika z zapisanych tu przychodów i kosztów.',
      de: 'Einzelunternehmer sehen unter „{soleTrader}“ (Ansicht „{full}“), was als Nächstes fällig ist, am 31. Januar oder 31. Juli, und ungefähr wie viel. Berechnet wird es aus den hier erfassten Einnahmen und Kosten.',
      cy: 'Mae unig fasnachwyr yn gweld o dan “{soleTrader}” (golwg “{full}”) beth sy’n ddyledus nesaf, ar 31 Ionawr neu 31 Gorffennaf, a thua faint. Cyfrifir hynny o’r incwm a’r costau a gofnodwyd yma.',
    },
  'The program is not made for partnerships. As “{selfEmployed}” their invoices call them a sole trader, and the tax shown takes the whole profit for one person’s, though each partner pays on a share.':
    {
      ru: 'Программа не рассчитана на партнёрства (partnership). С типом «{selfEmployed}» их счета называют их sole trader, а показанный налог считает всю прибыль доходом одного человека, хотя каждый партнёр платит со своей доли.',
      uk: 'Програма не розрахована на партнерства (partnership). З типом «{selfEmployed}» їхні рахунки називають їх sole trader, а показаний податок вважає весь прибуток доходом однієї людини, хоча кожен партнер платить зі своєї частки.',
      pl: 'Program nie jest przeznaczony dla spółek osobowych (partnership). Przy rodzaju „{selfEmployed}” ich faktury podają, że wystawił je sole trader, a pokazany podatek traktuje cały zysk jak zysk jednej osoby, choć każdy wspólnik płaci od swojej części.',
      de: 'Für Personengesellschaften (Partnerships) ist das Programm nicht gemacht. Als „{selfEmployed}“ heißen sie auf ihren Rechnungen Sole trader, und die gezeigte Steuer nimmt den ganzen Gewinn für den einer Person, obwohl jeder Partner auf seinen Anteil zahlt.',
      cy: 'Nid yw’r rhaglen wedi’i gwneud ar gyfer partneriaethau. Fel “{selfEmployed}” mae eu hanfonebau’n eu galw’n sole trader, ac mae’r dreth a ddangosir yn trin yr elw cyfan fel elw un person, er bod pob partner yn talu ar ei gyfran.',
    },
  'The program does not watch the VAT threshold. Every month, compare your sales of the last twelve months with it (“{reports}”). Whoever goes over it must register with HMRC within 30 days of the end of that month; “{settings} → {myBusiness}” then says how to go on here.':
    {
      ru: 'Программа не следит за порогом для НДС. Каждый месяц сравнивайте с ним оборот за последние двенадцать месяцев («{reports}»). Кто превысил порог, должен зарегистрироваться в HMRC в течение 30 дней после конца этого месяца. Что тогда делать в программе, сказано в «{settings} → {myBusiness}».',
      uk: 'Програма не стежить за порогом для ПДВ. Щомісяця порівнюйте з ним оборот за останні дванадцять місяців («{reports}»). Хто перевищив поріг, має зареєструватися в HMRC протягом 30 днів після кінця цього місяця. Що тоді робити в програмі, сказано в «{settings} → {myBusiness}».',
      pl: 'Program nie pilnuje progu VAT. Co miesiąc porównaj z nim sprzedaż z ostatnich dwunastu miesięcy („{reports}”). Kto przekroczy próg, musi zarejestrować się w HMRC w ciągu 30 dni od końca tego miesiąca. Co wtedy zrobić w programie, mówi „{settings} → {myBusiness}”.',
      de: 'Das Programm achtet nicht auf die MwSt.-Grenze. Vergleichen Sie jeden Monat Ihren Umsatz der letzten zwölf Monate mit ihr („{reports}“). Wer darüber liegt, muss sich innerhalb von 30 Tagen nach dem Ende dieses Monats bei HMRC registrieren. Wie es hier dann weitergeht, steht unter „{settings} → {myBusiness}“.',
      cy: 'Nid yw’r rhaglen yn cadw golwg ar y trothwy TAW. Bob mis, cymharwch eich gwerthiannau dros y deuddeg mis diwethaf ag ef (“{reports}”). Rhaid i bwy bynnag sy’n mynd drosto gofrestru gyda CThEF (HMRC) o fewn 30 diwrnod i ddiwedd y mis hwnnw. Mae “{settings} → {myBusiness}” wedyn yn dweud sut i fynd ymlaen yma.',
    },
  '“{calculators}” help you plan. Check the country, the tax year and any warning. An estimate is not a tax return, a payslip or a report to HMRC. Ask an accountant to check the figures before you pay or file.':
    {
      ru: '«{calculators}» помогают планировать. Проверьте страну, налоговый год и предупреждения. Приблизительный расчёт — это не декларация, не расчётный листок и не отчёт в HMRC. Прежде чем платить или подавать отчётность, попросите бухгалтера проверить цифры.',
      uk: '«{calculators}» допомагають планувати. Перевірте країну, податковий рік і попередження. Приблизний розрахунок — це не декларація, не розрахунковий листок і не звіт до HMRC. Перш ніж платити чи подавати звітність, попросіть бухгалтера перевірити цифри.',
      pl: '„{calculators}” pomagają planować. Sprawdź kraj, rok podatkowy i ostrzeżenia. Szacunek to nie deklaracja, odcinek wypłaty ani zgłoszenie do HMRC. Zanim zapłacisz lub coś złożysz, poproś księgowego o sprawdzenie kwot.',
      de: 'Die Seite „{calculators}“ hilft beim Planen. Prüfen Sie Land, Steuerjahr und Hinweise. Eine Schätzung ist keine Steuererklärung, kein Lohnzettel und keine Meldung an HMRC. Lassen Sie die Zahlen von einem Steuerberater prüfen, bevor Sie zahlen oder etwas abgeben.',
      cy: 'Mae “{calculators}” yn eich helpu i gynllunio. Gwiriwch y wlad, y flwyddyn dreth ac unrhyw rybudd. Nid yw amcangyfrif yn Ffurflen Dreth, yn slip cyflog nac yn adroddiad i CThEF (HMRC). Gofynnwch i gyfrifydd wirio’r ffigurau cyn talu neu gyflwyno.',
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
  'In “{oldInvoices}” you see what clients still owe and record payments. These invoices do not count in your current reports. If you saved one by mistake, delete it in “{importedOld}” before you record a payment for it.':
    {
      ru: 'В «{oldInvoices}» видно, что клиенты ещё должны, и там же записывают платежи. В текущих отчётах эти счета не учитываются. Если счёт сохранён по ошибке, удалите его в «{importedOld}», пока по нему не записан платёж.',
      uk: 'У «{oldInvoices}» видно, що клієнти ще винні, і там само записують платежі. У поточних звітах ці рахунки не враховуються. Якщо рахунок збережено помилково, видаліть його в «{importedOld}», доки за ним не записано платіж.',
      pl: 'Na stronie „{oldInvoices}” widzisz, ile klienci są jeszcze winni, i zapisujesz płatności. Te faktury nie liczą się w bieżących raportach. Fakturę zapisaną przez pomyłkę usuń w „{importedOld}”, zanim zapiszesz do niej płatność.',
      de: 'Unter „{oldInvoices}“ sehen Sie, was Kunden noch schulden, und erfassen Zahlungen. In den aktuellen Berichten zählen diese Rechnungen nicht. Haben Sie eine irrtümlich gespeichert, löschen Sie sie unter „{importedOld}“, bevor Sie eine Zahlung dazu erfassen.',
      cy: 'Yn “{oldInvoices}” gwelwch beth sydd ar gleientiaid i chi o hyd, a gallwch gofnodi taliadau. Nid yw’r anfonebau hyn yn cyfrif yn eich adroddiadau cyfredol. Os cadwoch un drwy gamgymeriad, dilëwch hi yn “{importedOld}” cyn cofnodi taliad ar ei chyfer.',
    },
  'Take PDFs of invoices that this business has issued, and save photos and Word files as PDFs first. Receipts belong in “{expenses}”, statements in “{bank}”. Folders within the folder are checked too. To open a RAR archive, the computer needs 7-Zip.':
    {
      ru: 'Берите PDF счетов, которые выставил этот бизнес; фотографии и файлы Word сначала сохраните как PDF. Чеки добавляйте в разделе «{expenses}», выписки — в разделе «{bank}». Вложенные папки тоже проверяются. Чтобы открыть архив RAR, на компьютере нужен 7-Zip.',
      uk: 'Беріть PDF рахунків, які виставив цей бізнес; фотографії та файли Word спершу збережіть як PDF. Чекам місце в розділі «{expenses}», випискам — у розділі «{bank}». Вкладені папки теж перевіряються. Щоб відкрити архів RAR, на комп’ютері потрібен 7-Zip.',
      pl: 'Wybieraj pliki PDF faktur wystawionych przez tę firmę, a zdjęcia i pliki Worda zapisz najpierw jako PDF. Dowody zakupu dodawaj na stronie „{expenses}”, a wyciągi na stronie „{bank}”. Podfoldery też są sprawdzane. Do otwarcia archiwum RAR komputer potrzebuje programu 7-Zip.',
      de: 'Nehmen Sie PDFs von Rechnungen, die dieses Unternehmen ausgestellt hat, und speichern Sie Fotos und Word-Dateien zuerst als PDF. Belege gehören zu „{expenses}“, Kontoauszüge zu „{bank}“. Unterordner werden mitgeprüft. Für ein RAR-Archiv braucht der Computer 7-Zip.',
      cy: 'Defnyddiwch ffeiliau PDF o anfonebau a gyhoeddwyd gan y busnes hwn, a chadwch luniau a ffeiliau Word fel PDF yn gyntaf. Mae derbynebau’n perthyn i “{expenses}” a chyfriflenni i “{bank}”. Caiff ffolderi o fewn y ffolder eu gwirio hefyd. I agor archif RAR, mae angen 7-Zip ar y cyfrifiadur.',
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
  'Work outside the office with USB': {
    ru: 'Работа вне офиса с USB',
    uk: 'Робота поза офісом з USB',
    pl: 'Praca poza biurem z USB',
    de: 'Außerhalb des Büros mit USB arbeiten',
    cy: 'Gweithio y tu allan i’r swyddfa gyda USB',
  },
  'In the installed office program, open “{travel}” and choose “{prepareUsb}”. Type your login password once and choose the drive. The program copies itself and the encrypted business, and the same login works on the other computer.':
    {
      ru: 'В программе, установленной в офисе, откройте «{travel}» и выберите «{prepareUsb}». Один раз введите свой пароль и выберите диск. Программа скопирует себя и зашифрованный бизнес; на другом компьютере действует тот же вход.',
      uk: 'У програмі, встановленій в офісі, відкрийте «{travel}» і виберіть «{prepareUsb}». Один раз введіть свій пароль і виберіть диск. Програма скопіює себе та зашифрований бізнес; на іншому комп’ютері діє той самий вхід.',
      pl: 'W programie zainstalowanym w biurze otwórz „{travel}” i wybierz „{prepareUsb}”. Wpisz raz swoje hasło i wybierz dysk. Program skopiuje siebie i zaszyfrowaną firmę, a na drugim komputerze działa to samo logowanie.',
      de: 'Öffnen Sie auf dem Computer im Büro „{travel}“ und wählen Sie „{prepareUsb}“. Geben Sie einmal Ihr Passwort ein und wählen Sie das Laufwerk. Das Programm kopiert sich selbst und das verschlüsselte Unternehmen; am anderen Computer gilt dieselbe Anmeldung.',
      cy: 'Yn y rhaglen sydd wedi’i gosod yn y swyddfa, agorwch “{travel}” a dewis “{prepareUsb}”. Teipiwch eich cyfrinair unwaith a dewiswch y gyriant. Mae’r rhaglen yn copïo ei hun a’r busnes wedi’i amgryptio, ac mae’r un mewngofnodi’n gweithio ar y cyfrifiadur arall.',
    },
  'After “{prepareUsb}” the office copy of this business can only be read; other businesses stay available. On the USB copy save as usual, exit the program completely and eject the drive safely.':
    {
      ru: 'После «{prepareUsb}» копия этого бизнеса в офисе доступна только для чтения; другие бизнесы доступны. В копии на USB сохраняйте как обычно, полностью закройте программу и безопасно извлеките диск.',
      uk: 'Після «{prepareUsb}» копія цього бізнесу в офісі доступна лише для читання; інші бізнеси доступні. У копії на USB зберігайте як зазвичай, повністю закрийте програму та безпечно вийміть диск.',
      pl: 'Po „{prepareUsb}” kopię tej firmy w biurze można tylko czytać; inne firmy są dostępne. W kopii USB zapisuj jak zwykle, całkowicie zamknij program i bezpiecznie wysuń dysk.',
      de: 'Nach „{prepareUsb}“ lässt sich die Bürokopie dieses Unternehmens nur lesen; andere Unternehmen bleiben verfügbar. Speichern Sie auf der USB-Kopie wie gewohnt, beenden Sie das Programm ganz und werfen Sie das Laufwerk sicher aus.',
      cy: 'Ar ôl “{prepareUsb}” dim ond darllen copi’r swyddfa o’r busnes hwn sy’n bosibl; mae busnesau eraill ar gael. Ar y copi USB cadwch yn ôl yr arfer, gadewch y rhaglen yn llwyr a thynnwch y gyriant yn ddiogel.',
    },
  'Back at the office choose “{returnUsb}” and the prepared folder. Look through what was added, changed and removed, and confirm with your password; the history is kept. If anything can’t be verified, both copies stay as they are. “{resumeOffice}” ends the trip for good and takes nothing over.':
    {
      ru: 'Вернувшись в офис, выберите «{returnUsb}» и подготовленную папку. Просмотрите, что добавлено, изменено и удалено, и подтвердите паролем; история сохраняется. Если что-то не удаётся проверить, обе копии остаются как есть. «{resumeOffice}» завершает поездку навсегда и ничего не переносит.',
      uk: 'Повернувшись до офісу, виберіть «{returnUsb}» і підготовлену папку. Перегляньте, що додано, змінено й видалено, і підтвердьте паролем; історія зберігається. Якщо щось не вдається перевірити, обидві копії лишаються як є. «{resumeOffice}» завершує поїздку назавжди й нічого не переносить.',
      pl: 'Po powrocie do biura wybierz „{returnUsb}” i przygotowany folder. Przejrzyj, co dodano, zmieniono i usunięto, i potwierdź hasłem; historia zostaje. Jeśli czegoś nie da się sprawdzić, obie kopie pozostają bez zmian. „{resumeOffice}” na dobre kończy pracę na tej kopii i niczego nie przenosi.',
      de: 'Zurück im Büro wählen Sie „{returnUsb}“ und den vorbereiteten Ordner. Sehen Sie durch, was hinzukam, geändert und entfernt wurde, und bestätigen Sie mit Ihrem Passwort; der Verlauf bleibt erhalten. Lässt sich etwas nicht prüfen, bleiben beide Kopien, wie sie sind. „{resumeOffice}“ schließt die USB-Reisekopie endgültig ab und übernimmt nichts.',
      cy: 'Yn ôl yn y swyddfa dewiswch “{returnUsb}” a’r ffolder a baratowyd. Edrychwch drwy’r hyn a ychwanegwyd, a newidiwyd ac a dynnwyd, a chadarnhewch â’ch cyfrinair; cedwir yr hanes. Os na ellir gwirio rhywbeth, mae’r ddau gopi’n aros fel y maent. Mae “{resumeOffice}” yn gorffen y daith am byth ac nid yw’n cymryd dim drosodd.',
    },
  'Delete records or your account': {
    ru: 'Удаление данных или учётной записи',
    uk: 'Видалення даних або облікового запису',
    pl: 'Usuwanie danych lub konta',
    de: 'Unterlagen oder Konto löschen',
    cy: 'Dileu cofnodion neu’ch cyfrif',
  },
  'Open “{privacy}”. The Owner can save a copy there first, then chooses “{reviewDeletion}”, reads what goes and what stays, and confirms it with the password. Other businesses are kept. Files that you have exported, USB copies and backups in other places stay where they are: keep what the law asks for.':
    {
      ru: 'Откройте «{privacy}». Владелец может сначала сохранить там копию, затем выбирает «{reviewDeletion}», читает, что удалится и что останется, и подтверждает паролем. Другие бизнесы остаются. Экспортированные файлы, копии на USB и резервные копии в других местах остаются там, где лежат: сохраните то, что требует закон.',
      uk: 'Відкрийте «{privacy}». Власник може спершу зберегти там копію, потім вибирає «{reviewDeletion}», читає, що видалиться і що залишиться, та підтверджує паролем. Інші бізнеси залишаються. Експортовані файли, копії на USB та резервні копії в інших місцях залишаються там, де лежать: збережіть те, чого вимагає закон.',
      pl: 'Otwórz „{privacy}”. Właściciel może tam najpierw zapisać kopię, potem wybiera „{reviewDeletion}”, czyta, co zniknie, a co zostanie, i potwierdza hasłem. Inne firmy pozostają. Wyeksportowane pliki, kopie na USB i kopie zapasowe w innych miejscach zostają tam, gdzie są: zachowaj to, czego wymaga prawo.',
      de: 'Öffnen Sie „{privacy}“. Der Inhaber kann dort zuerst eine Kopie speichern. Dann wählt er „{reviewDeletion}“, liest, was gelöscht wird und was bleibt, und bestätigt es mit dem Passwort. Andere Unternehmen bleiben. Exportierte Dateien, Kopien auf USB und Sicherungen an anderen Orten bleiben, wo sie sind: Bewahren Sie auf, was das Gesetz verlangt.',
      cy: 'Agorwch “{privacy}”. Gall y Perchennog gadw copi yno yn gyntaf, yna dewis “{reviewDeletion}”, darllen beth fydd yn mynd a beth fydd yn aros, a chadarnhau â’r cyfrinair. Cedwir busnesau eraill. Mae ffeiliau a allforiwyd, copïau USB a chopïau wrth gefn mewn mannau eraill yn aros lle maen nhw: cadwch yr hyn y mae’r gyfraith yn gofyn amdano.',
    },
  'Your online account is something else. To close it, write to support with “{openSupport}”. That deletes neither your Google account nor the records on this computer.':
    {
      ru: 'Учётная запись ZRN удаляется отдельно. Чтобы её закрыть, напишите в поддержку кнопкой «{openSupport}». Учётная запись Google и записи на этом компьютере при этом не удаляются.',
      uk: 'Обліковий запис ZRN видаляється окремо. Щоб його закрити, напишіть до підтримки кнопкою «{openSupport}». Обліковий запис Google і записи на цьому комп’ютері при цьому не видаляються.',
      pl: 'Konto online to osobna sprawa. Aby je zamknąć, napisz do pomocy technicznej przyciskiem „{openSupport}”. Nie usuwa to ani konta Google, ani danych na tym komputerze.',
      de: 'Ihr Onlinekonto ist etwas anderes. Um es zu schließen, schreiben Sie mit „{openSupport}“ an den Support. Weder Ihr Google-Konto noch die Unterlagen auf diesem Computer werden dabei gelöscht.',
      cy: 'Peth arall yw eich cyfrif ar-lein. I’w gau, ysgrifennwch at y tîm cymorth gyda “{openSupport}”. Nid yw hynny’n dileu eich cyfrif Google na’r cofnodion ar y cyfrifiadur hwn.',
    },
  'At the end of a month, a quarter or a year, open “{expenses}” and choose “{closePeriod}”. Nothing dated in that time can then change until you reopen it with a reason. You can still pay a bill from it, and take a wrong expense back on today’s date with “{reverse}”.':
    {
      ru: 'В конце месяца, квартала или года откройте «{expenses}» и нажмите «{closePeriod}». После этого ничего за это время нельзя изменить, пока вы снова не откроете период, указав причину. Отметить оплату старого расхода можно и дальше, а ошибочный расход — отменить сегодняшним днём кнопкой «{reverse}».',
      uk: 'Наприкінці місяця, кварталу або року відкрийте «{expenses}» і натисніть «{closePeriod}». Після цього нічого за цей час не можна змінити, доки ви знову не відкриєте період, указавши причину. Позначити оплату старої витрати можна й далі, а помилкову витрату — скасувати сьогоднішнім днем кнопкою «{reverse}».',
      pl: 'Na koniec miesiąca, kwartału lub roku otwórz „{expenses}” i wybierz „{closePeriod}”. Niczego z tego czasu nie da się potem zmienić, dopóki nie otworzysz okresu ponownie, podając powód. Nadal możesz zapisać zapłatę rachunku z tego okresu, a błędny wydatek wycofać z dzisiejszą datą przyciskiem „{reverse}”.',
      de: 'Am Ende eines Monats, Quartals oder Jahres öffnen Sie „{expenses}“ und wählen „{closePeriod}“. Was in dieser Zeit liegt, lässt sich dann nicht mehr ändern, bis Sie den Zeitraum mit einem Grund wieder öffnen. Eine Ausgabe daraus können Sie weiterhin als bezahlt erfassen und eine falsche mit „{reverse}“ zum heutigen Datum zurücknehmen.',
      cy: 'Ar ddiwedd mis, chwarter neu flwyddyn, agorwch “{expenses}” a dewiswch “{closePeriod}”. Ni ellir newid dim o’r cyfnod hwnnw wedyn nes i chi ei ailagor gan roi rheswm. Gallwch dalu bil o’r cyfnod hwnnw o hyd, a thynnu traul anghywir yn ôl ar ddyddiad heddiw gyda “{reverse}”.',
    },
  'If a contractor takes off tax (CIS), record what arrived, then that tax as a second payment with the method “{other}”: the whole invoice is your income. So that nobody pays this tax twice, sole traders enter the sum of the year under “{soleTrader}” (view “{full}”) as “{taxDeducted}”, and companies ask their accountant to claim it.':
    {
      ru: 'Если генподрядчик удерживает налог (CIS), запишите полученную сумму, а затем этот налог вторым платежом со способом «{other}»: ваш доход — весь счёт. Чтобы не платить этот налог дважды, ИП вводят сумму за год в разделе «{soleTrader}» (режим «{full}») как «{taxDeducted}», а компании просят бухгалтера его зачесть.',
      uk: 'Якщо генпідрядник утримує податок (CIS), запишіть отриману суму, а потім цей податок другим платежем зі способом «{other}»: ваш дохід — увесь рахунок. Щоб не платити цей податок двічі, ФОП вводять суму за рік у розділі «{soleTrader}» (режим «{full}») як «{taxDeducted}», а компанії просять бухгалтера його зарахувати.',
      pl: 'Jeśli zleceniodawca potrąca podatek (CIS), zapisz otrzymaną kwotę, a potem ten podatek jako drugą płatność ze sposobem „{other}”: twoim przychodem jest cała faktura. Aby nie płacić tego podatku dwa razy, jednoosobowa działalność wpisuje sumę z roku na stronie „{soleTrader}” (widok „{full}”) jako „{taxDeducted}”, a spółka prosi księgowego o jego odliczenie.',
      de: 'Wenn ein Auftraggeber Steuer abzieht (CIS), tragen Sie ein, was ankam, dann diese Steuer als zweite Zahlung mit der Art „{other}“: Ihre Einnahme ist die ganze Rechnung. Damit niemand diese Steuer zweimal zahlt, geben Einzelunternehmer die Summe des Jahres unter „{soleTrader}“ (Ansicht „{full}“) als „{taxDeducted}“ ein, und Gesellschaften lassen sie vom Steuerberater anrechnen.',
      cy: 'Os yw contractwr yn didynnu treth (CIS), cofnodwch yr hyn a gyrhaeddodd, yna’r dreth honno fel ail daliad gyda’r dull “{other}”: yr anfoneb gyfan yw eich incwm. Rhag i neb dalu’r dreth hon ddwywaith, mae unig fasnachwyr yn nodi swm y flwyddyn o dan “{soleTrader}” (golwg “{full}”) fel “{taxDeducted}”, ac mae cwmnïau’n gofyn i’w cyfrifydd ei hawlio.',
    },
  'For building work under CIS, a VAT-registered contractor usually pays your VAT to HMRC (reverse charge). Then choose 0% and write under “{clientNote}”: Reverse charge: customer to pay the VAT to HMRC at 20%.':
    {
      ru: 'За строительные работы по CIS генподрядчик, который сам плательщик НДС, обычно платит ваш НДС в HMRC вместо вас (reverse charge). Тогда выберите 0% и напишите в разделе «{clientNote}»: Reverse charge: customer to pay the VAT to HMRC at 20%.',
      uk: 'За будівельні роботи за CIS генпідрядник, який сам є платником ПДВ, зазвичай сплачує ваш ПДВ до HMRC замість вас (reverse charge). Тоді виберіть 0% і напишіть у розділі «{clientNote}»: Reverse charge: customer to pay the VAT to HMRC at 20%.',
      pl: 'Za prace budowlane w ramach CIS zleceniodawca zarejestrowany do VAT zwykle płaci twój VAT do HMRC zamiast ciebie (odwrotne obciążenie, reverse charge). Wybierz wtedy 0% i wpisz w sekcji „{clientNote}”: Reverse charge: customer to pay the VAT to HMRC at 20%.',
      de: 'Bei Bauleistungen unter CIS zahlt ein für die MwSt. registrierter Auftraggeber Ihre MwSt. meist selbst an HMRC (Reverse Charge). Wählen Sie dann 0 % und schreiben Sie unter „{clientNote}“: Reverse charge: customer to pay the VAT to HMRC at 20%.',
      cy: 'Am waith adeiladu o dan CIS, mae contractwr sydd wedi cofrestru ar gyfer TAW fel arfer yn talu eich TAW i CThEF yn eich lle (tâl gwrthdro, reverse charge). Yna dewiswch 0% ac ysgrifennwch o dan “{clientNote}”: Reverse charge: customer to pay the VAT to HMRC at 20%.',
    },
  'If a supplier gives part of the money back, as for returned goods, open the expense and choose “{reverse}”. Then record what you kept as a new expense with today’s date.':
    {
      ru: 'Если поставщик вернул часть денег, например за возвращённый товар, откройте расход и выберите «{reverse}». Затем запишите то, что вы оставили себе, как новый расход с сегодняшней датой.',
      uk: 'Якщо постачальник повернув частину грошей, наприклад за повернений товар, відкрийте витрату й виберіть «{reverse}». Потім запишіть те, що ви залишили собі, як нову витрату із сьогоднішньою датою.',
      pl: 'Jeśli dostawca zwróci część pieniędzy, na przykład za oddany towar, otwórz wydatek i wybierz „{reverse}”. Potem zapisz to, co zostało u ciebie, jako nowy wydatek z dzisiejszą datą.',
      de: 'Wenn ein Lieferant einen Teil des Geldes erstattet, etwa für zurückgegebene Ware, öffnen Sie die Ausgabe und wählen „{reverse}“. Erfassen Sie dann, was Sie behalten haben, als neue Ausgabe mit dem heutigen Datum.',
      cy: 'Os bydd cyflenwr yn ad-dalu rhan o’r arian, er enghraifft am nwyddau a ddychwelwyd, agorwch y draul a dewiswch “{reverse}”. Yna cofnodwch yr hyn a gadwoch fel traul newydd â dyddiad heddiw.',
    },
  'If a card reader keeps a fee, record the whole amount that your client paid with “{recordPayment}”, and the fee with “{addExpense}”.': {
    ru: 'Если платёжный терминал удерживает комиссию, запишите всю сумму, которую заплатил клиент, кнопкой «{recordPayment}», а комиссию — кнопкой «{addExpense}».',
    uk: 'Якщо платіжний термінал утримує комісію, запишіть усю суму, яку сплатив клієнт, кнопкою «{recordPayment}», а комісію — кнопкою «{addExpense}».',
    pl: 'Jeśli terminal płatniczy potrąca prowizję, zapisz całą kwotę, którą zapłacił klient, przyciskiem „{recordPayment}”, a prowizję przyciskiem „{addExpense}”.',
    de: 'Wenn ein Kartenleser eine Gebühr einbehält, erfassen Sie mit „{recordPayment}“ den ganzen Betrag, den Ihr Kunde gezahlt hat, und die Gebühr mit „{addExpense}“.',
    cy: 'Os yw darllenydd cardiau’n cadw ffi, cofnodwch y swm cyfan a dalodd eich cleient gyda “{recordPayment}”, a’r ffi gyda “{addExpense}”.',
  },
  'For a deposit, choose “{createJob}” at the accepted quote, then “{invoiceFromJob}”. When you turn the quote into an invoice later, the program says how to deduct the deposit.':
    {
      ru: 'Чтобы взять аванс, выберите «{createJob}» в принятом предложении, затем «{invoiceFromJob}». Когда позже вы сделаете из предложения счёт, программа скажет, как вычесть аванс.',
      uk: 'Щоб узяти аванс, виберіть «{createJob}» у прийнятій пропозиції, потім «{invoiceFromJob}». Коли згодом ви зробите з пропозиції рахунок, програма скаже, як відняти аванс.',
      pl: 'Aby pobrać zaliczkę, wybierz „{createJob}” przy przyjętej ofercie, a potem „{invoiceFromJob}”. Gdy później zrobisz z oferty fakturę, program powie, jak odliczyć zaliczkę.',
      de: 'Für eine Anzahlung wählen Sie beim angenommenen Angebot „{createJob}“, dann „{invoiceFromJob}“. Wenn Sie später aus dem Angebot eine Rechnung machen, sagt das Programm, wie die Anzahlung abgezogen wird.',
      cy: 'Ar gyfer blaendal, dewiswch “{createJob}” wrth y dyfynbris a dderbyniwyd, yna “{invoiceFromJob}”. Pan fyddwch yn troi’r dyfynbris yn anfoneb yn ddiweddarach, bydd y rhaglen yn dweud sut i dynnu’r blaendal.',
    },
  '“{style}” has larger text, and Ctrl with + enlarges everything until you close the program. You change the language under “{settings} → {language}”.':
    {
      ru: 'В разделе «{style}» есть более крупный текст, а Ctrl и + увеличивают всё, пока вы не закроете программу. Язык меняют в разделе «{settings} → {language}».',
      uk: 'У розділі «{style}» є більший текст, а Ctrl і + збільшують усе, доки ви не закриєте програму. Мову змінюють у розділі «{settings} → {language}».',
      pl: 'Na stronie „{style}” jest większy tekst, a Ctrl i + powiększają wszystko do zamknięcia programu. Język zmienisz na stronie „{settings} → {language}”.',
      de: 'Unter „{style}“ gibt es größeren Text, und Strg mit + vergrößert alles, bis Sie das Programm schließen. Die Sprache ändern Sie unter „{settings} → {language}“.',
      cy: 'Mae testun mwy o dan “{style}”, ac mae Ctrl gyda + yn chwyddo popeth nes i chi gau’r rhaglen. Newidiwch yr iaith o dan “{settings} → {language}”.',
    },
  'If a client will never pay, leave the invoice unpaid: “{cancelInvoice}” would say that nothing was owed. Ask your accountant about bad debt relief, which brings back the VAT.':
    {
      ru: 'Если клиент никогда не заплатит, оставьте счёт неоплаченным: «{cancelInvoice}» означало бы, что долга не было. Спросите бухгалтера о вычете по безнадёжному долгу (bad debt relief), который возвращает НДС.',
      uk: 'Якщо клієнт ніколи не заплатить, залиште рахунок неоплаченим: «{cancelInvoice}» означало б, що боргу не було. Запитайте бухгалтера про відрахування за безнадійним боргом (bad debt relief), яке повертає ПДВ.',
      pl: 'Jeśli klient nigdy nie zapłaci, zostaw fakturę jako niezapłaconą: „{cancelInvoice}” znaczyłoby, że długu nie było. Zapytaj księgowego o ulgę na złe długi (bad debt relief), dzięki której odzyskasz VAT.',
      de: 'Wenn ein Kunde nie zahlen wird, lassen Sie die Rechnung unbezahlt: „{cancelInvoice}“ hieße, dass nichts geschuldet war. Fragen Sie Ihren Steuerberater nach dem Ausgleich für Forderungsausfälle (bad debt relief), der die MwSt. zurückbringt.',
      cy: 'Os na fydd cleient byth yn talu, gadewch yr anfoneb heb ei thalu: byddai “{cancelInvoice}” yn dweud nad oedd dim yn ddyledus. Gofynnwch i’ch cyfrifydd am ryddhad drwgddyledion (bad debt relief), sy’n dod â’r TAW yn ôl.',
    },
  'To take back an issued invoice, open it and choose “{cancelInvoice}”. That makes a credit note, which you find beside the invoice as a PDF for your client.':
    {
      ru: 'Чтобы аннулировать выставленный счёт, откройте его и нажмите «{cancelInvoice}». Появится кредит-нота: её PDF для клиента лежит рядом со счётом.',
      uk: 'Щоб анулювати виставлений рахунок, відкрийте його й натисніть «{cancelInvoice}». З’явиться кредит-нота: її PDF для клієнта лежить поруч із рахунком.',
      pl: 'Aby wycofać wystawioną fakturę, otwórz ją i wybierz „{cancelInvoice}”. Powstanie faktura korygująca; jej PDF dla klienta znajdziesz obok faktury.',
      de: 'Um eine ausgestellte Rechnung zurückzunehmen, öffnen Sie sie und wählen „{cancelInvoice}“. Dabei entsteht eine Gutschrift, die Sie neben der Rechnung als PDF für Ihren Kunden finden.',
      cy: 'I dynnu anfoneb a gyhoeddwyd yn ôl, agorwch hi a dewiswch “{cancelInvoice}”. Mae hynny’n creu nodyn credyd, sydd wrth ymyl yr anfoneb fel PDF i’ch cleient.',
    },
  'A business that you opened with Google has no password until you choose “{offlinePassword}” under “{access}”. You need one to open it without internet, for a backup that opens with a password and for work on USB.':
    {
      ru: 'У бизнеса, который вы открыли через Google, нет пароля, пока вы не выберете «{offlinePassword}» в разделе «{access}». Он нужен, чтобы открывать бизнес без интернета, для резервной копии с паролем и для работы с USB.',
      uk: 'Бізнес, який ви відкрили через Google, не має пароля, доки ви не виберете «{offlinePassword}» у розділі «{access}». Він потрібен, щоб відкривати бізнес без інтернету, для резервної копії з паролем і для роботи з USB.',
      pl: 'Firma otwarta przez Google nie ma hasła, dopóki nie wybierzesz „{offlinePassword}” w sekcji „{access}”. Hasło jest potrzebne do otwarcia jej bez internetu, do kopii zapasowej otwieranej hasłem i do pracy na USB.',
      de: 'Ein Unternehmen, das Sie mit Google geöffnet haben, hat kein Passwort, bis Sie unter „{access}“ auf „{offlinePassword}“ gehen. Sie brauchen es, um das Unternehmen ohne Internet zu öffnen, für eine Sicherung mit Passwort und für die Arbeit mit USB.',
      cy: 'Nid oes gan fusnes a agoroch gyda Google gyfrinair nes i chi ddewis “{offlinePassword}” o dan “{access}”. Mae angen un i’w agor heb y rhyngrwyd, ar gyfer copi wrth gefn sy’n agor â chyfrinair ac ar gyfer gwaith ar USB.',
    },
  'A business that opens with Google opens again with one click, also after it has locked by itself: only your Windows login stands before it. “{signOutGoogle}” ends that. Its local passwords go on working.':
    {
      ru: 'Бизнес, который открывается через Google, снова открывается одним нажатием, даже после автоматической блокировки: его защищает только вход в Windows. Чтобы это прекратить, выберите «{signOutGoogle}». Пароли ZRN Pane продолжат действовать.',
      uk: 'Бізнес, який відкривається через Google, знову відкривається одним натисканням, навіть після автоматичного блокування: його захищає лише вхід у Windows. Щоб це припинити, виберіть «{signOutGoogle}». Паролі ZRN Pane діятимуть і далі.',
      pl: 'Firma otwierana przez Google otwiera się ponownie jednym kliknięciem, także po automatycznej blokadzie: chroni ją tylko logowanie do Windows. Kończy to „{signOutGoogle}”. Hasła lokalne nadal działają.',
      de: 'Ein Unternehmen, das sich mit Google öffnet, öffnet sich mit einem Klick wieder, auch nach der automatischen Sperre: Davor steht nur Ihre Windows-Anmeldung. „{signOutGoogle}“ beendet das. Lokale Passwörter gelten weiter.',
      cy: 'Mae busnes sy’n agor gyda Google yn agor eto gydag un clic, hefyd ar ôl iddo gloi ohono’i hun: dim ond eich mewngofnodi i Windows sydd o’i flaen. Mae “{signOutGoogle}” yn rhoi terfyn ar hynny. Mae ei gyfrineiriau lleol yn dal i weithio.',
    },
  'Find a task and follow its steps.': {
    ru: 'Найдите задачу и выполните шаги.',
    uk: 'Знайдіть завдання й виконайте кроки.',
    pl: 'Znajdź zadanie i wykonaj kolejne kroki.',
    de: 'Suchen Sie eine Aufgabe und folgen Sie den Schritten.',
    cy: 'Dewch o hyd i dasg a dilynwch ei chamau.',
  },
  '“{thisComputer}” means that your records stay here: nothing is uploaded.': {
    ru: '«{thisComputer}» означает, что записи остаются здесь: ничего никуда не отправляется.',
    uk: '«{thisComputer}» означає, що записи залишаються тут: нічого нікуди не надсилається.',
    pl: '„{thisComputer}” oznacza, że dane zostają tutaj: nic nie jest nigdzie wysyłane.',
    de: '„{thisComputer}“ heißt, dass Ihre Daten hier bleiben: Es wird nichts hochgeladen.',
    cy: 'Ystyr “{thisComputer}” yw bod eich cofnodion yn aros yma: ni chaiff dim ei uwchlwytho.',
  },
  'Join an existing company': {
    ru: 'Вступить в существующую компанию',
    uk: 'Приєднатися до наявної компанії',
    pl: 'Dołącz do istniejącej firmy',
    de: 'Einer bestehenden Firma beitreten',
    cy: 'Ymuno â chwmni sy’n bodoli',
  },
  'Open “{access}”, sign in with your own Google account and choose “{createRequest}”. Give the code to the Owner of the company. The code alone opens nothing. Don’t create a new business to join one that is there already.':
    {
      ru: 'Откройте «{access}», войдите со своей учётной записью Google и выберите «{createRequest}». Передайте код владельцу компании. Сам по себе код ничего не открывает. Не создавайте новый бизнес, чтобы вступить в тот, который уже есть.',
      uk: 'Відкрийте «{access}», увійдіть зі своїм обліковим записом Google і виберіть «{createRequest}». Передайте код власникові компанії. Сам по собі код нічого не відкриває. Не створюйте новий бізнес, щоб приєднатися до того, який уже є.',
      pl: 'Otwórz „{access}”, zaloguj się własnym kontem Google i wybierz „{createRequest}”. Przekaż kod właścicielowi firmy. Sam kod niczego nie otwiera. Nie zakładaj nowej firmy, aby dołączyć do istniejącej.',
      de: 'Öffnen Sie „{access}“, melden Sie sich mit Ihrem eigenen Google-Konto an und wählen Sie „{createRequest}“. Geben Sie den Code dem Inhaber der Firma. Der Code allein öffnet nichts. Legen Sie kein neues Unternehmen an, um einem bestehenden beizutreten.',
      cy: 'Agorwch “{access}”, mewngofnodwch gyda’ch cyfrif Google eich hun a dewiswch “{createRequest}”. Rhowch y cod i Berchennog y cwmni. Nid yw’r cod ar ei ben ei hun yn agor dim. Peidiwch â chreu busnes newydd i ymuno ag un sydd yno eisoes.',
    },
  'Once the Owner has confirmed it, the invitation appears in “{access}”. Check the name of the company, accept it and open the company.': {
    ru: 'Когда владелец подтвердит запрос, приглашение появится в разделе «{access}». Проверьте название компании, примите приглашение и откройте компанию.',
    uk: 'Коли власник підтвердить запит, запрошення з’явиться в розділі «{access}». Перевірте назву компанії, прийміть запрошення й відкрийте компанію.',
    pl: 'Gdy właściciel potwierdzi prośbę, zaproszenie pojawi się w sekcji „{access}”. Sprawdź nazwę firmy, przyjmij zaproszenie i otwórz firmę.',
    de: 'Sobald der Inhaber sie bestätigt hat, erscheint die Einladung unter „{access}“. Prüfen Sie den Namen der Firma, nehmen Sie an und öffnen Sie die Firma.',
    cy: 'Pan fydd y Perchennog wedi’i gadarnhau, bydd y gwahoddiad yn ymddangos yn “{access}”. Gwiriwch enw’r cwmni, derbyniwch ef ac agorwch y cwmni.',
  },
  'You can change its records only while you are online. If your access is revoked, what was downloaded stays readable, and a new invitation in “{access}” opens the company again.':
    {
      ru: 'Менять её записи можно только при подключении к интернету. Если доступ отзовут, скачанное можно будет читать, а новое приглашение в разделе «{access}» снова откроет компанию.',
      uk: 'Змінювати її записи можна лише з інтернетом. Якщо доступ відкличуть, завантажене можна буде читати, а нове запрошення в розділі «{access}» знову відкриє компанію.',
      pl: 'Jej dane możesz zmieniać tylko online. Jeśli dostęp zostanie odebrany, pobrane dane da się nadal czytać, a nowe zaproszenie w sekcji „{access}” otworzy firmę ponownie.',
      de: 'Ihre Daten lassen sich nur online ändern. Wird Ihnen der Zugriff entzogen, bleibt lesbar, was heruntergeladen ist, und eine neue Einladung unter „{access}“ öffnet die Firma wieder.',
      cy: 'Dim ond tra byddwch ar-lein y gallwch newid ei gofnodion. Os caiff eich mynediad ei ddirymu, gellir darllen yr hyn a lawrlwythwyd o hyd, a bydd gwahoddiad newydd yn “{access}” yn agor y cwmni eto.',
    },
  'Cloud sync is optional, and “{googleSignIn}” alone uploads nothing. There the Owner chooses “{connectCloud}” and reads first what goes. In “{storage}” each computer can stop taking part; what was uploaded before remains in the cloud. Records that must never be uploaded belong in a separate local business.':
    {
      ru: 'Синхронизация с облаком не обязательна, а сам по себе «{googleSignIn}» ничего не отправляет. Там владелец выбирает «{connectCloud}» и сначала читает, что будет отправлено. В разделе «{storage}» её можно выключить на каждом компьютере; отправленное раньше останется в облаке. Записи, которые не должны попасть в облако, ведите в отдельном бизнесе без облака.',
      uk: 'Синхронізація з хмарою не обов’язкова, а сам по собі «{googleSignIn}» нічого не надсилає. Там власник вибирає «{connectCloud}» і спершу читає, що буде надіслано. У розділі «{storage}» її можна вимкнути на кожному комп’ютері; надіслане раніше залишиться у хмарі. Записи, які не мають потрапити в хмару, ведіть в окремому бізнесі без хмари.',
      pl: 'Synchronizacja z chmurą jest opcjonalna, a samo „{googleSignIn}” niczego nie wysyła. Tam właściciel wybiera „{connectCloud}” i najpierw czyta, co zostanie wysłane. W sekcji „{storage}” można ją wyłączyć na każdym komputerze; to, co wysłano wcześniej, zostaje w chmurze. Dane, które nigdy nie mogą trafić do chmury, prowadź w osobnej firmie lokalnej.',
      de: 'Die Cloud-Synchronisierung ist optional, und „{googleSignIn}“ allein lädt nichts hoch. Dort wählt der Inhaber „{connectCloud}“ und liest zuerst, was hochgeladen wird. Unter „{storage}“ lässt sie sich auf jedem Computer ausschalten; was schon hochgeladen ist, bleibt in der Cloud. Daten, die nie in die Cloud dürfen, gehören in ein eigenes lokales Unternehmen.',
      cy: 'Mae cydamseru â’r cwmwl yn ddewisol, ac nid yw “{googleSignIn}” ar ei ben ei hun yn uwchlwytho dim. Yno mae’r Perchennog yn dewis “{connectCloud}” ac yn darllen yn gyntaf beth sy’n mynd. Yn “{storage}” gall pob cyfrifiadur roi’r gorau i gymryd rhan; mae’r hyn a uwchlwythwyd eisoes yn aros yn y cwmwl. Mae cofnodion na ddylai byth gael eu huwchlwytho’n perthyn i fusnes lleol ar wahân.',
    },
  'Records sync by themselves while the internet is allowed. Before you go on at another computer, wait for “{upToDate}” at the bottom. If two people change the company at once, somebody has to choose between two copies, and nothing is merged. So agree who writes before anybody works offline for days.':
    {
      ru: 'Пока интернет разрешён, записи синхронизируются сами. Прежде чем продолжить на другом компьютере, дождитесь внизу надписи «{upToDate}». Если двое меняют компанию одновременно, кому-то придётся выбрать одну из двух копий: они не объединяются. Поэтому, если кто-то собирается несколько дней работать без интернета, договоритесь, кто вносит записи.',
      uk: 'Поки інтернет дозволено, записи синхронізуються самі. Перш ніж продовжити на іншому комп’ютері, дочекайтеся внизу напису «{upToDate}». Якщо двоє змінюють компанію одночасно, комусь доведеться вибрати одну з двох копій: вони не об’єднуються. Тож, якщо хтось збирається кілька днів працювати без інтернету, домовтеся, хто вносить записи.',
      pl: 'Gdy internet jest dozwolony, dane synchronizują się same. Zanim przejdziesz do innego komputera, zaczekaj na napis „{upToDate}” na dole. Jeśli dwie osoby zmieniają firmę jednocześnie, ktoś musi wybrać jedną z dwóch kopii: nic nie jest łączone. Ustalcie więc, kto wprowadza dane, zanim ktoś przez kilka dni będzie pracować offline.',
      de: 'Solange das Internet erlaubt ist, gleichen sich die Daten von selbst ab. Warten Sie unten auf „{upToDate}“, bevor Sie an einem anderen Computer weitermachen. Ändern zwei die Firma gleichzeitig, muss jemand zwischen zwei Kopien wählen; zusammengeführt wird nichts. Sprechen Sie also ab, wer schreibt, bevor jemand tagelang offline arbeitet.',
      cy: 'Mae cofnodion yn cydamseru ar eu pen eu hunain tra bo’r rhyngrwyd wedi’i ganiatáu. Cyn mynd ymlaen ar gyfrifiadur arall, arhoswch am “{upToDate}” ar y gwaelod. Os bydd dau berson yn newid y cwmni ar yr un pryd, rhaid i rywun ddewis rhwng dau gopi, ac ni chaiff dim ei gyfuno. Felly cytunwch pwy sy’n ysgrifennu cyn i neb weithio all-lein am ddyddiau.',
    },
  '“{storage}” shows how much room is left in the cloud. When it is full, uploads pause and no invoice can be issued; everything on this computer stays. Then write to support.':
    {
      ru: 'В разделе «{storage}» видно, сколько места осталось в облаке. Когда оно заполнится, отправка приостановится и счета выставить не удастся; всё на этом компьютере останется. Тогда напишите в поддержку.',
      uk: 'У розділі «{storage}» видно, скільки місця залишилося у хмарі. Коли воно заповниться, надсилання призупиниться й рахунки виставити не вдасться; усе на цьому комп’ютері залишиться. Тоді напишіть до підтримки.',
      pl: 'W sekcji „{storage}” widać, ile miejsca zostało w chmurze. Gdy się skończy, wysyłanie zostanie wstrzymane i nie da się wystawić faktury; wszystko na tym komputerze zostaje. Wtedy napisz do pomocy technicznej.',
      de: '„{storage}“ zeigt, wie viel Platz in der Cloud noch frei ist. Ist sie voll, wird nichts mehr hochgeladen und keine Rechnung ausgestellt; auf diesem Computer bleibt alles erhalten. Schreiben Sie dann dem Support.',
      cy: 'Mae “{storage}” yn dangos faint o le sydd ar ôl yn y cwmwl. Pan fydd yn llawn, caiff uwchlwytho ei oedi ac ni ellir cyhoeddi anfoneb; mae popeth ar y cyfrifiadur hwn yn aros. Yna ysgrifennwch at y tîm cymorth.',
    },
} as const satisfies Rows
