import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { chosenOriginal } from './chosen.ts'
import { listHandlers } from './list-file.ts'
import { invoiceHandlers, type SyncedOldInvoices } from './operations.ts'
import { folderIntake } from './scan/intake.ts'
import { undoHandlers } from './undo.ts'

export const join = (main: Main, _: Host, handed: SyncedOldInvoices = {}) => {
  const chosen = chosenOriginal(main)
  const intake = folderIntake(main, chosen)
  return {
    ...invoiceHandlers(main, chosen, handed),
    ...listHandlers(main, chosen),
    ...intake.handlers,
    ...undoHandlers(main, chosen, intake),
  }
}
