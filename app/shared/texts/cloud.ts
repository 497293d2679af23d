import type { Rows } from './row.ts'

/** Cloud companies, their storage and their teams. */
export default {} as const satisfies Rows
