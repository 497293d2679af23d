import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join as path } from 'node:path'
import { after, afterEach, test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeMain } from '../main/fake.ts'
import { rules } from '../main/record-modules.ts'
import { business } from '../main/sample.fake.ts'
import { setClock } from '../shared/business-date.ts'
import type { ActionName } from '../shared/operations/actions.ts'
import { join } from './join.ts'

const folder = mkdtempSync(path(tmpdir(), 'zrn-staff-'))
after(() => rmSync(folder, { recursive: true }))
afterEach(() => setClock())

const MIB = 1024 * 1024
const PNG = Buffer.from('89504e470d0a1a0a0000000d494844520000000a0000000a0806000000', 'hex')
const PDF = Buffer.from('%PDF-1.7')

/** An employer with one worker, Ann, and a browser that can read pictures or can't. */
function desk({ form = {}, readable = true } = {}) {
  const records = business()
  const record = (action: ActionName, input: object) => void rules.apply(records, action, { ...input })
  record('worker', {
    id: 'ann',
    name: 'Ann / Example',
    rate: '12',
    weeklyHours: '37.5',
    start: '2020-01-06',
    payPeriod: 'monthly',
    ...form,
  })
  const host = fakeHost()
  const make = host.window
  const printed: string[] = []
  host.window = options => {
    const window = make(options)
    const load = window.load
    return Object.assign(window, {
      evaluate: async () => (readable ? { width: 10, height: 10 } : null),
      load: (page: string | { html: string }) => {
        if (typeof page !== 'string') printed.push(page.html)
        return load(page)
      },
    })
  }
  const start = () => {
    const main = fakeMain({ records })
    const handlers = join(main, host) as Required<ReturnType<typeof join>>
    return { main, handlers }
  }
  const choose = (content: Buffer) => {
    const file = path(folder, 'Contract.png')
    writeFileSync(file, content)
    return { canceled: false, filePaths: [file] }
  }
  return { records, record, start, choose, printed }
}

test('photo and documents come in as what they are, and go out as they came', async () => {
  const { start, choose } = desk()
  const { main, handlers } = start()
  assert.equal(await main.call(handlers, 'worker-photo-choose', 'ann'), false)
  main.next('openFile', choose(PNG))
  await main.call(handlers, 'worker-photo-choose', 'ann')
  main.next('openFile', choose(PDF))
  await main.call(handlers, 'worker-document-add', 'ann')

  const [document] = main.records.workers[0]?.documents ?? []
  assert.deepEqual([document?.name, document?.type, document?.size], ['Contract.png', 'application/pdf', PDF.length])
  assert.equal(await main.call(handlers, 'worker-photo', 'ann'), `data:image/png;base64,${PNG.toString('base64')}`)
  const target = path(folder, 'copy')
  main.next('saveFile', { canceled: false, filePath: target })
  assert.ok(await main.call(handlers, 'worker-document-export', { workerId: 'ann', id: document?.id }))
  assert.deepEqual(Buffer.from(main.files.get(target) ?? ''), PDF)

  await main.call(handlers, 'worker-attachment-remove', { workerId: 'ann', id: document?.id, photo: false })
  await main.call(handlers, 'worker-attachment-remove', { workerId: 'ann', id: 'photo', photo: true })
  assert.deepEqual([main.records.workers[0]?.documents, await main.call(handlers, 'worker-photo', 'ann')], [[], null])
})

test('a file that isn’t what it should be is refused', async () => {
  const cases: [photo: boolean, file: Buffer, refused: RegExp][] = [
    [true, Buffer.concat([PNG, Buffer.alloc(MIB)]), /^Error: Use a photo below 1 MB\.$/],
    [true, PDF, /^Error: Use PNG, JPEG or WebP for the photo\.$/],
    [true, PNG, /^Error: Use a valid photo below 16 megapixels\.$/],
    [true, Buffer.from('GIF89a'), /^Error: Use a PDF, PNG, JPEG or WebP receipt\.$/],
    [false, Buffer.concat([PDF, Buffer.alloc(5 * MIB)]), /^Error: Use a document below 5 MB\.$/],
    [false, Buffer.alloc(0), /^Error: Use a document below 5 MB\.$/],
  ]
  const { start, choose } = desk({ readable: false })
  const { main, handlers } = start()
  for (const [photo, file, refused] of cases) {
    main.next('openFile', choose(file))
    await assert.rejects(main.call(handlers, photo ? 'worker-photo-choose' : 'worker-document-add', 'ann'), refused)
  }
  assert.equal(main.saves, 0)
})

test('what a stored document holds must be what it says', () => {
  const { records } = desk()
  const [ann] = records.workers
  assert.ok(ann)
  const item = {
    id: '1',
    name: 'a.pdf',
    type: 'application/pdf',
    size: PDF.length,
    data: PDF.toString('base64'),
    addedAt: '2026-10-15T09:00:00.000Z',
  }
  const many = Array.from({ length: 21 }, (_, i) => ({ ...item, id: String(i) }))
  const cases: [more: object, refused: RegExp][] = [
    [{ documents: [item] }, /^$/],
    [{ documents: [{ ...item, type: 'image/png' }] }, /format\.$/],
    [{ documents: [{ ...item, size: 7 }] }, /format\.$/],
    [{ documents: [{ ...item, size: 5 }] }, /attachment\.$/],
    [{ documents: [{ ...item, data: '%PDF' }] }, /attachment\.$/],
    [{ documents: [{ ...item, name: '' }] }, /attachment\.$/],
    [{ documents: [item, { ...item }] }, /^Duplicate/],
    [{ documents: many }, /documents\.$/],
    [{ photo: item }, /attachment\.$/],
  ]
  for (const [more, message] of cases) {
    Object.assign(ann, { documents: [], photo: undefined }, more)
    if (message.source === '^$') rules.validate(rules.migrate(records))
    else assert.throws(() => rules.validate(records), { message }, JSON.stringify(more).slice(0, 80))
  }
})

test('a statement says where the worker stands', async () => {
  const { record, start, printed } = desk({ form: { holidayReviewed: true } })
  record('timesheet', { workerId: 'ann', date: '2026-10-01', hours: '7.5' })
  record('leave', { workerId: 'ann', date: '2026-10-02', hours: '7.5' })
  const { main, handlers } = start()
  assert.equal(await main.call(handlers, 'worker-statement-export', 'ann'), false)
  main.next('saveFile', { canceled: false, filePath: path(folder, 'statement.pdf') })
  assert.equal(await main.call(handlers, 'worker-statement-export', 'ann'), true)
  assert.deepEqual(main.calls.at(-1), ['saveFile', { defaultPath: 'Worker-Ann___Example.pdf' }])
  assert.match(printed[0] ?? '', /All records up to 2026-10-\d\d\./)
  const rows = Object.fromEntries([...(printed[0] ?? '').matchAll(/<th scope="row">(.*?)<\/th><td>(.*?)<\/td>/g)].map(([, ...row]) => row))
  assert.deepEqual(
    ['Hours', 'Work value', 'Contribution before shared overhead and company tax', 'Leave available now', 'Holiday status'].map(
      row => rows[row],
    ),
    ['7.5', '£90.00', '£-90.00', '202.5', 'estimated'],
  )
  await assert.rejects(main.call(handlers, 'worker-statement-export', 'eve'), /^Error: Worker not found\.$/)
})

test('a whole month comes to the pay of its pay periods', async () => {
  const { record, start } = desk()
  for (const date of ['2026-09-01', '2026-09-02', '2026-10-01']) record('timesheet', { workerId: 'ann', date, hours: '12', rate: '100' })
  const { main, handlers } = start()
  const month = (month: string) => main.call(handlers, 'worker-month', { id: 'ann', month })
  const september = await month('2026-09')
  assert.deepEqual(september.planningPeriods, [{ from: '2026-09-01', to: '2026-09-30', hours: 24, base: 240_000, reasons: [] }])
  assert.deepEqual([september.planning?.gross, september.planning?.incomeTax, september.planning?.net], [240_000, 27_050, 202_134])
  assert.deepEqual([september.graph.length, september.graph[0]?.month, september.graph.at(-1)?.earned], [12, '2025-10', 240_000])
  const october = await month('2026-10')
  assert.deepEqual([october.planning, october.planningReasons], [null, ['CURRENT_PERIOD']])
  assert.deepEqual([(await month('2026-12')).hours, (await month('2026-12')).planningError], [0, ''])
  await assert.rejects(month('2026-13'), /^Error: Choose a valid month\.$/)
})

test('a month without an estimate says why', async () => {
  const cases: [form: object, reasons: string[], error: RegExp][] = [
    [{ payPeriod: 'weekly' }, ['MONTH_BOUNDARY'], /^Payroll planning is unavailable/],
    [{ taxCode: 'K100' }, ['UNSUPPORTED_RULES'], /^Tax code is outside/],
    [{ status: 'contractor' }, [], /^$/],
  ]
  for (const [form, reasons, error] of cases) {
    const { record, start } = desk({ form })
    record('timesheet', { workerId: 'ann', date: '2026-09-01', hours: '8' })
    const { main, handlers } = start()
    const report = await main.call(handlers, 'worker-month', { id: 'ann', month: '2026-09' })
    assert.deepEqual([report.planning, report.planningReasons], [null, reasons])
    assert.match(report.planningError, error)
  }
})

test('rates rise by themselves when nobody is disturbed', async () => {
  const { records, record, start } = desk()
  record('rates-plan', { date: '2026-10-15', amount: '1', workers: 'on', enabled: 'on' })
  const { main } = start()
  main.busy = true
  await main.tick()
  assert.equal(main.saves, 0)
  main.busy = false
  await main.tick()
  await main.tick()
  assert.deepEqual([main.records.workers[0]?.rate, main.saves], [1300, 1])
  assert.ok(records.ratePlans[0]?.enabled)
})
