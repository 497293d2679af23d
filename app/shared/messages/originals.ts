import type { Messages } from './row.ts'

/** The store of receipts, photos and documents. */
export default {
  'A receipt or document of this business is missing or damaged. Your records were kept. A verified backup has the original.': {
    codes: ['LOCAL_OBJECT_UNAVAILABLE', 'LOCAL_OBJECT_MISSING', 'LOCAL_OBJECT_INTEGRITY', 'LOCAL_OBJECT_REFERENCE'],
    ru: 'Чек или документ этого бизнеса отсутствует или повреждён. Записи сохранены. Оригинал есть в проверенной резервной копии.',
    uk: 'Чек або документ цього бізнесу відсутній чи пошкоджений. Записи збережено. Оригінал є в перевіреній резервній копії.',
    pl: 'Brakuje dowodu zakupu lub dokumentu tej firmy albo jest on uszkodzony. Dane zachowano. Oryginał znajduje się w sprawdzonej kopii zapasowej.',
    de: 'Ein Beleg oder Dokument dieses Unternehmens fehlt oder ist beschädigt. Ihre Daten bleiben erhalten. Das Original steht in einer geprüften Sicherung.',
    cy: 'Mae derbynneb neu ddogfen y busnes hwn ar goll neu wedi’i difrodi. Cadwyd eich cofnodion. Mae’r gwreiddiol mewn copi wrth gefn wedi’i wirio.',
  },
  'This records file is damaged or belongs to another key. Nothing was changed.': {
    codes: ['LOCAL_OBJECT_KEY', 'LOCAL_OBJECT_FORMAT', 'LOCAL_OBJECT_SCHEMA', 'LOCAL_OBJECT_RECORDS'],
    ru: 'Этот файл записей повреждён или относится к другому ключу. Ничего не изменено.',
    uk: 'Цей файл записів пошкоджений або належить до іншого ключа. Нічого не змінено.',
    pl: 'Ten plik z danymi jest uszkodzony lub zaszyfrowany innym kluczem. Niczego nie zmieniono.',
    de: 'Diese Datei ist beschädigt oder gehört zu einem anderen Schlüssel. Es wurde nichts geändert.',
    cy: 'Mae’r ffeil gofnodion hon wedi’i difrodi neu’n perthyn i allwedd arall. Ni newidiwyd dim.',
  },
  'This file or folder is a link or has a second name. Choose an ordinary folder.': {
    codes: ['LOCAL_OBJECT_LOCATION'],
    ru: 'Этот файл или папка — ссылка либо имеет второе имя. Выберите обычную папку.',
    uk: 'Цей файл або папка є посиланням чи має другу назву. Виберіть звичайну папку.',
    pl: 'Ten plik lub folder jest dowiązaniem albo ma drugą nazwę. Wybierz zwykły folder.',
    de: 'Diese Datei oder dieser Ordner ist eine Verknüpfung oder hat einen zweiten Namen. Wählen Sie einen gewöhnlichen Ordner.',
    cy: 'Dolen yw’r ffeil neu’r ffolder hon, neu mae ganddi ail enw. Dewiswch ffolder gyffredin.',
  },
  'This business has no room for more receipts and documents.': {
    codes: ['LOCAL_OBJECT_LIMIT'],
    ru: 'В этом бизнесе больше нет места для чеков и документов.',
    uk: 'У цьому бізнесі більше немає місця для чеків і документів.',
    pl: 'W tej firmie nie ma już miejsca na kolejne dowody zakupu i dokumenty.',
    de: 'In diesem Unternehmen ist kein Platz mehr für weitere Belege und Dokumente.',
    cy: 'Nid oes lle i ragor o dderbynebau a dogfennau yn y busnes hwn.',
  },
  'Use a PDF, PNG, JPEG or WebP file of up to 10 MB.': {
    codes: ['LOCAL_OBJECT_INPUT'],
    ru: 'Используйте файл PDF, PNG, JPEG или WebP размером до 10 МБ.',
    uk: 'Потрібен файл PDF, PNG, JPEG або WebP розміром до 10 МБ.',
    pl: 'Użyj pliku PDF, PNG, JPEG lub WebP o rozmiarze do 10 MB.',
    de: 'Verwenden Sie eine PDF-, PNG-, JPEG- oder WebP-Datei mit höchstens 10 MB.',
    cy: 'Defnyddiwch ffeil PDF, PNG, JPEG neu WebP hyd at 10 MB.',
  },
  'The records are being copied. Wait a moment, then try again.': {
    codes: ['LOCAL_OBJECT_BUSY', 'LOCAL_OBJECT_CLOSED'],
    ru: 'Записи сейчас копируются. Подождите немного и повторите.',
    uk: 'Записи зараз копіюються. Зачекайте трохи й повторіть.',
    pl: 'Trwa kopiowanie danych. Odczekaj chwilę i spróbuj ponownie.',
    de: 'Die Daten werden gerade kopiert. Warten Sie einen Moment und versuchen Sie es erneut.',
    cy: 'Mae’r cofnodion yn cael eu copïo. Arhoswch eiliad, yna rhowch gynnig arall arni.',
  },
  'The records changed while they were being copied. Nothing was replaced. Try again.': {
    codes: ['LOCAL_OBJECT_BACKUP_CHANGED', 'LOCAL_OBJECT_SOURCE_CHANGED'],
    ru: 'Записи изменились во время копирования. Ничего не заменено. Повторите попытку.',
    uk: 'Записи змінилися під час копіювання. Нічого не замінено. Спробуйте ще раз.',
    pl: 'Dane zmieniły się podczas kopiowania. Niczego nie zastąpiono. Spróbuj ponownie.',
    de: 'Die Daten haben sich während des Kopierens geändert. Es wurde nichts ersetzt. Versuchen Sie es erneut.',
    cy: 'Newidiodd y cofnodion wrth gael eu copïo. Ni ddisodlwyd dim. Rhowch gynnig arall arni.',
  },
  'Not enough free space for a complete backup with original files. Choose a different backup location.': {
    codes: ['LOCAL_OBJECT_BACKUP_SPACE'],
    ru: 'Недостаточно места для полной резервной копии с оригиналами файлов. Выберите другое место для копии.',
    uk: 'Недостатньо місця для повної резервної копії з оригіналами файлів. Виберіть інше місце для копії.',
    pl: 'Za mało miejsca na pełną kopię zapasową z oryginalnymi plikami. Wybierz inne miejsce na kopię.',
    de: 'Zu wenig freier Speicherplatz für eine vollständige Sicherung mit Originaldateien. Wählen Sie einen anderen Speicherort.',
    cy: 'Dim digon o le rhydd ar gyfer copi wrth gefn cyflawn gyda’r ffeiliau gwreiddiol. Dewiswch leoliad arall.',
  },
} as const satisfies Messages
