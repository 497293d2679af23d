import { hash } from 'node:crypto'
import { decode } from '../records/attachments.ts'
import { typeOf } from '../shared/document-mime.ts'
import type { OldInvoice } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** The largest original, in bytes. */
export const PDF_LIMIT = 2_000_000

/** The stored PDF of an old invoice, proven to be the one that was saved. Whoever gets the bytes owns them. */
export function originalBytes({ data, size, sha256 }: NonNullable<OldInvoice['original']>): Uint8Array {
  const bytes = decode(data, PDF_LIMIT)
  if (bytes.length === size && hash('sha256', bytes) === sha256 && typeOf(bytes) === 'application/pdf') return bytes
  bytes.fill(0)
  throw refusal('The original PDF did not pass its integrity check.', 'HISTORICAL_RECEIVABLES_INVALID')
}

/** What a PDF is called beside its invoice: a name that every system takes, still ending in ".pdf" where it had to be cut. */
export function originalName(path: string): string {
  const name = (path.split(/[/\\]/).at(-1) ?? '').trim().replace(/[<>:"/\\|?*\p{Cc}\p{Cf}]/gu, '_')
  // A name can't be its ending alone, and Windows takes "con.pdf" for a device.
  const usable = name.replace(/^(?=\.pdf$|(?:con|prn|aux|nul|com\d|lpt\d)\.)/i, '_')
  return usable.length > 200 ? `${usable.slice(0, 196)}.pdf` : usable
}
