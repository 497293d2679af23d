import type { Segment } from '../shared/document-preview.ts'
import { layoutText } from './labels.ts'

/** A text on a page. All places are fractions of the page; y grows downwards. */
export interface Cell {
  page: number
  text: string
  left: number
  right: number
  top: number
  bottom: number
  height: number
  /** Whether the text before it goes on here: programs begin a new one where the font changes, or anywhere else. */
  isMore: boolean
  segment: Segment
}
export type Row = readonly Cell[]

/** A page with more texts than this is no invoice that could be understood by its places. */
const MOST_CELLS = 2000

/** The printed lines of a page, each from left to right. */
export function positionedRows(segments: readonly Segment[], page = 1): Row[] {
  const cells = segments.flatMap(segment => (segment.page === page ? toCell(segment) : []))
  if (cells.length > MOST_CELLS) return []
  cells.sort((a, b) => a.bottom - b.bottom || a.left - b.left)
  const rows: Cell[][] = []
  for (const cell of cells) {
    const first = rows.at(-1)?.[0]
    if (first && cell.bottom - first.bottom <= Math.min(0.006, 0.35 * Math.min(first.height, cell.height))) rows.at(-1)!.push(cell)
    else rows.push([cell])
  }
  const near = new Map<Cell, Cell>()
  for (const row of rows) {
    row.sort((a, b) => a.left - b.left)
    for (const [i, cell] of row.entries()) if (row[i - 1] && isNear(row[i - 1]!, cell)) near.set(cell, row[i - 1]!)
  }
  const others = cells.filter(cell => !near.has(cell))
  // What begins where others do, above or below, stands in a column of its own, however near the one before it ends.
  for (const [cell, last] of near) cell.isMore = last.text.endsWith(':') || !others.some(other => isInColumn(cell, other))
  return rows
}

/** Whether two texts are less than the height of a letter apart, which is a fraction of the longer side of the page, and as large. */
function isNear(last: Cell, next: Cell): boolean {
  const [lower, higher] = [Math.min(last.height, next.height), Math.max(last.height, next.height)]
  const gap = next.left - last.right
  return gap < 0.85 * lower && gap > -0.5 * lower && higher < 1.4 * lower
}

function isInColumn(cell: Cell, other: Cell): boolean {
  const apart = Math.abs(other.bottom - cell.bottom)
  return Math.abs(other.left - cell.left) < 0.001 && apart > 0.5 * cell.height && apart < 3 * cell.height
}

function toCell(segment: Segment): Cell[] {
  const { page, region } = segment
  const text = layoutText(segment.text)
  if (!text || region?.length !== 4 || !region.flat().every(part => part >= 0 && part <= 1)) return []
  const [[left, top], [right], [, bottom]] = region as [Point, Point, Point, Point]
  return bottom > top && right > left ? [{ page, text, left, right, top, bottom, height: bottom - top, isMore: false, segment }] : []
}
type Point = readonly [x: number, y: number]

/** Where a row stands, which is where its first text does. */
export const bottomOf = (row: Row): number => row[0]?.bottom ?? 0

export const textOf = (row: Row): string => row.map(({ text }) => text).join(' ')

/** Texts side by side that belong together. */
const MOST_JOINED = 6

/** What a file may hold as one line: any texts of a row that follow each other. */
export const runsOf = (row: Row): string[] =>
  row.flatMap((_, from) => row.slice(from + 1, from + MOST_JOINED).map((_, i) => textOf(row.slice(from, from + i + 2))))

/** A row where texts that go on in the next one are whole. */
export function phrasesOf(row: Row): Row {
  const phrases: Cell[] = []
  for (const cell of row) {
    const last = phrases.at(-1)
    if (last && cell.isMore) phrases[phrases.length - 1] = { ...last, text: `${last.text} ${cell.text}`, right: cell.right }
    else phrases.push(cell)
  }
  return phrases
}
