import type { Rows } from './row.ts'

/** Archived businesses, and what a business with a financial history can no longer change. */
export default {
  'Create a separate Sole trader or LTD business to change legal structure. Existing invoices and tax history must stay with the original business.':
    {
      ru: 'Чтобы сменить тип бизнеса, создайте отдельный бизнес: Sole trader или LTD. Существующие счета и налоговая история остаются у прежнего бизнеса.',
      uk: 'Щоб змінити тип бізнесу, створіть окремий бізнес: Sole trader або LTD. Наявні рахунки й податкова історія залишаються в попереднього бізнесу.',
      pl: 'Aby zmienić formę prawną, utwórz osobną firmę: Sole trader lub LTD. Istniejące faktury i historia podatkowa pozostają przy dotychczasowej firmie.',
      de: 'Um die Rechtsform zu ändern, legen Sie ein eigenes Unternehmen an: Sole trader oder LTD. Vorhandene Rechnungen und Steuerdaten bleiben beim bisherigen Unternehmen.',
      cy: 'I newid y strwythur cyfreithiol, crëwch fusnes ar wahân, naill ai unig fasnachwr neu gwmni cyfyngedig (LTD). Rhaid i’r anfonebau a’r hanes treth presennol aros gyda’r busnes gwreiddiol.',
    },
  'Reopen all closed financial periods with a reason before changing the VAT accounting basis. Review the affected VAT working papers and close the periods again afterwards.':
    {
      ru: 'Прежде чем менять метод учёта НДС, откройте все закрытые периоды с указанием причины. Затем проверьте расчёты по НДС, которых это касается, и снова закройте периоды.',
      uk: 'Перш ніж змінювати метод обліку ПДВ, відкрийте всі закриті періоди із зазначенням причини. Потім перевірте розрахунки з ПДВ, яких це стосується, і знову закрийте періоди.',
      pl: 'Zanim zmienisz metodę rozliczania VAT, otwórz ponownie wszystkie zamknięte okresy, podając powód. Potem sprawdź zestawienia VAT, których to dotyczy, i zamknij okresy z powrotem.',
      de: 'Öffnen Sie alle abgeschlossenen Zeiträume mit Begründung wieder, bevor Sie die Art der MwSt.-Abrechnung ändern. Prüfen Sie danach die betroffenen MwSt.-Unterlagen und schließen Sie die Zeiträume wieder ab.',
      cy: 'Cyn newid y sail gyfrifyddu ar gyfer TAW, ailagorwch bob cyfnod sydd wedi’i gau a rhowch reswm. Yna adolygwch y papurau gwaith TAW dan sylw a chau’r cyfnodau eto.',
    },
  'VAT registration cannot be changed here after financial records have been saved. Existing records and historical totals are unchanged. An effective-dated VAT status change procedure is required and is not available in this version. Keep the current status; do not enter records under a new VAT status until that procedure is supported.':
    {
      ru: 'После сохранения финансовых записей регистрацию по НДС здесь изменить нельзя. Существующие записи и прежние итоги не изменились. Для смены статуса нужна процедура с датой вступления в силу, которой в этой версии нет. Оставьте текущий статус и не вносите записи по новому статусу НДС, пока такая процедура не появится.',
      uk: 'Після збереження фінансових записів реєстрацію ПДВ тут змінити не можна. Наявні записи й попередні підсумки не змінилися. Для зміни статусу потрібна процедура з датою набрання чинності, якої в цій версії немає. Залиште поточний статус і не вносьте записів за новим статусом ПДВ, доки така процедура не з’явиться.',
      pl: 'Po zapisaniu danych finansowych nie można tu zmienić rejestracji VAT. Istniejące zapisy i dawne sumy pozostały bez zmian. Zmiana statusu wymaga procedury z datą wejścia w życie, której w tej wersji nie ma. Zachowaj obecny status i nie wprowadzaj zapisów według nowego statusu VAT, dopóki taka procedura nie będzie dostępna.',
      de: 'Die MwSt.-Registrierung lässt sich hier nicht mehr ändern, nachdem Finanzdaten gespeichert wurden. Vorhandene Daten und frühere Summen sind unverändert. Nötig wäre ein Statuswechsel zu einem Stichtag, den diese Version nicht bietet. Behalten Sie den jetzigen Status bei und erfassen Sie nichts unter einem neuen MwSt.-Status, bis es dieses Verfahren gibt.',
      cy: 'Ni ellir newid y cofrestriad TAW yma ar ôl cadw cofnodion ariannol. Nid yw’r cofnodion presennol na’r cyfansymiau hanesyddol wedi newid. Mae angen gweithdrefn i newid statws TAW o ddyddiad penodol, ac nid yw ar gael yn y fersiwn hon. Cadwch y statws presennol; peidiwch â chofnodi dim dan statws TAW newydd nes bod y weithdrefn honno ar gael.',
    },
  'Return to the installed office program to change business structure.': {
    ru: 'Тип бизнеса можно изменить только в программе на компьютере в офисе.',
    uk: 'Тип бізнесу можна змінити лише в програмі на комп’ютері в офісі.',
    pl: 'Formę firmy można zmienić tylko w programie na komputerze w biurze.',
    de: 'Die Rechtsform lässt sich nur auf dem Computer im Büro ändern.',
    cy: 'Dim ond yn y rhaglen ar gyfrifiadur y swyddfa y gellir newid strwythur y busnes.',
  },
  'Archive or reopen this business in the installed office program.': {
    ru: 'Архивировать или возобновить этот бизнес можно только в программе на компьютере в офисе.',
    uk: 'Архівувати або відновити цей бізнес можна лише в програмі на комп’ютері в офісі.',
    pl: 'Tę firmę można zarchiwizować lub otworzyć ponownie tylko w programie na komputerze w biurze.',
    de: 'Archivieren oder wieder öffnen lässt sich dieses Unternehmen nur auf dem Computer im Büro.',
    cy: 'Dim ond yn y rhaglen ar gyfrifiadur y swyddfa y gellir archifo neu ailagor y busnes hwn.',
  },
  'Confirm Archive or Reopen.': {
    ru: 'Подтвердите архивацию или возобновление.',
    uk: 'Підтвердьте архівацію або відновлення.',
    pl: 'Potwierdź archiwizację lub ponowne otwarcie.',
    de: 'Bestätigen Sie das Archivieren oder Wiederöffnen.',
    cy: 'Cadarnhewch archifo neu ailagor.',
  },
  'Business records or transition choices changed. Review the transition again.': {
    ru: 'Записи бизнеса или выбранные данные изменились. Проверьте переход ещё раз.',
    uk: 'Записи бізнесу або вибрані дані змінилися. Перевірте перехід ще раз.',
    pl: 'Dane firmy lub wybrane opcje się zmieniły. Sprawdź przeniesienie ponownie.',
    de: 'Die Daten des Unternehmens oder Ihre Auswahl haben sich geändert. Prüfen Sie den Übergang noch einmal.',
    cy: 'Newidiodd cofnodion y busnes neu’ch dewisiadau. Adolygwch y trosglwyddo eto.',
  },
  'Business changed. Review the transition again.': {
    ru: 'Бизнес изменился. Проверьте переход ещё раз.',
    uk: 'Бізнес змінився. Перевірте перехід ще раз.',
    pl: 'Dane firmy się zmieniły. Sprawdź przeniesienie ponownie.',
    de: 'Das Unternehmen hat sich geändert. Prüfen Sie den Übergang noch einmal.',
    cy: 'Newidiodd y busnes. Adolygwch y trosglwyddo eto.',
  },
  'The new encrypted business was saved. Restart to recover its business selector entry if metadata could not be saved.': {
    ru: 'Новый зашифрованный бизнес сохранён. Если его нет в списке, перезапустите программу: она найдёт его.',
    uk: 'Новий зашифрований бізнес збережено. Якщо його немає у списку, перезапустіть програму: вона його знайде.',
    pl: 'Nową firmę zapisano w zaszyfrowanym pliku. Jeśli nie ma jej na liście, uruchom program ponownie: sam ją znajdzie.',
    de: 'Das neue verschlüsselte Unternehmen ist gespeichert. Fehlt es in der Auswahl, starten Sie das Programm neu: Es findet es wieder.',
    cy: 'Cadwyd y busnes newydd wedi’i amgryptio. Os nad yw yn y rhestr, ailgychwynnwch y rhaglen i’w adfer.',
  },
  'Your first saved draft or expense fixes this choice.': {
    ru: 'Первый сохранённый черновик или расход закрепит этот выбор.',
    uk: 'Перша збережена чернетка або витрата закріпить цей вибір.',
    pl: 'Po zapisaniu pierwszej wersji roboczej lub wydatku nie można już zmienić tego wyboru.',
    de: 'Mit dem ersten gespeicherten Entwurf oder der ersten Ausgabe steht diese Wahl fest.',
    cy: 'Bydd y drafft neu’r draul gyntaf a gadwch yn pennu’r dewis hwn yn derfynol.',
  },
  'Your saved drafts fix this choice. Delete them permanently to choose again.': {
    ru: 'Этот выбор закреплён сохранёнными черновиками. Удалите их навсегда, чтобы выбрать заново.',
    uk: 'Цей вибір закріплено збереженими чернетками. Видаліть їх назавжди, щоб вибрати знову.',
    pl: 'Tego wyboru nie można zmienić, dopóki istnieją zapisane wersje robocze. Usuń je trwale, aby wybrać ponownie.',
    de: 'Gespeicherte Entwürfe legen diese Wahl fest. Löschen Sie sie endgültig, um neu zu wählen.',
    cy: 'Mae eich drafftiau yn pennu’r dewis hwn. Dilëwch nhw’n barhaol i ddewis eto.',
  },
  'Your first saved record fixed this choice.': {
    ru: 'Первая сохранённая запись закрепила этот выбор.',
    uk: 'Перший збережений запис закріпив цей вибір.',
    pl: 'Po zapisaniu pierwszych danych nie można już zmienić tego wyboru.',
    de: 'Mit dem ersten gespeicherten Eintrag steht diese Wahl fest.',
    cy: 'Mae’r cofnod cyntaf a gadwyd wedi pennu’r dewis hwn yn derfynol.',
  },
  'This business keeps its type. Choosing another one starts a new business.': {
    ru: 'Тип этого бизнеса не меняется. Если выбрать другой, будет создан новый бизнес.',
    uk: 'Тип цього бізнесу не змінюється. Якщо вибрати інший, почнеться новий бізнес.',
    pl: 'Ta firma zachowuje swoją formę. Wybranie innej rozpoczyna nową firmę.',
    de: 'Dieses Unternehmen behält seine Rechtsform. Wählen Sie eine andere, beginnt ein neues Unternehmen.',
    cy: 'Mae’r busnes hwn yn cadw ei fath. Mae dewis un arall yn dechrau busnes newydd.',
  },
  'Your first saved draft fixes the VAT status. Check it in “Business details” first.': {
    ru: 'Первый сохранённый черновик закрепит статус НДС. Сначала проверьте его в разделе «Данные бизнеса».',
    uk: 'Перша збережена чернетка закріпить статус ПДВ. Спочатку перевірте його в розділі «Дані бізнесу».',
    pl: 'Pierwsza zapisana wersja robocza utrwali status VAT. Najpierw sprawdź go w sekcji „Dane firmy”.',
    de: 'Mit dem ersten gespeicherten Entwurf steht der MwSt.-Status fest. Prüfen Sie ihn vorher in „Unternehmensdaten“.',
    cy: 'Bydd y drafft cyntaf a gadwch yn pennu’r statws TAW. Gwiriwch ef yn “Manylion y busnes” yn gyntaf.',
  },
  'Your first saved draft fixes the business type and VAT status. Check them in Settings first.': {
    ru: 'Первый сохранённый черновик закрепит тип бизнеса и статус НДС. Сначала проверьте их в «Настройках».',
    uk: 'Перша збережена чернетка закріпить тип бізнесу та статус ПДВ. Спочатку перевірте їх у «Налаштуваннях».',
    pl: 'Pierwsza zapisana wersja robocza utrwali formę firmy i status VAT. Najpierw sprawdź je w „Ustawieniach”.',
    de: 'Mit dem ersten gespeicherten Entwurf stehen Rechtsform und MwSt.-Status fest. Prüfen Sie beide vorher in „Einstellungen“.',
    cy: 'Bydd y drafft cyntaf a gadwch yn pennu math y busnes a’i statws TAW. Gwiriwch nhw yn “Gosodiadau” yn gyntaf.',
  },
} as const satisfies Rows
