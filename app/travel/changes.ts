// What a trip has changed, line by line, for whoever takes it back. What no line can name stops the return.
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import type { ReturnedChange } from '../shared/travel.ts'
import { contentOf, stable } from './content.ts'

type Members = Record<string, unknown>

/** In the order of their lines; those with `always` stand there also unchanged. */
const COLLECTIONS: readonly (readonly [key: string, label: Text, options?: { always?: true; identity?: string }])[] = [
  ['clients', 'Clients', { always: true }],
  ['documents', 'Invoices and quotes', { always: true }],
  ['workers', 'Workers', { always: true }],
  ['timesheets', 'Worker hours', { always: true }],
  ['workerPayments', 'Worker payments', { always: true }],
  ['expenses', 'Expenses', { always: true }],
  ['jobs', 'Jobs', { always: true }],
  ['services', 'Services', { always: true }],
  ['notebook', 'Notes', { always: true }],
  ['ratePlans', 'Scheduled rate changes'],
  ['leave', 'Worker leave'],
  ['recurring', 'Recurring invoice templates'],
  ['creditDrafts', 'Credit proposals'],
  ['refundDrafts', 'Refund proposals'],
  ['workEntries', 'Canonical work records'],
  ['periodLocks', 'Closed periods'],
  ['occurrences', 'Recurring invoice occurrences', { identity: 'key' }],
  ['taxReminders', 'Tax reminders'],
  ['bankAccounts', 'Bank accounts'],
  ['bankSessions', 'Bank review sessions'],
  ['bankTransactions', 'Bank transactions'],
  ['bankActions', 'Bank reconciliation actions'],
  ['bankRules', 'Bank suggestion rules'],
  ['bankIncome', 'Bank income'],
  ['bankCredits', 'Money held for clients'],
  ['bankClassifications', 'Bank classifications'],
  ['sourceDocuments', 'Original documents'],
  ['clientImportBatches', 'Client import history'],
  ['historicalReceivables', 'Old invoices'],
]

const SETTINGS: readonly (readonly [key: string, label: Text, always?: true])[] = [
  ['company', 'Company details and payment options', true],
  ['tax', 'Tax settings', true],
  ['sole', 'Sole-trader settings'],
  ['preferences', 'Business preferences'],
  ['mode', 'Working mode'],
  ['language', 'Business language'],
  ['lockMinutes', 'Automatic lock settings'],
  ['bankPermissions', 'Bank review permissions'],
  ['email', 'Email queue and settings'],
]

const undescribed = () =>
  refusal(
    'USB changes include records or settings that this return review cannot describe. Both copies were kept. Keep the USB copy and update the office program before returning it.',
  )

function byIdentity(list: unknown, identity: string): Map<string, unknown> {
  if (!Array.isArray(list ?? [])) throw undescribed()
  const rows = (list ?? []) as Members[]
  const found = new Map(rows.map(row => [row?.[identity], row]))
  const isSound = found.size === rows.length && [...found.keys()].every(id => typeof id === 'string' && id !== '')
  if (!isSound) throw undescribed()
  return found as Map<string, unknown>
}

/** The lines of one list: how many rows came, changed or went, and whether they stand in another order. */
function compare(
  key: string,
  label: string,
  lists: readonly [unknown, unknown],
  { identity = 'id', always = false } = {},
): ReturnedChange[] {
  const [office, usb] = lists.map(list => byIdentity(list, identity)) as [Map<string, unknown>, Map<string, unknown>]
  const common = [...office.keys()].filter(id => usb.has(id))
  const row: ReturnedChange = {
    key,
    label,
    added: usb.size - common.length,
    updated: common.filter(id => office.get(id) !== usb.get(id) && stable(office.get(id)) !== stable(usb.get(id))).length,
    removed: office.size - common.length,
  }
  const lines = always || row.added || row.updated || row.removed ? [row] : []
  const isOrdered = [...usb.keys()].filter(id => office.has(id)).every((id, i) => id === common[i])
  return isOrdered ? lines : [...lines, { key: `${key}.order`, label: `${label} order`, added: 0, updated: 1, removed: 0 }]
}

/** All that a trip has changed. Users and the mail server always stay the office's, and aren't listed. */
export function changes(officeRecords: BusinessRecords, usbRecords: BusinessRecords): ReturnedChange[] {
  const copies = [contentOf(officeRecords), contentOf(usbRecords)] as const
  const [office, usb] = copies
  const lines: ReturnedChange[] = []
  /** The same member of both copies, which is then done with. */
  const take = (from: readonly [Members, Members], key: string): [unknown, unknown] => {
    const found: [unknown, unknown] = [from[0][key], from[1][key]]
    for (const copy of from) delete copy[key]
    return found
  }
  take(copies, 'access')
  take(copies, 'smtp')
  // The first old invoices raise the version of the records.
  if (office['version'] === 1 && usb['version'] === 2 && usbRecords.historicalReceivables?.length) take(copies, 'version')
  for (const [key, label, options] of COLLECTIONS) lines.push(...compare(key, label, take(copies, key), options))

  const soles = copies.map(copy => ({ ...(copy['sole'] as Members | undefined) })) as [Members, Members]
  lines.push(...compare('sole.entries', 'Sole-trader records', take(soles, 'entries')))
  const plans = take(soles, 'plans').map(all => Object.entries(all ?? {}).map(([id, value]) => ({ id, value }))) as [unknown, unknown]
  lines.push(...compare('sole.plans', 'Sole-trader tax plans', plans))
  copies.forEach((copy, i) => copy['sole'] !== undefined && Object.assign(copy, { sole: soles[i] }))

  for (const [key, label, always] of SETTINGS) {
    const [before, after] = take(copies, key).map(stable)
    const updated = before === after ? 0 : 1
    if (always || updated) lines.push({ key, label, added: 0, updated, removed: 0 })
  }
  if (stable(office) !== stable(usb)) throw undescribed()
  return lines
}
