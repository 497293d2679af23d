// Puts a newly drawn workspace into the page and touches only what differs, so that a repaint disturbs nobody.
import type { Markup } from '../../shared/markup.ts'
import { element, fragment } from '../common/paint.ts'
import { keepPlace } from '../common/keep-place.ts'
import { alignAttributes, arrange, merge, replaceContent } from '../common/merge.ts'

interface Drawing {
  /** Whose workspace it is. Another one replaces everything. */
  identity: string
  view: string
}

let shown: Drawing = { identity: '', view: '' }
/** What each region of the frame was last drawn from. */
const drawn = new WeakMap<Element, string>()

const frameOf = (shell: Element) => shell.querySelector(':scope > .workspace-content') as Element
const isPage = (region: Element) => region.localName === 'main'

/** Draws the workspace. The answer tells whether the page area has new content, whose elements have to be wired. */
export function mount(workspace: Markup, { identity, view }: Drawing): { contentChanged: boolean } {
  const before = shown
  const next = element(workspace)
  if (!next?.classList.contains('shell')) throw new Error('Invalid workspace layout.')
  const app = document.querySelector('#app') as HTMLElement
  const old = app.querySelector(':scope > .shell')
  const regions = [...frameOf(next).children].map(region => ({
    region,
    signature: isPage(region) ? `${view}|${region.innerHTML}` : region.innerHTML,
  }))

  shown = { identity, view }
  if (!old || identity !== before.identity) {
    for (const { region, signature } of regions) drawn.set(region, signature)
    const focused = app.contains(document.activeElement)
    app.replaceChildren(next)
    if (focused) next.querySelector('main')?.focus({ preventScroll: true })
    return { contentChanged: true }
  }

  alignAttributes(old, next)
  merge(old.querySelector(':scope > .sidebar') as Element, next.querySelector(':scope > .sidebar') as Element)

  let contentChanged = false
  const left = new Set(frameOf(old).children)
  const placed = regions.map(({ region, signature }) => {
    // By the first of their classes: the others tell of their state.
    const match = [...left].find(({ localName, classList }) => localName === region.localName && classList[0] === region.classList[0])
    const unchanged = match && drawn.get(match) === signature
    drawn.set(match ?? region, signature)
    if (isPage(region) && !unchanged) contentChanged = true
    if (!match) return region
    left.delete(match)
    if (unchanged) alignAttributes(match, region)
    else if (isPage(region)) renewPage(match as HTMLElement, region, view === before.view)
    else merge(match, region)
    return match
  })
  arrange(frameOf(old), placed)
  return { contentChanged }
}

/** Draws a part of the page anew, such as a list while somebody types what it shall hold. */
export function renewPart(part: Element | null, drawing: Markup) {
  if (!part) return
  keepPlace(part, () => replaceContent(part, fragment(drawing)))
  touched(part)
}

/** A part of the workspace no longer shows what it was drawn from, so the next drawing of its region counts as new. */
export function touched(part: Element) {
  const region = part.closest('.workspace-content > *')
  if (region) drawn.delete(region)
}

/** The page is replaced, not merged: a form that now belongs to another record must not keep what was typed for the first. */
function renewPage(old: HTMLElement, next: Element, samePage: boolean) {
  alignAttributes(old, next)
  const replace = () => replaceContent(old, next)
  if (samePage) {
    keepPlace(old, replace)
    return
  }
  const focused = old.contains(document.activeElement)
  replace()
  if (focused) old.focus({ preventScroll: true })
}
