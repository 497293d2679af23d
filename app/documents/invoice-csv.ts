import type { Main } from '../contract.ts'
import { pounds } from '../shared/builders.ts'
import { today } from '../shared/business-date.ts'
import { isIssuedInvoice, received } from '../shared/finance.ts'
import { balance, status } from '../shared/invoice-status.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'

/** Every issued invoice in a spreadsheet, as it stands today. */
export function invoiceCsvHandlers(main: Main) {
  // The session check of the one that runs. After a lock, the next session may have an export of its own.
  let running: (() => void) | undefined
  main.onLock(() => {
    running = undefined
  })

  return {
    async 'invoice-csv-export'() {
      const unchanged = main.session('Session changed during CSV export. Try again.')
      if (running) throw refusal('An invoice CSV export is already in progress.')
      running = unchanged
      try {
        const { canceled, filePath } = await main.saveFile({
          defaultPath: 'ZRN Pane-documents.csv',
          filters: [{ name: 'CSV spreadsheet', extensions: ['csv'] }],
        })
        if (canceled || !filePath) return false
        unchanged()
        await save(main, filePath, unchanged)
        return true
      } finally {
        if (running === unchanged) running = undefined
      }
    },
  } satisfies Partial<Handlers>
}

async function save(main: Main, file: string, unchanged: () => void): Promise<void> {
  const { records } = main
  const allowed = main.exportSession()
  const check = () => {
    unchanged()
    if (main.records !== records) throw refusal('Records changed during CSV export. Try again.')
    allowed()
  }
  try {
    await main.exportFile(file, chunks(csvRows(records), check), { format: 'CSV' }, check)
  } catch (error) {
    if ((error as { code?: string }).code !== 'EXPORT_AUDIT_UNCONFIRMED') throw error
    const unconfirmed = codedRefusal(
      'CSV_SAVED_AUDIT_UNCONFIRMED',
      'The CSV file was saved. Its activity history entry could not be confirmed.',
    )
    throw Object.assign(unconfirmed, { cause: error })
  }
}

const CHUNK = 256 * 1024

/** The lines as a file that spreadsheets read right, a piece at a time: no long list ever stands in memory as one text. */
function* chunks(rows: Iterable<string>, check: () => void): Generator<Uint8Array> {
  let text = '\ufeff'
  let isFirst = true
  for (const row of rows) {
    text += isFirst ? row : `\r\n${row}`
    isFirst = false
    if (text.length < CHUNK) continue
    check()
    yield Buffer.from(text)
    text = ''
  }
  check()
  yield Buffer.from(text)
}

const HEADINGS = ['Number', 'Type', 'Client', 'Date', 'Due', 'Net GBP', 'VAT GBP', 'Total GBP', 'Paid GBP', 'Balance GBP', 'Status']

/** A cell in quotes. Spreadsheets would calculate what begins like a formula, so it gets an apostrophe. */
const cell = (value: string) => `"${(/^\s*[=+@-]/.test(value) ? `'${value}` : value).replaceAll('"', '""')}"`
const line = (cells: readonly string[]) => cells.map(cell).join()

export function* csvRows({ documents }: Pick<BusinessRecords, 'documents'>): Generator<string> {
  const day = today()
  yield line(HEADINGS)
  for (const document of documents) {
    if (!isIssuedInvoice(document)) continue
    const { number, kind, client, date, due, net, vat, total } = document
    const amounts = [net, vat, total, received(document, day), balance(document, day)].map(pounds)
    yield line([number ?? '', kind, client.name, date, due, ...amounts, status(document, day)])
  }
}
