// What was taken over, and the way back.
import {
  actions as buttons,
  B,
  type ButtonOptions,
  type Column,
  dot,
  headline,
  pager,
  type Row,
  table,
  type Tone,
} from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { ImportHistory, ImportReview, ImportReviewRow, ImportTotals } from '../../shared/old-invoices.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Modal, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import { intakeOf } from './intake.ts'
import { maySee, owed } from './register.ts'

const [HISTORY, BATCH, ALL] = ['historical-imports', 'historical-import', 'historical-import-removal'] as const

interface Reviewed extends Modal {
  /** One batch, or everything that was ever taken over. */
  batch: ImportReview | ImportTotals
  /** The page of the history that leads here. */
  historyPage: number
  /** How many invoices the last undo took back. */
  removed?: number | undefined
}

const STATUS = {
  eligible: ['Can be undone', 'green'],
  payments: ['Kept because it has payments', 'blue'],
  closed: ['Kept because the period is closed', 'blue'],
  undone: ['Import undone', 'neutral'],
  missing: ['Invoice unavailable', 'neutral'],
  protected: ['Undo unavailable for this company or role', 'neutral'],
} as const satisfies Record<ImportReviewRow['status'], readonly [Text, Tone]>

function drawHistory({ T, dayAndTime, allowed }: UxContext, modal: Modal): Markup {
  const { page, pages, batches } = modal['history'] as ImportHistory
  const back = B('close', T('Back to old invoices'))
  if (batches.length === 0) return html`<p role="status">${T('No invoice imports have been recorded yet.')}</p>${buttons(back)}`
  const columns: Column[] = [
    { label: T('Import date'), kind: 'date' },
    { label: T('Invoice number') },
    { label: T('Imported'), kind: 'number' },
    { label: T('In the register'), kind: 'number' },
    { label: '', kind: 'buttons' },
  ]
  const rows = batches.map(
    ({ id, at, imported, remaining, examples }): Row => [
      dayAndTime(at),
      html`<strong>${examples.join(', ')}${imported > examples.length && ' …'}</strong>`,
      imported,
      remaining,
      B('historical-import-review', T('View this import'), { class: 'small', id, opens: true }),
    ],
  )
  const turn = (label: Text, to: number) => B(HISTORY, T(label), { class: 'small', id: String(to), disabled: to < 0 || to >= pages })
  return html`${table(T('Imported invoices'), columns, rows)}
    ${pages > 1 && pager(`${T('Page')} ${page + 1} / ${pages}`, turn('Previous', page - 1), turn('Next', page + 1))}
    ${buttons(
      back,
      allowed('invoices.void') &&
        batches.some(({ remaining, typed }) => remaining > 0 && !typed) &&
        B('historical-import-remove-all', T('Delete imported invoices'), { class: 'danger' }),
    )}`
}

const backToImports = ({ T }: UxContext, { historyPage }: Reviewed) => B(HISTORY, T('Back to imports'), { id: String(historyPage) })
const undone = ({ T }: UxContext, { removed }: Reviewed) =>
  removed !== undefined && html`<span role="status"><b>${T('Import undone')}</b> · ${removed}</span>`

function drawBatch(ux: UxContext, modal: Modal): Markup {
  const { T, D, allowed } = ux
  const opened = modal as Reviewed
  const { rows = [], eligible } = opened.batch
  const mayUndo = allowed('invoices.void')
  const kept = new Set((D().historicalReceivables ?? []).map(({ id }) => id))
  const columns: Column[] = [
    { label: T('Invoice number') },
    { label: T('Still owed'), kind: 'number' },
    { label: T('Status') },
    { label: '', kind: 'buttons' },
  ]
  const drawn = rows.map(({ id, number, status, outstandingPence }): Row => {
    const [label, tone] = STATUS[status]
    const button = (action: string, text: Text, options: Pick<ButtonOptions, 'class' | 'opens'>) =>
      B(action, T(text), { id, 'aria-label': `${T(text)} ${number}`, ...options })
    return [
      html`<strong>${number}</strong>`,
      kept.has(id) ? owed(ux, outstandingPence) : '—',
      dot(T(label), tone),
      [
        kept.has(id) && button('historical-open', 'Open invoice', { class: 'small', opens: true }),
        mayUndo && status === 'eligible' && button('historical-import-remove-one', 'Delete invoice', { class: 'small danger' }),
      ],
    ]
  })
  return html`${table(T('Imported invoices'), columns, drawn)}
    ${buttons(backToImports(ux, opened), mayUndo && eligible > 0 && B('historical-import-undo', `${T('Undo invoice import')} (${eligible})`, { class: 'danger' }), undone(ux, opened))}`
}

function drawAll(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const opened = modal as Reviewed
  const { eligible, protected: kept } = opened.batch as ImportTotals
  return html`${headline([[T('Invoices to delete'), eligible], ...(kept > 0 ? [[T('Protected invoices to keep'), kept] as const] : [])])}
    ${buttons(backToImports(ux, opened), eligible > 0 && B('historical-import-undo', T('Delete imported invoices'), { class: 'danger' }), undone(ux, opened))}`
}

export const dialogs = {
  [HISTORY]: { title: 'Imported invoices', width: 'wide', draw: drawHistory },
  [BATCH]: { title: 'Imported invoices', width: 'wide', draw: drawBatch },
  [ALL]: { title: 'Delete imported invoices', width: 'wide', draw: drawAll },
} satisfies Dialogs

const OWN: readonly string[] = [HISTORY, BATCH, ALL]

const read = ({ call, state }: UxContext, batchId: string | null) =>
  call('invoice-import-review', { businessId: state.business.id, batchId })

/** Opens what the main side answers, unless somebody else works here by then. Its own dialogs take each other's place. */
async function show<T>(ux: UxContext, reply: Promise<T>, modal: (reply: T) => Modal) {
  const scope = ux.currentAccessScope()
  const answer = await reply
  if (ux.currentAccessScope() === scope) ux.open(modal(answer), { over: !OWN.includes(ux.modal?.type ?? '') })
}

const pageOf = (modal: Modal | null) =>
  modal?.type === HISTORY ? (modal['history'] as ImportHistory).page : Number(modal?.['historyPage'] ?? 0)

async function undo(ux: UxContext, invoiceId?: string) {
  const { T, state } = ux
  const modal = ux.modal as Reviewed | null
  if (!modal || (modal.type !== BATCH && modal.type !== ALL) || !ux.allowed('invoices.void')) return
  const { batch } = modal
  const row = batch.rows?.find(({ id, status }) => id === invoiceId && status === 'eligible')
  if (invoiceId !== undefined && !row) return
  const batchId = 'id' in batch ? batch.id : null
  const heading = row
    ? `${T('Delete invoice')} ${row.number}`
    : `${T(batchId === null ? 'Delete imported invoices' : 'Undo invoice import')} (${batch.eligible})`
  const text = 'Remove the eligible invoices from Old invoices? Original files, customers, expenses and payment history will be kept.'
  const scope = ux.currentAccessScope()
  const isCurrent = () => ux.currentAccessScope() === scope
  if (!(await confirm(`${heading}\n\n${T(text)}`)) || !isCurrent()) return
  try {
    const reply = await ux.call('invoice-import-undo', {
      businessId: state.business.id,
      batchId,
      proof: row?.removeProof ?? batch.proof,
      confirm: true,
      ...(row && { invoiceId: row.id }),
    })
    if (!isCurrent()) return
    ux.receive(reply.state)
    modal.removed = reply.removed
    // What the import said of the last saving is no longer so.
    intakeOf(ux).saved = null
  } catch (error) {
    if ((error as { code?: string }).code !== 'HISTORICAL_IMPORT_CHANGED' || !isCurrent()) throw error
    // Something has happened since it was reviewed: that is shown, and can be undone as it is now.
    ux.notify((error as Error).message)
  }
  const fresh = await read(ux, batchId)
  if (!isCurrent()) return
  ux.refreshModal({ batch: fresh }, modal.type)
  document.querySelector<HTMLElement>(`#modalroot [data-action="${HISTORY}"]`)?.focus()
}

export const actions = {
  async [HISTORY](ux, page) {
    if (!maySee(ux)) return
    const asked = ux.call('invoice-import-history', { businessId: ux.state.business.id, page: Number(page) || 0 })
    await show(ux, asked, history => ({ type: HISTORY, history }))
  },
  async 'historical-import-review'(ux, id) {
    if (maySee(ux)) await show(ux, read(ux, id), batch => ({ type: BATCH, batch, historyPage: pageOf(ux.modal) }))
  },
  async 'historical-import-remove-all'(ux) {
    if (ux.allowed('invoices.void')) await show(ux, read(ux, null), batch => ({ type: ALL, batch, historyPage: pageOf(ux.modal) }))
  },
  'historical-import-undo': ux => undo(ux),
  'historical-import-remove-one': (ux, id) => undo(ux, id),
} satisfies Actions
