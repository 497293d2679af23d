import type { Rows } from './row.ts'

/** The calculators. */
export default {} as const satisfies Rows
