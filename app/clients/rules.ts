import type { Check } from '../records/rules.ts'

/** The history of client imports. */
export const validate: Check = () => {}
