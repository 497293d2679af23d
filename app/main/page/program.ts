import { statSync } from 'node:fs'
import { join } from 'node:path'
import type { Host } from '../../host/host.ts'
import { fields } from '../../records/helpers.ts'
import { now } from '../../shared/business-date.ts'
import { isLanguage } from '../../shared/languages.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import { bootState } from '../session/boot-state.ts'
import { isLeaving, isWorking } from '../session/gates.ts'
import type { MainSide } from '../main-side.ts'
import { lockIfIdle, takeUnfinished } from '../maintenance.ts'
import { changeMeta } from '../saving/metadata.ts'
import type { ProcessState } from '../process.ts'
import * as chrome from '../window/title-bar.ts'

const START = join(import.meta.dirname, '../../../build/page/index.html')
const builtAt = () => statSync(START, { throwIfNoEntry: false })?.mtimeMs

/** What the page asks of the program itself, whether a business is open or not. */
export const shellHandlers = (host: Host, state: ProcessState, { main, lock, requestQuit, syncBackground }: MainSide) => {
  let page: object | undefined
  const built = builtAt()
  /** A page of a newer version, which `npm start` has built meanwhile, would not go with this side. */
  const mayRenew = () => !state.session && !isWorking(state) && !isLeaving(state) && !state.erasureRecoveryPending && builtAt() === built
  return {
    'boot-state': () => ({ ...bootState(state), ...(page && { page }) }),
    'public-state': () => main.publicState(),

    async 'activity-ping'() {
      // After a night's sleep the first key may come before the clockwork has looked, and would have kept the records open.
      await lockIfIdle(state, lock)
      if (state.session) state.lastActivity = now().getTime()
      return true as const
    },

    'locale-set'(language) {
      if (!isLanguage(language)) throw refusal('Choose a supported language.')
      changeMeta(state, meta => {
        meta.locale = language
      })
      // The tray speaks it too.
      syncBackground()
      return language
    },

    'window-theme-set'(theme) {
      const { color, symbolColor } = fields(theme)
      return chrome.set(state.window, { color, symbolColor }, host.platform)
    },

    'unfinished-document': () => takeUnfinished(state),
    'session-lock': () => lock().then(() => true),

    'page-renew'(before) {
      page = fields(before)
      // The answer goes first.
      setImmediate(() => mayRenew() && void state.window?.renew().catch(() => {}))
      return true
    },

    'quit-request'() {
      // The answer goes first: the page counts as busy until it has it.
      setImmediate(() => void requestQuit())
      return true
    },
  } satisfies Partial<Handlers>
}
