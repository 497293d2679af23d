// For tests of the log: its entries may say anything, as those of older versions do.

import type { AuditEntry, BusinessRecords } from '../../shared/records.ts'
import * as chain from './chain.ts'

type Log = (records: BusinessRecords, action: string, details?: chain.Details) => AuditEntry
export const append = chain.append as Log
export const transfer = chain.transfer as Log
