import type { Text } from '../../shared/texts/index.ts'
import type { Modal } from '../context.ts'
import type { Shell } from './shell.ts'

/** What stands at the top of a dialog, by its type. */
const titles: Readonly<Record<string, Text | ((modal: Modal, shell: Shell) => Text)>> = {
  client: ({ id }) => (id ? 'Client details' : 'Add client'),
  document: 'Review your document',
  editor: (_modal, { page }) => (page.editor?.kind === 'quote' ? 'Create a quotation' : 'Create an invoice'),
  email: 'Email this document',
  issue: 'Ready to issue?',
  'mini-seller': 'Business details',
  payment: 'Record payment',
  recurring: 'Repeat this work',
  restore: 'Restore encrypted backup',
  service: 'Saved service',

  'x-business-create': 'Create business',
  'x-cancel-invoice': 'Cancel invoice',
  'x-correct-document': 'Correct invoice',
  'x-editor-sections': 'Make this editor yours',
  'x-financial-warning': 'Edit issued invoice',
  'x-import-clients': 'Import clients',
  'x-job': 'Site / job',
  'x-leave': 'Record leave',
  'x-manual-send': ({ operation }) => (operation === 'undo' ? 'Remove manual sent flag' : 'Mark document as sent'),
  'x-migration': 'Update saved records',
  'x-payment-adjust': 'Reverse / refund',
  'x-payment-method': 'Payment instructions',
  'x-payroll': 'Pay calculator',
  'x-profile': 'Worker overview',
  'x-schedule': 'Schedule email',
  'x-sole-entry': 'Self-employed record',
  'x-sole-review': 'Review business expense',
  'x-timesheet': 'Record hours',
  'x-timesheet-edit': 'Edit',
  'x-worker': 'Worker profile',
  'x-worker-payment': 'Record payment',
  'x4-note': 'Quick note',
  'x4-user': ({ id }) => (id ? 'Edit / reset password' : 'Add user'),
  'x5-legal': (_modal, { page }) => (page.state?.releaseEnvironment === 'live' ? 'Product terms' : 'Private pilot documents'),
  'x5-mail-setup': 'Set up email',
  'x5-preview': 'Review every recipient',
  'x5-update': 'Updates',
  'x6-client-export': 'Export clients',
  'x6-document-settings': 'Document appearance',
  'x6-profile-export': 'Export business setup',
  'x6-profile-import': 'Import business setup',

  'ci-bulk': 'Review selected clients',
  'ci-detail': 'Import batch',
  'ci-history': 'Import history',
  'ci-invoice-trash'({ plan }) {
    const { action } = (plan ?? {}) as { action?: string }
    if (action === 'restore') return 'Restore documents'
    return action === 'purge' ? 'Delete permanently' : 'Move to Deleted'
  },
  'ci-result': 'Import complete',
  'ci-undo': 'Review import rollback',
  'historical-import': 'Imported invoices',
  'historical-import-removal': 'Delete imported invoices',
  'historical-imports': 'Imported invoices',
  'historical-invoice-detail': 'Old invoice',
  'historical-invoices': 'Old invoices',
  'invoice-migration': 'Import old invoices',

  'history-clear-view': 'Clear displayed list',

  'wf-catchup': 'Review due dates',
  'wf-client': 'Client card',
  'wf-contact': 'Contact',
  'wf-deadline': 'Deadline',
  'wf-deadlines': 'Deadlines',
  'wf-expense': 'Expense details',
  'wf-expense-copy': 'Duplicate expense',
  'wf-expense-edit': 'Edit expense',
  'wf-expense-new': 'Add expense',
  'wf-how': 'How to',
  'wf-job': 'Job card',
  'wf-job-edit': 'Edit job',
  'wf-job-new': 'New job',
  'wf-lock': 'Close period',
  'wf-rec-edit': 'Recurring invoice',
  'wf-reverse': 'Reverse / correct',
  'wf-search': 'Search',
  'wf-site': 'Site',
  'wf-unlock': 'Reopen period',
  'x6-kpi-settings': 'Choose counters',
}

export function modalTitle(shell: Shell, modal: Modal): string {
  const title = Object.hasOwn(titles, modal.type) ? titles[modal.type] : undefined
  const text = shell.T((typeof title === 'function' ? title(modal, shell) : title) ?? 'Business record')
  if (modal.type !== 'historical-invoice-detail') return text
  const number = shell.page.state?.data.historicalReceivables?.find(({ id }) => id === modal.id)?.number
  return number ? `${text} · ${number}` : text
}

const WIDE =
  /^(historical-.*|ev-document|ev-export|wf-expense-(edit|new|copy)|wr-reference|editor|document|x-profile|x-payroll|wf-job|wf-client|x-import-clients|ci-(history|detail|undo|bulk)|bank-(map|preview|row|rules|unpaid|duplicate)|travel-preview|history-detail|x6-document-settings)$/
const COMPACT =
  /^(x5-mail-setup|x5-resolve|issue|x-financial-warning|x-cancel-invoice|x-manual-send|wf-reverse|wf-lock|wf-unlock|x-migration|history-clear-view)$/

/** The class that gives a dialog its width. */
export function modalLayout({ type, importReturn }: Modal): string {
  if (type === 'invoice-migration' || importReturn) return 'wide invoice-import-window'
  if (WIDE.test(type)) return 'wide'
  if (type === 'x5-update') return 'update-dialog'
  if (type === 'wf-search') return 'command-palette'
  return COMPACT.test(type) ? 'compact-dialog' : 'form-dialog'
}
