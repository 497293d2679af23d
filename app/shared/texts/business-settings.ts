import type { Rows } from './row.ts'

/** Settings of the business, its document numbers and the "sent" flag. */
export default {
  'Choose a document series.': {
    ru: 'Выберите серию документов.',
    uk: 'Виберіть серію документів.',
    pl: 'Wybierz serię dokumentów.',
    de: 'Wählen Sie einen Nummernkreis.',
    cy: 'Dewiswch gyfres dogfennau.',
  },
  'Choose a supported country.': {
    ru: 'Выберите страну из списка.',
    uk: 'Виберіть країну зі списку.',
    pl: 'Wybierz obsługiwany kraj.',
    de: 'Wählen Sie ein unterstütztes Land.',
    cy: 'Dewiswch wlad a gefnogir.',
  },
  'Choose a valid chart and period.': {
    ru: 'Выберите график и правильный период.',
    uk: 'Виберіть графік і правильний період.',
    pl: 'Wybierz poprawny wykres i okres.',
    de: 'Wählen Sie ein Diagramm und einen gültigen Zeitraum.',
    cy: 'Dewiswch siart a chyfnod dilys.',
  },
  'Choose a valid header pin setting.': {
    ru: 'Выберите, закреплять ли верхнюю панель.',
    uk: 'Виберіть, чи закріплювати верхню панель.',
    pl: 'Wybierz, czy górny pasek ma być przypięty.',
    de: 'Wählen Sie, ob die Kopfzeile angeheftet bleibt.',
    cy: 'Dewiswch osodiad dilys ar gyfer pinio’r pennyn.',
  },
  'Choose an integer from 1 to 99999999.': {
    ru: 'Введите целое число от 1 до 99999999.',
    uk: 'Введіть ціле число від 1 до 99999999.',
    pl: 'Wpisz liczbę całkowitą od 1 do 99999999.',
    de: 'Geben Sie eine ganze Zahl von 1 bis 99999999 ein.',
    cy: 'Rhowch rif cyfan o 1 i 99999999.',
  },
  'Choose profit calculation basis.': {
    ru: 'Выберите, как считать прибыль.',
    uk: 'Виберіть, як рахувати прибуток.',
    pl: 'Wybierz podstawę obliczania zysku.',
    de: 'Wählen Sie die Grundlage der Gewinnberechnung.',
    cy: 'Dewiswch sail cyfrifo’r elw.',
  },
  'Confirm an issued document was sent.': {
    ru: 'Подтвердите, что выставленный документ отправлен.',
    uk: 'Підтвердьте, що виставлений документ надіслано.',
    pl: 'Potwierdź, że wystawiony dokument został wysłany.',
    de: 'Bestätigen Sie, dass ein ausgestelltes Dokument versendet wurde.',
    cy: 'Cadarnhewch fod dogfen a gyhoeddwyd wedi’i hanfon.',
  },
  'Give a reason for changing the manual sent flag.': {
    ru: 'Укажите, почему вы меняете отметку об отправке.',
    uk: 'Укажіть, чому ви змінюєте позначку про надсилання.',
    pl: 'Podaj powód zmiany oznaczenia wysłania.',
    de: 'Geben Sie einen Grund für die Änderung des Versandvermerks an.',
    cy: 'Rhowch reswm dros newid y marc “anfonwyd”.',
  },
  'Next number must not be lower than the current counter, an issued number or imported invoice history.': {
    ru: 'Следующий номер не может быть меньше текущего счётчика, уже выставленного номера или номеров импортированных счетов.',
    uk: 'Наступний номер не може бути меншим за поточний лічильник, уже виставлений номер або номери імпортованих рахунків.',
    pl: 'Następny numer nie może być niższy od bieżącego licznika, wystawionego numeru ani numerów zaimportowanych faktur.',
    de: 'Die nächste Nummer darf nicht kleiner sein als der jetzige Zähler, eine ausgestellte Nummer oder die Nummern importierter Rechnungen.',
    cy: 'Ni chaiff y rhif nesaf fod yn is na’r rhifydd presennol, rhif a gyhoeddwyd neu hanes yr anfonebau a fewnforiwyd.',
  },
  'No manual sent flag to undo.': {
    ru: 'У документа нет отметки об отправке, которую можно снять.',
    uk: 'У документа немає позначки про надсилання, яку можна зняти.',
    pl: 'Nie ma oznaczenia wysłania, które można cofnąć.',
    de: 'Es gibt keinen Versandvermerk, der sich zurücknehmen lässt.',
    cy: 'Nid oes marc “anfonwyd” i’w ddadwneud.',
  },
  'Use a valid skipped version, such as 0.98.0, or leave blank.': {
    ru: 'Укажите пропускаемую версию, например 0.98.0, или оставьте поле пустым.',
    uk: 'Укажіть версію, яку треба пропустити, наприклад 0.98.0, або залиште поле порожнім.',
    pl: 'Podaj pomijaną wersję, na przykład 0.98.0, albo zostaw puste pole.',
    de: 'Geben Sie die zu überspringende Version an, etwa 0.98.0, oder lassen Sie das Feld leer.',
    cy: 'Rhowch fersiwn ddilys i’w hepgor, er enghraifft 0.98.0, neu gadewch y maes yn wag.',
  },
} as const satisfies Rows
