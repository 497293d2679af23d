import type { Rows } from './row.ts'

/** Workers, their hours, holidays and pay. */
export default {} as const satisfies Rows
