// The activity log speaks of actions and kinds of records by the program's own names, which stay as they were written. This is how they
// are read.
import type { ActionName } from '../../shared/operations/index.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'

/** What records of a kind are called. */
const KINDS: Readonly<Record<string, Text>> = {
  job: 'Job',
  client: 'Client',
  clients: 'Clients',
  worker: 'Worker',
  service: 'Saved service',
  recurring: 'Repeat invoice',
  occurrence: 'Repeat invoice',
  'period-lock': 'Period',
  document: 'Document',
  documents: 'Documents',
  expense: 'Expense',
  'worker-hours': 'Working hours',
  'canonical-work': 'Working hours',
  'worker-payment': 'Worker payment',
  holiday: 'Holiday',
  import: 'Import',
  'credit-proposal': 'Credit note',
  'refund-proposal': 'Refund',
  'local account': 'User',
  user: 'User',
  tax: 'Tax settings',
  email: 'Email',
  bank: 'Bank statement',
  note: 'Note',
  backup: 'Backup',
  business: 'Business',
  'old-invoice': 'Old invoice',
  'source-document': 'Receipt or document',
  'trash-policy': 'Trash cleanup',
}

const VERBS: Readonly<Record<string, Text>> = {
  Created: 'created @deed',
  Updated: 'changed @deed',
  Deleted: 'deleted @deed',
  Restored: 'restored @deed',
}

type Deed = readonly [what: Text, how: Text]

const SAVED: { readonly [A in ActionName]?: Deed } = {
  appearance: ['Appearance', 'changed @deed'],
  'chart-preferences': ['Settings', 'changed @deed'],
  'profit-basis': ['Settings', 'changed @deed'],
  features: ['Settings', 'changed @deed'],
  numbering: ['Invoice numbers', 'changed @deed'],
  'tax-settings': ['Tax settings', 'changed @deed'],
  'tax-preview-settings': ['Tax settings', 'changed @deed'],
  'mark-sent': ['Document', 'marked as sent @deed'],
  'undo-sent': ['Document', 'sent mark changed @deed'],
  schedule: ['Email', 'scheduled @deed'],
  'schedule-cancel': ['Email', 'cancelled @deed'],
  'sole-settings': ['Tax settings', 'changed @deed'],
  'sole-plan': ['Tax settings', 'changed @deed'],
  'sole-entry': ['Tax record', 'recorded @deed'],
  'sole-entry-delete': ['Tax record', 'deleted @deed'],
  'sole-expense-review': ['Expense', 'checked @deed'],
  'payroll-cost-separate': ['Expense', 'checked @deed'],
  worker: ['Worker', 'recorded @deed'],
  timesheet: ['Working hours', 'recorded @deed'],
  'timesheet-link': ['Working hours', 'changed @deed'],
  'worker-payment': ['Worker payment', 'recorded @deed'],
  'worker-payment-reverse': ['Worker payment', 'reversed @deed'],
  leave: ['Holiday', 'recorded @deed'],
  job: ['Job', 'recorded @deed'],
  'job-save': ['Job', 'recorded @deed'],
  'job-invoice': ['Draft invoice', 'created @deed'],
  'quote-state': ['Quotation', 'changed @deed'],
  'quote-job': ['Job', 'created @deed'],
  'quote-convert': ['Quotation', 'turned into an invoice @deed'],
  duplicate: ['Quotation', 'turned into an invoice @deed'],
  'client-details': ['Client', 'changed @deed'],
  'client-site': ['Client', 'changed @deed'],
  expense: ['Expense', 'recorded @deed'],
  'expense-save': ['Expense', 'recorded @deed'],
  'expense-duplicate': ['Expense', 'copied @deed'],
  'expense-reverse': ['Expense', 'reversed @deed'],
  'period-lock': ['Period', 'closed @deed'],
  'period-unlock': ['Period', 'reopened @deed'],
  recurring: ['Repeat invoice', 'created @deed'],
  'recurring-edit': ['Repeat invoice', 'changed @deed'],
  'recurring-toggle': ['Repeat invoice', 'paused or resumed @deed'],
  'recurring-cancel': ['Repeat invoice', 'cancelled @deed'],
  'recurring-generate': ['Draft invoice', 'created @deed'],
  'recurring-catchup': ['Draft invoice', 'created @deed'],
  'tax-reminder': ['Deadline', 'recorded @deed'],
  'tax-reminder-done': ['Deadline', 'done @deed'],
}

const OTHERS: Readonly<Record<string, Deed>> = {
  'Saved invoice draft': ['Draft invoice', 'recorded @deed'],
  'Saved quote draft': ['Draft quote', 'recorded @deed'],
  'Copied a document to draft': ['Document', 'copied @deed'],
  'Changed manual communication flag': ['Document', 'sent mark changed @deed'],
  'Printed document': ['Document', 'printed @deed'],
  'Saved client': ['Client', 'recorded @deed'],
  'Client made active': ['Client', 'marked active @deed'],
  'Client marked inactive': ['Client', 'marked inactive @deed'],
  'Marked clients inactive': ['Clients', 'marked inactive @deed'],
  'Deleted clients': ['Clients', 'deleted @deed'],
  'Imported clients': ['Clients', 'imported @deed'],
  'Undid a client import': ['Clients', 'import undone @deed'],
  'Deleted saved service; invoice snapshots preserved': ['Saved service', 'deleted @deed'],
  'Deleted unused workers profile': ['Worker', 'deleted @deed'],
  'Saved payment option': ['Payment option', 'recorded @deed'],
  'Changed default payment option': ['Payment option', 'changed @deed'],
  'Removed payment option; invoice snapshots retained': ['Payment option', 'deleted @deed'],
  'Recorded linked refund': ['Refund', 'recorded @deed'],
  'Reversed mistaken manual payment': ['Payment', 'reversed @deed'],
  'Saved old invoice': ['Old invoice', 'recorded @deed'],
  'Imported old invoices': ['Old invoice', 'imported @deed'],
  'Recorded an old invoice payment': ['Payment', 'recorded @deed'],
  'Marked old invoice as unpaid': ['Old invoice', 'marked unpaid @deed'],
  'Added a bank statement': ['Bank statement', 'imported @deed'],
  'Corrected a line of a bank statement': ['Bank statement', 'changed @deed'],
  'Matched a bank statement payment': ['Bank payment', 'matched @deed'],
  'Undid the match of a bank statement payment': ['Bank payment', 'match undone @deed'],
  'Queued email': ['Email', 'queued @deed'],
  'Updated email template': ['Email template', 'changed @deed'],
  'Updated email settings': ['Email settings', 'changed @deed'],
  'Updated email suppression list': ['Email settings', 'changed @deed'],
  'Disconnected SMTP': ['Email settings', 'changed @deed'],
  'Saved notebook item': ['Note', 'recorded @deed'],
  'Updated notebook item': ['Note', 'changed @deed'],
  'Saved source document': ['Receipt or document', 'recorded @deed'],
  'Updated source document details': ['Receipt or document', 'changed @deed'],
  'Reviewed separate payroll expense': ['Expense', 'checked @deed'],
  'Changed tax-relevant records': ['Tax settings', 'changed @deed'],
  'Updated background and lock preferences': ['Settings', 'changed @deed'],
  'Reset compact form layout': ['Settings', 'changed @deed'],
  'Undid compact form layout reset': ['Settings', 'changed @deed'],
  'Scheduled hourly rate increase': ['Hourly rates', 'scheduled @deed'],
  'Enabled rate increase': ['Hourly rates', 'changed @deed'],
  'Disabled rate increase': ['Hourly rates', 'changed @deed'],
  'Updated worker photo': ['Worker’s files', 'changed @deed'],
  'Added private worker document': ['Worker’s files', 'changed @deed'],
  'Removed worker attachment': ['Worker’s files', 'deleted @deed'],
  'Changed local user credential': ['Password', 'changed @deed'],
  'Transferred business ownership': ['Business', 'transferred @deed'],
  'Archived business history': ['Business', 'archived @deed'],
  'Reopened business history': ['Business', 'reopened @deed'],
  'Created encrypted backup': ['Backup', 'created @deed'],
  'Changed automatic Trash cleanup': ['Trash cleanup', 'changed @deed'],
  'Automatic Trash cleanup': ['Trash cleanup', 'done @deed'],
  'Documents trash': ['Documents', 'deleted @deed'],
  'Documents restore': ['Documents', 'restored @deed'],
  'Documents purge': ['Documents', 'permanently deleted @deed'],
  'Imported selected business setup categories; issued history preserved': ['Settings', 'imported @deed'],
  'Created separate legal business': ['Business', 'created @deed'],
  'Archived business after legal transition': ['Business', 'archived @deed'],
  'Explicit recovery from encrypted backup': ['Business', 'restored @deed'],
}

/** Sentences that end with the number of an invoice, and perhaps the reason that somebody gave. */
const NUMBERED: Readonly<Record<string, Deed>> = {
  'Issued ': ['Document', 'issued @deed'],
  'Recorded payment for ': ['Payment', 'recorded @deed'],
  'Corrected invoice wording/contact details; original preserved: ': ['Document', 'corrected @deed'],
  'Financial correction ': ['Document', 'corrected @deed'],
  'Cancelled issued invoice; full credit working record: ': ['Document', 'cancelled @invoice'],
}

function known(action: string): Deed | undefined {
  if (Object.hasOwn(OTHERS, action)) return OTHERS[action]
  const [verb = '', ...rest] = action.split(' ')
  const name = rest.join(' ')
  if (verb === 'Saved' && Object.hasOwn(SAVED, name)) return SAVED[name as ActionName]
  const [kind, how] = [Object.hasOwn(KINDS, name) && KINDS[name], VERBS[verb]]
  return kind && how ? [kind, how] : undefined
}

/** What somebody has done, as an entry of the log tells it. Sentences of their own stay as they are. */
export function deedOf(T: Translate, action: string): string {
  const exported = /^Exported (.+)$/.exec(action)?.[1]
  if (exported) return `${exported} · ${T('exported @deed')}`
  for (const [begins, deed] of Object.entries(NUMBERED)) {
    if (action.startsWith(begins)) return [...deed.map(text => T(text)), action.slice(begins.length)].join(' · ')
  }
  const deed = known(action)
  return deed ? deed.map(text => T(text)).join(' · ') : action
}

/** What kind of record an entry is about; nothing where the log only knows its own word. */
export function kindOf(T: Translate, entityType: string) {
  const kind = Object.hasOwn(KINDS, entityType) && KINDS[entityType]
  return kind ? T(kind) : ''
}
