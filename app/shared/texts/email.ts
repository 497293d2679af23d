import type { Rows } from './row.ts'

/** The e-mail centre. */
export default {} as const satisfies Rows
