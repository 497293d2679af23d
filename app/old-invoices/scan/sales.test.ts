import type { ReadyRow } from '../../shared/folder-import.ts'
import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { test } from 'node:test'
import { business, draft } from '../../main/sample.fake.ts'
import { rules } from '../../main/record-modules.ts'
import { laidOut, lines } from '../../recognition/page.fake.ts'
import { reviewScannedDocument } from '../../recognition/review.ts'
import type { DocumentPreview, Letterhead } from '../../shared/document-preview.ts'
import type { BusinessRecords, Client } from '../../shared/records.ts'
import { save } from '../register.ts'
import { apply, type CommitContext } from './folder-commit.ts'
import type { ReviewedRow } from './folder-scan.ts'
import { inspectSales, type SalesReview } from './sales-review.ts'

const LEEDS = '1 High Street, Leeds, LS1 1AA'
const YORK = '9 Mill Lane, York, YO1 7AB'
const PRINTED = {
  Seller: 'Hill Plumbing Ltd',
  'Invoice number': '7',
  'Invoice date': '1 March 2024',
  Customer: 'Jane Moor',
  'Customer address': LEEDS,
  'Customer email': '',
  'Due date': '',
  Net: '',
  Total: '£120.00',
  Status: '',
}
type Print = Partial<typeof PRINTED>

/** A scanned invoice; the name tells it from others. */
function row(name: string, print: Print = {}, more: Partial<ReviewedRow> = {}): ReviewedRow {
  const texts = Object.entries({ ...PRINTED, ...print }).flatMap(([label, value]) => (value ? `${label}: ${value}` : []))
  const preview: DocumentPreview = { ...reviewScannedDocument(lines(...texts)), format: 'pdf', pages: 1, pagesWithoutText: [] }
  const digest = hash('sha256', bytesOf(name))
  const id = hash('sha256', `row ${name}`)
  return {
    id,
    relative: `${name}.pdf`,
    status: 'READ',
    digest,
    kind: 'pdf',
    size: 1000,
    changed: false,
    documentKind: 'invoice',
    preview,
    ...more,
  }
}
const bytesOf = (name: string) => Buffer.from(`%PDF-1.7 ${name}`)

const client = (id: string, name: string, address: string, more: Partial<Client> = {}) =>
  ({ id, name, address, email: '', phone: '', active: true, ...more }) as Client

function inspect(
  rows: ReviewedRow[],
  clients: Client[] = [],
  options: Partial<Parameters<typeof inspectSales>[2]> = {},
  records = business(),
) {
  records.clients.push(...clients)
  return inspectSales(records, { invoiceCandidates: () => rows.values() as Generator<ReviewedRow> }, { mayAddClients: true, ...options })
}

/** Why each invoice isn't ready, or whose it will be. */
function outcome(review: SalesReview, rows: ReviewedRow[]) {
  const ready = new Map(review.pagesWithUnspecifiedVAT.flat().map(row => [row.id, row]))
  return rows.map(({ id }) => {
    const { values } = ready.get(id) ?? {}
    if (values) return values.clientId || `new ${values.customer?.name}`
    return review.customerReviewDetails.get(id)?.replace('customerReview', '') ?? review.salesReviewReasons.get(id) ?? ''
  })
}

test('an invoice that names no seller is ready where the business knows its own letterhead', () => {
  const own = row('own', { Seller: '' }, { status: 'REVIEW' })
  own.preview.letterhead = { names: ['Hill Plumbing Ltd'], vatNumbers: [], contacts: [], sortCodes: ['201122'], accounts: ['40012345'] }
  const reviews = ['20-11-22 40012345', ''].map(bank => inspect([own], [], {}, business({ bank })))
  assert.deepEqual(
    reviews.map(({ readyCount, salesReviewReasons }) => [readyCount, salesReviewReasons.get(own.id)]),
    [
      [1, 'read'],
      [0, undefined],
    ],
  )
})

test('a letter has no “To:” above its customer, who is known by name and postcode', () => {
  const letter = row('letter', { Seller: '', Customer: '', 'Customer address': '' })
  let account: Omit<Letterhead, 'names'> = { vatNumbers: [], contacts: [], sortCodes: ['201122'], accounts: ['40012345'] }
  const laidOutWith = (text: string) => {
    const { lines, segments } = laidOut(`Invoice\nInvoice number: 7\n${text}\nTotal £5.00`)
    return [lines, segments] as const
  }
  const whose = (names: string[], ...clients: Client[]) => {
    letter.preview.letterhead = { ...account, names: ['Hill Plumbing Ltd', ...names] }
    return outcome(inspect([letter], clients, {}, business({ bank: '20-11-22 40012345' })), [letter])[0]
  }
  const jane = client('jane', 'Jane Moor', LEEDS)
  const printed = ['Jane Moor', 'High Street', 'Leeds LS1 1AA']
  assert.equal(whose(printed, jane), 'jane')
  assert.equal(whose(printed), '')
  assert.equal(whose(printed, client('other', 'Jane Moor', YORK)), '')
  assert.equal(whose([...printed, 'Site: Mill Lane', 'Tom Reed', 'YO1 7AB'], jane, client('tom', 'Tom Reed', YORK)), '')
  // She may be the tenant, where it says who is.
  const { letterhead } = reviewScannedDocument(...laidOutWith('Tenant: Jane Moor'))
  assert.deepEqual(
    [letterhead?.hasOtherPlace, reviewScannedDocument(...laidOutWith('Jane Moor')).letterhead?.hasOtherPlace],
    [true, undefined],
  )
  account = { ...account, hasOtherPlace: true }
  assert.equal(whose(printed, jane), '')
})

test('a date that may be in two months is read as the other invoices of the business print theirs', () => {
  const dated = (number: string, day: string, more: Print = {}) => row(number, { 'Invoice number': number, 'Invoice date': day, ...more })
  const open = dated('1', '04/05/2024', { 'Due date': '08/05/2024' })
  const read = (...others: ReviewedRow[]) => {
    const { pages, salesReviewReasons } = inspect([open, ...others])
    const values = pages.flat().find(({ id }) => id === open.id)?.values
    return values && [values.issuedOn, values.dueOn, salesReviewReasons.get(open.id)]
  }
  const dayFirst = dated('2', '14/05/2024')
  assert.deepEqual(read(dayFirst), ['2024-05-04', '2024-05-08', 'read'])
  assert.equal(read(), undefined)
  assert.equal(read(dayFirst, dated('3', '05/14/2024')), undefined)
  // Suppliers may write in another way.
  assert.equal(read(dated('2', '14/05/2024', { Seller: 'Wren' })), undefined)
})

test('an invoice is ready only where nothing about it or its customer is in doubt', () => {
  const jane = client('jane', 'Jane Moor', LEEDS)
  const cases: [why: string, result: string, print: Print, clients?: Client[], more?: Partial<ReviewedRow>][] = [
    ['a new customer', 'new Jane Moor', {}],
    ['a known one', 'jane', {}, [jane]],
    ['an invoice to the business', 'purchaseInvoice', { Seller: 'Wren', Customer: 'Hill Plumbing Limited' }],
    ['from somebody else', '', { Seller: 'Wren' }],
    ['written today', '', { 'Invoice date': '15 October 2026' }],
    ['due before it was written', '', { 'Due date': '1 March 2023' }],
    ['too large for the register', '', {}, [], { size: 2_000_001 }],
    ['a number that no record holds', '', { 'Invoice number': '7'.repeat(81) }],
    ['no total', '', { Total: '' }],
    ['VAT not stated, for somebody to accept', 'new Jane Moor', { Net: '£100.00' }],
    ['net above the total', '', { Net: '£130.00' }],
    ['cancelled', '', { Status: 'Cancelled' }],
    ['an office', 'ChooseCard', { Customer: 'The Manager' }],
    ['another', 'ChooseCard', { Customer: 'Purchase Ledger Department' }],
    ['an office that is a client', 'm', { Customer: 'The Manager' }, [client('m', 'The Manager', LEEDS)]],
    ['only a name', 'MissingDetails', { 'Customer address': '' }],
    ['the name at another address', 'AddressDiffers', {}, [client('j', 'Jane Moor', YORK)]],
    ['the name without an address', 'ChooseCard', {}, [client('j', 'Jane Moor', '')]],
    ['another e-mail', 'EmailDiffers', { 'Customer email': 'jane@example.com' }, [{ ...jane, email: 'moor@example.com' }]],
    ['two of them', 'MultipleCards', { 'Customer address': YORK }, [jane, { ...jane, id: 'twin' }]],
    ['a deleted customer', 'ChooseCard', {}, [{ ...jane, deletedAt: '2026-01-01' }]],
  ]
  for (const [why, result, print, clients = [], more = {}] of cases) {
    const rows = [row('a', print, more)]
    assert.deepEqual(outcome(inspect(rows, clients), rows), [result], why)
  }
  assert.deepEqual(outcome(inspect([row('a')], [], { mayAddClients: false }), [row('a')]), ['ChooseCard'])
  assert.equal(inspect([row('a', { Seller: 'Wren & Co' }), row('b', { Seller: 'WREN & Co' })]).unmatchedSeller, 'WREN & Co')
})

test('no number is taken over twice for one customer', () => {
  const jane = client('jane', 'Jane Moor', LEEDS)
  const gone = client('gone', 'John Hall', `${YORK} North Yorkshire`, { active: false })
  const records = business()
  records.clients.push(jane, gone)
  const entry = { issuedOn: '2024-03-01', startsOn: '', dueOn: '', originalAmount: '5', openingAmount: '' }
  save(records, { ...entry, clientId: 'jane', number: 'A1' }, null)
  save(records, { ...entry, clientId: 'gone', number: 'B1' }, null)
  const conflict = { status: 'NUMBER_CONFLICT' } as const
  const rows = [
    row('known', { 'Invoice number': 'a1' }),
    row('known of an inactive customer', { 'Invoice number': 'B1', Customer: 'John Hall', 'Customer address': YORK }),
    row('one', { 'Invoice number': '5' }, conflict),
    row('two', { 'Invoice number': '5' }, conflict),
    row('sold', { 'Invoice number': '6' }, conflict),
    row('bought', { 'Invoice number': '6', Seller: 'Wren', Customer: 'Hill Plumbing Ltd' }, conflict),
    row('mine', { 'Invoice number': '8' }, conflict),
    row('unclear', { 'Invoice number': '8', Total: '' }, conflict),
  ]
  const review = inspect(rows, [], {}, records)
  assert.deepEqual(outcome(review, rows), [
    'invoiceNumberExists',
    'invoiceNumberExists',
    'invoiceNumberRepeated',
    'invoiceNumberRepeated',
    'jane',
    'purchaseInvoice',
    'invoiceNumberRepeated',
    '',
  ])
  assert.equal(review.salesReviewReasons.get(rows[4]?.id ?? ''), 'read')
})

test('all invoices of a new customer plan the same one; what contradicts itself is for a person', () => {
  const email = { 'Customer email': 'jane@example.com' }
  const rows = [row('a', { 'Invoice number': '1' }), row('b', { 'Invoice number': '2', ...email }), row('c', { 'Invoice number': '3' })]
  const planned = inspect(rows).rows.map(({ values }) => values.customer)
  assert.deepEqual(
    planned,
    rows.map(() => ({ name: 'Jane Moor', address: LEEDS, email: 'jane@example.com' })),
  )
  // A house with a name alone, and the e-mail only on the newer paper
  const farm = rows.map(({ relative }, i) =>
    row(relative, { 'Invoice number': `${i}`, 'Customer address': 'Home Farm, Fletching, TN22 3ST', ...(i > 1 && email) }),
  )
  assert.deepEqual(outcome(inspect(farm), farm), ['new Jane Moor', 'new Jane Moor', 'new Jane Moor'])
  const elsewhere = [...rows, row('d', { 'Invoice number': '4', 'Customer address': YORK })]
  assert.deepEqual(new Set(outcome(inspect(elsewhere), elsewhere)), new Set(['InvoiceConflict']))
  const shared = [row('a', email), row('b', { Customer: 'John Hall', 'Invoice number': '8', ...email })]
  assert.deepEqual(outcome(inspect(shared), shared), ['InvoiceConflict', 'InvoiceConflict'])
})

test('a customer is chosen once for all their invoices, for as long as the choice can be made', () => {
  const cards = [client('j', 'Jane Moor', '')]
  const rows = [row('a', { 'Invoice number': '1' }), row('b', { 'Invoice number': '2' })]
  const [group] = inspect(rows, cards).customerGroups.values()
  assert.deepEqual([group?.count, group?.options.map(({ id }) => id)], [2, ['j']])
  const choose = (id: string) => outcome(inspect(rows, cards, { choices: new Map([[group?.id ?? '', id]]) }), rows)
  assert.deepEqual(
    [choose('j'), choose('acme')],
    [
      ['j', 'j'],
      ['ChooseCard', 'ChooseCard'],
    ],
  )
})

test('pages hold what can be saved at once, and totals are those printed', () => {
  const many = (count: number, size: number) => Array.from({ length: count }, (_, i) => row(`${i}`, { 'Invoice number': `${i}` }, { size }))
  const pages = (review: SalesReview) => review.pages.map(({ length }) => length)
  assert.deepEqual(pages(inspect(many(51, 1_000_000))), [16, 16, 16, 3])
  const review = inspect([...many(60, 10_000), row('vat', { 'Invoice number': 'V1', Net: '£100.00', Total: '£119.99' })])
  assert.deepEqual(pages(review), [50, 10])
  const { readyCount, withUnspecifiedVAT, readyTotalPence, readyTotalWithUnspecifiedVATPence } = review
  assert.deepEqual([readyCount, withUnspecifiedVAT, readyTotalPence, readyTotalWithUnspecifiedVATPence], [60, 61, 720_000, 731_999])
})

// ---- Saving

function context(rows: ReviewedRow[], more: Partial<CommitContext> = {}): CommitContext {
  const find = (id: string) => rows.find(row => row.id === id)
  return {
    scan: { reviewedDigest: id => find(id)?.digest, item: find },
    check: () => undefined,
    authorize: () => undefined,
    canViewExpenses: true,
    read: ({ relative }) => Promise.resolve(bytesOf(relative.split('/').at(-1)?.slice(0, -4) ?? '')),
    ...more,
  }
}

const item = ({ id, digest, values }: ReadyRow) => ({ id, digest, kind: 'invoice' as const, values: { ...values, openingAmount: '' } })

/** Saves all that is ready, as the page would. */
async function commit(records: BusinessRecords, rows: ReviewedRow[], more: Partial<CommitContext> = {}) {
  const { pagesWithUnspecifiedVAT } = inspect(rows, [], {}, records)
  const result = await apply(records, pagesWithUnspecifiedVAT.flat().map(item), context(rows, more))
  rules.validate(records)
  return result
}

test('a reviewed group is saved with its originals, its new customers and one batch to undo it', async () => {
  const records = business()
  const long = `in/${'x'.repeat(210)}`
  const rows = [
    row('a', { 'Invoice number': '1' }),
    row('b', { 'Invoice number': '2' }),
    { ...row('x'.repeat(210), { 'Invoice number': '3' }), relative: `${long}.pdf` },
    row('vat', { 'Invoice number': '4', Net: '£100.00' }),
  ]
  const { saved, invoiceTotalPence, batchId } = await commit(records, rows, { acceptUnspecifiedVAT: true })
  assert.deepEqual(saved, { clients: 1, invoices: 4, expenses: 0, duplicates: 0 })
  assert.equal(invoiceTotalPence, 48_000)
  const register = records.historicalReceivables ?? []
  assert.deepEqual(new Set(register.map(({ clientId }) => clientId)), new Set([records.clients.at(-1)?.id]))
  assert.equal(register[2]?.original?.name, `${'x'.repeat(196)}.pdf`)
  assert.ok(records.activity.some(({ entityId, records = [] }) => entityId === batchId && (records as unknown[]).length === 4))

  const [first] = rows
  const again = { id: first?.id, digest: first?.digest, kind: 'invoice', values: {} }
  const repeated = await apply(records, [again, again], context(rows, { read: () => assert.fail('Nobody reads it again.') }))
  assert.deepEqual([repeated.saved.duplicates, repeated.batchId], [2, null])
})

test('one invoice that can’t be saved is named, with the reason', async () => {
  const refused = async (
    code: string | undefined,
    message: RegExp,
    change: Partial<CommitContext>,
    rows = [row('a')],
    records = business(),
  ) => {
    const wanted = { ...(code && { code, folderItemId: rows.at(-1)?.id }), message }
    await assert.rejects(commit(records, rows, change), wanted)
  }
  const changed = Object.assign(new Error('The file changed.'), { code: 'FOLDER_FILE_CHANGED' })
  await refused('FOLDER_FILE_CHANGED', /^a\.pdf\. The file changed\.$/, { read: () => Promise.reject(changed) })
  await refused('FOLDER_REVIEW_REQUIRED', /^a\.pdf\. Choose a readable/, {
    read: () => Promise.resolve(Buffer.concat([bytesOf('a'), Buffer.alloc(2_000_000)])),
  })
  await refused('FOLDER_REVIEW_REQUIRED', /exact printed total/, {}, [row('a', { Net: '£100.00' })])
  await refused('FOLDER_FILE_CHANGED', /^A reviewed file changed/, { scan: { reviewedDigest: () => 'other', item: () => row('a') } })
  const lacksRight = () => {
    throw new Error('Permission denied: clients.edit')
  }
  await refused('FOLDER_REVIEW_REQUIRED', /clients\.edit$/, { authorize: lacksRight })
  let checks = 0
  const locked = () => {
    if (++checks === 2) throw new Error('Locked.')
  }
  await refused(undefined, /Locked/, { check: locked })

  const records = business()
  const [ready] = inspect([row('a')], [], {}, records).rows
  assert.ok(ready)
  const draftOfJane = draft(records)
  records.clients.push(client('jane', 'Jane Moor', YORK))
  Object.assign(draftOfJane, { clientId: 'jane', number: ' 7' })
  const attempt = (values: object, read = row('a')) =>
    apply(records, [{ ...item(ready), values: { ...item(ready).values, ...values } }], context([read]))
  const { preview, ...euros } = row('a')
  await assert.rejects(attempt({}, { ...euros, preview: { ...preview, warnings: ['non_sterling_currency'] } }), {
    message: /Review the currency/,
  })
  await assert.rejects(attempt({}), { message: /^a\.pdf\. A customer with this name or email already exists/ })
  await assert.rejects(attempt({ clientId: 'jane', customer: null }), { message: /^a\.pdf\. An invoice with this number already exists/ })
  await assert.rejects(attempt({ clientId: 'nobody', customer: null }), { message: /^a\.pdf\. Choose an active customer/ })
  // The page knows the sentence only without the name.
  await assert.rejects(attempt({ clientId: 'jane', customer: null, number: '8', openingAmount: '999' }), {
    message: /^a\.pdf\. Check the customer/,
    template: 'Check the customer, dates and amounts before saving.',
  })
  const many = Array.from({ length: 51 }, () => item(ready))
  for (const items of [[], many, [{ ...item(ready), id: ready.id.toUpperCase() }], [{ ...item(ready), path: '/etc' }]]) {
    await assert.rejects(apply(records, items, context([])), { message: 'Review and select up to 50 documents before saving.' })
  }
})
