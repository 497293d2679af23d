/** The register of old invoices. */
export { validate as structure } from './stored.ts'
