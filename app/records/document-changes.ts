import type { Fields, FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { append as audit } from './audit-chain.ts'
import { calculate } from './calculate.ts'
import { docInput, repeatInput } from './drafts.ts'
import { put } from './helpers.ts'
import { applying } from './rules.ts'

export const apply = applying({ document, duplicate })

function document(records: BusinessRecords, input: FormInput) {
  const draft = docInput(records, input)
  put(records.documents, draft)
  audit(records, `Saved ${draft.kind} draft`)
}

function duplicate(records: BusinessRecords, input: Fields<'id' | 'convert'>) {
  const source = records.documents.find(document => document.id === input.id)
  if (!source) throw refusal('Document not found.')
  // The workflow has the rules for that, and is asked first.
  if (source.kind === 'quote' && input.convert === true) throw refusal('This is not available in this version yet.')
  records.documents.push(repeatInput(records, source))
  audit(records, 'Copied a document to draft')
}

/**
 * The document form as sent by somebody who may not see workers' hours: those stay as they are stored, whatever the form says.
 * They belong to lines by position, so the lines that carry them can't change either.
 */
export function withStoredHours(records: BusinessRecords, input: FormInput): FormInput {
  const stored = records.documents.find(document => document.id === input['id'])
  const { workerIds = [], staffWork = [], workLocation = '' } = stored ?? {}
  if (stored && staffWork.length && input['lines'] !== undefined) {
    const { vatRegistered } = stored.company ?? records.company
    const [typed, kept] = [input['lines'], stored.lines].map(lines => JSON.stringify(calculate(lines, 0, vatRegistered).lines))
    if (typed !== kept) {
      throw refusal('Permission denied: workers.manage is required to change rows linked to private worker hours.')
    }
  }
  return { ...input, ...structuredClone({ workerIds, staffWork, workLocation }) }
}
