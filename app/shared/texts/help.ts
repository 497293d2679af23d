import type { Rows } from './row.ts'

/** Help and its topics. */
export default {} as const satisfies Rows
