interface Box {
  left: number
  right: number
  top: number
  bottom: number
}

interface Size {
  width: number
  height: number
}

interface Panel {
  /** What the panel would like to be; it is made smaller where the window is. */
  width: number
  height: number
  /** Its height with the content it has. */
  content: number
  /** Whether it begins where its anchor does, and doesn't end there: what stands left of that stays in sight. */
  isRight?: boolean
}

const EDGE = 12
const GAP = 8

/** Where a panel stands beside its anchor in a window that begins at `top`. Nothing if the anchor has left the window. */
export function placePopover(anchor: Box, window: Size, top: number, panel: Panel) {
  if (anchor.bottom <= top || anchor.top >= window.height) return null
  const below = Math.max(0, window.height - anchor.bottom - GAP - EDGE)
  const above = Math.max(0, anchor.top - top - GAP)
  const isBelow = below >= 240 || below >= above
  const room = isBelow ? below : above
  const whole = window.height - top - EDGE
  const overlays = room < 220

  const width = Math.min(panel.width, window.width - 2 * EDGE)
  const maxHeight = Math.max(60, Math.min(panel.height, whole, overlays ? whole : room))
  const height = Math.min(panel.content, maxHeight)
  const wanted = overlays ? top : isBelow ? anchor.bottom + GAP : anchor.top - height - GAP
  return {
    width,
    maxHeight,
    left: Math.max(EDGE, Math.min(panel.isRight ? anchor.left : anchor.right - width, window.width - width - EDGE)),
    top: Math.max(top, Math.min(wanted, window.height - height - EDGE)),
  }
}
