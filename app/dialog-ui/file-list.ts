import type { Entry } from '../shared/dialog.ts'
import { html, type Markup } from '../shared/markup.ts'
import { paint } from './paint.ts'

/** A pause in typing begins a new name. */
const PAUSE = 1000

interface FileListOptions {
  several: boolean
  row(entry: Entry): Markup
  /** What a screen reader says. */
  label(entry: Entry): string
  chosen(): void
  /** Double click or Enter. */
  opened(): void
}

/** The files of a folder. Only rows in sight are drawn, so that 10,000 of them are as quick as ten. */
export function fileList(box: HTMLElement, { several, row, label, chosen: tell, opened }: FileListOptions) {
  paint(box, html`<div role="none"><div role="none"></div></div>`)
  const all = box.firstElementChild as HTMLElement
  const inSight = all.firstElementChild as HTMLElement
  let entries: readonly Entry[] = []
  let chosen: ReadonlySet<Entry> = new Set()
  let active = -1
  let anchor = 0
  let height = 32
  let typed = ''
  let typedAt = 0

  const draw = () => {
    const first = Math.max(0, Math.floor(box.scrollTop / height) - 5)
    const rows = entries.slice(first, first + Math.ceil(box.clientHeight / height) + 10)
    paint(
      inSight,
      html`${rows.map((entry, i) => {
        const at = first + i
        return html`<div role="option" id="row-${at}" aria-label="${label(entry)}" aria-setsize="${entries.length}" aria-posinset="${at + 1}">${row(entry)}</div>`
      })}`,
    )
    height = inSight.firstElementChild?.getBoundingClientRect().height || height
    all.style.height = `${entries.length * height}px`
    inSight.style.translate = `0 ${first * height}px`
    mark()
  }

  /** Leaves the elements in place: a double click needs both clicks on the same one. */
  const mark = () => {
    for (const element of inSight.children) {
      const at = Number(element.id.slice('row-'.length))
      const entry = entries[at]
      element.setAttribute('aria-selected', String(entry !== undefined && chosen.has(entry)))
      element.toggleAttribute('data-active', at === active)
    }
    if (active < 0) box.removeAttribute('aria-activedescendant')
    else box.setAttribute('aria-activedescendant', `row-${active}`)
  }

  const reveal = (at: number) => {
    const top = at * height
    const before = box.scrollTop
    if (top < before) box.scrollTop = top
    else if (top + height > before + box.clientHeight) box.scrollTop = top + height - box.clientHeight
    if (box.scrollTop === before) mark()
    else draw()
  }

  const go = (to: number, { shiftKey = false, ctrlKey = false }: { shiftKey?: boolean; ctrlKey?: boolean } = {}, toggle = false) => {
    active = Math.max(0, Math.min(to, entries.length - 1))
    const entry = entries[active]
    if (!entry) return
    if (several && shiftKey) chosen = new Set(entries.slice(Math.min(anchor, active), Math.max(anchor, active) + 1))
    else {
      anchor = active
      if (!several || !ctrlKey) chosen = new Set([entry])
      else if (toggle) chosen = chosen.has(entry) ? new Set([...chosen].filter(other => other !== entry)) : new Set([...chosen, entry])
    }
    reveal(active)
    tell()
  }

  const startingWith = (key: string) => {
    const now = Date.now()
    typed = now - typedAt > PAUSE ? key : typed + key
    typedAt = now
    // The same letter again and again goes through all that begin with it.
    const wanted = typed === key.repeat(typed.length) ? key : typed
    const from = wanted.length === 1 ? active + 1 : Math.max(0, active)
    const order = [...entries.slice(from), ...entries.slice(0, from)]
    const found = order.find(({ name }) => name.toLocaleLowerCase().startsWith(wanted.toLocaleLowerCase()))
    if (found) go(entries.indexOf(found))
  }

  const keys: Readonly<Record<string, (event: KeyboardEvent) => void>> = {
    ArrowDown: event => go(active + 1, event),
    ArrowUp: event => go(active - 1, event),
    PageDown: event => go(active + Math.floor(box.clientHeight / height), event),
    PageUp: event => go(active - Math.floor(box.clientHeight / height), event),
    Home: event => go(0, event),
    End: event => go(entries.length - 1, event),
    Enter: () => opened(),
  }

  box.addEventListener('keydown', event => {
    const { key, ctrlKey, altKey, metaKey } = event
    if (altKey || metaKey) return
    if (ctrlKey && key === 'a' && several) {
      chosen = new Set(entries.filter(({ folder }) => !folder))
      mark()
      tell()
    } else if (key === ' ' && Date.now() - typedAt > PAUSE) go(active, { ctrlKey: several }, true)
    else if (keys[key]) keys[key](event)
    else if (!ctrlKey && key.length === 1) startingWith(key)
    else return
    event.preventDefault()
  })

  const rowAt = ({ target }: Event) => Number((target as Element).closest('[role=option]')?.id.slice('row-'.length) ?? -1)
  box.addEventListener('mousedown', event => {
    const at = rowAt(event)
    if (event.button === 0 && at >= 0) go(at, event, true)
  })
  box.addEventListener('dblclick', event => {
    if (rowAt(event) >= 0) opened()
  })
  box.addEventListener('scroll', draw)
  new ResizeObserver(draw).observe(box)

  return {
    /** With names: another folder, of which these are chosen. Without: the same files, and what is chosen stays so. */
    show(shown: readonly Entry[], names?: readonly string[]) {
      const wanted = new Set(names ?? Array.from(chosen, ({ name }) => name))
      entries = shown
      chosen = new Set(entries.filter(({ name }) => wanted.has(name)))
      active = anchor = entries.findIndex(entry => chosen.has(entry))
      if (names) box.scrollTop = 0
      draw()
      if (active >= 0) reveal(active)
    },
    get chosen(): readonly Entry[] {
      return [...chosen]
    },
    choose(names: readonly string[]) {
      chosen = new Set(entries.filter(({ name }) => names.includes(name)))
      mark()
    },
    focus: () => box.focus(),
  }
}
