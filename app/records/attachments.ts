import { detect } from '../shared/document-mime.ts'
import type { Attachment, BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import * as context from './attachment-context.ts'
import { fromBase64, type Unchecked } from './values.ts'

/** The bytes of a stored original, whether they stand in the records or in their store. */
export function decode(data: unknown, limit: number): Uint8Array {
  if (context.candidate(data)) return context.read(data, limit)
  const file = typeof data === 'string' && data && fromBase64(data, limit)
  if (!file) throw refusal('Attachment is invalid or exceeds the safe file limit.')
  return file
}

const ABSENT = ['LOCAL_OBJECT_UNAVAILABLE', 'LOCAL_OBJECT_MISSING', 'LOCAL_OBJECT_INTEGRITY']
const NOTE = 'This original was missing or damaged on the computer that made this archive. Its record is complete.\n'

/** A file for an archive of many. One original that isn't at hand must not keep back all others: a note takes its place. */
export function fileOrNote(name: string, read: () => Uint8Array): [name: string, content: Uint8Array] {
  try {
    return [name, read()]
  } catch (error) {
    if (!ABSENT.includes((error as { code?: string }).code ?? '')) throw error
    return [`${name}.missing.txt`, Buffer.from(NOTE)]
  }
}

/** The size of an expense's receipt, once it is known to be what it says. */
export function receipt(attachment: Unchecked<Attachment>): number {
  const { name, type, data } = attachment ?? {}
  if (typeof name !== 'string' || !name.trim() || name.length > 255) throw refusal('Invalid receipt name.')
  if (context.candidate(data)) return context.verify(data, LIMITS.receipt, String(type))
  const file = decode(data, LIMITS.receipt)
  if (detect(file) !== type) throw refusal('Receipt contents do not match the PDF/image type.')
  return file.length
}

const DATA_ADDRESS = /^data:(image\/(?:png|jpeg|webp));base64,/

export function logo(value: unknown): void {
  if (value === undefined || value === null || value === '') return
  const [start, type] = (typeof value === 'string' && DATA_ADDRESS.exec(value)) || []
  if (!start || detect(decode((value as string).slice(start.length), LIMITS.logo)) !== type) {
    throw refusal('Logo must be a PNG, JPEG or WebP image below 2 MiB.')
  }
}

/** Throws the first receipt or logo that isn't what it should be. */
export function validate({ expenses, company, documents }: BusinessRecords): true {
  for (const { attachment } of expenses) if (attachment) receipt(attachment)

  // Every document has a copy of the logo, nearly always the same one.
  const logos = new Set<unknown>([company.logo])
  for (const document of documents) logos.add(document.company.logo).add(document.issuedSnapshot?.company.logo)
  logos.forEach(logo)
  return true
}
