import { now } from '../../shared/business-date.ts'
import type { Origin } from '../rules.ts'
import type { BusinessProfile } from '../../shared/installation.ts'
import { actionRule, isAction, type OperationName, rule } from '../../shared/operations/index.ts'
import type { BusinessRecords, BusinessType, TaxSettings, Worker } from '../../shared/records.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'

// A business is one legal entity. Its invoices and tax records belong to it for good, so an archived business can only
// be read, and one with a history can't turn into another kind of business.

type Lifecycle = Pick<BusinessRecords, 'businessLifecycle'>

/** While the records are closed, the profile alone tells. */
export const archived = (records: Lifecycle | undefined, profile: BusinessProfile | undefined): boolean =>
  records?.businessLifecycle?.status === 'archived' || profile?.status === 'archived'

const changeRule = (action: unknown) => (typeof action === 'string' && isAction(action) ? actionRule(action) : undefined)

/** Whether a request deletes something. People may always do that, whatever else is barred. */
export function deletes(name: OperationName, [first]: readonly unknown[]): boolean {
  if (name === 'record-change') return changeRule(first)?.deletes === true
  const allowed = rule(name).deletes
  return allowed === true || (allowed?.some(action => action === (first as { action?: unknown } | undefined)?.action) ?? false)
}

/** Whether a request only reads, keeps the records safe or changes how things look; or it deletes something. */
export const isHarmless = (name: OperationName, args: readonly unknown[]): boolean =>
  deletes(name, args) || (name === 'record-change' ? changeRule(args[0])?.archived : rule(name).archived) === true

/** Refuses what would create, change or send records of an archived business. */
export function enforce(
  records: Lifecycle | undefined,
  profile: BusinessProfile | undefined,
  name: OperationName,
  args: readonly unknown[] = [],
): true {
  if (!archived(records, profile) || isHarmless(name, args)) return true
  throw codedRefusal('BUSINESS_ARCHIVED', 'This business is archived. Reopen it before creating, editing or sending records.')
}

/** Whether the business has a financial history. Drafts and undone bank rows count; the tombstones of purged documents don't. */
export const history = (records: BusinessRecords): boolean =>
  [
    records.historicalReceivables,
    records.expenses,
    records.workerPayments,
    records.timesheets,
    records.sole.entries,
    records.bankSessions,
    records.bankTransactions,
    records.bankActions,
    records.bankIncome,
    records.bankCredits,
    records.bankClassifications,
  ].some(list => list?.length) ||
  records.documents.some(document => !document.purgedAt) ||
  records.workers.some((worker: Worker & { payments?: unknown[]; hours?: unknown[] }) => worker.payments?.length || worker.hours?.length)

export const businessType = ({ company, tax }: BusinessRecords): BusinessType => company.businessType || tax.businessType || 'limited'

/**
 * Every save asks this: a business that has begun its books keeps its legal structure and its VAT status. A restored backup brings books
 * of its own, and what comes from another computer was asked there.
 */
export function guardType(before: BusinessRecords, after: BusinessRecords, { restored, cloud, trip }: Origin = {}) {
  if (restored || cloud || trip) return
  if (businessType(before) !== businessType(after) && history(before)) {
    throw codedRefusal(
      'BUSINESS_TRANSITION_REQUIRED',
      'Create a separate Sole trader or LTD business to change legal structure. Existing invoices and tax history must stay with the original business.',
    )
  }
  guardVAT(before, after.company.vatRegistered)
  guardVATBasis(before, after.tax.vatBasis)
}

/** Totals of existing records are never read anew under another VAT status. Here even a tombstone counts: it had a VAT status. */
function guardVAT(before: BusinessRecords, registered: unknown) {
  const { vatRegistered } = before.company
  if (registered === true ? vatRegistered : !vatRegistered) return
  if (before.documents.length || history(before)) {
    throw refusal(
      'VAT registration cannot be changed here after financial records have been saved. Existing records and historical totals are unchanged. An effective-dated VAT status change procedure is required and is not available in this version. Keep the current status; do not enter records under a new VAT status until that procedure is supported.',
      'VAT_STATUS_CHANGE_REQUIRES_EFFECTIVE_DATE',
    )
  }
}

export function guardVATBasis(before: BusinessRecords, basis: TaxSettings['vatBasis'] = 'standard') {
  if (basis !== (before.tax.vatBasis ?? 'standard') && before.periodLocks.length) {
    throw refusal(
      'Reopen all closed financial periods with a reason before changing the VAT accounting basis. Review the affected VAT working papers and close the periods again afterwards.',
      'VAT_BASIS_PERIOD_CLOSED',
    )
  }
}

export function setStatus<R extends Lifecycle>(records: R, archive: boolean, at = now()): R {
  const status = archive ? 'archived' : 'active'
  records.businessLifecycle = { ...records.businessLifecycle, v: 1, status, statusChangedAt: at.toISOString() }
  return records
}

/** What the page is told of it. */
export const summary = (
  records: BusinessRecords | undefined,
  profile: BusinessProfile | undefined,
  profiles: readonly BusinessProfile[] = [],
): PublicState['businessLifecycle'] => ({
  archived: archived(records, profile),
  hasFinancialHistory: records !== undefined && history(records),
  type: records?.company.businessType || profile?.businessType || 'limited',
  effectiveDate: records?.businessLifecycle?.effectiveDate ?? null,
  predecessorProfileId: records?.businessLifecycle?.predecessorProfileId ?? null,
  proposedActiveBusinesses: profiles.filter(({ status }) => status !== 'archived').length,
})
