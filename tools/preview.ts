// The page in an ordinary browser, with a main side that only pretends: to look at screens while they are written.
// `npx node tools/preview.ts` prints the address. In the browser's console, `fake` is that main side; after `?` stand changes of the
// sample, such as `?new` (never started before), `?empty`, `?old` (with old invoices), `?sole`, `?import`
// (statement files can be matched with invoices, as in no release yet),
// `?cloud` (a company of the account service; `?cloud=test` of the test service, `cloud=conflict`, `cloud=on-its-way`), `?locked`, `?locked&google` (or `google=choice`, `companies`, `lost`; `google=none` in the test release), `?mini`, `?theme=light`, `?mode=full` or `?language=de`.
import { existsSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, resolve } from 'node:path'
import { build } from 'esbuild'
import { buildPage } from './build-page.ts'

const root = resolve(import.meta.dirname, '..')
const TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
}

const SAMPLE = `
  import { fakeDesktop } from './app/ui/desktop.fake.ts'
  import { firstRun, freshBoot } from './app/ui/first-run.fake.ts'
  import { emptyRecords, sampleBoot, sampleState } from './app/ui/sample.fake.ts'
  import { ann, asksWhich, googleAnswers } from './app/ui/google/start.fake.ts'
  import { sampleOldInvoices } from './app/ui/old-invoices/old-invoices.fake.ts'
  import { sampleReports } from './app/ui/tax/tax.fake.ts'
  import { cloudCompany } from './app/ui/cloud/storage.fake.ts'
  const asked = new URLSearchParams(location.search)
  const state = asked.has('empty') ? sampleState({ data: emptyRecords() }) : sampleState()
  const { preferences } = state.data
  if (asked.has('theme')) preferences.theme = asked.get('theme')
  if (asked.has('mode')) preferences.uiMode = asked.get('mode')
  if (asked.has('old')) {
    Object.assign(state.data, { version: 2, historicalReceivables: sampleOldInvoices() })
    state.canMarkOldInvoiceUnpaid = true
  }
  if (asked.has('sole')) {
    state.data.tax.businessType = state.data.company.businessType = 'sole'
    state.soleReports = sampleReports()
  }
  if (asked.has('import')) state.statementImport = true
  if (asked.has('cloud')) Object.assign(state, cloudCompany(state, asked.get('cloud')))
  const boot = sampleBoot({ sessionOpen: !asked.has('locked'), locale: asked.get('language') ?? 'en' })
  if (asked.has('mini')) boot.edition = 'mini'
  const isNew = asked.has('new')
  globalThis.fake = fakeDesktop({}, { state, boot: isNew ? { ...freshBoot(), locale: boot.locale, ...(boot.edition && { edition: boot.edition }) } : boot })
  if (isNew) Object.assign(fake.answers, firstRun(fake))
  if (asked.has('google')) {
    fake.boot = { ...fake.boot, googleWelcome: true }
    fake.state = { ...fake.state, googleWelcome: true, workspace: { ...fake.state.workspace, accountsAvailable: true } }
    if (asked.get('google') === 'none') fake.boot.releaseEnvironment = 'test'
    const next = { none: ann({ canCreate: true, nextAction: 'create-company' }), choice: asksWhich, companies: ann({ companies: [{ id: 'c1', name: 'Rowan Garden Care Ltd', role: 'owner' }, { id: 'c2', name: 'Harper & Daughters Ltd', role: 'admin' }] }), lost: ann({ localOnly: true, errorCode: 'ACCOUNT114_SERVICE_UNAVAILABLE', errorDiagnostic: { stage: 'refresh', httpStatus: 503 } }) }
    Object.assign(fake.answers, googleAnswers(fake, next[asked.get('google')] ?? asksWhich, next[asked.get('google')]))
  }
  globalThis.desktop = fake.desktop
`

export async function servePreview() {
  await buildPage()
  const sample = await build({
    stdin: { contents: SAMPLE, resolveDir: root },
    bundle: true,
    format: 'iife',
    write: false,
    target: 'es2024',
  })
  const page = join(root, 'build/page')
  const contentOf = (path: string) => {
    if (path === '/') return readFileSync(join(page, 'index.html'), 'utf8').replace('<title>', '<script src="fake.js"></script><title>')
    if (path === '/fake.js') return sample.outputFiles[0]?.text
    return existsSync(join(page, path)) ? readFileSync(join(page, path)) : undefined
  }
  const server = createServer(({ url = '/' }, response) => {
    const { pathname } = new URL(url, 'http://localhost')
    const content = contentOf(pathname)
    if (content === undefined) response.writeHead(404).end()
    // A test opens the page many times: what is kept is compiled only once, and that is most of the work.
    else response.writeHead(200, { 'content-type': TYPES[extname(pathname)] ?? 'text/html', 'cache-control': 'max-age=3600' }).end(content)
  })
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  return { server, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` }
}

if (import.meta.main) console.log((await servePreview()).address)
