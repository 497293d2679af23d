import type { Main } from '../contract.ts'
import { can } from '../records/users/users.ts'
import { isWhole } from '../records/values.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import type { OriginalHolder } from './chosen.ts'
import { importHistory, reviewAllImports, reviewImport, undoImport } from './imports.ts'
import type { folderIntake } from './scan/intake.ts'
import { isLocalOffice, scope } from './scope.ts'

/** The history of what was taken over, and its undo. */
export function undoHandlers(main: Main, chosen: OriginalHolder, intake: Pick<ReturnType<typeof folderIntake>, 'released'>) {
  const mayUndo = () => {
    const { user } = main
    return (user.role === 'Owner' || user.role === 'Admin') && can(user, 'invoices.void') && isLocalOffice(main)
  }

  return {
    'invoice-import-history'(sent) {
      main.requireOpen({ activity: false })
      const { page } = scope(main, sent, ['page']).input
      if (!isWhole(page, 0)) throw refusal('Choose a valid page of imports.')
      return importHistory(main.records, page)
    },

    'invoice-import-review'(sent) {
      main.requireOpen({ activity: false })
      const { batchId } = scope(main, sent, ['batchId']).input
      if (batchId !== null) return reviewImport(main.records, batchId, mayUndo())
      const { plans: _, ...totals } = reviewAllImports(main.records, mayUndo())
      return totals
    },

    async 'invoice-import-undo'(sent) {
      main.requireWrite()
      const { input } = scope(main, sent, ['batchId', 'proof', 'confirm', 'invoiceId'])
      const { batchId, proof, confirm, invoiceId } = input
      if (invoiceId !== undefined && (typeof invoiceId !== 'string' || typeof batchId !== 'string')) {
        throw refusal('Choose an invoice in this import.')
      }
      if (confirm !== true || !mayUndo()) throw refusal('Confirm the reviewed undo in the local office company.')
      const records = main.copy()
      const { removed, released } = undoImport(records, batchId, proof, invoiceId)
      const state = main.commit(records)
      chosen.forget(main.records)
      await intake.released(released)
      return { removed, state }
    },
  } satisfies Partial<Handlers>
}
