import type { Rows } from './row.ts'

/** Archived businesses, and what a business with a financial history can no longer change. */
export default {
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
    pl: 'Formę prawną można zmienić tylko w programie na komputerze w biurze.',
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
  'The new encrypted business was saved. Restart to recover its business selector entry if metadata could not be saved.': {
    ru: 'Новый зашифрованный бизнес сохранён. Если его нет в списке, перезапустите программу: она найдёт его.',
    uk: 'Новий зашифрований бізнес збережено. Якщо його немає у списку, перезапустіть програму: вона його знайде.',
    pl: 'Nową firmę zapisano w zaszyfrowanym pliku. Jeśli nie ma jej na liście, uruchom program ponownie: sam ją znajdzie.',
    de: 'Das neue verschlüsselte Unternehmen ist gespeichert. Fehlt es in der Auswahl, starten Sie das Programm neu: Es findet es wieder.',
    cy: 'Cadwyd y busnes newydd wedi’i amgryptio. Os nad yw yn y rhestr, ailgychwynnwch y rhaglen i’w adfer.',
  },
  'You cannot change this after you save your first draft or expense.': {
    ru: 'После сохранения первого черновика или расхода это уже не изменить.',
    uk: 'Після збереження першої чернетки або витрати це вже не змінити.',
    pl: 'Po zapisaniu pierwszej wersji roboczej lub wydatku nie można już zmienić tego wyboru.',
    de: 'Sobald der erste Entwurf oder die erste Ausgabe gespeichert ist, können Sie das nicht mehr ändern.',
    cy: 'Ni allwch newid hyn ar ôl cadw’ch drafft neu’ch traul gyntaf.',
  },
  'With VAT registration, saved services at 0% change to 20%. If some are zero-rated, set them back under “{services}”.': {
    ru: 'С регистрацией по НДС сохранённые услуги со ставкой 0% получат 20%. Для облагаемых по нулевой ставке верните её в разделе «{services}».',
    uk: 'З реєстрацією ПДВ збережені послуги зі ставкою 0% отримають 20%. Для тих, що оподатковуються за нульовою ставкою, поверніть її в розділі «{services}».',
    pl: 'Po rejestracji do VAT zapisane usługi ze stawką 0% dostaną 20%. Tym, które są objęte stawką zerową, przywróć ją w sekcji „{services}”.',
    de: 'Mit der Registrierung für die MwSt. erhalten gespeicherte Leistungen mit 0% den Satz 20%. Gilt für manche der Nullsatz, stellen Sie ihn unter „{services}“ wieder ein.',
    cy: 'Gyda chofrestriad TAW, bydd gwasanaethau wedi’u cadw ar 0% yn newid i 20%. Os yw rhai ar y gyfradd sero, newidiwch nhw’n ôl o dan “{services}”.',
  },
  'You cannot change this while you have saved drafts. To choose again, delete them permanently.': {
    ru: 'Пока есть сохранённые черновики, это не изменить. Чтобы выбрать заново, удалите их навсегда.',
    uk: 'Поки є збережені чернетки, це не змінити. Щоб вибрати знову, видаліть їх назавжди.',
    pl: 'Nie można tego zmienić, dopóki istnieją zapisane wersje robocze. Aby wybrać ponownie, usuń je trwale.',
    de: 'Solange es gespeicherte Entwürfe gibt, können Sie das nicht ändern. Um neu zu wählen, löschen Sie sie endgültig.',
    cy: 'Ni allwch newid hyn tra bo gennych ddrafftiau wedi’u cadw. I ddewis eto, dilëwch nhw’n barhaol.',
  },
  'You cannot change this any more, because you have saved records.': {
    ru: 'Это уже не изменить: есть сохранённые записи.',
    uk: 'Це вже не змінити: є збережені записи.',
    pl: 'Nie można już tego zmienić, bo są zapisane dane.',
    de: 'Das lässt sich nicht mehr ändern, weil es schon gespeicherte Daten gibt.',
    cy: 'Ni allwch newid hyn mwyach, am fod gennych gofnodion wedi’u cadw.',
  },
  'If your VAT registration begins or ends, choose “Move activity to a new business” below, with the same business type, and set VAT there before your first draft.':
    {
      ru: 'Если регистрация по НДС начинается или заканчивается, выберите ниже «Перенести деятельность в новый бизнес» с тем же типом бизнеса и задайте НДС там до первого черновика.',
      uk: 'Якщо реєстрація ПДВ починається або закінчується, виберіть нижче «Перенести діяльність до нового бізнесу» з тим самим типом бізнесу й задайте ПДВ там до першої чернетки.',
      pl: 'Jeśli rejestracja VAT zaczyna się lub kończy, wybierz poniżej „Przenieś działalność do nowej firmy” z tą samą formą prawną i ustaw tam VAT przed pierwszą wersją roboczą.',
      de: 'Beginnt oder endet Ihre MwSt.-Registrierung, wählen Sie unten „Tätigkeit in ein neues Unternehmen überführen“ mit derselben Rechtsform und legen Sie die MwSt. dort vor dem ersten Entwurf fest.',
      cy: 'Os yw eich cofrestriad TAW yn dechrau neu’n gorffen, dewiswch “Symud gweithgarwch i fusnes newydd” isod, gyda’r un math o fusnes, a gosodwch TAW yno cyn eich drafft cyntaf.',
    },
  'You cannot change the type of this business. If you choose another type, you start a new business.': {
    ru: 'Тип этого бизнеса изменить нельзя. Если выбрать другой тип, будет создан новый бизнес.',
    uk: 'Тип цього бізнесу змінити не можна. Якщо вибрати інший тип, буде створено новий бізнес.',
    pl: 'Nie można zmienić formy prawnej tej firmy. Wybór innej oznacza założenie nowej firmy.',
    de: 'Die Rechtsform dieses Unternehmens lässt sich nicht ändern. Wählen Sie eine andere, legen Sie ein neues Unternehmen an.',
    cy: 'Ni allwch newid math y busnes hwn. Os dewiswch fath arall, byddwch yn dechrau busnes newydd.',
  },
  'You cannot change your VAT status after you save your first draft. Check it in “Business details” now.': {
    ru: 'После сохранения первого черновика статус НДС уже не изменить. Проверьте его сейчас в разделе «Данные бизнеса».',
    uk: 'Після збереження першої чернетки статус ПДВ уже не змінити. Перевірте його зараз у розділі «Дані бізнесу».',
    pl: 'Po zapisaniu pierwszej wersji roboczej nie zmienisz już statusu VAT. Sprawdź go teraz w sekcji „Dane firmy”.',
    de: 'Sobald der erste Entwurf gespeichert ist, können Sie den MwSt.-Status nicht mehr ändern. Prüfen Sie ihn jetzt unter „Unternehmensdaten“.',
    cy: 'Ni allwch newid eich statws TAW ar ôl cadw’ch drafft cyntaf. Gwiriwch ef yn “Manylion y busnes” nawr.',
  },
  'You cannot change your business type or VAT status after you save your first draft. Check them in Settings now.': {
    ru: 'После сохранения первого черновика тип бизнеса и статус НДС уже не изменить. Проверьте их сейчас на странице «Настройки».',
    uk: 'Після збереження першої чернетки тип бізнесу та статус ПДВ уже не змінити. Перевірте їх зараз на сторінці «Налаштування».',
    pl: 'Po zapisaniu pierwszej wersji roboczej nie zmienisz już formy prawnej ani statusu VAT. Sprawdź je teraz na stronie „Ustawienia”.',
    de: 'Sobald der erste Entwurf gespeichert ist, können Sie Rechtsform und MwSt.-Status nicht mehr ändern. Prüfen Sie beide jetzt unter „Einstellungen“.',
    cy: 'Ni allwch newid math eich busnes na’i statws TAW ar ôl cadw’ch drafft cyntaf. Gwiriwch nhw yn “Gosodiadau” nawr.',
  },
} as const satisfies Rows
