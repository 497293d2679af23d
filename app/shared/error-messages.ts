/** Every failure in words. */
export { classify } from './messages/classify.ts'
export { extras } from './messages/extras.ts'
export { type Failure, message, wire } from './messages/failure.ts'
export { type Code, type Label, labels } from './messages/index.ts'
