// A small program on the desktop host, for the tests of the host itself. What happens to it, it prints.

import { parseArgs } from 'node:util'
import { chromiumHost } from '../app/host/chromium/host.ts'
import { type Dialogs, pdfOf, type SchemeResponse } from '../app/host/host.ts'

const files: Readonly<Record<string, readonly [type: string, text: string]>> = {
  'index.html': [
    'text/html',
    `<!doctype html><html lang="en"><title>ZRN Pane</title>
    <meta http-equiv="Content-Security-Policy" content="default-src 'self'; connect-src 'self'; frame-src 'self' blob:">
    <main id="app"><div class="startup-shell">Starting</div></main>
    <label>Client <input name="client"></label>
    <a href="https://example.com/">Website</a> <a href="mailto:office@example.com">Write</a> <a href="other.html">Other</a>
    <a href="https://example.com/" target="_blank">Window</a> <a href="page.js" download>Download</a>
    <iframe src="frame.html" title="Frame"></iframe>
    <script type="module" src="page.js"></script>`,
  ],
  'other.html': ['text/html', 'Another page'],
  'page.js': [
    'text/javascript',
    `window.heard = []
    const hear = name => (...values) => heard.push([name, ...values])
    desktop.stateChanged(hear('first'))
    desktop.stateChanged(hear('second'))
    window.undo = desktop.updateProgress(hear('progress'))
    document.getElementById('app').innerHTML = '<h1>Ready</h1>'`,
  ],
  'frame.html': ['text/html', '<!doctype html><title>Frame</title>'],
}

const PAGE = 'fernlight://app/index.html'
const { values } = parseArgs({ options: { 'user-data-dir': { type: 'string' } }, strict: false })
const host = chromiumHost({ dialogs: () => ({}) as Dialogs })
if (!(await host.singleInstance(String(values['user-data-dir'])))) process.exit(0)

host.on('second-launch', () => console.log('second launch'))
host.serve(({ address }): SchemeResponse => {
  const file = files[address.replace('fernlight://app/', '')]
  return file ? { status: 200, headers: { 'content-type': file[0] }, body: file[1] } : { status: 404, body: 'Not found' }
})

const operations: Readonly<Record<string, (...args: never[]) => unknown>> = {
  echo: (...args: unknown[]) => args,
  wait: (ms: number) => new Promise(resolve => setTimeout(resolve, ms, ms)),
  long(length: number) {
    setTimeout(() => window.push('state-changed', 'after'))
    return 'é'.repeat(length)
  },
  push: (event: string, ...value: [] | [unknown]) => window.push(event, ...value),
  pdf: async (page: { html: string }) => Buffer.from(await pdfOf(host, page)).toString('latin1'),
  async ask() {
    const dialog = host.window({ kind: 'dialog', parent: window, bounds: { width: 400, height: 200 } })
    const closed = new Promise<void>(resolve => {
      dialog.on('closed', resolve)
    })
    await dialog.load({ html: '<title>Question</title><label>Answer <input autofocus></label>' })
    dialog.show()
    dialog.focus()
    await closed
  },
  fail: () => host.errorBox('It failed', 'Because <b>something</b> happened.'),
  renew: () => void setImmediate(() => void window.renew()),
  load: () => void setImmediate(() => void window.load(PAGE)),
  quit: () => host.quit(),
}
host.requests(async ({ topFrame, address, name, args }) => {
  if (!topFrame || !address.startsWith('fernlight://app/')) return 'Access denied.'
  return operations[name]?.(...(args as never[]))
})

void host.start()
const window = host.window({
  kind: 'main',
  bridge: {
    global: 'desktop',
    calls: Object.fromEntries(Object.keys(operations).map(name => [name, name])),
    events: { stateChanged: 'state-changed', updateProgress: 'update-progress' },
    undoable: ['update-progress'],
  },
  storage: {
    values: () => ({ theme: 'dark' }),
    changed: (key, value) => console.log('stored', key, value),
  },
})
for (const notice of ['shown', 'crashed', 'first-screen', 'first-paint'] as const) window.on(notice, () => console.log(notice))
window.on('close', request => {
  console.log('close')
  request.refuse()
})
window.on('first-screen', () => window.show())
await window.load(PAGE)
