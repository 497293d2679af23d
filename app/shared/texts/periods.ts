import type { Rows } from './row.ts'

/** Closed periods. */
export default {} as const satisfies Rows
