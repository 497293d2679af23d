import type { Rows } from './row.ts'

/** Settings taken from one business to another. */
export default {} as const satisfies Rows
