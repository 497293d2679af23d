import type { Signatures } from '../../shared/operations/index.ts'
import type { UxContext } from '../context.ts'

/** The dialog that shows how far it is, and stops it. */
export const PROGRESS = 'x-batch-progress'

/** Saves the PDFs of many documents in one archive. The user chooses where, and may stop it. */
export async function savePdfs(ux: UxContext, choice: Parameters<Signatures['document-archive-export']>[0]): Promise<void> {
  try {
    const saved = await ux.call('document-archive-export', choice)
    if (saved) ux.notify(`${ux.T('PDF archive saved')}: ${saved}`)
  } finally {
    // Closing the dialog before the end would stop it.
    if (ux.refreshModal({ finished: true }, PROGRESS)) ux.close()
  }
}
