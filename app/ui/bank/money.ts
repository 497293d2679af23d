import { M } from '../../shared/builders.ts'

/** Money out with its minus in front of the sign of the currency. */
export const signed = (pence = 0) => (pence < 0 ? `−${M(-pence)}` : M(pence))
