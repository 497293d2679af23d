/** What this release does with files that people bring: they type what they checked, nothing is read by itself. */
export const documentPolicy: Readonly<{ mode: 'manual'; automaticBankImport: boolean; ocr: boolean }> = Object.freeze({
  mode: 'manual',
  /** Whether statement files can be opened and matched with invoices. */
  automaticBankImport: false,
  ocr: false,
})
