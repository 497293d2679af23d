import type { PdfPagesGiven } from '../messages.ts'

/** Draws each page of a PDF as a picture, fine enough for paper. */
export default async function pages({ file, assets, dotsPerInch }: PdfPagesGiven) {
  // The library's worker does its part in the page's own thread.
  Object.assign(globalThis, { pdfjsWorker: (await import(`${assets}pdf.worker.min.mjs`)) as unknown })
  const { getDocument } = (await import(`${assets}pdf.min.mjs`)) as typeof import('pdfjs-dist')
  const { promise } = getDocument({
    data: Uint8Array.fromBase64(file),
    standardFontDataUrl: `${assets}standard_fonts/`,
    cMapUrl: `${assets}cmaps/`,
    cMapPacked: true,
    wasmUrl: `${assets}wasm/`,
  })
  const pdf = await promise
  const pictures: string[] = []
  for (let number = 1; number <= pdf.numPages; number++) {
    const page = await pdf.getPage(number)
    const viewport = page.getViewport({ scale: dotsPerInch / 72 })
    const canvas = new OffscreenCanvas(Math.round(viewport.width), Math.round(viewport.height))
    await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport, intent: 'print' }).promise
    const picture = await canvas.convertToBlob()
    pictures.push(new Uint8Array(await picture.arrayBuffer()).toBase64())
  }
  return pictures
}
