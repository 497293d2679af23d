import { hash } from 'node:crypto'

/** SHA-256 over a value's compact JSON text. Member order counts, so a stored value must keep the order it was made in. */
export const digest = (value: unknown) => hash('sha256', JSON.stringify(value))
