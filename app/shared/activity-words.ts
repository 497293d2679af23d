// What the activity log can say. It speaks of actions and kinds of records by the program's own names, which stay as they were written;
// beside each stands how it is read. What has no words here can't be logged: it doesn't compile.
import type { ActionName } from './operations/index.ts'
import type { Text, Translate } from './texts/index.ts'

/** What records of a kind are called. */
const KINDS = {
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
} satisfies Record<string, Text>

const VERBS = {
  Created: 'created @deed',
  Updated: 'changed @deed',
  Deleted: 'deleted @deed',
  Restored: 'restored @deed',
} satisfies Record<string, Text>

type Deed = readonly [what: Text, how: Text]

/** Changes of the records that are logged by their names. */
const SAVED = {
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
  'timesheet-delete': ['Working hours', 'deleted @deed'],
  'worker-payment': ['Worker payment', 'recorded @deed'],
  'worker-payment-reverse': ['Worker payment', 'reversed @deed'],
  leave: ['Holiday', 'recorded @deed'],
  'leave-delete': ['Holiday', 'deleted @deed'],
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
} satisfies { readonly [Action in ActionName]?: Deed }

const OTHERS = {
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
  'Restored financial records; retained current business accounts and history': ['Records', 'restored @deed'],
  'Validated upgrade / recovery protection': ['Records', 'checked @deed'],
  'Selected second encrypted backup location': ['Second location', 'changed @deed'],
  'Configured optional offline password': ['Offline password', 'changed @deed'],
  'Undid an old invoice import': ['Old invoice', 'import undone @deed'],
  'Recorded checked manual operation from a source document': ['Receipt or document', 'recorded @deed'],
  'Emailed document': ['Document', 'emailed @deed'],
  'Email provider result recorded': ['Email', 'outcome recorded @deed'],
  'Prepared USB work': ['Work on USB', 'prepared @deed'],
  'Returned USB work': ['Work on USB', 'returned to the office @deed'],
  'USB trip returned to the office': ['Work on USB', 'returned to the office @deed'],
  'Resumed office work without USB changes': ['Work on USB', 'cancelled @deed'],
} satisfies Record<string, Deed>

/** Sentences that end with the number of an invoice, and perhaps the reason that somebody gave. */
const NUMBERED = {
  'Issued ': ['Document', 'issued @deed'],
  'Recorded payment for ': ['Payment', 'recorded @deed'],
  'Corrected invoice wording/contact details; original preserved: ': ['Document', 'corrected @deed'],
  'Financial correction ': ['Document', 'corrected @deed'],
  'Cancelled issued invoice; full credit working record: ': ['Document', 'cancelled @invoice'],
} satisfies Record<string, Deed>

/** Sentences that go on with a rise of the hourly rates, and then with whom it was for. Their own entries tell of them, too. */
const RISES = {
  'Hourly rate increase ': ['Hourly rates', 'changed @deed'],
  'Scheduled hourly increase ': ['Hourly rates', 'changed @deed'],
} satisfies Record<string, Deed>

export type Kind = keyof typeof KINDS

/** What an entry of the log may say. */
export type LoggedAction =
  | keyof typeof OTHERS
  | `Saved ${keyof typeof SAVED}`
  | `${keyof typeof VERBS} ${Kind}`
  | `${keyof typeof NUMBERED}${string}`
  | `${keyof typeof RISES}${string}: ${string}`
  | `Exported ${string}`

const wordsIn = <Known>(table: Readonly<Record<string, Known>>, name: string): Known | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined

function known(action: string): Deed | undefined {
  const [verb = '', ...rest] = action.split(' ')
  const name = rest.join(' ')
  const [kind, how] = [wordsIn<Text>(KINDS, name), wordsIn<Text>(VERBS, verb)]
  return wordsIn<Deed>(OTHERS, action) ?? (verb === 'Saved' ? wordsIn<Deed>(SAVED, name) : kind && how && [kind, how])
}

/** What somebody has done, as an entry of the log tells it. What an older version has logged in other words stays as it is. */
export function deedOf(T: Translate, action: string): string {
  const exported = /^Exported (.+)$/.exec(action)?.[1]
  if (exported) return `${exported} · ${T('exported @deed')}`
  for (const [begins, deed] of Object.entries<Deed>({ ...NUMBERED, ...RISES })) {
    if (!action.startsWith(begins)) continue
    const rest = action.slice(begins.length)
    return [...deed.map(text => T(text)), begins in RISES ? rest.split(':')[0] : rest].join(' · ')
  }
  const deed = known(action)
  return deed ? deed.map(text => T(text)).join(' · ') : action
}

/** What kind of record an entry is about; nothing where the log only knows its own word. */
export function kindOf(T: Translate, entityType: string) {
  const kind = wordsIn<Text>(KINDS, entityType)
  return kind ? T(kind) : ''
}
