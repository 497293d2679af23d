// What can be wrong with a drawn page. These run inside it.

/** Texts that are hard to read on what lies behind them, and fields and buttons whose edge can't be seen. */
export function faint() {
  type Colour = [red: number, green: number, blue: number, alpha: number]
  const colour = (text: string) => {
    const [red = 0, green = 0, blue = 0, alpha = 1] = text.match(/[\d.]+/g)?.map(Number) ?? []
    return [red, green, blue, alpha] as Colour
  }
  const behind = (element: Element | null): Colour => {
    if (!element) return [255, 255, 255, 1]
    const own = colour(getComputedStyle(element).backgroundColor)
    if (own[3] === 1) return own
    const below = behind(element.parentElement)
    return own.map((value, i) => (i === 3 ? 1 : value * own[3] + (below[i] ?? 0) * (1 - own[3]))) as Colour
  }
  const light = (rgb: Colour) => {
    const [red = 0, green = 0, blue = 0] = rgb.map(value =>
      value / 255 <= 0.04045 ? value / 255 / 12.92 : ((value / 255 + 0.055) / 1.055) ** 2.4,
    )
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue
  }
  const contrast = (one: Colour, other: Colour) => {
    const [darker = 0, lighter = 0] = [light(one), light(other)].toSorted((a, b) => a - b)
    return (lighter + 0.05) / (darker + 0.05)
  }
  const found: string[] = []
  for (const element of document.querySelectorAll('body *')) {
    const style = getComputedStyle(element)
    const text = [...element.childNodes].filter(node => node.nodeType === Node.TEXT_NODE && node.textContent?.trim())
    if (style.display === 'none' || element.closest(':disabled, .check:has(:disabled), svg')) continue
    const name = `${element.className || element.localName} "${element.textContent?.trim().slice(0, 20)}"`
    const ratio = contrast(colour(style.color), behind(element))
    if (text.length > 0 && ratio < 4.5) found.push(`${name}: ${ratio.toFixed(2)}`)
    const frame = colour(style.borderTopColor)
    const edge = contrast(frame, behind(element.parentElement))
    const isPressed = element.matches('.btn:not(.primary)') && frame[3] > 0 && style.borderTopStyle !== 'none'
    if ((isPressed || element.matches('.field > :is(input, select, textarea):not([readonly])')) && edge < 3)
      found.push(`edge of ${name}: ${edge.toFixed(2)}`)
  }
  return [...new Set(found)]
}

/** What doesn't fit its place. Only tables and charts may scroll sideways, names may end in dots, and a dialog's buttons reach to its edges. */
export const cutOff = () =>
  [...document.querySelectorAll('html, body *')]
    .filter(
      element =>
        !element.closest('#spoken, .table, .chart, .pill, .ways small, select, input, svg, :has(> .actions)') &&
        element.scrollWidth > element.clientWidth + 1,
    )
    .filter(element => getComputedStyle(element).display !== 'inline')
    .map(element => `${element.className || element.localName} "${element.textContent?.trim().slice(0, 20)}"`)

/** Fields and buttons of the page that have no name: nobody who can't see them knows what they are for. */
export const nameless = () =>
  [...document.querySelectorAll<HTMLInputElement>('main :is(button, summary, input:not([type="hidden"]), select, textarea)')]
    .filter(
      control =>
        !control.ariaLabel &&
        !control.title &&
        !control.labels?.length &&
        !(control.matches('button, summary') && control.textContent.trim()),
    )
    .map(control => control.outerHTML.slice(0, 100))
