import type { Rows } from './row.ts'

/** Client lists from elsewhere, and changes of many clients at once. */
export default {} as const satisfies Rows
