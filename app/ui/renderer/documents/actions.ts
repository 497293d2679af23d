import { M } from '../../../shared/builders.ts'
import type { InvoiceReadinessReview } from '../../../shared/readiness.ts'
import { refusal } from '../../../shared/refusal.ts'
import type { Modal } from '../../context.ts'
import { type Actions, type Forms, opens } from '../action.ts'
import type { Shell } from '../shell.ts'
import { completeDetails } from './completing.ts'

export function documentActions(shell: Shell): Actions {
  const { page } = shell
  const show = (id: string) => shell.open({ type: 'document', id })
  return {
    'show-unpaid': {
      atOnce: true,
      do() {
        page.docFilter = 'unpaid'
        shell.show('documents')
      },
    },

    'open-document': { ...opens(shell, 'document'), leaves: 'dialog' },
    payment: opens(shell, 'payment'),
    'x-payment-adjust': opens(shell, 'x-payment-adjust'),
    'x-payment-source': {
      atOnce: true,
      async do(ids) {
        const [invoiceId, paymentId] = ids.split(':')
        const invoice = shell.D().documents.find(({ id }) => id === invoiceId)
        const payment = invoice?.payments.find(({ id }) => id === paymentId)
        if (!payment) return
        const title = `${M(payment.amount)} · ${payment.date}`
        await shell.tell(title, shell.T('Manual entry. Linked adjustments preserve the original payment.'))
      },
    },
    'x-mark-sent': { atOnce: true, do: id => shell.open({ type: 'x-manual-send', id, operation: 'mark' }) },
    'x-undo-sent': { atOnce: true, do: id => shell.open({ type: 'x-manual-send', id, operation: 'undo' }) },

    issue: {
      async do(id) {
        const readiness = await shell.call('document-readiness', { id })
        shell.open({ type: 'issue', id, readiness })
      },
    },
    'confirm-issue': {
      async do(id) {
        const review = page.modal?.['readiness'] as InvoiceReadinessReview | undefined
        const suppressOptional = document.querySelector<HTMLInputElement>('[name="invoice115-suppress"]')?.checked === true
        await shell.mutate('issue', { id, ...(review && { reviewHash: review.reviewHash }), acknowledgeOptional: true, suppressOptional })
        show(id)
      },
    },
    'inv115-details': { do: id => completeDetails(shell, id) },
    'inv115-keep': { atOnce: true, do: show },
    'inv115-cancel': { atOnce: true, do: show },
    'inv115-guidance': { do: id => shell.call('invoice-guidance-open', id) },
    'inv115-reset': {
      beside: true,
      async do() {
        const { invoiceWarnings115 } = shell.D().preferences
        if (!invoiceWarnings115?.users[page.state?.currentUser.id ?? '']) {
          shell.toast(shell.T('Optional invoice warnings are already enabled.'))
          return
        }
        shell.receive(await shell.call('invoice-warnings-reset'))
        shell.toast(shell.T('Optional invoice warnings are enabled again.'))
      },
    },

    pdf: {
      async do(id) {
        if (await shell.call('document-pdf-save', id)) shell.toast(shell.T('PDF saved'))
      },
    },
    print: {
      async do(id) {
        if (await shell.call('document-print', id)) shell.toast(shell.T('Document sent to printer'))
      },
    },
  }
}

/** How a document went out that this program didn't send. It goes into the history, which is English. */
const SENT_BY: Readonly<Record<string, string>> = {
  email: 'Email outside app',
  message: 'Messaging app',
  post: 'Post / letter',
  'in-person': 'In person',
  other: 'Other',
}

export function documentForms(shell: Shell): Forms {
  const { page } = shell
  const show = (id: string) => shell.open({ type: 'document', id })
  return {
    async payment({ amount = '', date = '', method = '', note = '' }) {
      const { id = '', paymentRequestId } = page.modal as Modal & { paymentRequestId: string }
      await shell.mutate('payment', { id, amount, date, method, note, paymentRequestId })
      show(id)
    },

    async 'x-payment-adjust'({ kind = '', amount = '', date = '', reason = '', ...values }) {
      const { id: ids = '', adjustmentRequestId } = page.modal as Modal & { adjustmentRequestId: string }
      const [id = '', paymentId = ''] = ids.split(':')
      const confirm = 'confirm' in values
      await shell.mutate('payment-adjust', { id, paymentId, kind, amount, date, reason, confirm, adjustmentRequestId })
      show(id)
    },

    async 'x-manual-send'({ method = '', reason: typed = '', confirm }) {
      const { id, operation } = (page.modal ?? {}) as Partial<Modal>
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
      show(id)
      shell.toast(shell.T(operation === 'mark' ? 'Marked as sent manually' : 'Manual sent flag removed'))
    },
  }
}
