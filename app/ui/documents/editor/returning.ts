import type { VisibleDocument } from '../../../shared/state.ts'
import type { Shell } from '../../shell/shell.ts'
import type { InvoiceReturn } from '../../shell/state.ts'

/** Opens the issue review again, once the details are saved that it had missed. If anything else has happened since, it stays closed. */
export async function resumeInvoice115(shell: Shell, { documentId, clientId, businessId, userId }: InvoiceReturn) {
  const { page } = shell
  const isDraft = ({ id, issued, deletedAt, purgedAt, ...document }: VisibleDocument) =>
    id === documentId && document.clientId === clientId && !issued && !deletedAt && !purgedAt
  const counts = () =>
    page.state?.business.id === businessId && page.state.currentUser.id === userId && page.state.data.documents.some(isDraft)
  const { modal, view, settingTab } = page
  if (!counts()) return
  const readiness = await shell.call('document-readiness', { id: documentId }).catch(() => null)
  if (!readiness || !counts() || page.modal !== modal || page.view !== view || page.settingTab !== settingTab) return
  shell.open({ type: 'issue', id: documentId, readiness })
}
