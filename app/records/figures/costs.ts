import type { BusinessDate, Company, Expense, Pence } from '../../shared/records.ts'

/** The day on which an expense was paid; none for one that wasn't. Older ones don't say, and count as paid on their own day. */
export const paidOn = ({ taxPaid, paidDate, date }: Expense): BusinessDate | undefined => (taxPaid === false ? undefined : paidDate || date)

/** A sole trader still has to say how tax treats it. One that was taken back can't be reviewed any more, and need not be. */
export const awaitsReview = ({ taxTreatment = 'review', reversalOf, reversedBy }: Expense): boolean =>
  taxTreatment === 'review' && !reversalOf && !reversedBy

/** What an expense costs the business: without the VAT that it gets back. */
export const netCost = ({ amount, vat, vatEligible }: Expense, { vatRegistered }: Pick<Company, 'vatRegistered'>): Pence =>
  vatRegistered && vatEligible === true ? amount - vat : amount
