import type { Rows } from './row.ts'

/** Invoices that repeat. */
export default {} as const satisfies Rows
