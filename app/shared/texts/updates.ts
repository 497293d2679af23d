import type { Rows } from './row.ts'

export default {
  // Refused under HISTORICAL_UPDATE_STORAGE_READER, but these invoices need a later version than the text of that code names.
  'This installation has imported invoices with an unknown balance that require ZRN Pane 1.0.57 or newer. Choose a compatible signed installer.':
    {
      ru: 'В этой установке есть импортированные счета с неизвестным остатком, для которых нужна ZRN Pane 1.0.57 или новее. Выберите совместимый подписанный установщик.',
      uk: 'У цій інсталяції є імпортовані рахунки з невідомим залишком, для яких потрібна ZRN Pane 1.0.57 або новіша. Виберіть сумісний підписаний інсталятор.',
      pl: 'Ta instalacja zawiera zaimportowane faktury z nieznanym saldem wymagające ZRN Pane 1.0.57 lub nowszej. Wybierz zgodny podpisany instalator.',
      de: 'Diese Installation enthält importierte Rechnungen mit unbekanntem offenem Betrag, die ZRN Pane 1.0.57 oder neuer benötigen. Wählen Sie ein kompatibles signiertes Installationsprogramm.',
      cy: 'Mae anfonebau wedi’u mewnforio â balans anhysbys yn y gosodiad hwn sy’n gofyn am ZRN Pane 1.0.57 neu ddiweddarach. Dewiswch osodwr cydnaws sydd wedi’i lofnodi.',
    },
} as const satisfies Rows
