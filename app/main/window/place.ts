import type { AppWindow, Displays, Rectangle } from '../../host/host.ts'

// Keeps the window on the screen: at the start, and when displays change or go.

interface Size {
  width: number
  height: number
}

type Fitted = Rectangle & { minWidth: number; minHeight: number }

const MINIMUM: Size = { width: 640, height: 480 }
const finite = (value: number, otherwise: number) => (Number.isFinite(value) ? value : otherwise)

/** Moves and cuts bounds into a work area. Without a position they lie in its middle. */
export function fit(area: Partial<Rectangle> | undefined, bounds: Partial<Rectangle> & Size, minimum: Size = MINIMUM): Fitted {
  const along = (start: number, room: number, from: number, length: number, least: number) => {
    const smallest = Math.min(least, room)
    const size = Math.max(smallest, Math.min(Math.round(length), room))
    const place = Math.min(finite(from, start + (room - size) / 2), start + room - size)
    return { start: Math.round(Math.max(start, place)), size, smallest }
  }
  const width = Math.max(1, Math.floor(area?.width || 1280))
  const height = Math.max(1, Math.floor(area?.height || 800))
  const across = along(finite(area?.x ?? 0, 0), width, bounds.x ?? Number.NaN, bounds.width, minimum.width)
  const down = along(finite(area?.y ?? 0, 0), height, bounds.y ?? Number.NaN, bounds.height, minimum.height)
  return { x: across.start, y: down.start, width: across.size, height: down.size, minWidth: across.smallest, minHeight: down.smallest }
}

/** First bounds of the main window: a little smaller than the screen, so that a restored window can be told from a maximised one. */
export async function initial(displays: Displays, preferred: Size): Promise<Fitted> {
  const area = await displays.nearestPointer().catch(() => undefined)
  const whole = fit(area, { width: 100_000, height: 100_000 })
  const gap = Math.min(24, Math.floor(Math.min(whole.width, whole.height) / 10))
  const inside = { x: whole.x + gap, y: whole.y + gap, width: whole.width - 2 * gap, height: whole.height - 2 * gap }
  return fit(inside, preferred)
}

export function watch(displays: Displays, window: AppWindow): void {
  const refit = async () => {
    if (!window.alive || window.fullScreen) return
    const { bounds } = window
    const { minWidth, minHeight, ...fitted } = fit(await displays.matching(bounds), bounds)
    window.setMinimum({ width: minWidth, height: minHeight })
    const moved = (['x', 'y', 'width', 'height'] as const).some(side => fitted[side] !== bounds[side])
    if (moved && !window.maximised) window.setBounds(fitted)
  }
  // A display that can't be asked has gone as well; its successor tells of itself.
  const changed = () => void refit().catch(() => {})
  window.on('closed', displays.on('changed', changed))
}
