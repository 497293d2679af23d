/**
 * What this release does with files that people bring: they type what they checked. Only `automaticBankImport` is asked for; scanned
 * statements are read wherever the engine for that is installed.
 */
export const documentPolicy: Readonly<{ mode: 'manual'; automaticBankImport: boolean; ocr: boolean }> = Object.freeze({
  mode: 'manual',
  /** Whether statement files can be opened and matched with invoices. */
  automaticBankImport: false,
  ocr: false,
})
