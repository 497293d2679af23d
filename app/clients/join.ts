import type { Join } from '../contract.ts'
import { bulkChanges } from './bulk.ts'
import { clientExport } from './export.ts'
import { importHistory } from './history.ts'
import { clientImport } from './import.ts'
import { setupTransfer } from './setup-transfer.ts'

export const join: Join = main => ({
  ...clientImport(main),
  ...importHistory(main),
  ...bulkChanges(main),
  ...clientExport(main),
  ...setupTransfer(main),
})
