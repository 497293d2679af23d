import type { Rows } from './row.ts'

/** Old invoices from a folder or an archive. */
export default {
  'A linked import settings or cache file was refused.': {
    ru: 'Файл настроек импорта заменён ссылкой. Удалите её из папки бизнеса и повторите попытку.',
    uk: 'Файл налаштувань імпорту замінено посиланням. Видаліть його з папки бізнесу й спробуйте ще раз.',
    pl: 'Plik ustawień importu zastąpiono dowiązaniem. Usuń je z folderu firmy i spróbuj ponownie.',
    de: 'Die Datei mit den Importeinstellungen wurde durch eine Verknüpfung ersetzt. Entfernen Sie diese aus dem Ordner des Unternehmens.',
    cy: 'Mae dolen yn lle ffeil gosodiadau’r mewnforio. Tynnwch hi o ffolder y busnes a rhowch gynnig arall arni.',
  },
  'Invalid import folder setting.': {
    ru: 'Эту папку нельзя запомнить для импорта. Выберите папку заново.',
    uk: 'Цю папку не можна запам’ятати для імпорту. Виберіть папку ще раз.',
    pl: 'Nie można zapamiętać tego folderu importu. Wybierz folder ponownie.',
    de: 'Dieser Importordner kann nicht gemerkt werden. Wählen Sie den Ordner erneut.',
    cy: 'Ni ellir cofio’r ffolder fewnforio hon. Dewiswch y ffolder eto.',
  },
  'Choose a document type.': {
    ru: 'Выберите вид документа.',
    uk: 'Виберіть вид документа.',
    pl: 'Wybierz rodzaj dokumentu.',
    de: 'Wählen Sie eine Dokumentart.',
    cy: 'Dewiswch fath o ddogfen.',
  },
} as const satisfies Rows
