import { inThread } from '../threads/thread.ts'
import type * as pdf from './pdf-statement.ts'
import type { Statement } from './statement-row.ts'

interface Reading {
  signal?: AbortSignal
  progress?: (at: { page: number; pages: number }) => void
}

/** Reads the payments of a statement from the text layer of its PDF, in a thread of its own. */
export const readPDF = (bytes: Uint8Array, options: pdf.StatementOptions = {}, { signal, progress }: Reading = {}): Promise<Statement> =>
  inThread<typeof pdf.readPDF>(new URL('./pdf-statement.ts', import.meta.url), 'readPDF', [bytes, options], {
    ...(signal && { signal }),
    ...(progress && { progress: at => progress(at as { page: number; pages: number }) }),
  })
