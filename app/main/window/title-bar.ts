import type { AppWindow } from '../../host/host.ts'
import { refusal } from '../../shared/refusal.ts'

// The title bar of Windows, where the page's own colours go on behind the buttons.

export const HEIGHT = 32

/** A colour as the page's styles give it, as the system wants it. */
export function colour(value: unknown): string {
  if (typeof value === 'string' && value.length <= 64) {
    if (/^#[\da-f]{6}$/i.test(value)) return value
    const parts = /^rgb\(\s*(\d{1,3})\s*,\s*(\d{1,3})\s*,\s*(\d{1,3})\s*\)$/.exec(value)?.slice(1).map(Number)
    if (parts?.every(part => part <= 255)) return `#${parts.map(part => part.toString(16).padStart(2, '0')).join('')}`
  }
  throw refusal('Invalid window theme colour.')
}

/** Takes over the page's colours. Without a title bar to colour, the page keeps no room for one. */
export function set(
  window: AppWindow | undefined,
  theme: { color: unknown; symbolColor: unknown },
  platform: string,
): { supported: boolean; height: number } {
  const overlay = { color: colour(theme.color), symbolColor: colour(theme.symbolColor), height: HEIGHT }
  if (platform !== 'win32') return { supported: false, height: 0 }
  if (!window?.alive) throw refusal('Application window is unavailable.')
  if (!window.setOverlay) return { supported: false, height: 0 }
  window.setOverlay(overlay)
  return { supported: true, height: HEIGHT }
}
