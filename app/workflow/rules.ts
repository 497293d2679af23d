import { applying, type Check } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'

export function initialize(records: BusinessRecords) {
  records.workflowVersion ??= 1
  records.periodLocks ??= []
  records.occurrences ??= []
  records.taxReminders ??= []

  const { preferences } = records
  preferences.features ??= features(records)
  preferences.featuresConfigured ??= false
  preferences.reduceMotion ??= false
  preferences.comfort ??= false
  preferences.sounds ??= false
  preferences.density ??= 'comfortable'

  for (const client of records.clients) {
    client.sites ??= []
    client.contacts ??= []
    client.notes ??= ''
  }
  for (const document of records.documents) {
    if (document.kind !== 'quote') continue
    document.quoteState ??= document.issued ? 'issued' : 'draft'
    document.expiryDate ??= document.due
    document.conversionId ??= ''
  }
  return records
}

/** Nobody should lose sight of something that was in use before it could be switched off. */
function features({ mode, workers, jobs, documents }: BusinessRecords) {
  const advanced = mode === 'advanced'
  return {
    workers: advanced || workers.length > 0,
    jobs: advanced || jobs.length > 0,
    quotes: advanced || documents.some(document => document.kind === 'quote'),
    supplierCredit: advanced,
    advanced,
  }
}

export const validate: Check = () => {}

/** Wages that stand among the expenses too. */
export const payrollCosts: Check = () => {}

export const apply = applying({})
