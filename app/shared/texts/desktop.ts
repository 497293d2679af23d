import type { Rows } from './row.ts'

/** The window, printers and whatever else the program asks of the computer. */
export default {
  'Choose a printer': {
    ru: 'Выберите принтер',
    uk: 'Виберіть принтер',
    pl: 'Wybierz drukarkę',
    de: 'Drucker wählen',
    cy: 'Dewis argraffydd',
  },
  'No printer is set up on this computer.': {
    ru: 'На этом компьютере не настроен принтер.',
    uk: 'На цьому комп’ютері не налаштовано принтер.',
    pl: 'Na tym komputerze nie skonfigurowano drukarki.',
    de: 'Auf diesem Computer ist kein Drucker eingerichtet.',
    cy: 'Nid oes argraffydd wedi’i osod ar y cyfrifiadur hwn.',
  },
  'ZRN Pane cannot print on Windows. Save a PDF and print that.': {
    ru: 'ZRN Pane не может печатать в Windows. Сохраните PDF и распечатайте его.',
    uk: 'ZRN Pane не може друкувати у Windows. Збережіть PDF і роздрукуйте його.',
    pl: 'ZRN Pane nie może drukować w systemie Windows. Zapisz plik PDF i wydrukuj go.',
    de: 'ZRN Pane kann unter Windows nicht drucken. Speichern Sie ein PDF und drucken Sie es aus.',
    cy: 'Ni all ZRN Pane argraffu ar Windows. Cadwch PDF ac argraffwch hwnnw.',
  },
  'Nothing was printed. Check that the printer is switched on and connected, then print again.': {
    ru: 'Ничего не напечатано. Проверьте, что принтер включён и подключён, и напечатайте снова.',
    uk: 'Нічого не надруковано. Перевірте, чи принтер увімкнено й під’єднано, і надрукуйте ще раз.',
    pl: 'Nic nie wydrukowano. Sprawdź, czy drukarka jest włączona i podłączona, a potem wydrukuj ponownie.',
    de: 'Es wurde nichts gedruckt. Prüfen Sie, ob der Drucker eingeschaltet und verbunden ist, und drucken Sie dann erneut.',
    cy: 'Nid argraffwyd dim. Gwiriwch fod yr argraffydd ymlaen ac wedi’i gysylltu, yna argraffwch eto.',
  },
  'This is more than ZRN Pane can take at once.': {
    ru: 'Это больше, чем ZRN Pane может обработать за один раз.',
    uk: 'Це більше, ніж ZRN Pane може обробити за один раз.',
    pl: 'To więcej, niż ZRN Pane może przyjąć za jednym razem.',
    de: 'Das ist mehr, als ZRN Pane auf einmal annehmen kann.',
    cy: 'Mae hyn yn fwy nag y gall ZRN Pane ei drin ar unwaith.',
  },
  'ZRN Pane is already running, but its window does not answer. Restart the computer, then open it again.': {
    ru: 'ZRN Pane уже работает, но окно не отвечает. Перезагрузите компьютер и откройте программу снова.',
    uk: 'ZRN Pane вже працює, але вікно не відповідає. Перезавантажте комп’ютер і відкрийте програму знову.',
    pl: 'Program ZRN Pane już działa, ale jego okno nie odpowiada. Uruchom ponownie komputer i otwórz program jeszcze raz.',
    de: 'ZRN Pane läuft schon, aber das Fenster antwortet nicht. Starten Sie den Computer neu und öffnen Sie das Programm dann wieder.',
    cy: 'Mae ZRN Pane eisoes yn rhedeg, ond nid yw ei ffenestr yn ymateb. Ailgychwynnwch y cyfrifiadur, yna agorwch ZRN Pane eto.',
  },
  'ZRN Pane needs Chromium, Google Chrome or Microsoft Edge on this computer to show its window.': {
    ru: 'Чтобы показать своё окно, ZRN Pane нужен Chromium, Google Chrome или Microsoft Edge на этом компьютере.',
    uk: 'Щоб показати своє вікно, ZRN Pane потребує Chromium, Google Chrome або Microsoft Edge на цьому комп’ютері.',
    pl: 'Aby pokazać swoje okno, ZRN Pane potrzebuje na tym komputerze przeglądarki Chromium, Google Chrome lub Microsoft Edge.',
    de: 'ZRN Pane braucht auf diesem Computer Chromium, Google Chrome oder Microsoft Edge, um sein Fenster zu zeigen.',
    cy: 'Mae angen Chromium, Google Chrome neu Microsoft Edge ar y cyfrifiadur hwn er mwyn i ZRN Pane ddangos ei ffenestr.',
  },
  'This version of {browser} is too old for ZRN Pane. Update {browser}, then start ZRN Pane again.': {
    ru: 'Эта версия {browser} слишком старая для ZRN Pane. Обновите {browser} и снова откройте ZRN Pane.',
    uk: 'Ця версія {browser} застаріла для ZRN Pane. Оновіть {browser} і знову відкрийте ZRN Pane.',
    pl: 'Ta wersja {browser} jest za stara dla ZRN Pane. Zaktualizuj {browser}, a potem uruchom ZRN Pane ponownie.',
    de: 'Diese Version von {browser} ist für ZRN Pane zu alt. Aktualisieren Sie {browser} und starten Sie ZRN Pane dann erneut.',
    cy: 'Mae’r fersiwn hon o {browser} yn rhy hen i ZRN Pane. Diweddarwch {browser}, yna agorwch ZRN Pane eto.',
  },
  'This window could not be drawn. Update your browser, or install ZRN Pane again. Your records are unchanged.': {
    ru: 'Не удалось показать это окно. Обновите браузер или установите ZRN Pane заново. Ваши записи не изменены.',
    uk: 'Не вдалося показати це вікно. Оновіть браузер або встановіть ZRN Pane ще раз. Ваші записи не змінено.',
    pl: 'Nie udało się wyświetlić tego okna. Zaktualizuj przeglądarkę albo zainstaluj ZRN Pane ponownie. Dane pozostały bez zmian.',
    de: 'Dieses Fenster konnte nicht angezeigt werden. Aktualisieren Sie Ihren Browser oder installieren Sie ZRN Pane neu. Ihre Daten sind unverändert.',
    cy: 'Ni ellid dangos y ffenestr hon. Diweddarwch eich porwr, neu gosodwch ZRN Pane eto. Nid yw eich cofnodion wedi newid.',
  },
  'ZRN Pane could not open its window. Check that Chrome, Chromium or Edge starts and that the drive is not full, then try again.': {
    ru: 'ZRN Pane не удалось открыть своё окно. Проверьте, что Chrome, Chromium или Edge запускается и что на диске есть место, и попробуйте снова.',
    uk: 'ZRN Pane не вдалося відкрити своє вікно. Перевірте, чи запускається Chrome, Chromium або Edge і чи є місце на диску, та спробуйте ще раз.',
    pl: 'ZRN Pane nie może otworzyć swojego okna. Sprawdź, czy Chrome, Chromium lub Edge się uruchamia i czy na dysku jest miejsce, a potem spróbuj ponownie.',
    de: 'ZRN Pane konnte sein Fenster nicht öffnen. Prüfen Sie, ob Chrome, Chromium oder Edge startet und ob auf dem Laufwerk Platz ist, und versuchen Sie es dann erneut.',
    cy: 'Ni allai ZRN Pane agor ei ffenestr. Gwnewch yn siŵr bod Chrome, Chromium neu Edge yn cychwyn ac nad yw’r gyriant yn llawn, yna rhowch gynnig arall arni.',
  },
  'No program on this computer can open this file.': {
    ru: 'На этом компьютере нет программы, которая может это открыть.',
    uk: 'На цьому комп’ютері немає програми, яка може це відкрити.',
    pl: 'Na tym komputerze nie ma programu, który może to otworzyć.',
    de: 'Auf diesem Computer gibt es kein Programm, das dies öffnen kann.',
    cy: 'Nid oes rhaglen ar y cyfrifiadur hwn a all agor hyn.',
  },
} as const satisfies Rows
