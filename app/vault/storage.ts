export { atomic, quarantine } from './durable-write.ts'
export { checkSize, LIMITS } from './limits.ts'
export { verifyPublished } from './published.ts'
export { backup, read } from './vault-copy.ts'
