// The computers of a company share its documents, and each has a queue of its own. So the document says from where a letter about it goes
// out. The account service takes one version of the records after another: the claim that stands there is the only one.

import { waits } from '../shared/email.ts'
import type { BusinessDocument, BusinessRecords, EmailClaim, EmailMessage } from '../shared/records.ts'

type Letter = Pick<EmailMessage, 'kind' | 'documentId'>

/** A claim on its way to the service. */
export type PendingClaim = EmailClaim & Letter

export const claimOn = ({ documents }: BusinessRecords, { kind, documentId }: Letter): EmailClaim | undefined =>
  documents.find(({ id }) => id === documentId)?.emailClaims?.[kind]

export const isClaimed = (records: BusinessRecords, message: EmailMessage): boolean => claimOn(records, message)?.id === message.id

/** It has gone out from another computer, or is about to, and whoever confirmed this message didn't know that. */
export function isTaken(records: BusinessRecords, message: EmailMessage): boolean {
  const claim = claimOn(records, message)
  if (!claim || claim.id === message.after || records.email.messages.some(({ id }) => id === claim.id)) return false
  // An earlier reminder doesn't stand in for the next one.
  return (claim.offset ?? 0) >= (message.offset ?? 0)
}

/** The document with a claim. Whoever makes it twice gets the same text, so that both copies have one digest. */
export const claimed = (document: BusinessDocument, { kind, documentId, ...claim }: PendingClaim): BusinessDocument =>
  document.id === documentId ? { ...document, emailClaims: { ...document.emailClaims, [kind]: claim } } : document

/** The service has taken a claim. */
export function noteClaim(records: BusinessRecords, claim: PendingClaim): void {
  // Somebody may have cancelled the message meanwhile: then the next version goes without it.
  if (!records.email.messages.some(message => message.id === claim.id && waits(message))) return
  records.documents = records.documents.map(document => claimed(document, claim))
}

/** The letter hasn't gone out: any computer may send it. */
export function release(records: BusinessRecords, message: EmailMessage): void {
  const claims = records.documents.find(({ id }) => id === message.documentId)?.emailClaims
  if (claims?.[message.kind]?.id === message.id) delete claims[message.kind]
}
