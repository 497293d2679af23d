import { HEADINGS, TEXT } from './columns.ts'
import type { Line, Word } from './pdf-lines.ts'

export type Column = 'date' | 'in' | 'out' | 'amount' | 'balance' | 'description' | 'reference' | 'type'

/** A statement on paper has no columns for what was billed, or for the net of a fee: "Total" and "Net" stand elsewhere on it. */
const NAMES: Record<Column, readonly string[]> = {
  date: HEADINGS.date,
  in: HEADINGS.in,
  out: [...HEADINGS.out, 'purchases'],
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
  // On an account they went out, but beside "Purchases" they are those to a card.
  const isCard = words.some(({ text }) => /^purchases\b/i.test(text))
  for (let i = 0; i < words.length; i++) {
    for (let length = Math.min(LONGEST, words.length - i); length > 0; length--) {
      const phrase = words.slice(i, i + length)
      const name = plain(phrase)
      const kind = isCard && name === 'payments' ? 'in' : KINDS.get(name)
      if (!kind) continue
      found.push({ kind, x: phrase[0]!.x, right: phrase.at(-1)!.right })
      i += length - 1
      break
    }
  }
  return found
}

/** All headings among words, also those that nobody knows. */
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
  return [...headings, ...others].toSorted((a, b) => a.x - b.x)
}

/** A word over another one is read before it: "Paid" above "out". */
function stacked(upper: Line, lower: Line): Word[] {
  const free = new Set(lower.words)
  const joined = upper.words.map(word => {
    const below = [...free].find(other => other.x < word.right && word.x < other.right)
    if (!below) return word
    free.delete(below)
    return { text: `${word.text} ${below.text}`, x: Math.min(word.x, below.x), right: Math.max(word.right, below.right) }
  })
  return [...joined, ...free].toSorted((a, b) => a.x - b.x)
}

const isTable = (headings: readonly Heading[]) => {
  const has = (...kinds: Heading['kind'][]) => headings.some(({ kind }) => kinds.includes(kind))
  // Some banks have no column for days: these stand above their payments, or below each.
  return has('date') ? has('in', 'out', 'amount') : has('description') && has('in') && has('out')
}

/** The headings of a table if it begins on this line, and how many lines they take. */
export function headingsAt(lines: readonly Line[], at: number): { headings: Heading[]; lines: number } | undefined {
  const [line, next] = [lines[at], lines[at + 1]]
  if (!line) return undefined
  const isOver = (word: Word) => next?.words.some(({ x, right }) => x < word.right && word.x < right) === true
  const both = next && !/\d/.test(line.text + next.text) && line.words.some(isOver) ? stacked(line, next) : []
  const worth = (words: readonly Word[]) => {
    const headings = known(words)
    // "Payments -" twice is half of "Payments - out" and "Payments - in".
    const kinds = new Set(headings.map(({ kind }) => kind)).size
    return isTable(headings) ? kinds : 0
  }
  const [own, below, together] = [worth(line.words), worth(next?.words ?? []), worth(both)]
  // Right above headings that lack nothing there may be "Statement date", or the name of the file.
  const isStacked = together > own && (together > below || (together === below && line.words.every(isOver)))
  if (!isStacked && (own === 0 || own < below)) return undefined
  return { headings: all(isStacked ? both : line.words), lines: isStacked ? 2 : 1 }
}
