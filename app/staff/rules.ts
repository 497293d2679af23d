import { applying, type Check } from '../records/rules.ts'

export const ratePlans: Check = () => {}

/** Photos and documents of workers. */
export const files: Check = () => {}

/** Corrected hours. */
export const corrections: Check = () => {}

export const apply = applying({})
