import type { Displays, Rectangle } from '../host.ts'
import { noticeBoard } from '../notices.ts'
import type { Session } from './pipe.ts'

interface Screen {
  availLeft: number
  availTop: number
  availWidth: number
  availHeight: number
  isPrimary: boolean
}

const workArea = ({ availLeft: x, availTop: y, availWidth: width, availHeight: height }: Screen): Rectangle => ({ x, y, width, height })

const shared = (a: Rectangle, b: Rectangle) =>
  Math.max(0, Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)) *
  Math.max(0, Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y))

/** The displays as the browser knows them, by way of any of its pages. */
export function browserDisplays(page: () => Promise<Session>): { displays: Displays; changed(): void } {
  const { on, tell } = noticeBoard<{ changed: []; removed: [] }>()
  let count = 0

  const screens = async () => {
    const { screenInfos } = await (await page()).send<{ screenInfos: Screen[] }>('Emulation.getScreenInfos')
    if (!screenInfos.length) throw new Error('No display found.')
    return screenInfos
  }

  return {
    displays: {
      on,
      // The browser never tells where the pointer is; a new window opens on the main display.
      nearestPointer: async () => {
        const all = await screens()
        count = all.length
        return workArea((all.find(screen => screen.isPrimary) ?? all[0]) as Screen)
      },
      matching: async bounds =>
        (await screens()).map(workArea).reduce((best, area) => (shared(area, bounds) > shared(best, bounds) ? area : best)),
    },
    changed() {
      const tellWhich = async () => {
        const before = count
        count = (await screens()).length
        tell(count < before ? 'removed' : 'changed')
      }
      tellWhich().catch(() => {})
    },
  }
}
