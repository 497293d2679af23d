import { append as audit } from '../records/activity/chain.ts'
import { type Apply, applying, type Changes } from '../records/rules.ts'
import type { FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { saveDetails, saveSite } from './client-card.ts'
import { confirm } from './cost-review.ts'
import { finishDeadline, saveDeadline } from './deadlines.ts'
import { assertReviewable, copyExpense, reverseExpense, saveExpense } from './expenses.ts'
import { saveFeatures } from './features.ts'
import { invoiceJob } from './job-invoice.ts'
import { saveJob } from './jobs.ts'
import { closePeriod, reasonOf, reopenPeriod } from './periods.ts'
import { assertNotAccepted, convertQuote, jobFromQuote, setQuoteState } from './quotes.ts'
import { cancelRepeat, catchUp, createRepeat, draftNext, editRepeat, toggleRepeat } from './repeats.ts'

const change = applying({
  job: saveJob,
  'job-save': saveJob,
  'job-invoice': invoiceJob,
  'quote-state': setQuoteState,
  'quote-job': jobFromQuote,
  'quote-convert': convertQuote,
  duplicate: convertQuote,
  'client-details': saveDetails,
  'client-site': saveSite,
  features: saveFeatures,
  expense: saveExpense,
  'expense-save': saveExpense,
  'expense-duplicate': copyExpense,
  'expense-reverse': reverseExpense,
  'payroll-cost-separate': confirm,
  'period-lock': closePeriod,
  'period-unlock': reopenPeriod,
  recurring: createRepeat,
  'recurring-edit': editRepeat,
  'recurring-toggle': toggleRepeat,
  'recurring-cancel': cancelRepeat,
  'recurring-generate': draftNext,
  'recurring-catchup': catchUp,
  'tax-reminder': saveDeadline,
  'tax-reminder-done': finishDeadline,
})

/** Changes that others make, unless something here stands against it. */
const guards: Changes = {
  'financial-edit': assertNotAccepted,
  'correct-document': assertNotAccepted,
  'cancel-invoice': assertNotAccepted,
  'sole-expense-review': assertReviewable,
}

/** Of all copies of documents, only the invoice of an accepted quotation is made here. */
const isConversion = ({ documents }: BusinessRecords, { id, convert }: FormInput) =>
  convert === true && documents.some(document => document.id === id && document.kind === 'quote')

export const apply: Apply = (records, action, input) => {
  guards[action]?.(records, input)
  if (action === 'duplicate' && !isConversion(records, input)) return false
  if (!change(records, action, input)) return false
  // A copy that comes back from a USB drive proves by this entry that a period was closed or opened on purpose.
  const id = typeof input['id'] === 'string' ? input['id'] : ''
  audit(records, `Saved ${action}`, { entityType: 'workflow', entityId: id, reason: reasonOf(input) })
  return true
}
