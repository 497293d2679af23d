import type { Rows } from './row.ts'

/** Tax planning, and what the accountant gets. */
export default {} as const satisfies Rows
