import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { ReceiptTray } from './pending-receipt.ts'
import { receiptHandlers } from './receipts.ts'

export const join = (main: Main, host: Host, receipts: ReceiptTray): Partial<Handlers> => receiptHandlers(main, host, receipts)
