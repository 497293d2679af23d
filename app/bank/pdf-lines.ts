import { isOneWord } from '../pdf/words.ts'
import type { TextItem } from './pdf-text.ts'
import { printedDay } from './reading.ts'

export interface Word {
  text: string
  x: number
  right: number
}

export interface Line {
  words: Word[]
  y: number
  text: string
}

/**
 * The lines of a page from top to bottom. Pages come in points, or on a grid of 1,000 by 1,000 from a scanner: so what counts as near
 * is measured in the width of a letter.
 */
export function linesOf(items: readonly TextItem[]): { lines: Line[]; letter: number } {
  const widths = items.flatMap(({ text, width }) => (text.length > 1 && width > 0 ? [width / text.length] : [])).toSorted((a, b) => a - b)
  const letter = widths[widths.length >> 1] ?? 5
  const lines: { words: Word[]; y: number }[] = []
  for (const item of items.toSorted((a, b) => b.y - a.y)) {
    let line = lines.at(-1)
    if (!line || line.y - item.y > letter * 0.6) lines.push((line = { words: [], y: item.y }))
    line.words.push(...wordsOf(item))
  }
  const isReadAloud = lines.some(({ words }) => words.some(isBlank))
  const sorted = lines.map(({ words, y }) => ({
    y,
    words: whole(
      (isReadAloud ? words.flatMap(asSeen) : words).toSorted((a, b) => a.x - b.x),
      letter,
    ),
  }))
  for (const [i, { words }] of sorted.entries()) joinDay(words, sorted[i + 1]?.words)
  return { letter, lines: sorted.flatMap(line => (line.words.length > 0 ? [{ ...line, text: textOf(line.words) }] : [])) }
}

export const textOf = (words: readonly Word[]) => words.map(({ text }) => text).join(' ')

/** Where the column of days is narrow, "Nov" stands below "02". */
function joinDay([day, next]: readonly Word[], below: Word[] = []): void {
  const [month] = below
  if (!day || !month || !/^\d\d?$/.test(day.text) || Math.abs(day.x - month.x) >= 1) return
  const isMonth = (word: Word | undefined) => /^[a-z]/i.test(word?.text ?? '') && printedDay(`${day.text} ${word?.text}`) !== undefined
  if (isMonth(month) && !isMonth(next)) day.text += ` ${below.shift()!.text}`
}

// Some statements are made to be read aloud, too: their empty cells say "blank", and a full stop ends every cell.
const isBlank = ({ text }: Word) => /^blank\.$/i.test(text)
const asSeen = (word: Word): Word[] => (isBlank(word) ? [] : [{ ...word, text: word.text.replace(/(?<=.)\.$/, '') }])

/** Puts words together that a font draws in parts. */
function whole(words: readonly Word[], letter: number): Word[] {
  const result: Word[] = []
  for (const word of words) {
    const last = result.at(-1)
    const goesOn = last && Math.abs(word.x - last.right) < letter * 0.1 && isOneWord(last.text, word.text)
    if (goesOn) result[result.length - 1] = { text: last.text + word.text, x: last.x, right: word.right }
    else result.push(word)
  }
  return result
}

/** Some files hold a whole line as one text: its words stand where their letters do. */
function wordsOf({ text, x, width }: TextItem): Word[] {
  const letter = width / text.length
  return [...text.matchAll(/\S+/g)].map(({ 0: word, index }) => ({
    text: word,
    x: x + index * letter,
    right: x + (index + word.length) * letter,
  }))
}
