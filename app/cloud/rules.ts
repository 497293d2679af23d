import type { Guard } from '../records/rules.ts'

export const guard: Guard = () => {}
