import type { InvoiceReadinessReview } from '../../../shared/readiness.ts'
import { refusal } from '../../../shared/refusal.ts'
import type { Shell } from '../shell.ts'

/** Where details are completed that have no field of their own. */
const BUTTONS: Readonly<Record<string, string>> = { logo: 'logo', bank: 'x-payment-new' }

/** Leads to the first detail that a draft lacks. Once that form is saved, the review comes back. */
export async function completeDetails(shell: Shell, id: string) {
  const { page } = shell
  const shown = page.modal?.['readiness'] as InvoiceReadinessReview | undefined
  const { required, optional } = shown ?? (await shell.call('document-readiness', { id }))
  const missing = required[0] ?? optional[0]
  const draft = shell.D().documents.find(document => document.id === id)
  if (!missing || !draft || !page.state) return
  if (missing.target === 'draft') {
    shell.fillEditor(draft)
    return
  }
  const target = missing.target
  if (target === 'client') shell.open({ type: 'client', id: draft.clientId })
  else {
    if (!shell.allowed('settings.manage')) throw refusal('Ask the Owner or Admin to complete the seller details. Your draft is saved.')
    shell.close()
    page.settingTab = 'company'
    shell.show('settings')
  }
  const { business, currentUser } = page.state
  page.pendingInvoice115 = { documentId: id, clientId: draft.clientId, businessId: business.id, userId: currentUser.id, target }
  const form = document.querySelector(`[data-form="${target}"]`)
  const button = BUTTONS[missing.field]
  const place =
    form?.querySelector<HTMLElement>(`[name="${missing.field}"]`) ?? document.querySelector<HTMLElement>(`main [data-action="${button}"]`)
  place?.focus()
}
