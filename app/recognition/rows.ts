import type { RecognisedLine, Region, Segment } from '../shared/document-preview.ts'

/** A piece of text with its place, in fractions of the page; y grows downwards. */
export interface Cell {
  page: number
  text: string
  left: number
  top: number
  right: number
  bottom: number
  height: number
  /** What it was made of. */
  segment: Segment
}
/** The cells of one printed line, from left to right. */
export type Row = readonly Cell[]

/** A text without differences of blanks. */
export const layoutText = (text: string) => text.trim().replaceAll(/\s+/g, ' ')

/** More texts are no invoice, and laying them out would take long. */
const MOST = 2000

function cellOf(segment: Segment): Cell | undefined {
  const text = layoutText(segment.text)
  const corners: Region = segment.region?.length === 4 ? segment.region : []
  const isSound = corners.length === 4 && corners.every(point => point.length === 2 && point.every(value => value >= 0 && value <= 1))
  const [first, second, third] = corners
  if (!text || !isSound || !first || !second || !third) return undefined
  const [left, top] = first
  const [[right], [, bottom]] = [second, third]
  return bottom > top && right > left ? { page: segment.page, text, left, top, right, bottom, height: bottom - top, segment } : undefined
}

/** The printed lines of a page, from top to bottom. */
export function positionedRows(segments: readonly Segment[], page = 1): Row[] {
  const cells = segments.filter(segment => segment.page === page).flatMap(segment => cellOf(segment) ?? [])
  if (cells.length > MOST) return []
  const rows: Cell[][] = []
  for (const cell of cells.toSorted((a, b) => a.bottom - b.bottom || a.left - b.left)) {
    const row = rows.at(-1)
    const [first] = row ?? []
    const isLevel = first && cell.bottom - first.bottom <= Math.min(0.006, 0.35 * Math.min(cell.height, first.height))
    if (row && isLevel) row.push(cell)
    else rows.push([cell])
  }
  return rows.map(row => row.toSorted((a, b) => a.left - b.left))
}

export const bottomOf = ([first]: Row) => first?.bottom ?? 0
export const textOf = (row: Row) => row.map(({ text }) => text).join(' ')
export const composed = (text: string): RecognisedLine => ({ page: 1, text })

const ITEM = /^(?:items?|(?:item |work |service )?description|services?)$/i
const LINE_TOTAL = /^(?:total|amount|line total)(?: ?\(gbp\))?$/i

export const isItemHeading = (text: string) => ITEM.test(text)

/** The columns of a table of items, where a row is its heading. */
export function itemColumns(row: Row): { description: Cell; total: Cell } | undefined {
  const description = row.find(({ text }) => ITEM.test(text))
  const total = description && row.find(({ text, left }) => LINE_TOTAL.test(text) && left >= description.right + 0.09)
  return description && total && { description, total }
}

/** The rows above the items, in which an invoice says whose it is. */
export function aboveItems(rows: readonly Row[]): readonly Row[] {
  const items = rows.findIndex(row => itemColumns(row))
  return items < 0 ? rows : rows.slice(0, items)
}
