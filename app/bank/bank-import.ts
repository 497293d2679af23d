import { inThread } from '../thread.ts'
import type * as pdf from './pdf-statement.ts'
import type { Statement } from './statement-row.ts'

export { parsePDFPages, type StatementOptions } from './pdf-statement.ts'

interface Reading {
  signal?: AbortSignal
  progress?: (at: { page: number; pages: number }) => void
}

/** Reads the payments of a statement from the text layer of its PDF. */
export const readPDF = (bytes: Uint8Array, options: pdf.StatementOptions = {}, { signal, progress }: Reading = {}): Promise<Statement> =>
  inThread<typeof pdf.readPDF>(new URL('./pdf-statement.ts', import.meta.url), 'readPDF', [bytes, options], {
    ...(signal && { signal }),
    ...(progress && { progress: at => progress(at as { page: number; pages: number }) }),
  })
