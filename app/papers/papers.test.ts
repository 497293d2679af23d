// Files as people bring them along, with what they hold: whoever changes a reader sees here what else it changes. `expected.json` of each
// folder tells what a file shows and what is read of it. What isn't certain is asked: a wrong value would be saved unseen.
import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { readStatement } from '../bank/statement-file.ts'
import type { TableChoice } from '../bank/table-statement.ts'
import { readList as readClients } from '../clients/list-file.ts'
import { planClients } from '../clients/plan.ts'
import { business } from '../main/sample.fake.ts'
import { readList } from '../old-invoices/list.ts'
import { inspectSales } from '../old-invoices/scan/sales-review.ts'
import { propose } from '../recognition/pdf.ts'
import { isOffice } from '../shared/office.ts'

/** Only what is there. */
const filled = (values: object) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== '' && value !== null && value !== undefined))

/** Whom each line of a list adds, or what becomes of it. */
function clients(bytes: Uint8Array) {
  const { file, table } = readClients(bytes, {})
  const { rows } = planClients([], table, { columns: file.columns, options: { duplicates: 'skip' }, corrections: {} })
  return rows.map(({ row, status, after }) => {
    const line = table.rowNumbers[table.recordNumbers.indexOf(row)]
    if (!after) return { line, status }
    const { name, firstName = '', lastName = '', address, email, phone, vatNumber, notes } = after
    return filled({ line, name, person: `${firstName} ${lastName}`.trim(), address, email, phone, vatNumber, notes })
  })
}

/** What each line of a list of old invoices says, and what is asked about it. */
function oldInvoices(bytes: Uint8Array) {
  const isBook = bytes[0] === 0x50 && bytes[1] === 0x4b
  const { rows } = readList(bytes, isBook ? 'xlsx' : 'csv')
  return rows.map(({ line, invoice, review }) => filled({ line, ...invoice, asks: review.join(' ') }))
}

/** The payments of a statement, once somebody has answered what is asked. */
async function bank(bytes: Uint8Array, { answers }: { answers?: TableChoice }) {
  const { file } = await readStatement(bytes, '', {}, () => {})
  const { rows } = await readStatement(bytes, '', answers ?? {}, () => {})
  const paid = rows.filter(({ valid }) => valid)
  return filled({
    asks: [...file.questions, ...file.warnings].join(' '),
    answers,
    unread: rows.length - paid.length || undefined,
    currency: file.currency,
    rows: paid.map(({ date, amount, balance, description: text, reference }) => filled({ date, amount, balance, text, reference })),
  })
}

interface Paper {
  kind: string
  /** All that it says; amounts in pence. */
  says: Record<string, string | number>
  /** The parts of that for which somebody has to look at the paper. */
  asks: string[]
  /** The business that wrote it would save it without another look. */
  isReady: boolean
}

async function invoice(bytes: Uint8Array, { says }: Paper): Promise<Paper> {
  const preview = await propose(new Uint8Array(bytes))
  const { reference, issuedOn, dueOn, supplier, customer, netPence, vatPence, totalPence } = preview.fields
  const read = filled({
    number: reference.value,
    date: issuedOn.value,
    due: dueOn.value,
    seller: supplier.value,
    // The form leaves an office out, too.
    buyer: isOffice(customer.value ?? '') ? '' : customer.value,
    net: netPence.value,
    vat: vatPence.value,
    total: totalPence.value,
  })
  const records = business({ name: String(says['seller']) })
  const row = { id: 'a', digest: 'a', relative: '', kind: 'pdf', documentKind: 'invoice', status: 'READ', size: 1, changed: false } as const
  const { withUnspecifiedVAT } = inspectSales(records, { invoiceCandidates: () => [{ ...row, preview }] }, { mayAddClients: true })
  return {
    kind: preview.documentKind,
    says: { ...says, ...read },
    asks: Object.keys(says).filter(part => read[part] === undefined),
    isReady: withUnspecifiedVAT === 1,
  }
}

const READERS: Record<string, (bytes: Uint8Array, expected: never) => unknown> = {
  clients: bytes => ({ rows: clients(bytes) }),
  'old-invoices': bytes => ({ rows: oldInvoices(bytes) }),
  invoices: invoice,
  bank,
}

for (const [folder, read] of Object.entries(READERS)) {
  const file = (name: string) => readFileSync(join(import.meta.dirname, folder, name))
  test(`${folder}: each file is read as it is meant, or asked about`, async t => {
    for (const [name, { shows, ...expected }] of Object.entries<{ shows: string }>(JSON.parse(file('expected.json').toString()))) {
      await t.test(`${name}: ${shows}`, async () => assert.deepEqual(await read(file(name), expected as never), expected))
    }
  })
}
