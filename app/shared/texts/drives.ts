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
      ru: 'Компьютер не даёт ZRN Pane использовать файл или папку. Проверьте, кому разрешено их менять и не открыты ли они в другой программе.',
      uk: 'Комп’ютер не дає ZRN Pane використовувати файл або папку. Перевірте, кому дозволено їх змінювати й чи не відкриті вони в іншій програмі.',
      pl: 'Komputer nie pozwala ZRN Pane użyć pliku lub folderu. Sprawdź, kto może go zmieniać i czy nie jest otwarty w innym programie.',
      de: 'Der Computer lässt ZRN Pane eine Datei oder einen Ordner nicht verwenden. Prüfen Sie, wer sie ändern darf und ob ein anderes Programm sie geöffnet hat.',
      cy: 'Nid yw’r cyfrifiadur yn gadael i ZRN Pane ddefnyddio ffeil neu ffolder. Gwiriwch pwy sydd â’r hawl i’w newid, ac a yw ar agor mewn rhaglen arall.',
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
    ru: 'На месте нужной папки находится файл.',
    uk: 'На місці потрібної папки міститься файл.',
    pl: 'W miejscu potrzebnego folderu jest plik.',
    de: 'Wo ein Ordner gebraucht wird, liegt eine Datei.',
    cy: 'Mae ffeil lle mae angen ffolder.',
  },
  'ZRN Pane needs a file here, but there is a folder with the same name. Move or rename the folder.': {
    ru: 'На месте нужного файла находится папка с тем же именем. Переместите или переименуйте её.',
    uk: 'На місці потрібного файлу міститься папка з такою самою назвою. Перемістіть або перейменуйте її.',
    pl: 'W miejscu potrzebnego pliku jest folder o tej samej nazwie. Przenieś go lub zmień jego nazwę.',
    de: 'Wo eine Datei gebraucht wird, liegt ein Ordner mit demselben Namen. Verschieben Sie ihn oder benennen Sie ihn um.',
    cy: 'Mae ffolder o’r un enw lle mae angen ffeil. Symudwch neu ailenwch y ffolder.',
  },
  'There is a problem with this drive. Save a backup to another drive now.': {
    ru: 'Диск работает с ошибками. Сохраните зашифрованную резервную копию на другой диск.',
    uk: 'Диск працює з помилками. Збережіть зашифровану резервну копію на інший диск.',
    pl: 'Dysk nie działa prawidłowo. Zapisz zaszyfrowaną kopię zapasową na innym dysku.',
    de: 'Der Datenträger arbeitet fehlerhaft. Speichern Sie eine verschlüsselte Sicherung auf einem anderen.',
    cy: 'Nid yw’r gyriant yn gweithio’n iawn. Cadwch gopi wrth gefn wedi’i amgryptio ar yriant arall.',
  },
  'ZRN Pane keeps its files in “{folder}”, but cannot use this folder. {reason}': {
    ru: 'ZRN Pane хранит свои файлы в папке «{folder}», но не может ею пользоваться. {reason}',
    uk: 'ZRN Pane зберігає свої файли в папці «{folder}», але не може нею користуватися. {reason}',
    pl: 'ZRN Pane przechowuje pliki w folderze „{folder}”, ale nie może z niego korzystać. {reason}',
    de: 'ZRN Pane bewahrt seine Dateien im Ordner „{folder}“ auf, kann ihn aber nicht verwenden. {reason}',
    cy: 'Mae ZRN Pane yn cadw ei ffeiliau yn “{folder}”, ond ni all ddefnyddio’r ffolder hon. {reason}',
  },
} as const satisfies Rows
