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

/** Where the focus goes on once the row of a remembered element has gone. */
const rows = new WeakMap<Element, () => HTMLElement | undefined>()

/** Whoever wants to come back to an element remembers it while it stands in the page: a question may end with its row deleted. */
export function rememberPlace(element: Element | null) {
  if (element) rows.set(element, rowInPlace(element, document.body))
}

/** The element, or the one that a repaint has put in its place, if it has a name to be known by; without its row, that of the next one. */
export function drawnAgain(element: Element): Element | undefined {
  if (element.isConnected) return element
  const again = NAMES.some(name => element.hasAttribute(name)) ? called(element, document.body)[0] : undefined
  return again ?? rows.get(element)?.()
}

/** Finds an element again after its surroundings were drawn anew: by what it is called, and among its namesakes by its turn. */
function address(element: Element, area: Element) {
  const namesakes = () => called(element, area)
  const turn = namesakes().indexOf(element)
  return () => namesakes()[turn]
}

/**
 * Finds where the work goes on when an element's row has gone from its list: in the row that took its place, or else in the last one, at
 * the same button if it has one.
 */
function rowInPlace(element: Element, area: Element): () => HTMLElement | undefined {
  const row = element.closest('tbody > tr, li')
  const list = row?.parentElement
  if (!list || !area.contains(list)) return () => undefined
  const find = address(list, area)
  const turn = [...list.children].indexOf(row)
  const action = element.getAttribute('data-action')
  return () => {
    const left = find()?.children
    const next = left?.[turn] ?? left?.[left.length - 1]
    const controls = [...(next?.querySelectorAll<HTMLElement>('button:enabled, input:enabled, a[href], summary') ?? [])]
    return (
      controls.find(control => control.getAttribute('data-action') === action) ??
      controls.find(({ dataset }) => 'opens' in dataset) ??
      controls[0]
    )
  }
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
  const inNextRow = rowInPlace(focused, area)
  const typed = isTextField(focused) ? { drawn: focused.defaultValue, value: focused.value, inForm: focused.form !== null } : null
  const selection = isTextField(focused) ? ([focused.selectionStart, focused.selectionEnd] as const) : null
  withView(area, replace)
  const found = find()
  // Without its element the focus would fall out of the page, and the Tab key begin at the top again.
  const next = found instanceof HTMLElement && !found.matches(':disabled') ? found : (inNextRow() ?? (area as HTMLElement))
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
