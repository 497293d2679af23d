import type { Join } from '../contract.ts'

export const join: Join = () => ({})
