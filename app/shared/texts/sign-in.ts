import type { Rows } from './row.ts'

/** Opening a business, passwords and the recovery key. */
export default {
  'Lock before switching local accounts.': {
    ru: 'Прежде чем менять пользователя, заблокируйте программу.',
    uk: 'Перш ніж змінювати користувача, заблокуйте програму.',
    pl: 'Zanim zmienisz użytkownika, zablokuj program.',
    de: 'Sperren Sie das Programm, bevor Sie den Benutzer wechseln.',
    cy: 'Clowch y rhaglen cyn newid defnyddiwr.',
  },
  'Unlock already in progress.': {
    ru: 'Бизнес уже открывается.',
    uk: 'Бізнес уже відкривається.',
    pl: 'Firma jest już otwierana.',
    de: 'Das Unternehmen wird bereits geöffnet.',
    cy: 'Mae’r busnes eisoes yn cael ei agor.',
  },
  'Too many attempts. Please wait a few seconds.': {
    ru: 'Слишком много попыток. Подождите несколько секунд.',
    uk: 'Забагато спроб. Зачекайте кілька секунд.',
    pl: 'Zbyt wiele prób. Odczekaj kilka sekund.',
    de: 'Zu viele Versuche. Warten Sie bitte einige Sekunden.',
    cy: 'Rydych wedi ceisio gormod o weithiau. Arhoswch ychydig eiliadau.',
  },
  'Wait before trying again.': {
    ru: 'Подождите, прежде чем пробовать снова.',
    uk: 'Зачекайте, перш ніж пробувати знову.',
    pl: 'Odczekaj, zanim spróbujesz ponownie.',
    de: 'Warten Sie, bevor Sie es erneut versuchen.',
    cy: 'Arhoswch cyn rhoi cynnig arall arni.',
  },
  'Enter a password.': {
    ru: 'Введите пароль.',
    uk: 'Введіть пароль.',
    pl: 'Wpisz hasło.',
    de: 'Geben Sie ein Passwort ein.',
    cy: 'Rhowch gyfrinair.',
  },
  'Wrong password.': {
    ru: 'Неверный пароль.',
    uk: 'Неправильний пароль.',
    pl: 'Nieprawidłowe hasło.',
    de: 'Falsches Passwort.',
    cy: 'Cyfrinair anghywir.',
  },
  'Wrong password or damaged / incompatible file. Use storage recovery if needed. No empty records were created.': {
    ru: 'Неверный пароль либо повреждённый или неподходящий файл. При необходимости восстановите хранилище. Пустые записи не создавались.',
    uk: 'Неправильний пароль або пошкоджений чи невідповідний файл. За потреби відновіть сховище. Порожні записи не створювалися.',
    pl: 'Nieprawidłowe hasło albo uszkodzony lub niezgodny plik. W razie potrzeby odzyskaj sejf. Nie utworzono pustego zbioru danych.',
    de: 'Falsches Passwort oder beschädigte bzw. unpassende Datei. Stellen Sie den Tresor bei Bedarf wieder her. Es wurden keine leeren Daten angelegt.',
    cy: 'Cyfrinair anghywir neu ffeil wedi’i difrodi neu anghydnaws. Os oes angen, dewiswch “Adfer storfa sydd wedi’i difrodi / ar goll”. Ni chrëwyd unrhyw gofnodion gwag.',
  },
  'Wrong password or damaged / incompatible file. {reason} Use storage recovery if needed. No empty records were created.': {
    ru: 'Неверный пароль либо повреждённый или неподходящий файл. {reason} При необходимости восстановите хранилище. Пустые записи не создавались.',
    uk: 'Неправильний пароль або пошкоджений чи невідповідний файл. {reason} За потреби відновіть сховище. Порожні записи не створювалися.',
    pl: 'Nieprawidłowe hasło albo uszkodzony lub niezgodny plik. {reason} W razie potrzeby odzyskaj sejf. Nie utworzono pustego zbioru danych.',
    de: 'Falsches Passwort oder beschädigte bzw. unpassende Datei. {reason} Stellen Sie den Tresor bei Bedarf wieder her. Es wurden keine leeren Daten angelegt.',
    cy: 'Cyfrinair anghywir neu ffeil wedi’i difrodi neu anghydnaws. {reason} Os oes angen, dewiswch “Adfer storfa sydd wedi’i difrodi / ar goll”. Ni chrëwyd unrhyw gofnodion gwag.',
  },
  'Local user credentials required.': {
    ru: 'Нужны имя и пароль пользователя.',
    uk: 'Потрібні ім’я та пароль користувача.',
    pl: 'Wymagane są dane logowania użytkownika lokalnego.',
    de: 'Anmeldedaten eines lokalen Benutzers sind nötig.',
    cy: 'Mae angen manylion mewngofnodi defnyddiwr lleol.',
  },
  'This company uses Google sign-in. Offline password access has not been configured; reconnect to Google. Existing records were kept.': {
    ru: 'В эту компанию входят через Google. Офлайн-пароль не задан; подключитесь к Google снова. Записи сохранены.',
    uk: 'До цієї компанії входять через Google. Офлайн-пароль не задано; підключіться до Google знову. Записи збережено.',
    pl: 'Do tej firmy loguje się przez Google. Nie ustawiono hasła offline; połącz się ponownie z Google. Dane zostały zachowane.',
    de: 'Bei dieser Firma melden Sie sich über Google an. Ein Offline-Passwort ist nicht eingerichtet; verbinden Sie sich wieder mit Google. Ihre Daten sind erhalten.',
    cy: 'Mae’r cwmni hwn yn defnyddio mewngofnodi Google. Nid oes cyfrinair all-lein wedi’i osod; ailgysylltwch â Google. Cadwyd y cofnodion.',
  },
  'This release upgrades records to schema 9, including canonical work records and document preferences. A verified encrypted backup will be saved first. Older versions must not open the upgraded file. Existing financial records and recovery protection are retained.':
    {
      ru: 'Эта версия обновляет записи до схемы 9, включая учёт работ и настройки документов. Сначала будет сохранена проверенная зашифрованная резервная копия. Открывать обновлённый файл в старых версиях нельзя. Финансовые записи и защита ключом восстановления сохраняются.',
      uk: 'Ця версія оновлює записи до схеми 9, зокрема облік робіт і налаштування документів. Спершу буде збережено перевірену зашифровану резервну копію. Відкривати оновлений файл у старих версіях не можна. Фінансові записи й захист ключем відновлення зберігаються.',
      pl: 'Ta wersja aktualizuje dane do schematu 9, w tym ewidencję pracy i ustawienia dokumentów. Najpierw zostanie zapisana sprawdzona, zaszyfrowana kopia zapasowa. Starsze wersje nie mogą otwierać zaktualizowanego pliku. Dane finansowe i ochrona kluczem odzyskiwania pozostają.',
      de: 'Diese Version stellt Ihre Daten auf Schema 9 um, mit Arbeitsnachweisen und Dokumenteinstellungen. Zuerst wird eine geprüfte verschlüsselte Sicherung angelegt. Ältere Versionen dürfen die umgestellte Datei nicht öffnen. Finanzdaten und Wiederherstellungsschutz bleiben erhalten.',
      cy: 'Mae’r fersiwn hon yn uwchraddio’r cofnodion i sgema 9, gan gynnwys cofnodion gwaith a dewisiadau dogfennau. Cedwir copi wrth gefn wedi’i amgryptio a’i wirio yn gyntaf. Peidiwch ag agor y ffeil a uwchraddiwyd mewn fersiwn hŷn. Cedwir y cofnodion ariannol a’r diogelwch adfer.',
    },
  'Another credential operation is running.': {
    ru: 'Уже меняются данные для входа. Подождите.',
    uk: 'Уже змінюються дані для входу. Зачекайте.',
    pl: 'Trwa już inna zmiana danych logowania.',
    de: 'Es werden bereits Anmeldedaten geändert.',
    cy: 'Mae newid arall i fanylion mewngofnodi ar waith.',
  },
  'Lock the application before recovery.': {
    ru: 'Перед восстановлением заблокируйте программу.',
    uk: 'Перед відновленням заблокуйте програму.',
    pl: 'Przed odzyskiwaniem zablokuj program.',
    de: 'Sperren Sie das Programm vor der Wiederherstellung.',
    cy: 'Clowch y rhaglen cyn adfer.',
  },
  'Confirm that recovery resets local logins, preserving business records.': {
    ru: 'Подтвердите, что восстановление сбрасывает данные для входа. Записи бизнеса сохраняются.',
    uk: 'Підтвердьте, що відновлення скидає дані для входу. Записи бізнесу зберігаються.',
    pl: 'Potwierdź, że odzyskiwanie usuwa lokalne dane logowania. Dane firmy pozostają.',
    de: 'Bestätigen Sie, dass die Wiederherstellung die lokalen Anmeldungen zurücksetzt. Die Daten des Unternehmens bleiben erhalten.',
    cy: 'Cadarnhewch fod adfer yn ailosod y manylion mewngofnodi lleol. Cedwir cofnodion y busnes.',
  },
  'Recovery failed. Check the recovery key and new password. Current records were kept. This is an earlier key: if you have not saved a newer one, it still opens the backups from its time on another computer. Choose “Bring a business back from a backup” there.':
    {
      ru: 'Восстановить не удалось. Проверьте ключ восстановления и новый пароль. Текущие записи сохранены. Это более ранний ключ: если нового вы не сохранили, на другом компьютере он ещё откроет резервные копии своего времени. Выберите там «Вернуть бизнес из резервной копии».',
      uk: 'Відновити не вдалося. Перевірте ключ відновлення й новий пароль. Поточні записи збережено. Це раніший ключ: якщо нового ви не зберегли, на іншому комп’ютері він ще відкриє резервні копії свого часу. Виберіть там «Повернути бізнес із резервної копії».',
      pl: 'Odzyskiwanie nie powiodło się. Sprawdź klucz odzyskiwania i nowe hasło. Obecne dane zostały zachowane. To wcześniejszy klucz: jeśli nowszego nie zapisano, na innym komputerze nadal otworzy on kopie zapasowe ze swojego czasu. Wybierz tam „Przywróć firmę z kopii zapasowej”.',
      de: 'Wiederherstellung nicht möglich. Prüfen Sie den Wiederherstellungsschlüssel und das neue Passwort. Die aktuellen Daten sind erhalten. Das ist ein früherer Schlüssel: Haben Sie keinen neueren gespeichert, öffnet er auf einem anderen Computer noch die Sicherungen aus seiner Zeit. Wählen Sie dort „Ein Unternehmen aus einer Sicherung zurückholen“.',
      cy: 'Methodd yr adfer. Gwiriwch yr allwedd adfer a’r cyfrinair newydd. Cadwyd y cofnodion presennol. Allwedd gynharach yw hon: os na chadwoch un fwy newydd, mae’n dal i agor y copïau wrth gefn o’i chyfnod ar gyfrifiadur arall. Dewiswch “Adfer busnes o gopi wrth gefn” yno.',
    },
  'Recovery failed. Check the recovery key and new password. Current records were kept.': {
    ru: 'Восстановить не удалось. Проверьте ключ восстановления и новый пароль. Текущие записи сохранены.',
    uk: 'Відновити не вдалося. Перевірте ключ відновлення й новий пароль. Поточні записи збережено.',
    pl: 'Odzyskiwanie nie powiodło się. Sprawdź klucz odzyskiwania i nowe hasło. Obecne dane zostały zachowane.',
    de: 'Wiederherstellung nicht möglich. Prüfen Sie den Wiederherstellungsschlüssel und das neue Passwort. Die aktuellen Daten sind erhalten.',
    cy: 'Methodd yr adfer. Gwiriwch yr allwedd adfer a’r cyfrinair newydd. Cadwyd y cofnodion presennol.',
  },
  'Reconnect through Google and set an offline password in Google & Gmail. Local recovery does not replace a cloud cache key. Your encrypted backups and records were kept.':
    {
      ru: 'Подключитесь через Google и задайте офлайн-пароль в разделе «Google и Gmail». Восстановление на этом компьютере не заменяет ключ облачной копии. Резервные копии и записи сохранены.',
      uk: 'Підключіться через Google і задайте офлайн-пароль у розділі «Google і Gmail». Відновлення на цьому комп’ютері не замінює ключ хмарної копії. Резервні копії та записи збережено.',
      pl: 'Połącz się przez Google i ustaw hasło offline w sekcji „Google i Gmail”. Odzyskiwanie lokalne nie zastępuje klucza kopii z chmury. Kopie zapasowe i dane zostały zachowane.',
      de: 'Verbinden Sie sich über Google und legen Sie unter „Google und Gmail“ ein Offline-Passwort fest. Die lokale Wiederherstellung ersetzt den Schlüssel der Cloud-Kopie nicht. Sicherungen und Daten sind erhalten.',
      cy: 'Ailgysylltwch drwy Google a gosodwch gyfrinair all-lein yn “Google a Gmail”. Nid yw adfer lleol yn disodli allwedd y copi cwmwl. Cadwyd eich copïau wrth gefn a’ch cofnodion.',
    },
  'Recover a cloud cache through its original Google company; its key cannot be replaced by local recovery.': {
    ru: 'Восстановите облачную копию через исходную компанию Google: восстановление на этом компьютере не может заменить её ключ.',
    uk: 'Відновіть хмарну копію через початкову компанію Google: відновлення на цьому комп’ютері не може замінити її ключ.',
    pl: 'Odzyskaj kopię z chmury przez pierwotną firmę Google; odzyskiwanie lokalne nie może zastąpić jej klucza.',
    de: 'Stellen Sie die Cloud-Kopie über die ursprüngliche Google-Firma wieder her; ihr Schlüssel lässt sich lokal nicht ersetzen.',
    cy: 'Adferwch y copi cwmwl drwy’r cwmni Google gwreiddiol; ni all adfer lleol ddisodli ei allwedd.',
  },
  'We could not save your recovery key under the name you chose. It is in the file “{file}”. Keep that file and any older one, then save the key again.':
    {
      ru: 'Сохранить ключ восстановления под выбранным именем не удалось. Он в файле «{file}». Не удаляйте ни этот файл, ни прежний и сохраните ключ ещё раз.',
      uk: 'Зберегти ключ відновлення під вибраною назвою не вдалося. Він у файлі «{file}». Не видаляйте ні цей файл, ні попередній і збережіть ключ ще раз.',
      pl: 'Nie udało się zapisać klucza odzyskiwania pod wybraną nazwą. Jest w pliku „{file}”. Zachowaj ten plik i każdy wcześniejszy, a potem zapisz klucz jeszcze raz.',
      de: 'Der Wiederherstellungsschlüssel ließ sich nicht unter dem gewählten Namen speichern. Er steht in der Datei „{file}“. Behalten Sie diese und jede frühere Datei und speichern Sie den Schlüssel noch einmal.',
      cy: 'Ni ellid cadw’r allwedd adfer dan yr enw a ddewiswyd. Mae yn y ffeil “{file}”. Cadwch y ffeil honno ac unrhyw un gynharach, a chadwch yr allwedd adfer eto.',
    },
} as const satisfies Rows
