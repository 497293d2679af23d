import type { Rows } from './row.ts'

/** Charts and reports. */
export default {} as const satisfies Rows
