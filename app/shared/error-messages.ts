/** Every failure in words. */
import { extras } from './messages/extras.ts'
import { labels } from './messages/index.ts'
import { addRows } from './texts/dictionary.ts'

export { classify } from './messages/classify.ts'
export { type Failure, message, wire } from './messages/failure.ts'
export type { Code, Label } from './messages/index.ts'
export { extras, labels }

// The page also shows these texts without a failure, so there they join its table. The main side has no such table.
if ('document' in globalThis) {
  const all = [...Object.values(labels), ...extras]
  addRows(Object.fromEntries(all.map(label => [label.en, label])))
}
