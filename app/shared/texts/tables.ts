import type { Rows } from './row.ts'

/** Refusals of reading tables from files. */
export default {
  'Choose an XLSX or CSV file': {
    ru: 'Выберите файл XLSX или CSV',
    uk: 'Виберіть файл XLSX або CSV',
    pl: 'Wybierz plik XLSX lub CSV',
    de: 'Wählen Sie eine XLSX- oder CSV-Datei',
    cy: 'Dewiswch ffeil XLSX neu CSV',
  },
  'Use a valid XLSX spreadsheet, not an XLS or encrypted workbook.': {
    ru: 'Нужна неповреждённая таблица XLSX, а не XLS и не книга с паролем.',
    uk: 'Потрібна непошкоджена таблиця XLSX, а не XLS і не книга з паролем.',
    pl: 'Użyj poprawnego arkusza XLSX, a nie pliku XLS ani zaszyfrowanego skoroszytu.',
    de: 'Verwenden Sie eine gültige XLSX-Tabelle, keine XLS-Datei und keine verschlüsselte Arbeitsmappe.',
    cy: 'Defnyddiwch daenlen XLSX ddilys, nid XLS na llyfr gwaith wedi’i amgryptio.',
  },
  'Choose a header row present in the selected table.': {
    ru: 'Выберите строку заголовков, которая есть в этой таблице.',
    uk: 'Виберіть рядок заголовків, який є в цій таблиці.',
    pl: 'Wybierz wiersz nagłówków, który jest w tej tabeli.',
    de: 'Wählen Sie eine Kopfzeile, die es in dieser Tabelle gibt.',
    cy: 'Dewiswch res benawdau sydd yn y tabl hwn.',
  },
  'The file has no data rows.': {
    ru: 'В файле нет строк с данными.',
    uk: 'У файлі немає рядків із даними.',
    pl: 'Plik nie ma wierszy z danymi.',
    de: 'Die Datei enthält keine Datenzeilen.',
    cy: 'Nid oes rhesi data yn y ffeil.',
  },
  'The file has a malformed quote on line {line}.': {
    ru: 'В строке {line} файла неверно стоит кавычка.',
    uk: 'У рядку {line} файлу неправильно стоять лапки.',
    pl: 'W wierszu {line} pliku jest błędny cudzysłów.',
    de: 'In Zeile {line} der Datei steht ein Anführungszeichen falsch.',
    cy: 'Mae dyfynnod anghywir ar linell {line} y ffeil.',
  },
  'The file is larger than 10 MB.': {
    ru: 'Файл больше 10 МБ.',
    uk: 'Файл більший за 10 МБ.',
    pl: 'Plik jest większy niż 10 MB.',
    de: 'Die Datei ist größer als 10 MB.',
    cy: 'Mae’r ffeil yn fwy na 10 MB.',
  },
  'Use up to 100 columns.': {
    ru: 'В таблице может быть не больше 100 столбцов.',
    uk: 'У таблиці може бути не більше ніж 100 стовпців.',
    pl: 'Użyj najwyżej 100 kolumn.',
    de: 'Verwenden Sie höchstens 100 Spalten.',
    cy: 'Defnyddiwch hyd at 100 colofn.',
  },
  'Use up to 10,000 rows.': {
    ru: 'В таблице может быть не больше 10 000 строк.',
    uk: 'У таблиці може бути не більше ніж 10 000 рядків.',
    pl: 'Użyj najwyżej 10 000 wierszy.',
    de: 'Verwenden Sie höchstens 10.000 Zeilen.',
    cy: 'Defnyddiwch hyd at 10,000 rhes.',
  },
  'A cell is longer than 20,000 characters.': {
    ru: 'Одна из ячеек длиннее 20 000 знаков.',
    uk: 'Одна з клітинок довша за 20 000 знаків.',
    pl: 'Jedna z komórek ma więcej niż 20 000 znaków.',
    de: 'Eine Zelle ist länger als 20.000 Zeichen.',
    cy: 'Mae cell yn hirach nag 20,000 nod.',
  },
  'This row has more cells than headings.': {
    ru: 'В этой строке больше ячеек, чем заголовков.',
    uk: 'У цьому рядку більше клітинок, ніж заголовків.',
    pl: 'Ten wiersz ma więcej komórek niż nagłówków.',
    de: 'Diese Zeile hat mehr Zellen als Überschriften.',
    cy: 'Mae gan y rhes hon fwy o gelloedd na phenawdau.',
  },
  'This row has a formula. Save the values first.': {
    ru: 'В этой строке есть формула. Сначала сохраните в ней значения.',
    uk: 'У цьому рядку є формула. Спочатку збережіть у ньому значення.',
    pl: 'Ten wiersz zawiera formułę. Najpierw zapisz wartości.',
    de: 'Diese Zeile enthält eine Formel. Speichern Sie zuerst die Werte.',
    cy: 'Mae fformiwla yn y rhes hon. Cadwch y gwerthoedd yn gyntaf.',
  },
  'This file is too complicated to read. Export it again, as CSV if you can.': {
    ru: 'Файл слишком сложен для чтения. Экспортируйте его заново, лучше в формате CSV.',
    uk: 'Файл занадто складний для читання. Експортуйте його знову, краще у форматі CSV.',
    pl: 'Ten plik jest zbyt złożony, aby go odczytać. Wyeksportuj go ponownie, najlepiej jako CSV.',
    de: 'Diese Datei ist zu kompliziert zum Lesen. Exportieren Sie sie noch einmal, am besten als CSV.',
    cy: 'Mae’r ffeil hon yn rhy gymhleth i’w darllen. Allforiwch hi eto, fel CSV os gallwch.',
  },
} as const satisfies Rows
