import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { documentHandlers } from './documents.ts'
import { exportHandlers } from './exports.ts'
import type { ReceiptTray } from './pending-receipt.ts'
import { receiptHandlers } from './receipts.ts'

export const join = (main: Main, host: Host, receipts: ReceiptTray): Partial<Handlers> => ({
  ...receiptHandlers(main, host, receipts),
  ...documentHandlers(main, receipts),
  ...exportHandlers(main, host),
})
