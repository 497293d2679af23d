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
  'Review and select up to 50 documents before saving.': {
    ru: 'Перед сохранением проверьте и выберите не больше 50 документов.',
    uk: 'Перед збереженням перевірте й виберіть не більше 50 документів.',
    pl: 'Przed zapisaniem sprawdź i wybierz do 50 dokumentów.',
    de: 'Prüfen und wählen Sie vor dem Speichern bis zu 50 Dokumente.',
    cy: 'Adolygwch a dewiswch hyd at 50 o ddogfennau cyn cadw.',
  },
  'Open Expenses to add a receipt.': {
    ru: 'Чтобы добавить чек, откройте раздел «Расходы».',
    uk: 'Щоб додати чек, відкрийте розділ «Витрати».',
    pl: 'Aby dodać paragon, otwórz Wydatki.',
    de: 'Um einen Beleg hinzuzufügen, öffnen Sie „Ausgaben“.',
    cy: 'Agorwch Treuliau i ychwanegu derbynneb.',
  },
  'Only invoices issued by the open company can be imported here.': {
    ru: 'Здесь можно импортировать только счета, выставленные открытой компанией.',
    uk: 'Тут можна імпортувати лише рахунки, виставлені відкритою компанією.',
    pl: 'Tutaj można importować tylko faktury wystawione przez otwartą firmę.',
    de: 'Hier lassen sich nur Rechnungen importieren, die die geöffnete Firma gestellt hat.',
    cy: 'Dim ond anfonebau a gyhoeddwyd gan y cwmni sydd ar agor y gellir eu mewnforio yma.',
  },
} as const satisfies Rows
