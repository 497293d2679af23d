// From an original, one record at a time: its values are copied and ticked, looked at once more, then saved.
import { B, facts, headline, M, notice, submit } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { EvidenceOperation } from '../../shared/source-documents.ts'
import type { SourceDocumentView } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { categoryName } from '../common/expense-categories.ts'
import type { Actions, Field, Forms, UxContext } from '../context.ts'
import type { Opened, Values } from './opened.ts'
import { FORM, form, kinds, payable, renewExisting, renewInvoices } from './operation-form.ts'
import * as statement from './statement.ts'

const CONFIRM = 'ev-confirm-operation'

/** The values as they are, to be compared with the original again. */
export const unconfirmed = ({ values }: Opened) => ({
  values: values && Object.fromEntries(Object.entries(values).filter(([name]) => name !== 'confirm')),
})

interface Step {
  content: Markup
  /** The main button, which stands below everything. */
  next?: Content
  back?: Content
}

export function step(ux: UxContext, opened: Opened, document: SourceDocumentView): Step {
  const { T } = ux
  if (opened.ready)
    return {
      content: saved(ux, opened, document),
      next: kinds(ux, document).length > 0 && B('ev-add-operation', T('Add another record'), { class: 'primary' }),
    }
  if (opened.review) {
    const confirm = T(opened.review.existing ? 'Link existing payment' : 'Confirm and save record')
    return { content: review(ux, opened), next: submit(confirm, { form: CONFIRM }), back: B('ev-review-edit', T('Back to values')) }
  }
  if (kinds(ux, document).length === 0) return { content: html`` }
  return { content: form(ux, opened, document), next: submit(T('Review checked record'), { form: FORM }) }
}

// ---- What was saved

function saved(ux: UxContext, { savedId }: Opened, { links = [] }: SourceDocumentView): Markup {
  const { T, day } = ux
  const link = links.find(({ id }) => id === savedId)
  const what = link && `${day(link.date)} · ${T(link.kind === 'expense' ? 'Expense' : 'Client invoice payment')} ${link.label}`
  return html`<div role="status"><h2>${T(link ? 'Record saved' : 'Original saved')}</h2>${link && headline([[what, M(link.amount)]])}</div>
    <p>${T('The linked records are listed below. Start another record only for a separate operation.')}</p>`
}

// ---- What would be saved

function review(ux: UxContext, { review }: Opened): Markup {
  const { T, day } = ux
  if (!review) return html``
  const { kind, date, amount, sourceName, payer, statementReference, existingReference, clientName, invoice } = review
  const more: (readonly [Text, Content])[] =
    kind === 'expense'
      ? [
          ['VAT included', M(review.vat)],
          ['Total without VAT', M(review.net)],
          ['Category', review.category && categoryName(T, review.category)],
        ]
      : [
          ['Client', clientName],
          ['Invoice', invoice],
          ['Outstanding before payment', M(review.balanceBefore)],
          ['Outstanding after payment', html`<b>${M(review.balanceAfter)}</b>`],
        ]
  const all: (readonly [Text, Content])[] = [
    ['Original @document', sourceName],
    ['Record', T(kind === 'expense' ? 'Expense' : 'Client invoice payment')],
    ['Date', day(date)],
    ['Payer from statement', payer],
    ['Payment reference', statementReference],
    ['Existing payment reference', existingReference],
    ...more,
  ]
  return html`<form data-form="${CONFIRM}" id="${CONFIRM}">
    <h2>${T('Check before saving')}</h2>
    ${notice(T('This preview has not changed your records.'))}
    ${headline([[T('Total GBP'), M(amount)]])}
    ${facts(all.filter(([, value]) => value).map(([label, value]) => [T(label), value]))}
  </form>`
}

// ---- For the dialog

/** What the main side is told of a form. */
function operation({ id, requestId }: Opened, { kind: documentKind }: SourceDocumentView, values: Values): EvidenceOperation {
  const { kind = '', ...rest } = values
  const isOn = (name: string) => values[name] === 'on'
  return {
    ...rest,
    kind,
    sourceDocumentId: id,
    requestId,
    confirm: isOn('confirm'),
    confirmDuplicate: isOn('confirmDuplicate'),
    vatEligible: isOn('vatEligible'),
    taxPaid: true,
    method: 'Bank transfer',
    ...(documentKind === 'statement' && kind === 'payment' && { statementPayment: true, separatePayment: isOn('separatePayment') }),
  }
}

const documentOf = ({ D }: UxContext, { id }: Opened) => D().sourceDocuments?.find(document => document.id === id)

/** The next step begins with the next line of the statement, or with the main button, which took the place of the pressed one. */
function focusNext() {
  const [line, button] = ['.asides [open] tbody .btn', '.actions .btn'].map(place =>
    document.querySelector<HTMLElement>(`#modalroot ${place}`),
  )
  const next = line ?? button
  next?.focus()
}

const typed = (form: HTMLFormElement | null) => (form ? (Object.fromEntries(new FormData(form)) as Values) : {})

/** What is typed outlives every repaint. */
function remember({ modal }: UxContext, { form }: Field) {
  if (modal?.type === 'ev-document') modal['values'] = typed(form)
}

/** Of some choices it follows what else is asked. */
function follow(ux: UxContext, { name, form }: Field) {
  const { modal } = ux
  if (modal?.type !== 'ev-document') return
  const opened = modal as Opened
  const document = documentOf(ux, opened)
  const values: Record<string, string> = { ...typed(form) }
  const isStatement = document?.kind === 'statement'
  opened.values = values
  // An invoice belongs to one client.
  const owner = name === 'documentId' && document && payable(ux, '', document).find(({ id }) => id === values['documentId'])?.clientId
  const client = form?.elements.namedItem('clientId')
  if (owner && client instanceof HTMLSelectElement) values['clientId'] = client.value = owner
  if (name === 'statementCandidate') {
    const suggestion = statement.rowOf(opened)?.suggestions.find(({ id }) => id === values['statementCandidate'])
    if (!suggestion) return
    Object.assign(values, { clientId: suggestion.clientId, documentId: suggestion.id, existingPaymentId: '' })
  } else if (name !== 'kind') {
    if (!document || !(name === 'clientId' || (isStatement && ['documentId', 'date', 'amount'].includes(name)))) return
    delete values['existingPaymentId']
    opened.warning = undefined
    if (name === 'clientId') {
      values['documentId'] = ''
      renewInvoices(ux, document, values)
    } else renewExisting(ux, document, values)
    return
  }
  delete values['existingPaymentId']
  ux.refreshModal({ values, kind: values['kind'], warning: undefined }, 'ev-document')
}

export const forms = {
  ...statement.forms,
  [FORM]: {
    input: remember,
    change: follow,
    async send(ux, values) {
      const opened = ux.modal as Opened
      const document = documentOf(ux, opened)
      if (!document) return
      try {
        const review = await ux.call('source-operation-review', operation(opened, document, values))
        ux.refreshModal({ review, values, kind: values['kind'], warning: undefined }, 'ev-document')
        focusNext()
      } catch (error) {
        const { code, message } = error as Error & { code?: string }
        if (code !== 'DUPLICATE') throw error
        ux.refreshModal({ values, kind: values['kind'], warning: message }, 'ev-document')
        window.document.querySelector<HTMLElement>('[name="confirmDuplicate"]')?.focus()
      }
    },
  },
  [CONFIRM]: {
    async send(ux) {
      const opened = ux.modal as Opened
      const { values = {}, review } = opened
      const document = documentOf(ux, opened)
      if (!document || !review) return
      try {
        const { id, kind, replayed, state } = await ux.call('source-operation-confirm', {
          ...operation(opened, document, values),
          reviewToken: review.token,
        })
        Object.assign(opened, { review: undefined, values: undefined, ready: true, savedId: id, requestId: crypto.randomUUID() })
        ux.receive(state)
        ux.refreshModal({}, 'ev-document')
        ux.notify(ux.T(replayed && kind === 'payment' ? 'This payment was recorded before. Nothing was added.' : 'Checked record saved.'))
      } catch (error) {
        ux.refreshModal({ review: undefined, ...unconfirmed(opened) }, 'ev-document')
        throw error
      } finally {
        focusNext()
      }
    },
  },
} satisfies Forms

export const actions = {
  ...statement.actions,
  'ev-review-edit': {
    atOnce: true,
    do(ux) {
      ux.refreshModal({ review: undefined, ...unconfirmed(ux.modal as Opened) }, 'ev-document')
      focusNext()
    },
  },
  'ev-add-operation': {
    atOnce: true,
    do(ux) {
      const fresh = { ready: false, savedId: undefined, review: undefined, warning: undefined, values: undefined }
      ux.refreshModal({ ...fresh, requestId: crypto.randomUUID() }, 'ev-document')
      document.querySelector<HTMLElement>('[name="kind"]')?.focus()
    },
  },
} satisfies Actions
