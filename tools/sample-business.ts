// Years of a small building firm's records, made through the program's own rules. The same for the same seed.
import crypto from 'node:crypto'
import { syncBuiltinESMExports } from 'node:module'
import { crc32, deflateSync } from 'node:zlib'
import { rules } from '../app/main/record-modules.ts'
import { recordChanges } from '../app/records/activity/audit.ts'
import { clientInput } from '../app/records/clients/client-input.ts'
import { companyInput } from '../app/records/company/company-input.ts'
import { docInput } from '../app/records/documents/drafts.ts'
import { id } from '../app/records/helpers.ts'
import { issue } from '../app/records/documents/issuing.ts'
import { workAmount } from '../app/shared/money-math.ts'
import { adjustPayment } from '../app/records/payments/adjustments.ts'
import { payment } from '../app/records/payments/payments.ts'
import { add, now, setClock } from '../app/shared/business-date.ts'
import { balance } from '../app/shared/invoice-status.ts'
import type { AuditEntry, BusinessDate, BusinessDocument, BusinessRecords, Expense, Worker } from '../app/shared/records.ts'
import { workerInput } from '../app/staff/worker-profile.ts'

interface SampleOptions {
  /** All else grows with them. */
  invoices?: number
  seed?: number
  from?: BusinessDate
  to?: BusinessDate
  /** Every document keeps a copy of the logo, so it makes the records many times larger. */
  logo?: boolean
}

const STREETS = ['Mill Lane', 'Station Road', 'Church Street', 'Victoria Avenue', 'Park Row', 'The Green', 'Kings Road', 'Orchard Close']
const TOWNS = ['Leeds LS1 4AP', 'Bristol BS1 5TR', 'Cardiff CF10 1EP', 'York YO1 7HH', 'Norwich NR2 1RL', 'Derby DE1 2GU']
const NAMES = ['Harper', 'Patel', 'Nowak', 'Evans', 'O’Brien', 'Shaw', 'Begum', 'Fletcher', 'Kowalska', 'Price', 'Ahmed', 'Turner']
const FIRST_NAMES = ['Amelia', 'Bilal', 'Carys', 'Dorota', 'Edward', 'Farah', 'Gareth', 'Hannah', 'Ivan', 'Jade']
const WORK = [
  'Replaced guttering and downpipes at the rear of the house',
  'Plastering, two coats, to the ceiling and all four walls',
  'Supplied and fitted a new external door with frame and lock',
  'Rewired the kitchen and fitted eight double sockets',
  'Cleared the site and removed all waste to a licensed tip',
  'Painted woodwork, one undercoat and two coats of gloss',
  'Materials as listed on the attached delivery note',
  'Emergency call-out outside working hours',
]
const COSTS = [
  ['Materials', 'Timber, screws and fixings', 'Northern Timber'],
  ['Travel', 'Diesel', 'Hilltop Service Station'],
  ['Office', 'Mobile phone contract', 'Beacon Mobile'],
  ['Insurance', 'Public liability insurance', 'Castle Mutual'],
  ['Tools', 'Hire of a scaffold tower', 'Reliable Hire'],
] as const

type Collection = 'clients' | 'services' | 'documents' | 'expenses' | 'workers' | 'timesheets' | 'workerPayments'

/** A small generator of numbers from 0 to 1 that a seed fixes. */
function numbers(seed: number) {
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Runs work with ids that come from a seed, and with a clock that is set by hand. */
function repeatably<T>(random: () => number, work: () => T): T {
  const { randomUUID } = crypto
  const digits = (length: number) => Array.from({ length }, () => Math.floor(random() * 16).toString(16)).join('')
  crypto.randomUUID = () => `${digits(8)}-${digits(4)}-4${digits(3)}-a${digits(3)}-${digits(12)}`
  syncBuiltinESMExports()
  try {
    return work()
  } finally {
    crypto.randomUUID = randomUUID
    syncBuiltinESMExports()
    setClock()
  }
}

/** A drawing of many colours, so that it is as large as logos are. */
function drawing(random: () => number): string {
  const [side, row] = [96, 96 * 3 + 1]
  const pixels = Buffer.alloc(side * row)
  for (let i = 0; i < pixels.length; i++) pixels[i] = i % row === 0 ? 0 : (i % 255) ^ Math.floor(random() * 8)
  const header = Buffer.from([0, 0, 0, side, 0, 0, 0, side, 8, 2, 0, 0, 0])
  const chunk = (type: string, data: Buffer) => {
    const [content, size, check] = [Buffer.concat([Buffer.from(type), data]), Buffer.alloc(4), Buffer.alloc(4)]
    size.writeUInt32BE(data.length)
    check.writeUInt32BE(crc32(content))
    return Buffer.concat([size, content, check])
  }
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  const picture = Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(pixels)), chunk('IEND', Buffer.alloc(0))])
  return `data:image/png;base64,${picture.toString('base64')}`
}

type Aside = 'documents' | 'expenses' | 'timesheets' | 'workerPayments'

export function sampleBusiness({
  invoices = 300,
  seed = 1,
  from = '2021-04-06',
  to = '2026-10-15',
  logo = false,
}: SampleOptions = {}): BusinessRecords {
  const random = numbers(seed)
  return repeatably(random, () => business(random, invoices, from, to, logo ? drawing(random) : ''))
}

function business(random: () => number, invoices: number, from: BusinessDate, to: BusinessDate, logo: string): BusinessRecords {
  const number = (least: number, most: number) => least + Math.floor(random() * (most - least + 1))
  const pick = <T>(list: readonly T[]): T => list[number(0, list.length - 1)] as T
  const days = (Date.parse(to) - Date.parse(from)) / 86_400_000
  const address = () => `${number(1, 180)} ${pick(STREETS)}\n${pick(TOWNS)}`

  const someDay = () => add(from, number(0, days))

  const events: { at: string; happen: (day: BusinessDate) => void }[] = []
  const plan = (day: BusinessDate, hour: number, happen: (day: BusinessDate) => void) => {
    if (day <= to) events.push({ at: `${day}T${hour}:${number(10, 59)}:00.000Z`, happen })
  }

  setClock(() => Date.parse(from))
  const records = rules.migrate(rules.initial())
  records.company = companyInput(
    {
      name: 'Harper & Daughters Ltd',
      address: '12 Mill Lane\nLeeds LS1 4AP',
      email: 'office@harper.example',
      phone: '0113 496 0000',
      companyNumber: '01234567',
      vatNumber: 'GB 123 4567 89',
      terms: 'Payment by bank transfer. Thank you for your business.',
      vatRegistered: true,
    },
    { ...records.company, logo },
  )

  /** Changes records of one kind, and notes the difference in the activity log as saving does. */
  function change(collection: Collection, id: string, work: () => void) {
    const row = () => (records[collection] as { id: string }[]).filter(other => other.id === id)
    const before = structuredClone(row())
    work()
    const { tax, sole, access, activity, installationId } = records
    const rest = { tax, sole, access, activity, installationId }
    recordChanges(
      { ...rest, [collection]: before } as unknown as BusinessRecords,
      { ...rest, [collection]: row() } as unknown as BusinessRecords,
    )
  }
  const create = <K extends Collection>(collection: K, row: BusinessRecords[K][number] & { id: string }) =>
    change(collection, row.id, () => (records[collection] as unknown[]).push(row))

  const documentOf = (id: string) => records.documents.find(document => document.id === id) as BusinessDocument

  for (let i = 0; i < 8 + invoices / 15; i++) {
    const [first, last] = [pick(FIRST_NAMES), pick(NAMES)]
    const business = i % 3 === 0
    create(
      'clients',
      clientInput({
        name: business ? `${last} ${pick(['Homes', 'Lettings', 'Estates'])} Ltd` : `${first} ${last}`,
        address: address(),
        email: `client${i}@post.example`,
        phone: `01632 960${number(100, 999)}`,
        type: business ? 'business' : 'individual',
      }),
    )
  }
  for (const description of WORK) {
    const price = number(20, 400)
    create('services', { id: id(), description, price, pricePence: price * 100, vat: 20 })
  }
  for (const firstName of FIRST_NAMES.slice(0, 2 + Math.min(8, invoices / 500)))
    create('workers', worker(firstName, pick(NAMES), from, number(14, 24)))

  for (let i = 0; i < invoices; i++) {
    const day = add(from, Math.floor((i / invoices) * days))
    let invoice = ''
    plan(day, 10, date => {
      const lines = Array.from({ length: number(1, 6) }, () => ({
        description: pick(WORK),
        quantity: number(1, 16) / 2,
        price: number(1500, 45_000) / 100,
        vat: 20,
        unit: pick(['hours', 'items', 'service']),
      }))
      const { id: workerId } = pick(records.workers)
      const input = {
        clientId: pick(records.clients).id,
        ...(i % 5 === 0 && { workerIds: [workerId], staffWork: [{ workerId, date, hours: number(2, 16) / 2, lineIndex: 0 }] }),
        date,
        due: add(date, 14),
        supply: date,
        lines,
        notes: pick(['', 'Thank you for your custom.']),
      }
      const draft = docInput(records, input)
      invoice = draft.id
      create('documents', draft)
    })
    plan(day, 11, () => change('documents', invoice, () => issue(records, invoice)))

    const parts = pick([0, 1, 1, 1, 1, 1, 1, 1, 2])
    for (let part = 1; part <= parts; part++) {
      plan(add(day, number(1, 14) + part * 14), 15, date => {
        const open = balance(documentOf(invoice))
        change('documents', invoice, () => payment(records, invoice, { date, amount: (part === parts ? open : Math.ceil(open / 2)) / 100 }))
      })
    }
    if (parts && i % 40 === 0) {
      plan(add(day, 50), 16, date => {
        const [received] = documentOf(invoice).payments
        const input = { paymentId: received?.id, kind: 'refund', amount: '12.50', date, reason: 'Returned materials', confirm: true }
        change('documents', invoice, () => adjustPayment(records, invoice, input))
      })
    }
  }

  for (let i = 0; i < invoices * 0.8; i++) plan(someDay(), 17, date => create('expenses', expense(pick(COSTS), date, number(500, 60_000))))

  for (const { id: workerId, rate } of records.workers) {
    for (let day = from; day <= to; day = add(day, 7)) {
      plan(day, 18, date => {
        const hours = number(8, 18) / 2
        create('timesheets', { id: id(), workerId, date, hours, rate, amount: workAmount(hours, rate), jobId: '', notes: '' })
      })
    }
    for (let day = add(from, 30); day <= to; day = add(day, 30)) {
      plan(day, 19, date => {
        const amount = 30 * rate
        const companyCost = Math.round(amount * 1.08)
        create('workerPayments', { id: id(), workerId, jobId: '', date, amount, companyCost, notes: '', reference: 'Wages' })
      })
    }
  }

  // Whatever nothing happens to any more is put aside: the rules look through all documents again and again.
  const aside = { documents: [], expenses: [], timesheets: [], workerPayments: [] } as Pick<BusinessRecords, Aside>
  const log: AuditEntry[] = []
  const putAside = (day: BusinessDate) => {
    const open = records.documents.findIndex(({ date }) => date > day)
    aside.documents.push(...records.documents.splice(0, Math.max(0, open)))
    for (const name of ['expenses', 'timesheets', 'workerPayments'] as const) aside[name].push(...(records[name].splice(0) as never[]))
    log.push(...records.activity.splice(1).toReversed())
  }

  events.sort((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at)))
  for (const [i, { at, happen }] of events.entries()) {
    setClock(() => Date.parse(at))
    happen(at.slice(0, 10))
    if (i % 500 === 499) putAside(add(at.slice(0, 10), -100))
  }
  for (const name of Object.keys(aside) as Aside[]) records[name] = [...aside[name], ...records[name]] as never
  records.activity = [...records.activity, ...log.toReversed()]
  return rules.migrate(records)
}

const worker = (firstName: string, lastName: string, start: BusinessDate, rate: number): Worker =>
  workerInput({ firstName, lastName, role: 'Builder', rate, weeklyHours: 40, start, leaveYear: start, payPeriod: 'monthly', pension: true })

const expense = ([category, description, supplier]: (typeof COSTS)[number], date: BusinessDate, amount: number): Expense => ({
  id: id(),
  date,
  amount,
  vat: Math.floor(amount / 6),
  category,
  description,
  supplier,
  notes: '',
  vatEligible: true,
  businessPercent: 100,
  taxTreatment: 'allowable',
  taxPaid: true,
  paidDate: date,
  createdAt: now().toISOString(),
})
