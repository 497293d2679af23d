import type { Join } from '../contract.ts'
import { chosenOriginal } from './chosen.ts'
import { invoiceHandlers } from './operations.ts'
import { folderIntake } from './scan/intake.ts'

export const join: Join = main => {
  const chosen = chosenOriginal(main)
  return { ...invoiceHandlers(main, chosen), ...folderIntake(main, chosen).handlers }
}
