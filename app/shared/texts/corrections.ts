import type { Rows } from './row.ts'

/** Correcting and cancelling what was issued. */
export default {} as const satisfies Rows
