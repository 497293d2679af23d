import type { Rows } from './row.ts'

/** The records of a business that can only be read. */
export default {
  'Downloaded PDFs can be opened or printed in another application. ZRN Pane cannot control those copies.': {
    ru: 'Скачанные PDF можно открыть или напечатать в другой программе. Такими копиями ZRN Pane управлять не может.',
    uk: 'Завантажені PDF можна відкрити або надрукувати в іншій програмі. Такими копіями ZRN Pane керувати не може.',
    pl: 'Pobrane pliki PDF można otworzyć lub wydrukować w innym programie. ZRN Pane nie ma kontroli nad tymi kopiami.',
    de: 'Heruntergeladene PDFs lassen sich in anderen Programmen öffnen und drucken. Auf diese Kopien hat ZRN Pane keinen Einfluss.',
    cy: 'Gellir agor neu argraffu ffeiliau PDF a lawrlwythwyd mewn rhaglen arall. Ni all ZRN Pane reoli’r copïau hynny.',
  },
  'Download clients CSV': {
    ru: 'Скачать клиентов в CSV',
    uk: 'Завантажити клієнтів у CSV',
    pl: 'Pobierz klientów (CSV)',
    de: 'Kunden als CSV herunterladen',
    cy: 'Lawrlwytho CSV cleientiaid',
  },
  'Download invoices CSV': {
    ru: 'Скачать счета в CSV',
    uk: 'Завантажити рахунки в CSV',
    pl: 'Pobierz faktury (CSV)',
    de: 'Rechnungen als CSV herunterladen',
    cy: 'Lawrlwytho CSV anfonebau',
  },
  'Select all listed records': {
    ru: 'Выбрать все записи списка',
    uk: 'Вибрати всі записи списку',
    pl: 'Zaznacz wszystkie pozycje listy',
    de: 'Alle aufgeführten Einträge auswählen',
    cy: 'Dewis pob cofnod a restrir',
  },
  'Clear selection': { ru: 'Снять выбор', uk: 'Зняти вибір', pl: 'Wyczyść zaznaczenie', de: 'Auswahl aufheben', cy: 'Clirio’r dewis' },
  'Deleted invoices': {
    ru: 'Удалённые счета',
    uk: 'Видалені рахунки',
    pl: 'Usunięte faktury',
    de: 'Gelöschte Rechnungen',
    cy: 'Anfonebau wedi’u dileu',
  },
  'Existing invoices': {
    ru: 'Имеющиеся счета',
    uk: 'Наявні рахунки',
    pl: 'Istniejące faktury',
    de: 'Vorhandene Rechnungen',
    cy: 'Anfonebau presennol',
  },
  Issued: { ru: 'Выставлен', uk: 'Виставлено', pl: 'Wystawiona', de: 'Ausgestellt', cy: 'Cyhoeddwyd' },
  'Only draft invoices can be deleted. Issued invoices remain available to download; correct or cancel them through the invoice workflow.':
    {
      ru: 'Удалить можно только черновики. Выставленные счета остаются доступными для скачивания; их исправляют или аннулируют.',
      uk: 'Видалити можна лише чернетки. Виставлені рахунки залишаються доступними для завантаження; їх виправляють або анулюють.',
      pl: 'Usunąć można tylko wersje robocze. Wystawione faktury nadal można pobrać; popraw je lub anuluj.',
      de: 'Nur Entwürfe lassen sich löschen. Ausgestellte Rechnungen können Sie weiter herunterladen; korrigieren oder stornieren Sie sie.',
      cy: 'Dim ond drafftiau y gellir eu dileu. Mae anfonebau a gyhoeddwyd ar gael i’w lawrlwytho o hyd; cywirwch neu canslwch nhw drwy’r llif gwaith anfonebau.',
    },
  Select: { ru: 'Выбрать', uk: 'Вибрати', pl: 'Zaznacz', de: 'Auswählen', cy: 'Dewis' },
  'Download PDF': { ru: 'Скачать PDF', uk: 'Завантажити PDF', pl: 'Pobierz PDF', de: 'PDF herunterladen', cy: 'Lawrlwytho PDF' },
  'No records in this list.': {
    ru: 'В этом списке нет записей.',
    uk: 'У цьому списку немає записів.',
    pl: 'Brak pozycji na tej liście.',
    de: 'Diese Liste ist leer.',
    cy: 'Dim cofnodion yn y rhestr hon.',
  },
  'Download up to 500 PDFs at a time. Select a smaller batch; invoice CSV includes the full list.': {
    ru: 'За один раз можно скачать до 500 PDF. Выберите меньше; в CSV счетов есть весь список.',
    uk: 'За один раз можна завантажити до 500 PDF. Виберіть менше; у CSV рахунків є весь список.',
    pl: 'Jednorazowo można pobrać do 500 plików PDF. Zaznacz mniej; plik CSV faktur zawiera całą listę.',
    de: 'Sie können bis zu 500 PDFs auf einmal herunterladen. Wählen Sie weniger aus; die Rechnungs-CSV enthält die ganze Liste.',
    cy: 'Lawrlwythwch hyd at 500 PDF ar y tro. Dewiswch swp llai; mae’r CSV anfonebau’n cynnwys y rhestr lawn.',
  },
  'Your role does not permit this export. Ask the business owner.': {
    ru: 'Ваша роль не разрешает этот экспорт. Обратитесь к владельцу бизнеса.',
    uk: 'Ваша роль не дозволяє цей експорт. Зверніться до власника бізнесу.',
    pl: 'Twoja rola nie pozwala na ten eksport. Zwróć się do właściciela firmy.',
    de: 'Ihre Rolle erlaubt diesen Export nicht. Wenden Sie sich an den Inhaber.',
    cy: 'Nid yw’ch rôl yn caniatáu’r allforio hwn. Gofynnwch i berchennog y busnes.',
  },
} as const satisfies Rows
