import type { Rows } from './row.ts'

/** Refusals of writing, checking and exporting files. */
export default {
  'Storage limit exceeded: {size} MiB; limit {limit} MiB. Repeated assets are compacted; export unnecessary unique attachments. No saved records were replaced.':
    {
      ru: 'Превышен предел хранилища: {size} МиБ при допустимых {limit} МиБ. Одинаковые вложения хранятся один раз; экспортируйте ненужные. Сохранённые записи не заменены.',
      uk: 'Перевищено межу сховища: {size} МіБ за дозволених {limit} МіБ. Однакові вкладення зберігаються один раз; експортуйте зайві. Збережені записи не замінено.',
      pl: 'Przekroczono limit sejfu: {size} MiB przy dozwolonych {limit} MiB. Powtarzające się załączniki są zapisane raz; wyeksportuj zbędne. Zachowane zapisy nie zostały zastąpione.',
      de: 'Speichergrenze überschritten: {size} MiB, erlaubt sind {limit} MiB. Gleiche Anhänge werden nur einmal gespeichert; exportieren Sie nicht benötigte. Gespeicherte Daten wurden nicht ersetzt.',
      cy: 'Aethpwyd dros derfyn y gromgell: {size} MiB; y terfyn yw {limit} MiB. Dim ond unwaith y cedwir atodiadau sy’n ailadrodd; allforiwch y rhai diangen. Ni ddisodlwyd unrhyw gofnodion a gadwyd.',
    },
  'This backup exceeds the safe storage limit. The current records were not replaced.': {
    ru: 'Эта резервная копия больше допустимого размера. Текущие записи не заменены.',
    uk: 'Ця резервна копія перевищує допустимий розмір. Поточні записи не замінено.',
    pl: 'Ta kopia zapasowa przekracza dozwolony rozmiar. Obecne zapisy nie zostały zastąpione.',
    de: 'Diese Sicherung ist größer als erlaubt. Die aktuellen Daten wurden nicht ersetzt.',
    cy: 'Mae’r copi wrth gefn hwn yn fwy na’r terfyn diogel. Ni ddisodlwyd y cofnodion presennol.',
  },
  'Choose a backup path different from your current storage.': {
    ru: 'Выберите для резервной копии другое место, не текущее хранилище.',
    uk: 'Виберіть для резервної копії інше місце, не поточне сховище.',
    pl: 'Wybierz dla kopii zapasowej inne miejsce niż bieżący sejf.',
    de: 'Wählen Sie für die Sicherung einen anderen Ort als den aktuellen Tresor.',
    cy: 'Dewiswch le gwahanol i’r gromgell bresennol ar gyfer y copi wrth gefn.',
  },
  'Saved file verification failed; original data remains.': {
    ru: 'Проверка сохранённого файла не удалась; прежние данные остались.',
    uk: 'Перевірка збереженого файлу не вдалася; попередні дані залишилися.',
    pl: 'Weryfikacja zapisanego pliku nie powiodła się; pierwotne dane pozostały.',
    de: 'Die gespeicherte Datei ließ sich nicht bestätigen; die ursprünglichen Daten sind erhalten.',
    cy: 'Methodd y gwiriad ar y ffeil a gadwyd; mae’r data gwreiddiol yn dal yno.',
  },
  'Previous-copy verification failed.': {
    ru: 'Проверка предыдущей копии не удалась.',
    uk: 'Перевірка попередньої копії не вдалася.',
    pl: 'Weryfikacja poprzedniej kopii nie powiodła się.',
    de: 'Die vorherige Kopie ließ sich nicht bestätigen.',
    cy: 'Methodd y gwiriad ar y copi blaenorol.',
  },
  'Current file verification failed. Use verified previous storage.': {
    ru: 'Проверка текущего файла не удалась. Используйте проверенное предыдущее хранилище.',
    uk: 'Перевірка поточного файлу не вдалася. Скористайтеся перевіреним попереднім сховищем.',
    pl: 'Weryfikacja bieżącego pliku nie powiodła się. Użyj sprawdzonego poprzedniego sejfu.',
    de: 'Die aktuelle Datei ließ sich nicht bestätigen. Verwenden Sie den geprüften vorherigen Tresor.',
    cy: 'Methodd y gwiriad ar y ffeil bresennol. Defnyddiwch y gromgell flaenorol sydd wedi’i gwirio.',
  },
  'Published storage could not be confirmed.': {
    ru: 'Не удалось подтвердить запись хранилища.',
    uk: 'Не вдалося підтвердити запис сховища.',
    pl: 'Nie udało się potwierdzić zapisu sejfu.',
    de: 'Der geschriebene Tresor ließ sich nicht bestätigen.',
    cy: 'Methwyd â chadarnhau’r gromgell a ysgrifennwyd.',
  },
  'Published storage identity changed.': {
    ru: 'Записанное хранилище подменено другим файлом.',
    uk: 'Записане сховище підмінено іншим файлом.',
    pl: 'Zapisany sejf zastąpiono innym plikiem.',
    de: 'Der geschriebene Tresor wurde durch eine andere Datei ersetzt.',
    cy: 'Mae ffeil arall wedi cymryd lle’r gromgell a ysgrifennwyd.',
  },
  'Published storage read was incomplete.': {
    ru: 'Записанное хранилище прочитано не полностью.',
    uk: 'Записане сховище прочитано не повністю.',
    pl: 'Zapisanego sejfu nie udało się odczytać w całości.',
    de: 'Der geschriebene Tresor ließ sich nicht vollständig lesen.',
    cy: 'Ni ddarllenwyd y gromgell a ysgrifennwyd yn gyfan.',
  },
  'Published storage verification failed.': {
    ru: 'Проверка записанного хранилища не удалась.',
    uk: 'Перевірка записаного сховища не вдалася.',
    pl: 'Weryfikacja zapisanego sejfu nie powiodła się.',
    de: 'Die Prüfung des geschriebenen Tresors ist fehlgeschlagen.',
    cy: 'Methodd y gwiriad ar y gromgell a ysgrifennwyd.',
  },
  'The export folder identity could not be verified.': {
    ru: 'Не удалось проверить папку экспорта.',
    uk: 'Не вдалося перевірити папку експорту.',
    pl: 'Nie udało się sprawdzić folderu eksportu.',
    de: 'Der Exportordner ließ sich nicht prüfen.',
    cy: 'Methwyd â gwirio’r ffolder allforio.',
  },
  'The export folder changed.': {
    ru: 'Папка экспорта изменилась.',
    uk: 'Папка експорту змінилася.',
    pl: 'Folder eksportu się zmienił.',
    de: 'Der Exportordner hat sich geändert.',
    cy: 'Mae’r ffolder allforio wedi newid.',
  },
  'The temporary export file identity changed.': {
    ru: 'Временный файл экспорта подменён другим.',
    uk: 'Тимчасовий файл експорту підмінено іншим.',
    pl: 'Tymczasowy plik eksportu zastąpiono innym.',
    de: 'Die temporäre Exportdatei wurde durch eine andere ersetzt.',
    cy: 'Mae ffeil arall wedi cymryd lle’r ffeil allforio dros dro.',
  },
  'The export file was not published.': {
    ru: 'Файл экспорта не сохранён.',
    uk: 'Файл експорту не збережено.',
    pl: 'Plik eksportu nie został zapisany.',
    de: 'Die Exportdatei wurde nicht gespeichert.',
    cy: 'Ni chadwyd y ffeil allforio.',
  },
} as const satisfies Rows
