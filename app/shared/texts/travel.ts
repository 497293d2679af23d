import type { Rows } from './row.ts'

/** Working from a USB drive. */
export default {} as const satisfies Rows
