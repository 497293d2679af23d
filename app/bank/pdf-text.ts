import { refusal } from '../shared/refusal.ts'

/** A piece of text on a page: its baseline begins at x, y; y grows upwards. */
export interface TextItem {
  text: string
  x: number
  y: number
  width: number
}

export interface TextPage {
  number: number
  items: TextItem[]
  /** From the text in the file, or recognised in its picture. */
  source: 'native' | 'ocr'
}

interface Limits {
  most: number
  progress: (at: { page: number; pages: number }) => void
}

/** The text layer of a PDF, page by page. Nothing in the file is run or fetched. */
export async function pdfText(bytes: Uint8Array, { most, progress }: Limits): Promise<TextPage[]> {
  const { getDocument, Util } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const loading = getDocument({
    // The library takes the bytes for itself.
    data: Uint8Array.from(bytes),
    disableFontFace: true,
    useSystemFonts: false,
    stopAtErrors: false,
    verbosity: 0,
  })
  const file = await loading.promise.catch((error: Error) => {
    throw error.name === 'PasswordException'
      ? refusal('This PDF asks for a password. Save it without one and choose it again.')
      : refusal('This file is damaged or is not a PDF.')
  })
  if (file.numPages > most) throw refusal('Statement PDF exceeds 100 pages.')

  const pages: TextPage[] = []
  for (let number = 1; number <= file.numPages; number++) {
    progress({ page: number, pages: file.numPages })
    const page = await file.getPage(number)
    const { transform, height } = page.getViewport({ scale: 1 })
    const { items } = await page.getTextContent()
    const placed = items.flatMap(item => {
      if (!('str' in item) || item.str.trim() === '') return []
      const [a = 0, b = 0, , , x = 0, y = 0] = Util.transform(transform, item.transform) as number[]
      // Labels for screen readers are too small to be seen.
      const isHidden = Math.hypot(a, b) < 1 && item.width < item.str.length * 0.5
      // What runs up or down the margin belongs to no line.
      return isHidden || Math.abs(b) > Math.abs(a) ? [] : [{ text: item.str, x, y: height - y, width: item.width }]
    })
    pages.push({ number, items: placed, source: 'native' })
    page.cleanup()
  }
  await loading.destroy()
  return pages
}
