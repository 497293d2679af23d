import { fields, id, oneOf, text } from '../records/helpers.ts'
import { isWhole } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import { waits } from '../shared/email.ts'
import { assert as assertAddress } from '../shared/email-address.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { cancel } from './messages.ts'

export const SECONDS = [15, 86_400] as const
export const MOST_OFFSETS = 10
export const MOST_SUPPRESSED = 10_000

/** Days after the date on which an invoice is due; before it, they are below 0. */
export const isOffset = (value: unknown) => isWhole(value, -30, 365)

/** Offsets as a list, or as somebody types them: `-3, 0, 7`. */
const numbers = (value: unknown): number[] => {
  const parts = Array.isArray(value)
    ? value
    : text(value)
        .replaceAll('−', '-')
        .split(/[\s,;]+/)
        .filter(Boolean)
  return [...new Set(parts.map(Number))].toSorted((a, b) => a - b)
}

/** How fast the queue goes, and when which clients are reminded. What isn't given stays. */
export function settings({ email, clients }: BusinessRecords, input: unknown): void {
  const { intervalSeconds, offsets, enabled, disabledClients } = fields(input)
  if (intervalSeconds !== undefined) {
    const seconds = Number(intervalSeconds)
    if (!isWhole(seconds, ...SECONDS)) throw refusal('Enter 15 to 86,400 seconds between messages.')
    email.intervalSeconds = seconds
  }
  if (offsets !== undefined) {
    const days = numbers(offsets)
    if (days.length > MOST_OFFSETS || !days.every(isOffset)) {
      throw refusal('Enter up to 10 whole-number day offsets from −30 to 365.')
    }
    email.reminders.offsets = days
  }
  if (enabled !== undefined) email.reminders.enabled = enabled === true
  if (Array.isArray(disabledClients)) {
    email.reminders.disabledClients = clients.map(client => client.id).filter(id => disabledClients.includes(id))
  }
}

/** Adds an address to those that get nothing any more, or takes it off. */
export function suppress(records: BusinessRecords, input: unknown): void {
  const { address: given, reason, note, remove, confirm } = fields(input)
  if (confirm !== true) throw refusal('Confirm the suppression change.')
  const address = assertAddress(text(given))
  const { email } = records
  const isSame = (other: string) => other.toLowerCase() === address.toLowerCase()
  const others = email.suppression.filter(entry => !isSame(entry.address))
  if (remove === true) {
    email.suppression = others
    return
  }
  if (others.length >= MOST_SUPPRESSED) throw refusal('The suppression list is full.')
  const entry = {
    id: id(),
    address,
    reason: oneOf(['bounce', 'complaint'], reason, 'manual'),
    note: text(note, 200),
    at: now().toISOString(),
  }
  email.suppression = [...others, entry]
  for (const message of email.messages) {
    if (waits(message) && isSame(message.recipient)) cancel(records, message, 'This address is on the suppression list.')
  }
}
