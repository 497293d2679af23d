import { HEADINGS, TEXT } from './columns.ts'
import type { Line, Word } from './pdf-lines.ts'

export type Column = 'date' | 'in' | 'out' | 'amount' | 'balance' | 'description' | 'reference' | 'type'

/** A statement on paper has no columns for what was billed, or for the net of a fee: "Total" and "Net" stand elsewhere on it. */
const NAMES: Record<Column, readonly string[]> = {
  date: HEADINGS.date,
  in: HEADINGS.in,
  out: HEADINGS.out,
  amount: ['amount', 'value', 'transaction amount'],
  balance: HEADINGS.balance,
  description: [...TEXT, 'merchant', 'counter party'],
  reference: ['reference', 'ref'],
  type: ['type', 'transaction type', 'payment type', 'subcategory'],
}
const KINDS = new Map(Object.entries(NAMES).flatMap(([kind, texts]) => texts.map(text => [text, kind as Column] as const)))
const LONGEST = 5

export interface Heading {
  /** `other` is a heading that nobody knows. */
  kind: Column | 'other'
  x: number
  right: number
  /** Where its amounts end, if they stand below each other. */
  end?: number
  /** What it holds was found out from the other columns. */
  isGuessed?: true
}

const plain = (words: readonly Word[]) =>
  words
    .map(({ text }) => text)
    .join(' ')
    .toLowerCase()
    .replaceAll(/[^a-z ]|\b(?:gbp|sterling)\b/g, '')
    .replaceAll(/ +/g, ' ')
    .trim()

/** Whether two words are as far apart as columns are: "Transaction" and "Amount" may be one heading or two. */
const isApart = (left: Word, right: Word) => right.x - left.right > 0.5 * Math.max(left.right - left.x, right.right - right.x)

/** The known headings among words, the longer ones first: "Paid in" is one heading, not the word "in". */
function known(words: readonly Word[]): Heading[] {
  const found: Heading[] = []
  for (let i = 0; i < words.length; i++) {
    for (let length = Math.min(LONGEST, words.length - i); length > 0; length--) {
      const phrase = words.slice(i, i + length)
      if (phrase.some((word, j) => j > 0 && isApart(phrase[j - 1]!, word))) continue
      const kind = KINDS.get(plain(phrase))
      // "(GBP) Amount (GBP) Balance" are two.
      const isPast = phrase.length > 1 && [phrase[0]!, phrase.at(-1)!].every(word => plain([word]) === '')
      if (!kind || isPast) continue
      found.push({ kind, x: phrase[0]!.x, right: phrase.at(-1)!.right })
      i += length - 1
      break
    }
  }
  return found
}

/** The same, with those that nobody knows between them. */
function all(words: readonly Word[]): Heading[] {
  const headings = known(words)
  const others: Heading[] = []
  let last: Word | undefined
  for (const word of words) {
    if (!/\p{L}/u.test(word.text) || headings.some(({ x, right }) => word.x < right && x < word.right)) last = undefined
    else {
      if (last && !isApart(last, word)) others.at(-1)!.right = word.right
      else others.push({ kind: 'other', x: word.x, right: word.right })
      last = word
    }
  }
  // "End balance" and "Your deposit" may stand beside the table, at the height of its headings.
  const isIn = (word: Word, among: readonly Heading[]) => among.some(({ x, right }) => word.x >= x && word.right <= right)
  const isPart = (heading: Heading) =>
    words.some((word, i) => {
      const next = words[i + 1]
      // Narrow columns may stand close to each other: "Cheque no" and "Withdrawal".
      if (!next || next.x - word.right > (1.3 * (word.right - word.x)) / word.text.length) return false
      return (isIn(word, [heading]) && isIn(next, others)) || (isIn(word, others) && isIn(next, [heading]))
    })
  const clean = headings.filter(heading => !PAID.has(heading.kind) || !isPart(heading))
  const own = isTable(clean) ? clean : headings
  // A payment has one amount, or one on either side; what repeats it stands further right.
  const first = own.find(({ kind }) => PAID.has(kind))
  const kept = own.filter(heading => {
    const isFirst = own.find(({ kind }) => kind === heading.kind) === heading
    if (!PAID.has(heading.kind)) return heading.kind !== 'balance' || isFirst
    return isFirst && (first!.kind === 'amount') === (heading.kind === 'amount')
  })
  const rest = headings.filter(heading => !kept.includes(heading)).map(heading => ({ ...heading, kind: 'other' as const }))
  return [...kept, ...rest, ...others].toSorted((a, b) => a.x - b.x)
}
const PAID = new Set<string>(['in', 'out', 'amount'])

/** A sign belongs to its word, so that "Paid" may stand above either of "out (£)". */
const withSigns = (words: readonly Word[]): Word[] =>
  words.reduce<Word[]>((all, word) => {
    const last = all.at(-1)
    const isSign = last && !isApart(last, word) && [last, word].some(({ text }) => !/\p{L}/u.test(text))
    return isSign ? all.with(all.length - 1, { text: `${last.text} ${word.text}`, x: last.x, right: word.right }) : [...all, word]
  }, [])

/** A word over another one is read before it: "Paid" above "out". */
function stacked(upper: Line, lower: Line): Word[] {
  const free = new Set(withSigns(lower.words))
  const joined = withSigns(upper.words).map(word => {
    const below = [...free].find(other => other.x < word.right && word.x < other.right)
    if (!below) return word
    free.delete(below)
    return { text: `${word.text} ${below.text}`, x: Math.min(word.x, below.x), right: Math.max(word.right, below.right) }
  })
  return [...joined, ...free].toSorted((a, b) => a.x - b.x)
}

const isTable = (headings: readonly Heading[]) => {
  const has = (...kinds: Heading['kind'][]) => headings.some(({ kind }) => kinds.includes(kind))
  return has('date') && has('in', 'out', 'amount')
}

/** "Statement date" may stand right above headings that lack nothing, and over more than one of them or between two. */
const isPartOf = (upper: Line, lower: Line) =>
  !isTable(known(lower.words)) || upper.words.every(word => lower.words.some(({ x, right }) => x < word.right && word.x < right))

/** The headings of a table if it begins on this line, and how many lines they take. */
export function headingsAt(lines: readonly Line[], at: number): { headings: Heading[]; lines: number } | undefined {
  const [line, next] = [lines[at], lines[at + 1]]
  if (!line) return undefined
  const alone = known(line.words)
  const both = next && !/\d/.test(line.text + next.text) && isPartOf(line, next) ? known(stacked(line, next)) : []
  // Only words that are no headings by themselves make the line below part of them.
  const dates = (headings: readonly Heading[]) => headings.filter(({ kind }) => kind === 'date').length
  const isFuller = both.length > alone.length || (both.length === alone.length && dates(both) > dates(alone))
  const isKept = alone.every(({ kind }) => both.some(heading => heading.kind === kind))
  // The name of the file may stand above a heading, too, and would take that away.
  const below = next ? known(next.words) : []
  const isTitle = isTable(below) && below.length > both.length
  const isStacked = isTable(both) && !isTitle && (!isTable(alone) || (isFuller && isKept))
  if (!isStacked && !isTable(alone)) return undefined
  const headings = all(isStacked ? stacked(line, next!) : line.words)
  // "Bank credit" from R Date.
  const unknown = headings.filter(({ kind }) => kind === 'other').length
  return unknown * 2 < headings.length ? { headings, lines: isStacked ? 2 : 1 } : undefined
}
