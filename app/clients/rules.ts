export { validate } from './history.ts'
