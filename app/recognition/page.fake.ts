import { typed } from '../pdf/pdf.fake.ts'
import type { RecognisedLine, Segment } from '../shared/document-preview.ts'
import { positionedRows, textOf } from './rows.ts'

/** Lines of page 1 in order; `2| text` stands on page 2. */
export const lines = (...texts: string[]): RecognisedLine[] =>
  texts.map(text => {
    const [, page = '1', rest = text] = /^(\d+)\| (.*)$/.exec(text) ?? []
    return { page: Number(page), text: rest }
  })

/** The pieces of a page that is typed as it looks, on A4 with 100 characters a line, and its lines as a PDF tells them. */
export function laidOut(page: string) {
  const segments = typed(page).map(([x, y, text]): Segment => {
    const [left, right, top, bottom] = [x / 595, (x + text.length * 5.4) / 595, (y - 9) / 842, y / 842]
    const region = [
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
    ] as const
    return { page: 1, text, region }
  })
  return { lines: lines(...positionedRows(segments).map(textOf)), segments }
}
