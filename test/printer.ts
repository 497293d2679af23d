import { chmodSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { homeFolder } from './home.ts'

export const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/** What a PDF says, with single spaces. */
export async function wordsOf(pdf: Uint8Array): Promise<string> {
  const file = await getDocument({ data: Uint8Array.from(pdf), verbosity: 0 }).promise
  const pages = Array.from({ length: file.numPages }, async (_, i) => (await (await file.getPage(i + 1)).getTextContent()).items)
  const texts = (await Promise.all(pages)).flat().map(item => ('str' in item ? item.str : ''))
  return texts.join(' ').replaceAll(/\s+/g, ' ')
}

/** A home folder with `logo.png` in it, and the printer "Office", whose paper lands there as `paper.pdf`. */
export function homeWithPrinter() {
  const home = homeFolder()
  writeFileSync(join(home, 'logo.png'), Buffer.from(PIXEL, 'base64'))
  // Stand in for the system's printing.
  const [printers, printer] = ['lpstat', 'lp'].map(name => join(home, name)) as [string, string]
  writeFileSync(printers, '#!/bin/sh\necho Office\n')
  writeFileSync(printer, `#!/bin/sh\ncat > '${join(home, 'paper.pdf')}'\n`)
  for (const file of [printers, printer]) chmodSync(file, 0o755)
  return { home, env: { HOME: home, PATH: `${home}:${process.env['PATH']}` } }
}
