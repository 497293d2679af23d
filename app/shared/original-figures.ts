import type { BusinessDate, BusinessDocument, Pence } from './records.ts'

type History = Pick<BusinessDocument, 'issuedSnapshot' | 'revisions'>

/** A document as it was first issued. Corrections change the document around that copy, never the copy. */
export const original = <T extends History>(document: T): T | BusinessDocument =>
  document.issuedSnapshot ?? document.revisions?.[0]?.document ?? document

export interface FinancialEvent {
  date: BusinessDate
  net: Pence
  vat: Pence
  total: Pence
}

/** A document with its history, or what a user who may not see that history gets in its place. */
export type Billed = FinancialEvent &
  History &
  Pick<BusinessDocument, 'financialAdjustments'> & { readonly financialEvents?: readonly FinancialEvent[] }

/** What a document billed, and when: first the original, then each correction and cancellation as a signed difference. */
export const billing = (document: Billed): readonly FinancialEvent[] =>
  document.financialEvents ?? [original(document), ...(document.financialAdjustments ?? [])]
