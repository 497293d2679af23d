import { B, notice } from '../../shared/builders.ts'
import type { Content } from '../../shared/markup.ts'
import type { InvoiceReadinessReview } from '../../shared/readiness.ts'
import { refusal } from '../../shared/refusal.ts'
import { text } from './readiness.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import { isMini, type Shell } from '../shell/shell.ts'
import type { InvoiceReturn } from '../shell/state.ts'
import { say } from '../shell/validity.ts'

/** Where details are completed that have no field of their own. */
const BUTTONS: Readonly<Record<string, string>> = { logo: 'logo', bank: 'x-payment-new' }

/** What the review names. The small edition has no place for the other optional details. */
export const named = (shell: Shell, readiness: InvoiceReadinessReview): InvoiceReadinessReview =>
  isMini(shell) ? { ...readiness, optional: readiness.optional.filter(({ field }) => field === 'email' || field === 'bank') } : readiness

/** Leads to the details that a draft lacks, and says there why it needs them. Once they are saved, the review comes back. */
export async function completeDetails(shell: Shell, id: string) {
  const { page } = shell
  const shown = page.modal?.['readiness'] as InvoiceReadinessReview | undefined
  const { required, optional } = named(shell, shown ?? (await shell.call('document-readiness', { id })))
  // Nobody can pay who doesn't know where to: that comes before a logo.
  const first = required[0] ?? optional.find(({ field }) => field === 'bank') ?? optional[0]
  const draft = shell.D().documents.find(document => document.id === id)
  if (!first || !draft || !page.state) return
  const { target } = first
  if (target === 'draft') {
    shell.fillEditor(draft)
    return
  }
  if (isMini(shell) && first.field === 'bank') {
    // Ways to pay are kept nowhere else there.
    shell.fillEditor(draft)
    const section = document.querySelector<HTMLDetailsElement>('[data-ui-section="payment"]')
    if (section) section.open = true
    section?.querySelector<HTMLElement>('.btn')?.focus()
    // Nothing was typed yet: the way back leads here, not to the first field.
    page.lastField = null
    return
  }
  const { business, currentUser } = page.state
  const pending = { documentId: id, clientId: draft.clientId, businessId: business.id, userId: currentUser.id, target }
  if (target === 'client') {
    if (!shell.allowed('clients.view') || !shell.allowed('clients.edit')) {
      throw refusal('Ask the Owner or Admin to complete the client details. Your draft is saved.')
    }
    shell.open({ type: 'client', id: draft.clientId })
    page.pendingInvoice115 = pending
  } else {
    if (!shell.allowed('settings.manage')) throw refusal('Ask the Owner or Admin to complete the seller details. Your draft is saved.')
    // Something else may be half typed on the page below.
    if (!(await shell.canLeaveEditor({ includePage: true }))) return
    shell.closeAll()
    if (isMini(shell)) shell.open({ type: 'mini-seller' })
    Object.assign(page, { settingTab: 'company', pendingInvoice115: pending })
    if (!isMini(shell)) shell.show('settings')
  }

  const form = document.querySelector(`[data-form="${isMini(shell) && target === 'company' ? 'mini-seller' : target}"]`)
  const fieldOf = (name: string) => form?.querySelector<HTMLInputElement>(`[name="${name}"]`)
  for (const { field: name, rule } of required.filter(gap => gap.target === target)) {
    const field = fieldOf(name)
    if (field) say(field, shell, text(page.lang, rule))
  }
  const place =
    form?.querySelector<HTMLElement>('[aria-invalid]') ??
    fieldOf(first.field) ??
    document.querySelector<HTMLElement>(`main [data-action="${BUTTONS[first.field]}"]`)
  place?.focus({ preventScroll: true })
  place?.scrollIntoView({ block: 'center', behavior: 'instant' })
}

/** Above the business details, as long as a draft waits for them. */
export const waitingDraft = ({ T, page: { pendingInvoice115: pending } }: Shell): Content =>
  pending?.target === 'company' &&
  notice(T('Fill in the missing details and save. Then you can issue your invoice.'), {
    buttons: B('open-document', T('Back'), { class: 'small', id: pending.documentId }),
  })

/** Whether a draft still waits for its details: it may have been issued elsewhere meanwhile, or the user has turned to something else. */
function stillWaits({ page }: Shell, { documentId, clientId, businessId, userId }: InvoiceReturn): boolean {
  const { state } = page
  const isDraft = ({ id, issued, deletedAt, purgedAt, ...document }: VisibleDocument) =>
    id === documentId && document.clientId === clientId && !issued && !deletedAt && !purgedAt
  return state?.business.id === businessId && state.currentUser.id === userId && state.data.documents.some(isDraft)
}

/** Lets go of a draft that doesn't wait any more. */
export function forgetIssued(shell: Shell) {
  const { page } = shell
  const { pendingInvoice115: pending } = page
  if (!pending) return
  const inView =
    pending.target === 'client'
      ? page.modal?.type === 'client' && page.modal.id === pending.clientId
      : isMini(shell)
        ? page.modal?.type === 'mini-seller'
        : page.view === 'settings' && page.settingTab === 'company'
  if (!inView || !stillWaits(shell, pending)) page.pendingInvoice115 = null
}

/** Opens the issue review again, once the details are saved that it had missed. If anything else has happened since, it stays closed. */
export async function resumeInvoice115(shell: Shell, pending: InvoiceReturn) {
  const { page } = shell
  const { modal, view, settingTab } = page
  if (!stillWaits(shell, pending)) return
  const readiness = await shell.call('document-readiness', { id: pending.documentId }).catch(() => null)
  if (!readiness || !stillWaits(shell, pending) || page.modal !== modal || page.view !== view || page.settingTab !== settingTab) return
  shell.open({ type: 'issue', id: pending.documentId, readiness })
}
