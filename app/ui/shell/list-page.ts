import { B, pager } from '../../shared/builders.ts'
import type { Markup } from '../../shared/markup.ts'
import type { Shell } from './shell.ts'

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

/** Turns the pages of a list, by actions that begin with its name. A list of one page needs none. */
export function listPager(
  { T }: Shell,
  list: 'doc' | 'client',
  { items, current, pages, start, total }: ListPage<unknown>,
): Markup | false {
  if (pages === 1) return false
  const status = `${T('Page')} ${current + 1} / ${pages} · ${start + 1}–${start + items.length} / ${total}`
  return pager(
    status,
    B(`${list}-page-prev`, T('Previous'), { class: 'small', disabled: current === 0 }),
    B(`${list}-page-next`, T('Next'), { class: 'small', disabled: current === pages - 1 }),
  )
}
