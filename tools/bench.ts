// What opening, saving and drawing the dashboard cost on a business with years of records, measured in the time that
// writing the same records as JSON takes: so the numbers mean the same on every computer.
import { rules } from '../app/main/record-modules.ts'
import * as audit from '../app/records/activity/audit.ts'
import { workingCopy } from '../app/records/copy.ts'
import * as metrics from '../app/records/figures/metrics.ts'
import { overview } from '../app/records/figures/overview.ts'
import * as work from '../app/records/work/work.ts'
import * as finance from '../app/shared/finance.ts'
import type { BusinessRecords } from '../app/shared/records.ts'
import { openVault, seal } from '../app/vault/seal.ts'
import { benchChange } from './bench-change.ts'
import { benchEditor } from './bench-editor.ts'
import { benchOriginals } from './bench-originals.ts'
import { benchPdf } from './bench-pdf.ts'
import { benchProgram } from './bench-program.ts'
import { benchSaving } from './bench-saving.ts'
import { sampleBusiness } from './sample-business.ts'

const SIZES = [300, 3000]
const RUNS = 5
const TODAY = '2026-10-15'
const KEY = Buffer.alloc(32)
const SALT = Buffer.alloc(16).toString('base64')

/** Work on records as they are read from a file. Nothing is known of them yet. */
const opening: Record<string, (records: BusinessRecords) => unknown> = {
  'check structure': rules.validateDatabase,
  migrate: rules.migrate,
  'check all': rules.validate,
}

/** Work on a changed copy of open records. */
const saving: Record<string, (copy: BusinessRecords, records: BusinessRecords) => unknown> = {
  migrate: rules.migrate,
  'note changes': (copy, records) => audit.recordChanges(records, copy),
  'check structure': rules.validateDatabase,
  'check all': rules.validate,
  seal: copy => seal(copy, KEY, SALT),
}

/** Figures that the page gets with every state. */
const figures: Record<string, (records: BusinessRecords) => unknown> = {
  'dashboard overview': records => overview(records, TODAY),
  'figures of a period': records => metrics.compare(records, { preset: 'year' }),
  'unpaid invoices': ({ documents }) => finance.snapshot(documents, TODAY),
  'activity history': records => audit.view(records),
  'recorded work': work.canonical,
}

const times = new Map<string, number[]>()

/** Runs work and remembers its time under a name, for the size that is measured. */
function time<T>(name: string, size: number, work: () => T): T {
  const start = performance.now()
  const result = work()
  const best = times.get(name) ?? SIZES.map(() => Infinity)
  best[size] = Math.min(best[size] as number, performance.now() - start)
  times.set(name, best)
  return result
}

const JSON_TEXT = 'write as JSON'

SIZES.forEach((invoices, size) => {
  const stored = JSON.stringify(sampleBusiness({ invoices }))
  for (let run = 0; run < RUNS; run++) {
    const records = JSON.parse(stored) as BusinessRecords
    time(JSON_TEXT, size, () => JSON.stringify(records))
    for (const [name, work] of Object.entries(opening)) time(`open: ${name}`, size, () => work(records))
    const vault = seal(records, KEY, SALT)
    time('open: unseal', size, () => openVault(vault, KEY, { validateDatabase: () => true }))

    const copy = time('save: copy', size, () => workingCopy(records))
    copy.company.phone = '0113 496 0001'
    for (const [name, work] of Object.entries(saving)) time(`save: ${name}`, size, () => work(copy, records))
    for (const [name, work] of Object.entries(figures)) time(`show: ${name}`, size, () => work(records))
  }
})

const whole = times.get(JSON_TEXT) as number[]
times.delete(JSON_TEXT)
const line = (name: string, values: string[]) => console.log(name.padEnd(24), ...values.map(value => value.padStart(16)))
const multiples = (list: number[][]) =>
  whole.map((json, size) => (list.reduce((sum, row) => sum + (row[size] as number), 0) / json).toFixed(2))

line(
  '',
  SIZES.map(invoices => `${invoices} invoices`),
)
line(
  JSON_TEXT,
  whole.map(ms => `${ms.toFixed(1)} ms`),
)
for (const [name, row] of times) line(name, multiples([row]))
line('all together', multiples([...times.values()]))

await benchSaving(SIZES)
await benchOriginals()
await benchChange()
await benchProgram()
await benchEditor()
await benchPdf()
