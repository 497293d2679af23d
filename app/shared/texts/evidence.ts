import type { Rows } from './row.ts'

/** Receipts, statements and other originals. */
export default {} as const satisfies Rows
