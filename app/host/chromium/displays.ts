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

async function screens(page: Session): Promise<Screen[]> {
  const { screenInfos } = await page.send<{ screenInfos: Screen[] }>('Emulation.getScreenInfos')
  if (!screenInfos.length) throw new Error('No display found.')
  return screenInfos
}

/** The browser never tells where the pointer is; new windows open on the main display. */
export async function mainArea(page: Session): Promise<Rectangle> {
  const all = await screens(page)
  return workArea((all.find(screen => screen.isPrimary) ?? all[0]) as Screen)
}

/** The displays as the browser knows them, by way of any of its pages. */
export function browserDisplays(page: () => Promise<Session>): { displays: Displays; changed(): void } {
  const { on, tell } = noticeBoard<{ changed: [] }>()

  return {
    displays: {
      on,
      nearestPointer: async () => mainArea(await page()),
      matching: async bounds =>
        (await screens(await page())).map(workArea).reduce((best, area) => (shared(area, bounds) > shared(best, bounds) ? area : best)),
    },
    changed: () => tell('changed'),
  }
}
