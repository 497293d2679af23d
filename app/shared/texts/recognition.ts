import type { Rows } from './row.ts'

/** What is read from scanned documents. */
export default {} as const satisfies Rows
