import { M } from '../../shared/builders.ts'
import type { InvoiceReadinessReview } from '../../shared/readiness.ts'
import { refusal } from '../../shared/refusal.ts'
import { dayRefused } from '../common/closed-period.ts'
import { isMeant } from '../common/last-year.ts'
import type { Action, Actions, Dialogs, Forms, Modal } from '../context.ts'
import { opens, type Shell } from '../shell/shell.ts'
import { completeDetails } from './completing.ts'
import { issueReview } from './issue.ts'
import { adjustmentForm, paymentForm } from './money.ts'
import { sentFlagForm } from './sent-flag.ts'
import { documentView, loadPreview } from './view.ts'

const show = (shell: Shell, id: string) => shell.open({ type: 'document', id })

const leaveReview: Action<Shell> = {
  atOnce: true,
  do: (shell, id) => (shell.page.modal?.['over'] ? shell.close() : show(shell, id)),
}

/** The payment that a button in the history of an invoice is about. */
function findPayment({ D }: Shell, ids: string) {
  const [invoiceId, paymentId] = ids.split(':')
  return D()
    .documents.find(({ id }) => id === invoiceId)
    ?.payments.find(({ id }) => id === paymentId)
}

/** To the page where payments were matched with a statement. False where this user or view mode doesn't have it. */
function leadToBank({ T, ux, toast }: Shell): boolean {
  const isOffered = ux()
    .openViews()
    .some(({ view }) => view === 'bank')
  if (isOffered) {
    ux().navigate('bank')
    toast(T('Open the matching bank session and use Undo reconciliation.'))
  }
  return isOffered
}

export const actions = {
  'open-document': { ...opens('document'), leaves: 'dialog' },
  payment: opens('payment'),
  'x-payment-adjust': opens('x-payment-adjust'),
  'x-payment-source': {
    atOnce: true,
    async do(shell, ids) {
      const { T, day, tell } = shell
      const payment = findPayment(shell, ids)
      if (!payment || (payment.bankOrigin && leadToBank(shell))) return
      const origin = payment.bankOrigin ? payment.note : T('Manual entry. Linked adjustments preserve the original payment.')
      await tell(`${M(payment.amount)} · ${day(payment.date)}`, origin)
    },
  },
  'x-payment-unmatch': {
    atOnce: true,
    do(shell, ids) {
      const { T, allowed, open, toast } = shell
      const id = findPayment(shell, ids)?.bankOrigin?.actionId
      if (!id || leadToBank(shell)) return
      if (allowed('bank.confirm')) open({ type: 'bank-undo', id }, { over: true })
      else toast(T('Ask the Owner or Admin to do this.'))
    },
  },
  'x-mark-sent': { atOnce: true, do: (shell, id) => shell.open({ type: 'x-manual-send', id, operation: 'mark' }) },
  'x-undo-sent': { atOnce: true, do: (shell, id) => shell.open({ type: 'x-manual-send', id, operation: 'undo' }) },

  async issue({ call, open }, id) {
    const readiness = await call('document-readiness', { id })
    open({ type: 'issue', id, readiness })
  },
  async 'confirm-issue'(shell, id) {
    const review = shell.page.modal?.['readiness'] as InvoiceReadinessReview | undefined
    const suppressOptional = document.querySelector<HTMLInputElement>('[name="invoice115-suppress"]')?.checked === true
    const { reviewHash = '' } = review ?? {}
    const confirmed = { id, acknowledgeOptional: true, suppressOptional }
    // The computers of a cloud company get their numbers from one place.
    if (shell.page.state?.workspace.storage.cloudLinked)
      shell.receive(await shell.call('cloud-invoice-issue', { ...confirmed, reviewHash }))
    else await shell.mutate('issue', { ...confirmed, ...(review && { reviewHash }) })
    show(shell, id)
  },
  'inv115-details': completeDetails,
  'inv115-keep': leaveReview,
  'inv115-cancel': leaveReview,
  'inv115-guidance': ({ call }, id) => call('invoice-guidance-open', id),
  async 'inv115-reset'({ D, T, page, call, receive, toast }) {
    const { invoiceWarnings115 } = D().preferences
    if (!invoiceWarnings115?.users[page.state?.currentUser.id ?? '']) {
      toast(T('Optional invoice warnings are already enabled.'))
      return
    }
    receive(await call('invoice-warnings-reset'))
    toast(T('Optional invoice warnings are enabled again.'))
  },

  async pdf({ T, call, toast }, id) {
    if (await call('document-pdf-save', id)) toast(T('PDF saved'))
  },
  async print({ T, call, toast }, id) {
    if (await call('document-print', id)) toast(T('Document sent to printer'))
  },
} satisfies Actions<Shell>

export const dialogs = {
  document: {
    title: 'Review your document',
    width: 'wide',
    // The next step, not whatever stands above it.
    first: '.actions .btn',
    draw: documentView,
    drawn: loadPreview,
  },
  issue: { title: 'Ready to issue?', width: 'compact', first: '.actions .btn', draw: issueReview },
  payment: { title: 'Record payment', begins: () => ({ paymentRequestId: crypto.randomUUID() }), draw: paymentForm },
  'x-payment-adjust': {
    title: 'Reverse / refund',
    begins: () => ({ adjustmentRequestId: crypto.randomUUID() }),
    draw: adjustmentForm,
  },
  'x-manual-send': {
    title: ({ T }, { operation }) => T(operation === 'undo' ? 'Remove manual sent flag' : 'Mark document as sent'),
    width: 'compact',
    draw: sentFlagForm,
  },
} satisfies Dialogs<Shell>

/** How a document went out that this program didn't send. It goes into the history, which is English. */
const SENT_BY: Readonly<Record<string, string>> = {
  email: 'Email outside app',
  message: 'Messaging app',
  post: 'Post / letter',
  'in-person': 'In person',
  other: 'Other',
}

export const forms = {
  payment: {
    async send(shell, { amount = '', date = '', method = '', note = '' }) {
      const { id = '', paymentRequestId } = shell.page.modal as Modal & { paymentRequestId: string }
      const invoice = shell.D().documents.find(document => document.id === id)
      if (invoice && date < invoice.date && !(await isMeant(shell, date, shell.confirm))) return
      await shell.mutate('payment', { id, amount, date, method, note, paymentRequestId })
      show(shell, id)
    },
    refused: (shell, _failure, form) => dayRefused(shell, form, 'date', 'Payment period is closed. Reopen it with a reason first.'),
  },

  'x-payment-adjust': {
    async send(shell, { kind = '', amount = '', date = '', reason = '', ...values }) {
      const { id: ids = '', adjustmentRequestId } = shell.page.modal as Modal & { adjustmentRequestId: string }
      const [id = '', paymentId = ''] = ids.split(':')
      const confirm = 'confirm' in values
      await shell.mutate('payment-adjust', { id, paymentId, kind, amount, date, reason, confirm, adjustmentRequestId })
      show(shell, id)
    },
    change: {
      kind(_shell, { form, value }) {
        for (const field of form?.querySelectorAll<HTMLInputElement>('[name="amount"], [name="date"]') ?? []) {
          field.disabled = value !== 'refund'
        }
      },
    },
  },

  'x-manual-send': {
    async send(shell, { method = '', reason: typed = '', confirm }) {
      const { id, operation } = (shell.page.modal ?? {}) as Partial<Modal>
      if (!id || (operation !== 'mark' && operation !== 'undo') || !confirm) throw refusal('Confirm the manual status change.')
      const reason = typed.trim().slice(0, 800)
      if (operation === 'mark') {
        if (!Object.hasOwn(SENT_BY, method)) throw refusal('Choose how the invoice was sent.')
        const how = [SENT_BY[method], reason].filter(Boolean).join(' — ')
        await shell.mutate('mark-sent', { id, confirm: true, reason: `Sent manually: ${how}` })
      } else {
        if (!reason) throw refusal('Enter a reason for removing the sent flag.')
        await shell.mutate('undo-sent', { id, confirm: true, reason })
      }
      show(shell, id)
      shell.toast(shell.T(operation === 'mark' ? 'Marked as sent manually' : 'Manual sent flag removed'))
    },
    draft: false,
  },
} satisfies Forms<Shell>
