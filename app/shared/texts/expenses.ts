import type { Rows } from './row.ts'

/** Expenses and their receipts. */
export default {} as const satisfies Rows
