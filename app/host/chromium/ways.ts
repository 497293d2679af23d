import { findBrowsers } from './find.ts'

/**
 * Typed text, titles and addresses stay in memory. Edge has a word of its own for the private mode, and some of its releases end at
 * once when they shall open a window without address bar in that mode. The last way has nothing but `SETTINGS`.
 */
const PRIVATELY = [['--incognito', '--inprivate'], ['--guest'], []]

/** For the new profile: where the private mode is forbidden, the browser keeps at least no typed text, password or title. */
export const SETTINGS = JSON.stringify({
  credentials_enable_service: false,
  autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
  history: { saving_disabled: true },
  // Its offer to translate a page takes the keyboard from whoever types the password.
  translate: { enabled: false },
})

/** A browser of this computer, and how it is started privately. */
interface Way {
  program: string
  privately: readonly string[]
}

let ways: Way[] | undefined

const untried = () => (ways ??= PRIVATELY.flatMap(privately => findBrowsers().map(program => ({ program, privately }))))

/** The best way that hasn't failed; none on a computer without a browser. */
export const bestWay = (): Way | undefined => untried()[0]

/** Nobody needs to try the other ways of the best way's browser. */
export function forgetBrowser(): void {
  const [{ program } = {}, ...others] = untried()
  ways = others.filter(way => way.program !== program)
}

/** The best way opened no window. False when there is no other. */
export function forgetBestWay(): boolean {
  if (untried().length < 2) return false
  untried().shift()
  return true
}
