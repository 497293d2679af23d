import type { Rows } from './row.ts'

/** Jobs, and the cards of jobs and clients. */
export default {} as const satisfies Rows
