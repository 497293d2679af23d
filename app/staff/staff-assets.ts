import { now } from '../shared/business-date.ts'
import { detect } from '../shared/document-mime.ts'
import type { Worker, WorkerAttachment } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import * as context from '../records/attachment-context.ts'
import { decode } from '../records/attachments.ts'
import { id, text } from '../records/helpers.ts'
import { freeze, isLasting } from '../records/lasting.ts'
import { isList, isNew, isText, isWhole, type Unchecked } from '../records/values.ts'

// The photo and the private documents of a worker. They lie in the records like everything else, and no screen gets their bytes.

export const MAX_FILE = LIMITS.workerDocument
export const MAX_TOTAL = 4 * MAX_FILE
const MOST = 20

const limitOf = (photo: boolean) => (photo ? LIMITS.photo : MAX_FILE)
export const tooLarge = (photo: boolean) => refusal(photo ? 'Use a photo below 1 MB.' : 'Use a document below 5 MB.')

/** A chosen file as the records keep it. What it is its bytes tell, never its name. */
export function asset(file: Uint8Array, name: string, photo: boolean): WorkerAttachment {
  if (file.length === 0 || file.length > limitOf(photo)) throw tooLarge(photo)
  const type = detect(file)
  if (photo && type === 'application/pdf') throw refusal('Use PNG, JPEG or WebP for the photo.')
  const data = Buffer.from(file).toString('base64')
  return { id: id(), name: text(name, 200), type, size: file.length, data, addedAt: now().toISOString() }
}

export function attach(worker: Worker, item: WorkerAttachment, photo: boolean): void {
  if (photo) {
    worker.photo = item
    return
  }
  const documents = worker.documents ?? []
  if (documents.length >= MOST) throw refusal('Maximum 20 documents per worker.')
  if (sizeOf([...documents, item]) > MAX_TOTAL) throw refusal('Worker documents must total no more than 20 MB.')
  worker.documents = [...documents, item]
}

const sizeOf = (items: readonly WorkerAttachment[]) => items.reduce((sum, { size }) => sum + size, 0)

/** Throws unless the photo and documents of a worker are what they say. */
export function validate({ photo, documents = [] }: Worker): true {
  if (photo) check(photo, true)
  if (!isList(documents, MOST)) throw refusal('Invalid worker documents.')
  const ids = new Set<unknown>()
  for (const document of documents) {
    check(document, false)
    if (!isNew(document.id, ids)) throw refusal('Duplicate worker document.')
  }
  if (sizeOf(documents) > MAX_TOTAL) throw refusal('Worker documents exceed storage limit.')
  return true
}

const BASE64 = /^[A-Za-z0-9+/]*={0,2}$/

function check(item: Unchecked<WorkerAttachment>, photo: boolean): void {
  const { id, name, type, size, data } = item ?? {}
  const isImage = isText(type) && type.startsWith('image/')
  if (!id || !isText(name) || !name || !isWhole(size, 1, limitOf(photo)) || (photo && !isImage)) throw refusal('Invalid worker attachment.')
  if (context.candidate(data)) {
    if (data.bytes !== size) throw refusal('Invalid worker attachment.')
    context.verify(data, limitOf(photo), String(type))
    return
  }
  // Every save comes by here. Once looked at, an original can't change any more.
  if (isLasting(item as object)) return
  if (!isText(data) || data.length > 4 * Math.ceil(size / 3) || !BASE64.test(data)) throw refusal('Invalid worker attachment.')
  const file = decode(data, limitOf(photo))
  if (file.length !== size || detect(file) !== type) throw refusal('Invalid worker attachment format.')
  freeze(item as WorkerAttachment)
}
