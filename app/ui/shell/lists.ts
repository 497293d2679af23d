// Lists of records, whatever they hold: searching, ticking and turning pages is the same in all of them.
import { B, pager } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import { finder } from '../../shared/search-text.ts'
import type { Action, Field, TickBoxes } from '../context.ts'
import type { Listing, Shell } from './shell.ts'
import { renewPart } from './stable-view.ts'

const LIST_PAGE_SIZE = 50

interface ListPage<T> {
  items: T[]
  current: number
  pages: number
  start: number
  total: number
}

/** A page of a long list. A number beyond its end shows the last page. */
export function listPage<T>(all: readonly T[], asked: number): ListPage<T> {
  const pages = Math.max(1, Math.ceil(all.length / LIST_PAGE_SIZE))
  const current = Math.min(Math.max(0, asked), pages - 1)
  const start = current * LIST_PAGE_SIZE
  return { items: all.slice(start, start + LIST_PAGE_SIZE), current, pages, start, total: all.length }
}

/** Turns the pages of a list. A list of one page needs none. */
function listPager({ T }: Shell, name: string, { items, current, pages, start, total }: ListPage<unknown>): Markup | false {
  if (pages === 1) return false
  const status = `${T('Page')} ${current + 1} / ${pages} · ${start + 1}–${start + items.length} / ${total}`
  return pager(
    status,
    B(`${name}-page-prev`, T('Previous'), { class: 'small', disabled: current === 0 }),
    B(`${name}-page-next`, T('Next'), { class: 'small', disabled: current === pages - 1 }),
  )
}

/** The attribute of a tick box that holds the row's id. */
const tickMark = (name: string) => `data-${name}-check` as const

/** Where a list stands on the screen, or in a dialog that waits. */
export const region = (name: string, place: ParentNode = document) => place.querySelector(`[data-list="${name}"]`)
const suggestions = (name: string) => document.querySelector(`[data-suggestions="${name}"]`)

export function lists(shell: Shell): Listing {
  const { page } = shell
  const ticked = (name: string) => [...(page.ticked[name] ?? [])]
  const typed = (name: string) => page.searches[name] ?? ''

  /** How many rows each list had when it was drawn. */
  const found: Record<string, number> = {}

  function draw(name: string): Markup {
    const { entry, context } = shell.registry.list(name) ?? {}
    if (!entry || !context) throw new Error(`No screen has a list called "${name}".`)
    const ux = context()
    const all = entry.rows(ux, finder(typed(name)))
    const shown = listPage(all, page.listPages[name] ?? (entry.newestLast ? Number.POSITIVE_INFINITY : 0))
    page.listPages[name] = shown.current

    const idOf = (row: unknown) => entry.tick?.(ux, row) || undefined
    const before = page.ticked[name]
    // What has left the list is ticked no more: nobody would see what is done to it.
    if (before?.size) page.ticked[name] = new Set(all.map(idOf).filter(id => id !== undefined && before.has(id)) as string[])
    const isTicked = (id: string) => page.ticked[name]?.has(id) ?? false
    const boxes: TickBoxes = {
      one: (id, label) => html`<input type="checkbox"${attributes({ [tickMark(name)]: id, 'aria-label': label, checked: isTicked(id) })}>`,
      all(label) {
        const ids = shown.items.map(idOf).filter(id => id !== undefined)
        const count = ids.filter(isTicked).length
        const marks = {
          checked: count > 0 && count === ids.length,
          'data-partly': count > 0 && count < ids.length,
          disabled: ids.length === 0,
        }
        return html`<input type="checkbox"${attributes({ [tickMark(name)]: '', 'aria-label': label, ...marks })}>`
      },
    }
    const rows = entry.draw(ux, shown.items, boxes)
    found[name] = all.length
    return html`${entry.batch?.(ux, ticked(name))}${rows}${listPager(shell, name, shown)}`
  }

  const suggest = (name: string) => {
    const { entry, context } = shell.registry.list(name) ?? {}
    return html`${context && entry?.suggest?.(context(), typed(name))}`
  }

  function redraw(name: string) {
    renewPart(region(name), draw(name))
    shell.listsDrawn()
  }

  return {
    list: name => html`<div class="stack" data-list="${name}">${draw(name)}</div>`,
    search: name => ({
      type: 'search',
      value: typed(name),
      autocomplete: 'off',
      'data-search': name,
      'aria-describedby': shell.registry.list(name)?.entry.suggest && `${name}-suggestions`,
    }),
    suggestions: name => html`<span class="row" id="${name}-suggestions" data-suggestions="${name}">${suggest(name)}</span>`,
    ticked,
    tick(name, ids) {
      page.ticked[name] = new Set(ids)
      redraw(name)
    },
    untick: name => page.ticked[name]?.clear(),
    renewList(name) {
      page.listPages[name] = 0
      redraw(name)
    },
    turnList(name, by) {
      page.listPages[name] = (page.listPages[name] ?? 0) + by
      redraw(name)
      const control = region(name)?.querySelector<HTMLElement>(
        ':is(tbody, ul, .ways) :is(input, button):enabled, .folds > details > summary',
      )
      // Amounts alone have nothing to press: reading goes on in the first row.
      const row = control ? null : region(name)?.querySelector<HTMLElement>('.sums > div')
      row?.setAttribute('tabindex', '-1')
      for (const next of [control, row]) next?.focus()
    },
    searchList(name, text) {
      page.searches[name] = text
      page.ticked[name]?.clear()
      shell.renewList(name)
      shell.sayFound(name)
      renewPart(suggestions(name), suggest(name))
    },
    sayFound: name => shell.say(`${shell.T('Search results')}: ${found[name]}`),
    tickRow(name, box) {
      const ids = (page.ticked[name] ??= new Set())
      const idOf = (box: Element) => box.getAttribute(tickMark(name)) ?? ''
      // The box of all has no id of its own.
      const boxes = idOf(box) ? [box] : [...(region(name)?.querySelectorAll(`[${tickMark(name)}]:not([${tickMark(name)}=""])`) ?? [])]
      for (const id of boxes.map(idOf)) {
        if (box.checked) ids.add(id)
        else ids.delete(id)
      }
      const { top } = box.getBoundingClientRect()
      redraw(name)
      // What can be done with it appears above the list. The row stays under the pointer, or the next click would hit another one.
      const drawn = region(name)?.querySelector(`main [${tickMark(name)}="${CSS.escape(idOf(box))}"]`)
      if (drawn) scrollBy(0, drawn.getBoundingClientRect().top - top)
    },
    listsDrawn() {
      for (const box of document.querySelectorAll<HTMLInputElement>('[data-partly]')) box.indeterminate = true
    },
  }
}

const turns = (name: string, by: 1 | -1): Action<Shell> => ({ atOnce: true, do: ({ turnList }) => turnList(name, by) })

/** The buttons that turn the pages of these lists. */
export const turning = (names: readonly string[]) =>
  Object.fromEntries(
    names.flatMap(name => [[`${name}-page-prev`, turns(name, -1)] as const, [`${name}-page-next`, turns(name, 1)] as const]),
  )

/** Whether the field belongs to a list: its search, or the tick box of a row. */
export function fieldOfList({ searchList, tickRow }: Shell, kind: 'input' | 'change', field: Field): boolean {
  const { search } = field.dataset
  if (search && kind === 'input') searchList(search, field.value)
  const list = field.closest<HTMLElement>('[data-list]')?.dataset['list']
  const isBox = list !== undefined && field.hasAttribute(tickMark(list))
  if (isBox && kind === 'change') tickRow(list, field as HTMLInputElement)
  return Boolean(search) || isBox
}
