import type { Check } from '../records/rules.ts'

export const structure: Check = () => {}
