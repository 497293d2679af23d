// A small program on the desktop host, for the tests of the host itself.

import { parseArgs } from 'node:util'
import { chromiumHost } from '../app/host/chromium/host.ts'
import type { Dialogs, SchemeResponse } from '../app/host/host.ts'

const PAGE = `<!doctype html><html lang="en"><title>ZRN Pane</title>
  <meta http-equiv="Content-Security-Policy" content="default-src 'self'; script-src 'self'; frame-src 'self' about: blob:">
  <main id="app"><div class="startup-shell">Starting</div></main>
  <label>Client <input name="client"></label>
  <a href="https://example.com/">Website</a> <a href="mailto:office@example.com">Write</a>
  <iframe src="frame.html" title="Frame"></iframe>
  <script type="module" src="page.js"></script>`

const files: Record<string, [type: string, text: string]> = {
  'index.html': ['text/html', PAGE],
  'frame.html': ['text/html', '<!doctype html><script type="module" src="frame.js"></script>'],
  'frame.js': [
    'text/javascript',
    'document.title = typeof desktop + Object.getOwnPropertyNames(window).filter(name => /^call|^inbox/.test(name)).length',
  ],
  'page.js': [
    'text/javascript',
    `window.heard = []
     desktop.stateChanged((...values) => heard.push(['first', ...values]))
     desktop.stateChanged((...values) => heard.push(['second', ...values]))
     window.undo = desktop.updateProgress(value => heard.push(value))
     document.getElementById('app').innerHTML = '<h1>Ready</h1>'`,
  ],
}

const { values } = parseArgs({ options: { 'user-data-dir': { type: 'string' } }, strict: false })
const folder = String(values['user-data-dir'])

const host = chromiumHost({ dialogs: () => ({}) as Dialogs })
if (!(await host.singleInstance(folder))) process.exit(0)

const notices: string[] = []
const stored: Record<string, string | undefined> = { theme: 'dark' }

host.serve(({ address }): SchemeResponse => {
  const file = files[address.replace('fernlight://app/', '')]
  return file ? { status: 200, headers: { 'content-type': file[0] }, body: file[1] } : { status: 404, body: 'Not found' }
})
const operations: Record<string, (...args: never[]) => unknown> = {
  echo: (...args: unknown[]) => args,
  notices: () => notices,
  stored: () => stored,
  long: (length: number) => {
    window.push('state-changed', 'before')
    setTimeout(() => window.push('state-changed', 'after'))
    return 'é'.repeat(length)
  },
  push: (event: string, ...values: [] | [unknown]) => window.push(event, ...values),
  slow: (ms: number) => new Promise(resolve => setTimeout(resolve, ms, ms)),
  quit: () => host.quit(),
}
host.requests(async ({ topFrame, address, name, args }) => {
  if (!topFrame || address !== 'fernlight://app/index.html') return { ok: false, error: 'Access denied.' }
  return { ok: true, value: await operations[name]?.(...(args as never[])) }
})
host.on('second-launch', () => notices.push('second-launch'))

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
    changed: (key, value) => {
      stored[key] = value
    },
  },
})
for (const notice of ['ready-to-show', 'shown', 'crashed', 'first-screen', 'first-paint'] as const)
  window.on(notice, () => notices.push(notice))
window.on('close', request => {
  notices.push('close')
  request.refuse()
})
window.on('first-screen', () => window.show())
await window.load('fernlight://app/index.html')
