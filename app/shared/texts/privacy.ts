import type { Rows } from './row.ts'

/** Deleting a business or an online account for good. */
export default {} as const satisfies Rows
