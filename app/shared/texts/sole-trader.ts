import type { Rows } from './row.ts'

/** The sole trader’s own records. */
export default {} as const satisfies Rows
