import type { Rows } from './row.ts'

/** The course of quotations. */
export default {} as const satisfies Rows
