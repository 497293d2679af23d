import type { Rows } from './row.ts'

/** Invoices from before the program was used. */
export default {} as const satisfies Rows
