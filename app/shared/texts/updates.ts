import type { Rows } from './row.ts'

export default {
  // Refused under HISTORICAL_UPDATE_STORAGE_READER, but these invoices need a later version than the text of that code names.
  'You have imported invoices that need ZRN Pane 1.0.57 or newer. Choose a newer installer.': {
    ru: 'В этой установке есть импортированные счета с неизвестным остатком, для которых нужна ZRN Pane 1.0.57 или новее. Выберите совместимый подписанный установщик.',
    uk: 'У цій інсталяції є імпортовані рахунки з невідомим залишком, для яких потрібна ZRN Pane 1.0.57 або новіша. Виберіть сумісний підписаний інсталятор.',
    pl: 'Ta instalacja zawiera zaimportowane faktury o nieznanej kwocie do zapłaty, wymagające ZRN Pane 1.0.57 lub nowszej. Wybierz zgodny podpisany instalator.',
    de: 'Diese Installation enthält importierte Rechnungen mit unbekanntem offenem Betrag, die ZRN Pane 1.0.57 oder neuer benötigen. Wählen Sie ein kompatibles signiertes Installationsprogramm.',
    cy: 'Mae anfonebau wedi’u mewnforio â balans anhysbys yn y gosodiad hwn sy’n gofyn am ZRN Pane 1.0.57 neu ddiweddarach. Dewiswch osodwr cydnaws sydd wedi’i lofnodi.',
  },
  'Install ZRN Pane': {
    ru: 'Установка ZRN Pane',
    uk: 'Встановлення ZRN Pane',
    pl: 'Instalacja ZRN Pane',
    de: 'ZRN Pane installieren',
    cy: 'Gosod ZRN Pane',
  },
  'Download, verify the signed installer, save an encrypted backup, and close ZRN Pane for installation. Your working records and original files remain in their selected folders.':
    {
      ru: 'Скачать и проверить подписанный установщик, сохранить зашифрованную копию и закрыть ZRN Pane для установки. Рабочие записи и оригиналы остаются в выбранных папках.',
      uk: 'Завантажити й перевірити підписаний інсталятор, зберегти зашифровану копію та закрити ZRN Pane. Робочі записи й оригінали залишаються у вибраних папках.',
      pl: 'Pobierz i sprawdź podpisany instalator, zapisz zaszyfrowaną kopię i zamknij ZRN Pane. Bieżące dane i oryginały pozostają w wybranych folderach.',
      de: 'Signiertes Installationsprogramm herunterladen und prüfen, verschlüsselte Sicherung speichern und ZRN Pane schließen. Aktuelle Daten und Originale bleiben in den gewählten Ordnern.',
      cy: 'Lawrlwythwch a dilyswch y gosodwr wedi’i lofnodi, cadwch gopi wrth gefn wedi’i amgryptio, a chaewch ZRN Pane i’w osod. Bydd eich cofnodion gwaith a’ch ffeiliau gwreiddiol yn aros yn y ffolderi a ddewiswyd.',
    },
} as const satisfies Rows
