import type { Rows } from './row.ts'

/** Who owes money, and since when. */
export default {} as const satisfies Rows
