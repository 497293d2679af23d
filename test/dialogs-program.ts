// A small program that opens dialogs, for their tests. Its page tells it which.

import { join, resolve } from 'node:path'
import { respond } from '../app/dialogs/dialog-protocol.ts'
import { programDialogs } from '../app/dialogs/program-dialogs.ts'
import { chromiumHost } from '../app/host/chromium/host.ts'
import type { Dialogs } from '../app/host/host.ts'

const PAGE = `<!doctype html><html lang="en"><title>ZRN Pane</title>
  <body data-theme="dark" data-density="comfortable"><main id="app"><textarea aria-label="Notes"></textarea></main>`

let language = 'en'
const host = chromiumHost({ dialogs: host => programDialogs(host, () => language) })
const dialogFiles = respond(join(resolve(import.meta.dirname, '..'), 'build/dialog'))
host.serve(request =>
  request.address.startsWith('fernlight://dialog/')
    ? dialogFiles(request)
    : { status: 200, headers: { 'content-type': 'text/html' }, body: PAGE },
)
host.requests(async ({ args }) => {
  const [dialog, options, wanted = 'en'] = args as [keyof Dialogs, never, string?]
  language = wanted
  return host.dialogs[dialog](window, options)
})
void host.start()
const window = host.window({
  kind: 'main',
  bounds: { width: 1320, height: 820 },
  bridge: { global: 'desktop', calls: { ask: 'ask' }, events: {} },
})
await window.load('fernlight://app/index.html')
window.show()
