import { applying } from '../rules.ts'

/** Changes of what was issued. */
export const apply = applying({})
