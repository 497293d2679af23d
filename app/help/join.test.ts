import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeMain } from '../main/fake.ts'
import { invoice, sender } from '../main/mail-sample.fake.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { website } from '../shared/product.ts'
import { NEWEST } from '../shared/tax-year.ts'
import { join } from './join.ts'

function desk() {
  const records = sender()
  invoice(records)
  const main = fakeMain({ records })
  const host = fakeHost()
  return { main, host, handlers: join(main, host) as Pick<Handlers, 'diagnostics-export' | 'support-draft-open' | 'product-site-open'> }
}

test('the diagnostic report describes the program, and nothing in it comes from the business or its computer’s folders', async () => {
  const { main, handlers } = desk()
  assert.equal(await main.call(handlers, 'diagnostics-export'), false)
  assert.equal(main.files.size, 0)

  main.next('saveFile', { canceled: false, filePath: '/home/ann/ZRNPane-diagnostics.json' })
  assert.equal(await main.call(handlers, 'diagnostics-export'), true)
  const text = String(main.files.get('/home/ann/ZRNPane-diagnostics.json'))
  const report = JSON.parse(text) as Record<string, unknown>
  assert.deepEqual(Object.keys(report), [
    'product',
    'version',
    'platform',
    'osRelease',
    'hostVersion',
    'runtimeVersion',
    'schemaRevision',
    'taxRulesYear',
    'offline',
    'background',
    'includesBusinessData',
  ])
  assert.equal(report['taxRulesYear'], NEWEST.year)
  assert.doesNotMatch(text, /Hill|Acme|INV-|Owner|\/home|@/)
  assert.match(main.records.activity[0]?.action ?? '', /^Exported ZRNPane-diagnostics\.json/)
})

test('of a sync the report tells the state, and only codes that say nothing else', async () => {
  const sync = { status: 'paused', lastSync: null, connected: true, busy: false } as const
  for (const [error, code] of [
    ['SYNC_TIMEOUT', 'SYNC_TIMEOUT'],
    ['SYNC_HILL_PLUMBING', null],
  ]) {
    const main = fakeMain({ records: sender() })
    const handlers = join(main, fakeHost(), { engineStatus: () => ({ ...sync, error: error ?? null }) }) as ReturnType<
      typeof desk
    >['handlers']
    main.next('saveFile', { canceled: false, filePath: '/report.json' })
    await main.call(handlers, 'diagnostics-export')
    const report = JSON.parse(String(main.files.get('/report.json'))) as Record<string, unknown>
    assert.deepEqual(report['cloudSync'], { status: 'paused', code })
  }
})

test('a problem can be reported while nobody is logged in, and the letter arrives whole', async () => {
  const { main, host, handlers } = desk()
  main.lock()
  await handlers['support-draft-open']()
  const { protocol, searchParams } = new URL(String(host.calls.at(-1)?.[1]))
  assert.equal(protocol, 'mailto:')
  assert.equal(searchParams.get('subject'), 'ZRN Pane — problem report')
  assert.match(
    searchParams.get('body') ?? '',
    /^ZRN Pane \d[\d.]+\nOperating system: linux .+\n\nSteps to reproduce:\n[^]*before attaching it\.$/,
  )
})

test('the website opens only online, and the page cannot choose another address', async () => {
  const { main, host, handlers } = desk()
  await main.setOffline(true)
  await assert.rejects(main.call(handlers, 'product-site-open'), { code: 'INSTRUCTIONS_OFFLINE' })
  await main.setOffline(false)
  await assert.rejects(main.call(handlers, 'product-site-open', 'https://elsewhere.example'), /destination is fixed/)
  assert.deepEqual(host.calls, [])
  assert.equal(await main.call(handlers, 'product-site-open'), true)
  assert.deepEqual(host.calls, [['openAddress', website]])
})
