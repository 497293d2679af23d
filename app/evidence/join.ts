import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { ReceiptTray } from './pending-receipt.ts'

export const join = (_main: Main, _host: Host, _receipts: ReceiptTray): Partial<Handlers> => ({})
