/** Stored originals. */
export { validate as structure } from './evidence.ts'
