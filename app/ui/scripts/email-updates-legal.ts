export * as email from '../email/centre.ts'
export * as updates from '../updates/updates.ts'
export * as legal from '../privacy/legal.ts'
