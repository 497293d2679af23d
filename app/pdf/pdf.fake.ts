/** A text and where it begins, in points from the top left corner; its letters are 9 points high. */
type Placed = readonly [x: number, y: number, text: string, size?: number]

/** A PDF with texts in a fixed-width font for tests: `pdf([[[40, 60, 'Date'], …]])`, a list a page. */
export function pdf(pages: readonly (readonly Placed[])[]): Buffer {
  const plain = (text: string) => text.replaceAll(/[\\()]/g, '\\$&')
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, i) => `${4 + i * 2} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Courier /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((texts, i) => {
      const content = texts.map(([x, y, text, size = 9]) => `BT /F ${size} Tf 1 0 0 1 ${x} ${842 - y} Tm (${plain(text)}) Tj ET`).join('\n')
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${5 + i * 2} 0 R /Resources << /Font << /F 3 0 R >> >> >>`,
        `<< /Length ${Buffer.byteLength(content, 'latin1')} >>\nstream\n${content}\nendstream`,
      ]
    }),
  ]
  let text = '%PDF-1.4\n'
  const starts = objects.map((object, i) => {
    const start = text.length
    text += `${i + 1} 0 obj\n${object}\nendobj\n`
    return start
  })
  const table = starts.map(start => `${String(start).padStart(10, '0')} 00000 n \n`).join('')
  text += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`
  return Buffer.from(text, 'latin1')
}

/** Lines of text as they would be typed, each character in its place. */
export const typed = (lines: string): Placed[] =>
  lines
    .replace(/^\n/, '')
    .split('\n')
    .flatMap((line, i) => [...line.matchAll(/\S+(?: \S+)*/g)].map(({ 0: text, index }): Placed => [30 + index * 5.4, 60 + i * 12, text]))
