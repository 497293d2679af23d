// A business that can send, with issued invoices, for tests of e-mail.

import { business, draft } from './sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import type { DocumentInput } from '../records/documents/drafts.ts'
import type { BusinessDocument, BusinessRecords, EmailMessage, Smtp } from '../shared/records.ts'
import { delivery } from '../email/accounts.ts'
import { prepare } from '../email/preview.ts'
import { confirm } from '../email/queue.ts'

const ACCOUNT: Smtp = {
  host: 'mail.hill.example',
  port: 465,
  secure: true,
  user: 'ann',
  password: 'secret',
  from: 'office@hill.example',
}

export function sender(account: Smtp = ACCOUNT): BusinessRecords {
  const records = business()
  records.smtp = account
  records.preferences.offline = false
  records.clients[0]!.email = 'ann@acme.example'
  records.email.reminders.enabled = true
  return records
}

/** An invoice over £100 that is due on 31 October. */
export const invoice = (records: BusinessRecords, more?: DocumentInput): BusinessDocument => issue(records, draft(records, more).id)

/** Reviews and confirms what is asked for, and starts the queue. */
export function queued(records: BusinessRecords, input: object): EmailMessage[] {
  const before = records.email.messages.length
  const { hash } = prepare(records, input, delivery(records))
  confirm(records, { ...input, hash, confirm: true }, delivery(records), { userId: 'owner', role: 'Owner' })
  records.email.paused = false
  return records.email.messages.slice(before)
}

/** The first of a list that has one. */
export function first<T>([entry]: readonly T[]): T {
  if (entry === undefined) throw new Error('There is none.')
  return entry
}
