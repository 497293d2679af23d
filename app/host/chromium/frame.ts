import type { AppWindow, Rectangle, WindowOptions } from '../host.ts'
import { mainArea } from './displays.ts'
import type { Session } from './pipe.ts'
import type { NativeWindow } from './windows/desktop.ts'

type BrowserState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

interface BrowserBounds {
  left: number
  top: number
  width: number
  height: number
  windowState: BrowserState
}

interface FrameOptions {
  options: WindowOptions
  /** Does a step once the window is there, after all earlier ones. */
  inOrder(step: (session: Session) => Promise<unknown>): void
  shown(): void
  alive(): boolean
  /** Where a dialog belongs. */
  parent?: Rectangle | undefined
  /** Where the system lets others hide a window. */
  native: Promise<NativeWindow | undefined>
}

/** In the middle, or from the corner on where there is less room. */
const centred = ({ width, height }: Rectangle, { x, y, ...on }: Rectangle): Rectangle => ({
  x: Math.round(x + Math.max(0, on.width - width) / 2),
  y: Math.round(y + Math.max(0, on.height - height) / 2),
  width,
  height,
})

/** How long a window may take to get where it goes. */
const SETTLES = 150

type FramePart = Pick<
  AppWindow,
  | 'alive'
  | 'visible'
  | 'minimised'
  | 'maximised'
  | 'fullScreen'
  | 'bounds'
  | 'show'
  | 'hide'
  | 'minimise'
  | 'restore'
  | 'maximise'
  | 'focus'
  | 'setBounds'
  | 'setMinimum'
>

/**
 * Size, place and state of a window on the screen. The program asks without waiting, so this keeps what was last known and
 * wanted, and brings the browser in line. A browser can't hide a window: hidden is minimised, and on Windows also out of the
 * task bar. Since many desktops show how a window is minimised, the main one opens at its full size and fills when its page is
 * there.
 */
export function windowFrame({ options, inOrder, shown, alive, parent, native }: FrameOptions) {
  const state = { visible: false, minimised: false, maximised: false, fullScreen: false }
  let bounds: Rectangle = { x: 0, y: 0, width: 850, height: 700, ...options.bounds }
  if (parent && options.bounds?.x === undefined) bounds = centred(bounds, parent)
  let minimum = options.minimum ?? { width: 0, height: 0 }
  let away = options.outOfSight ?? false
  let now: BrowserState = 'normal'
  let id = 0
  /** It has had its own place once. */
  let placed = false
  let settling: NodeJS.Timeout | undefined
  let concealed = false
  /** A dialog that nobody has seen yet. */
  let isNew = options.kind === 'dialog'

  const conceal = async (wanted: boolean) => {
    if (concealed === wanted) return
    const window = await native
    await (wanted ? window?.hide() : window?.show())
    concealed = wanted
  }

  const set = (session: Session, change: Partial<BrowserBounds>) =>
    session.send('Browser.setWindowBounds', { windowId: id, bounds: change })

  const place = async (session: Session) => {
    await set(session, { left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height })
    placed = true
  }

  const arrange = () =>
    inOrder(async session => {
      const wanted = away || state.minimised ? 'minimized' : state.maximised ? 'maximized' : 'normal'
      // Until it is shown for the first time, the window is as the browser has opened it.
      if (!state.visible && !away) return
      if (!away) await conceal(false)
      // The browser's first place and size may have arrived after ours.
      if (isNew && wanted === now) {
        isNew = false
        const { place: found } = await look(session)
        if (found.width !== bounds.width || found.height !== bounds.height || found.x !== bounds.x) await place(session)
      }
      if (wanted !== now) {
        if (now !== 'normal') await set(session, { windowState: 'normal' })
        if (!placed) await place(session)
        if (wanted !== 'normal') await set(session, { windowState: wanted })
        now = wanted
      }
      if (away) await conceal(true)
    })

  const change = (wanted: Partial<typeof state>) => {
    // A look in the midst of a change would take the old state for the user's wish.
    clearTimeout(settling)
    Object.assign(state, wanted)
    arrange()
  }

  const look = async (session: Session) => {
    const found = await session.send<{ windowId: number; bounds: BrowserBounds }>('Browser.getWindowForTarget')
    id = found.windowId
    const { windowState, left, top, width, height } = found.bounds
    return { windowState, place: { x: left, y: top, width, height } }
  }

  const take = async (session: Session) => {
    const { windowState, place: found } = await look(session)
    if (isNew) return
    if (windowState === 'normal' && !placed) await place(session)
    if (windowState !== 'minimized') bounds = found
    if (windowState === 'normal') {
      const { width, height } = { width: Math.max(found.width, minimum.width), height: Math.max(found.height, minimum.height) }
      if (width !== found.width || height !== found.height) frame.setBounds({ ...found, width, height })
    }
    if (windowState === now) return
    now = windowState
    if (windowState === 'minimized') state.minimised = state.visible
    else {
      Object.assign(state, { minimised: false, maximised: windowState === 'maximized', fullScreen: windowState === 'fullscreen' })
      frame.show()
    }
  }

  const frame: FramePart = {
    get alive() {
      return alive()
    },
    get visible() {
      return state.visible
    },
    get minimised() {
      return state.minimised
    },
    get maximised() {
      return state.maximised
    },
    get fullScreen() {
      return state.fullScreen
    },
    get bounds() {
      return bounds
    },
    show() {
      away = false
      if (state.visible) return
      change({ visible: true })
      shown()
    },
    hide() {
      away = true
      change({ visible: false })
    },
    minimise: () => change({ minimised: true }),
    restore: () => change(state.minimised ? { minimised: false } : { maximised: false }),
    maximise: () => change({ minimised: false, maximised: true }),
    focus: () => inOrder(async session => state.visible && !state.minimised && (await session.send('Page.bringToFront'))),
    setBounds(wanted) {
      bounds = wanted
      inOrder(async session => now === 'normal' && (await place(session)))
    },
    setMinimum(size) {
      minimum = size
    },
  }

  return {
    frame,
    /** Takes over a new browser window. The main one stays as large as it was opened. */
    async settle(session: Session) {
      now = (await look(session)).windowState
      if (!parent && options.bounds?.x === undefined) bounds = centred(bounds, await mainArea(session))
      if (options.kind !== 'main') {
        if (now !== 'normal') await set(session, { windowState: 'normal' })
        await place(session)
        now = 'normal'
      } else if (away) {
        await set(session, { windowState: 'minimized' })
        now = 'minimized'
        arrange()
      }
    },
    /** The user has moved, resized, minimised or brought back the window. While it moves, the browser gives wrong places. */
    moved() {
      clearTimeout(settling)
      settling = setTimeout(() => inOrder(take), SETTLES).unref()
    },
    look: (then: () => void) => inOrder(session => take(session).then(then)),
  }
}
