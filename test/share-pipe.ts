// Loaded into the program before its own code: the test gets a session of its own in the program's browser.

import { switches } from '../app/host/chromium/browser.ts'
import { type Message, shareWith } from '../app/host/chromium/pipe.ts'
import { guest } from './guest.ts'

if (!process.env['TEST_WITH_WINDOW']) {
  switches.set('headless', '')
  switches.set('screen-info', '{1366x768}')
}

const test = guest(message => void process.send?.({ browser: message }))
process.on('message', ({ browser }: { browser?: Message }) => browser && test.ask(browser))

// The browser for hidden pages comes second, and is nobody's business. But the first one may not start.
shareWith(write => (test.isIn() ? undefined : test.enter(write)))
