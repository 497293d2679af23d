// An old invoice as somebody types it in, or as it was read from a file and checked by them.
import { date, decimal, hasExactly, today } from '../records/helpers.ts'
import { isText } from '../records/values.ts'
import { ENTRY_FIELDS, type Entry, type EntryField, type EntryReview } from '../shared/old-invoices.ts'
import type { BusinessDate, Client, Pence } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** An amount as it stands on paper, with a point or a comma; null for anything that can be read in two ways. */
export function pence(text: unknown): Pence | null {
  const typed = typeof text === 'string' ? text.trim() : ''
  if (!/^\d{1,10}(?:[.,]\d{1,2})?$/.test(typed)) return null
  try {
    return decimal(typed.replace(',', '.'))
  } catch {
    return null
  }
}

const isEntry = (input: unknown): input is Entry => hasExactly(input, ENTRY_FIELDS) && ENTRY_FIELDS.every(name => isText(input[name], 100))

/** Says which fields are wrong, or what the invoice is. `clients` are those that may be chosen. */
export function review(clients: readonly Pick<Client, 'id' | 'name'>[], input: unknown, day: BusinessDate = today()): EntryReview {
  if (!isEntry(input)) throw refusal('Use the old invoice review fields.')
  const client = clients.find(({ id }) => id === input.clientId)
  const number = input.number.trim()
  const { issuedOn, dueOn } = input
  const isIssued = date(issuedOn)
  const isKnown = input.openingAmount.trim() !== ''
  const startsOn = isKnown ? input.startsOn || day : ''
  const originalPence = pence(input.originalAmount)
  const openingPence = isKnown ? pence(input.openingAmount) : null

  const wrong: Record<EntryField, boolean> = {
    clientId: !client,
    number: !number || number.length > 80 || /[\p{Cc}\p{Cf}]/u.test(number),
    issuedOn: !isIssued || issuedOn > day,
    startsOn: isKnown && (!date(startsOn) || startsOn > day || (isIssued && startsOn <= issuedOn)),
    dueOn: dueOn !== '' && (!date(dueOn) || (isIssued && dueOn < issuedOn)),
    originalAmount: !originalPence,
    openingAmount: isKnown && (openingPence === null || (Boolean(originalPence) && openingPence > (originalPence ?? 0))),
  }
  const issues = ENTRY_FIELDS.filter(name => wrong[name])
  if (issues.length > 0 || !client || !originalPence) return { issues }
  return {
    issues: [],
    clientName: client.name,
    invoice: { clientId: client.id, number, issuedOn, startsOn, dueOn, originalPence, openingPence, currency: 'GBP' },
  }
}
