type TextField = HTMLInputElement | HTMLTextAreaElement

const NAMES = ['id', 'name', 'data-action', 'data-id', 'data-view', 'data-tab', 'data-doc-check', 'aria-label']
const isTextField = (element: Element | undefined): element is TextField => element?.matches('input, textarea') === true

/** A fold is called by its title. What stands beside that is its value, which changes. */
const titleOf = (element: Element) => element.matches('details') && element.querySelector('summary')?.firstChild?.textContent
const nameOf = (element: Element) =>
  [element.localName, ...NAMES.map(attribute => element.getAttribute(attribute)), titleOf(element)].join('|')

/** All that are called like an element, itself included. */
function called(element: Element, area: Element): Element[] {
  const name = nameOf(element)
  return [...area.getElementsByTagName(element.localName)].filter(other => nameOf(other) === name)
}

/** The element, or the one that a repaint has put in its place, if it has a name to be known by. */
export function drawnAgain(element: Element): Element | undefined {
  if (element.isConnected) return element
  return NAMES.some(name => element.hasAttribute(name)) ? called(element, document.body)[0] : undefined
}

/** Finds an element again after its surroundings were drawn anew: by what it is called, and among its namesakes by its turn. */
function address(element: Element, area: Element) {
  const namesakes = () => called(element, area)
  const turn = namesakes().indexOf(element)
  return () => namesakes()[turn]
}

/**
 * Replaces the content of an area. The user's place in it stays: the focus, the selected text, how far it and its tables are scrolled,
 * and which folds are open.
 */
export function keepPlace(area: Element, replace: () => void) {
  const focused = document.activeElement
  if (!focused || focused === area || !area.contains(focused)) {
    withView(area, replace)
    return
  }

  const find = address(focused, area)
  const typed = isTextField(focused) ? { drawn: focused.defaultValue, value: focused.value, inForm: focused.form !== null } : null
  const selection = isTextField(focused) ? ([focused.selectionStart, focused.selectionEnd] as const) : null
  withView(area, replace)
  const found = find()
  // Without its element the focus would fall out of the page, and the Tab key begin at the top again.
  const next = found instanceof HTMLElement && !found.matches(':disabled') ? found : (area as HTMLElement)
  // Once more, a date would begin again at its first part.
  if (next !== document.activeElement) next.focus({ preventScroll: true })
  // In a fold that is closed by now, nothing can have it.
  if (document.activeElement === document.body) (area as HTMLElement).focus({ preventScroll: true })
  if (!isTextField(found)) return
  // What is typed into forms is carried over as a whole, or dropped with them once it is saved.
  if (typed && !typed.inForm && found.defaultValue === typed.drawn) found.value = typed.value
  if (selection && selection[0] !== null) found.setSelectionRange(...selection)
}

function withView(area: Element, replace: () => void) {
  const isScrolled = ({ scrollLeft, scrollTop }: Element) => scrollLeft !== 0 || scrollTop !== 0
  const place = (find: () => Element | undefined, { scrollLeft: left, scrollTop: top }: Element) => ({ find, left, top })
  // The browser holds on to what is in view, and follows it while the old drawing is taken away: also round the area nothing may move.
  const around = []
  for (let outer: Element | null = area; outer; outer = outer.parentElement) around.push(outer)
  const scrolled = [
    ...[...area.querySelectorAll('.table')].filter(isScrolled).map(table => place(address(table, area), table)),
    ...around.filter(isScrolled).map(outer => place(() => outer, outer)),
  ]
  const opened = [...area.querySelectorAll('details[open]')].map(fold => address(fold, area))
  replace()
  for (const find of opened) find()?.setAttribute('open', '')
  for (const { find, left, top } of scrolled) find()?.scrollTo({ left, top, behavior: 'instant' })
}

/** A date that is half typed has no value yet. So its field moves on into the new drawing of its form. */
export function keepHalfTyped(before: Element, after: Element) {
  const dates = (root: Element) => [...root.querySelectorAll<HTMLInputElement>('input[type="date"]')]
  const [old, drawn] = [dates(before), dates(after)]
  for (const field of old.filter(({ validity }) => validity.badInput)) {
    // Lines may have come or gone in between, so it is found among the fields of its kind.
    const isAlike = ({ name, dataset }: HTMLInputElement) => name === field.name && dataset['line'] === field.dataset['line']
    drawn.filter(isAlike)[old.filter(isAlike).indexOf(field)]?.replaceWith(field)
  }
}
