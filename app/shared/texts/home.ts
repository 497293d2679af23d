import type { Rows } from './row.ts'

/** What needs doing today, and the search. */
export default {} as const satisfies Rows
