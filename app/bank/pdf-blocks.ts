import type { Balance, Found, Title } from './pdf-proof.ts'
import type { Row } from './pdf-rows.ts'
import type { Cells } from './pdf-table.ts'
import type { TextPage } from './pdf-text.ts'
import { asBalance } from './reading.ts'

// Which payment each text belongs to: amounts may stand on the first, the last or any other line of their payments.

/** A line of a payment: perhaps only a part of its text. */
export interface Part {
  is: 'part'
  cells: Cells
  row: Row
  title: Title | undefined
  isTotal: boolean
}
/** Nothing goes on over titles, balances and sums. */
export interface End {
  is: 'end'
  balance?: Balance
  day?: Cells['day']
}

export const hasAmount = ({ amounts }: Cells) => Object.keys(amounts).length > 0
/** A year alone is a heading between payments. */
export const hasText = ({ words, reference }: Cells) => words.length + reference.length > 0

/** The texts from one amount, or from the end of something else, to the next amount. */
interface Run {
  above: Part | undefined
  texts: readonly Part[]
  below: Part
}

/** How far the lines of a run stand apart. Where a page ends among them, or something else stands above, nobody knows. */
function gapsOf({ above, texts, below }: Run): (number | undefined)[] {
  const parts = [above, ...texts, below]
  return [...texts, below].map((lower, i) => parts[i] && distance(parts[i], lower))
}
const distance = (upper: Part, lower: Part) => (upper.row.page === lower.row.page ? upper.row.line.y - lower.row.line.y : undefined)

/** Gaps that differ by less are the same. A scanned page is never quite even. */
const even = ({ page }: Row) => (page.source === 'ocr' ? 0.8 : 0.9)

/** How many of the texts between two amounts belong to the upper one, as days and indents tell it. */
function cutByDay({ texts, below }: Run): number | undefined {
  if (below.cells.day) return texts.length
  const dated = texts.findLastIndex(({ cells }) => cells.day)
  if (dated >= 0) return dated
  // What goes on is indented.
  const starts = [...texts, below].map(({ cells }) => cells.x)
  const [least, most] = [Math.min(...starts), Math.max(...starts)]
  return most - least > below.row.letter ? starts.findLastIndex(x => x - least < below.row.letter) : undefined
}

/** How a statement shows where its payments end. */
interface Manner {
  /** The least gap between two payments, where they stand further apart than their lines. */
  gap: number | undefined
  /** Most amounts stand on the first lines of their payments. */
  isFirst: boolean
  /** The pages on which amounts stand on the last lines of their payments, and on the first ones. */
  last: ReadonlySet<TextPage>
  first: ReadonlySet<TextPage>
}

function mannerOf(runs: readonly Run[]): Manner {
  const widest = runs.flatMap(run => {
    const gaps = gapsOf(run).filter(gap => gap !== undefined)
    if (gaps.length <= run.texts.length) return []
    const most = Math.max(...gaps)
    const [at, ...others] = gaps.flatMap((gap, i) => (gap >= most * even(run.below.row) ? [i] : []))
    return [others.length === 0 ? { gap: most, isAbove: at === run.texts.length } : undefined]
  })
  const clear = widest.filter(gap => gap !== undefined)
  const cuts = runs.map(run => ({ page: run.texts[0]!.row.page, own: cutByDay(run), most: run.texts.length }))
  return {
    gap: clear.length * 2 > widest.length ? Math.min(...clear.map(({ gap }) => gap)) : undefined,
    isFirst: clear.filter(({ isAbove }) => isAbove).length * 2 > clear.length,
    last: new Set(cuts.flatMap(({ page, own, most }) => (own !== undefined && own < most ? [page] : []))),
    first: new Set(cuts.flatMap(({ page, own, most }) => (own === most ? [page] : []))),
  }
}

/** How many of the texts between two amounts belong to the upper one. */
function cut(run: Run, { gap, isFirst, last, first }: Manner): number {
  const { texts, below } = run
  // A payment begins at its day, or right above it.
  const dated = texts.findLastIndex(({ cells }) => cells.day)
  if (dated >= 0 && !below.cells.day) return dated
  if (gap !== undefined) {
    const gaps = gapsOf(run)
    // At the end of a page stands its footer.
    if (isFirst && texts[0]!.row.page !== below.row.page) return texts.length
    const wide = gaps.flatMap((own, i) => (own !== undefined && own >= gap * even(below.row) ? [i] : []))
    // If none is as wide, it is the end of a page.
    const [at, other] = wide.length > 0 ? wide : gaps.flatMap((own, i) => (own === undefined ? [i] : []))
    if (at !== undefined && other === undefined) return at
  }
  const { page } = texts[0]!.row
  return cutByDay(run) ?? (last.has(page) || (last.size > 0 && !first.has(page)) ? 0 : texts.length)
}

const foundOf = (parts: readonly Part[]): Found => {
  const { cells, title, isTotal, row } = parts.at(-1)!
  return {
    day: parts.findLast(({ cells }) => cells.day)?.cells.day,
    amounts: cells.amounts,
    balance: cells.balance ? asBalance(cells.balance) : null,
    words: parts.flatMap(({ cells }) => cells.words),
    reference: parts.flatMap(({ cells }) => cells.reference),
    isUndated: false,
    title,
    isTotal,
    isGuessed: cells.isGuessed,
    page: row.page,
  }
}

/** Puts the lines of each payment together. */
export function joined(lines: readonly (Part | End)[]): (Found | Balance)[] {
  const runs: (Run | (End & { texts: readonly Part[] }))[] = []
  let texts: Part[] = []
  let above: Part | undefined
  for (const line of [...lines, { is: 'end' } as const]) {
    if (line.is === 'part' && !hasAmount(line.cells)) {
      texts.push(line)
      continue
    }
    runs.push(line.is === 'end' ? { ...line, texts } : { above, texts, below: line })
    above = line.is === 'end' ? undefined : line
    texts = []
  }

  const manner = mannerOf(runs.flatMap(run => ('below' in run && run.texts.length > 0 ? [run] : [])))
  const written = lines.flatMap(line => (line.is === 'part' && hasText(line.cells) ? [line] : []))
  const steps = written.slice(1).flatMap((line, i) => distance(written[i]!, line) ?? [])
  const usual = steps.toSorted((a, b) => a - b)[steps.length >> 2] ?? 0
  const near = Math.max(usual * 1.6, (manner.gap ?? 0) * 0.9)

  const found: (Found | Balance)[] = []
  let day: Cells['day']
  let last: { row: Found; part: Part } | undefined
  /** Texts go on with the payment above them as far as they are near. One with a day may be a payment whose amount can't be read. */
  const goOn = (texts: readonly Part[]) => {
    for (const part of texts) {
      const { cells } = part
      if (cells.day) {
        last = { row: foundOf([part]), part }
        // Where its text stands elsewhere, it is about something else, unless a balance follows from it.
        if (hasText(cells) && (!cells.beside || cells.balance)) {
          found.push(last.row)
          day = cells.day
        }
      } else if (last && !cells.beside && (distance(last.part, part) ?? 0) <= near) {
        last.row.words.push(...cells.words)
        last.row.reference.push(...cells.reference)
        if (cells.isCredit && last.row.amounts.amount) last.row.amounts.amount.mark = 'in'
        last = { ...last, part }
      } else last = undefined
    }
  }
  for (const run of runs) {
    if (!('below' in run)) {
      goOn(run.texts)
      last = undefined
      if (run.balance) found.push(run.balance)
      day = run.day ?? day
      continue
    }
    const own = run.texts.length > 0 ? cut(run, manner) : 0
    goOn(run.texts.slice(0, own))
    const parts = [...run.texts.slice(own), run.below]
    const row = foundOf(parts)
    // A day that nobody can read is not that of the payment above.
    if (!row.day && !parts.some(({ cells }) => cells.beside)) Object.assign(row, { day, isUndated: true })
    day = row.day ?? day
    found.push(row)
    last = { row, part: run.below }
  }
  return found
}
