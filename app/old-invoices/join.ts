import type { Join } from '../contract.ts'
import { chosenOriginal } from './chosen.ts'
import { listHandlers } from './list-file.ts'
import { invoiceHandlers } from './operations.ts'
import { folderIntake } from './scan/intake.ts'
import { undoHandlers } from './undo.ts'

export const join: Join = main => {
  const chosen = chosenOriginal(main)
  const intake = folderIntake(main, chosen)
  return { ...invoiceHandlers(main, chosen), ...listHandlers(main, chosen), ...intake.handlers, ...undoHandlers(main, chosen, intake) }
}
