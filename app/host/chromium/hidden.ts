import { type Browser, startBrowser } from './browser.ts'
import { type Blank, openPlaces, type Place, type Places } from './places.ts'

/** The second browser takes 400 MB, so it goes when it had nothing to do for this long. */
const IDLE = 30_000

/** Pages that nobody sees, in a browser without windows: the one with windows can't print. */
export function hiddenPlaces() {
  let running: Promise<{ browser: Browser; places: Places }> | undefined
  let open = 0
  let timer: NodeJS.Timeout | undefined

  const begin = async () => {
    const browser = await startBrowser({ headless: true })
    const places = openPlaces(browser)
    await places.watch()
    return { browser, places }
  }
  const start = () => {
    const own = begin()
    const over = () => {
      if (running === own) running = undefined
    }
    own.then(({ browser }) => browser.closed).then(over, over)
    return own
  }

  const end = async () => {
    clearTimeout(timer)
    const last = running
    running = undefined
    await last?.then(({ browser }) => browser.end()).catch(() => {})
  }

  const left = () => {
    if (--open === 0) timer = setTimeout(() => void end(), IDLE).unref()
  }

  return {
    end,
    async open(blank: Blank): Promise<Place> {
      open++
      clearTimeout(timer)
      try {
        const { places } = await (running ??= start())
        const place = await places.open(blank)
        void place.closed.then(left)
        return place
      } catch (error) {
        left()
        throw error
      }
    },
  }
}
