import type { BusinessDocument } from './records.ts'
import type { MoneyEvent, VisibleDocument } from './state.ts'

/** A document as it was first issued. Corrections change the document around that copy, never the copy. */
export const original = (document: BusinessDocument): BusinessDocument =>
  document.issuedSnapshot ?? document.revisions?.[0]?.document ?? document

/** What a document billed, and when: first the original, then each correction and cancellation as a signed difference. */
export const billing = (document: VisibleDocument): readonly MoneyEvent[] =>
  document.financialEvents ?? [original(document), ...(document.financialAdjustments ?? [])]
