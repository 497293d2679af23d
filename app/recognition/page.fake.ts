import type { RecognisedLine, Segment } from '../shared/document-preview.ts'

/** Lines of page 1 in order; `2| text` stands on page 2. */
export const lines = (...texts: string[]): RecognisedLine[] =>
  texts.map(text => {
    const [, page = '1', rest = text] = /^(\d+)\| (.*)$/.exec(text) ?? []
    return { page: Number(page), text: rest }
  })

/** A text in 10 points where it would stand on a sheet of A4: x and y of its baseline in points from the top left corner. */
export function placed(x: number, y: number, text: string, page = 1): Segment {
  const [left, right, top, bottom] = [x / 595, (x + text.length * 5) / 595, (y - 10) / 842, y / 842]
  const region = [
    [left, top],
    [right, top],
    [right, bottom],
    [left, bottom],
  ] as const
  return { page, text, region }
}

/** Texts with their places, and the lines that they would be read as: those of one height side by side. */
export function laidOut(...texts: [x: number, y: number, text: string][]) {
  const segments = texts.map(text => placed(...text))
  const heights = [...new Set(texts.map(([, y]) => y))].toSorted((a, b) => a - b)
  const read = heights.map(height =>
    texts
      .filter(([, y]) => y === height)
      .toSorted(([a], [b]) => a - b)
      .map(([, , text]) => text)
      .join(' '),
  )
  return { lines: lines(...read), segments }
}
