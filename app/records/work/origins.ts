import type { BusinessDocument, BusinessRecords } from '../../shared/records.ts'
import { codedRefusal } from '../../shared/refusal.ts'

/** The pieces of recorded work on a document, each as one text. */
const origins = ({ staffWork = [] }: Partial<BusinessDocument>) =>
  staffWork.filter(work => work.originId).map(({ workerId, originId }) => JSON.stringify([workerId, originId]))

/** Recorded work is invoiced once: refuses while another invoice that counts, or is restored together with this one, has it too. */
export function assertWorkOriginsAvailable(
  { documents }: Pick<BusinessRecords, 'documents'>,
  document: BusinessDocument,
  restored: readonly string[] = [],
): void {
  if (document.kind !== 'invoice' || document.archived) return
  const wanted = new Set(origins(document))
  if (wanted.size === 0) return

  const counts = (other: BusinessDocument) =>
    other.kind === 'invoice' && !other.archived && !other.purgedAt && (!other.deletedAt || restored.includes(other.id))
  const holder = documents.find(other => other.id !== document.id && counts(other) && origins(other).some(origin => wanted.has(origin)))
  if (!holder) return
  const reference = holder.number || `draft ${holder.client.name} (${holder.id})`
  throw codedRefusal(
    'WORK_ORIGIN_RESERVED',
    `This recorded work is already reserved by ${reference}. Review that invoice before restoring or issuing this one.`,
  )
}
