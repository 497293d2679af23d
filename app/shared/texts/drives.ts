import type { Rows } from './row.ts'

/** What the computer says of drives, files and folders that can't be used. */
export default {
  'The drive is full. Make some room on it and try again.': {
    ru: 'На диске нет места. Освободите место и попробуйте ещё раз.',
    uk: 'На диску немає місця. Звільніть місце й спробуйте ще раз.',
    pl: 'Dysk jest pełny. Zwolnij trochę miejsca i spróbuj ponownie.',
    de: 'Der Datenträger ist voll. Schaffen Sie Platz und versuchen Sie es erneut.',
    cy: 'Mae’r gyriant yn llawn. Gwnewch le arno a rhowch gynnig arall arni.',
  },
  'ZRN Pane cannot use one of its files or folders. Close any other program that has it open, and check that you have permission to change it.':
    {
      ru: 'ZRN Pane не может открыть свой файл или папку. Закройте другие программы, где они открыты, и проверьте, есть ли у вас право их менять.',
      uk: 'ZRN Pane не може відкрити свій файл або папку. Закрийте інші програми, де їх відкрито, і перевірте, чи маєте ви право їх змінювати.',
      pl: 'ZRN Pane nie może użyć jednego ze swoich plików lub folderów. Zamknij inne programy, które go używają, i sprawdź, czy masz prawo go zmieniać.',
      de: 'ZRN Pane kann eine seiner Dateien oder einen seiner Ordner nicht verwenden. Schließen Sie andere Programme, die darauf zugreifen, und prüfen Sie, ob Sie Änderungen vornehmen dürfen.',
      cy: 'Ni all ZRN Pane ddefnyddio un o’i ffeiliau neu ei ffolderi. Caewch unrhyw raglen arall sy’n ei defnyddio, a gwiriwch fod gennych hawl i’w newid.',
    },
  'You cannot save to this drive because it is read-only. Use another drive.': {
    ru: 'Диск доступен только для чтения. Разрешите на нём запись или используйте другой.',
    uk: 'Диск доступний лише для читання. Дозвольте на ньому запис або використайте інший.',
    pl: 'Dysk jest tylko do odczytu. Zezwól na zapis albo użyj innego dysku.',
    de: 'Der Datenträger ist schreibgeschützt. Heben Sie den Schutz auf oder verwenden Sie einen anderen.',
    cy: 'Dim ond darllen o’r gyriant sy’n bosibl. Caniatewch newidiadau arno, neu defnyddiwch un arall.',
  },
  'A file or folder is missing. If it is on another drive, connect that drive and try again.': {
    ru: 'Нужного файла или папки нет на месте. Если они на другом диске, подключите его и попробуйте ещё раз.',
    uk: 'Потрібного файлу або папки немає на місці. Якщо вони на іншому диску, під’єднайте його й спробуйте ще раз.',
    pl: 'Nie ma potrzebnego pliku lub folderu. Jeśli jest na innym dysku, podłącz ten dysk i spróbuj ponownie.',
    de: 'Eine benötigte Datei oder ein Ordner fehlt. Liegt sie auf einem anderen Laufwerk, schließen Sie es an und versuchen Sie es erneut.',
    cy: 'Mae ffeil neu ffolder angenrheidiol ar goll. Os yw ar yriant arall, cysylltwch y gyriant hwnnw a rhowch gynnig arall arni.',
  },
  'ZRN Pane needs a folder here, but there is a file with the same name. Move or rename the file.': {
    ru: 'ZRN Pane нужна здесь папка, но на её месте файл с тем же именем. Переместите или переименуйте его.',
    uk: 'ZRN Pane потребує тут папки, але на її місці файл із такою самою назвою. Перемістіть або перейменуйте його.',
    pl: 'ZRN Pane potrzebuje tu folderu, ale jest plik o tej samej nazwie. Przenieś ten plik lub zmień jego nazwę.',
    de: 'ZRN Pane braucht hier einen Ordner, es gibt aber eine Datei mit diesem Namen. Verschieben Sie die Datei oder benennen Sie sie um.',
    cy: 'Mae angen ffolder ar ZRN Pane yma, ond mae ffeil o’r un enw. Symudwch y ffeil neu rhowch enw arall arni.',
  },
  'ZRN Pane needs a file here, but there is a folder with the same name. Move or rename the folder.': {
    ru: 'На месте нужного файла находится папка с тем же именем. Переместите или переименуйте её.',
    uk: 'На місці потрібного файлу міститься папка з такою самою назвою. Перемістіть або перейменуйте її.',
    pl: 'W miejscu potrzebnego pliku jest folder o tej samej nazwie. Przenieś go lub zmień jego nazwę.',
    de: 'Wo eine Datei gebraucht wird, liegt ein Ordner mit demselben Namen. Verschieben Sie ihn oder benennen Sie ihn um.',
    cy: 'Mae ffolder o’r un enw lle mae angen ffeil. Symudwch neu ailenwch y ffolder.',
  },
  'There is a problem with this drive. Save a backup to another drive now.': {
    ru: 'Этот диск работает с ошибками. Сохраните резервную копию на другой диск прямо сейчас.',
    uk: 'Цей диск працює з помилками. Збережіть резервну копію на інший диск просто зараз.',
    pl: 'Z tym dyskiem jest problem. Zapisz teraz kopię zapasową na innym dysku.',
    de: 'Mit diesem Laufwerk stimmt etwas nicht. Speichern Sie jetzt eine Sicherung auf einem anderen.',
    cy: 'Mae problem gyda’r gyriant hwn. Cadwch gopi wrth gefn ar yriant arall nawr.',
  },
  'ZRN Pane keeps its files in “{folder}”, but cannot use this folder. {reason}': {
    ru: 'ZRN Pane хранит свои файлы в папке «{folder}», но не может ею пользоваться. {reason}',
    uk: 'ZRN Pane зберігає свої файли в папці «{folder}», але не може нею користуватися. {reason}',
    pl: 'ZRN Pane przechowuje pliki w folderze „{folder}”, ale nie może z niego korzystać. {reason}',
    de: 'ZRN Pane bewahrt seine Dateien im Ordner „{folder}“ auf, kann ihn aber nicht verwenden. {reason}',
    cy: 'Mae ZRN Pane yn cadw ei ffeiliau yn “{folder}”, ond ni all ddefnyddio’r ffolder hon. {reason}',
  },
} as const satisfies Rows
