// A document is read once: what was found in it is kept under its digest, also where it lies in another folder by then.
import type { DatabaseSync } from 'node:sqlite'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import type { Sidecar } from './sidecar.ts'

/** Rises with every reading that finds more, or finds it better. */
const CURRENT = 25
const OLDER = [24, 23, 22, 21, 20, 19, 18, 17, 16, 15, 13] as const

export interface ReviewCache {
  get(digest: string): DocumentPreview | undefined
  has(digest: string): boolean
  set(digest: string, preview: DocumentPreview): void
}

export function reviewCache(db: DatabaseSync, { name, seal, open }: Sidecar): ReviewCache {
  db.exec('CREATE TABLE IF NOT EXISTS review_cache (key TEXT PRIMARY KEY, data BLOB NOT NULL)')
  const find = db.prepare('SELECT data FROM review_cache WHERE key = ?')
  const write = db.prepare('INSERT OR REPLACE INTO review_cache VALUES (?, ?)')
  const keyOf = (version: number, digest: string) => name(`preview-v${version}`, 'text', digest)
  const read = (key: string, data: unknown) => {
    const text = open(data, key)
    return text === undefined ? undefined : (JSON.parse(text) as DocumentPreview)
  }
  return {
    get(digest) {
      for (const version of [CURRENT, ...OLDER]) {
        const key = keyOf(version, digest)
        const data = find.get(key)?.['data']
        if (data === undefined) continue
        const preview = read(key, data)
        return preview && (version === CURRENT || isStillRight(preview, version)) ? preview : undefined
      }
      return undefined
    },
    has: digest => [CURRENT, ...OLDER].some(version => find.get(keyOf(version, digest)) !== undefined),
    set(digest, preview) {
      const key = keyOf(CURRENT, digest)
      write.run(key, seal(JSON.stringify(compact(preview)), key))
    },
  }
}

/** A review shows no more than this, and thousands of documents must fit. */
function compact(preview: DocumentPreview): DocumentPreview {
  const short = <T extends { text: string; raw?: string }>(evidence: readonly T[]): T[] =>
    evidence
      .slice(0, 2)
      .map(line => ({ ...line, text: line.text.slice(0, 280), ...(line.raw !== undefined && { raw: line.raw.slice(0, 280) }) }))
  const fields = Object.entries(preview.fields).map(([name, field]) => [name, { ...field, evidence: short(field.evidence) }])
  const { category } = preview
  return {
    ...preview,
    fields: Object.fromEntries(fields) as DocumentPreview['fields'],
    category: category && { ...category, evidence: short(category.evidence) },
  }
}

/** Whether today's reading would find the same as an earlier one. */
function isStillRight({ documentType, documentKind, fields }: DocumentPreview, version: number): boolean {
  // It may turn out to be an invoice, or to be one that isn't owed.
  if (documentKind === 'unknown' || documentType === 'invoice') return false
  // VAT that the customer pays was taken for the supplier's.
  if (version < 20 && fields.vatPence.status === 'suggested') return false
  // It may be a bank statement.
  return version >= 17 || documentKind !== 'account-statement'
}
