import type { Rows } from './row.ts'

/** Bank statements and the payments in them. */
export default {} as const satisfies Rows
