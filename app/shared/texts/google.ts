import type { Rows } from './row.ts'

/** Signing in with Google, and Gmail. */
export default {} as const satisfies Rows
