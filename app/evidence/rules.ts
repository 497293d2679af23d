import type { Check } from '../records/rules.ts'

/** Stored originals. */
export const structure: Check = () => {}
