import type extras from '../messages/extras.ts'
import type { messages } from '../messages/index.ts'
import access from './access.ts'
import activityLog from './activity-log.ts'
import amountsAndDates from './amounts-and-dates.ts'
import attachments from './attachments.ts'
import businessLifecycle from './business-lifecycle.ts'
import contactDetails from './contact-details.ts'
import businessSettings from './business-settings.ts'
import contacts from './contacts.ts'
import desktop from './desktop.ts'
import documents from './documents.ts'
import files from './files.ts'
import general from './general.ts'
import paymentOptions from './payment-options.ts'
import payments from './payments.ts'
import presentation from './presentation.ts'
import privateHours from './private-hours.ts'
import recordChanges from './record-changes.ts'
import recordedWork from './recorded-work.ts'
import records from './records.ts'
import smtp from './smtp.ts'
import updates from './updates.ts'

/**
 * A file a subject, in alphabetical order: so two people who add one rarely meet in the same line.
 * On the page only the scripts that fill its table of texts import the rows; all others import just the types below.
 */
export const base = {
  ...access,
  ...activityLog,
  ...amountsAndDates,
  ...attachments,
  ...businessLifecycle,
  ...contactDetails,
  ...businessSettings,
  ...contacts,
  ...desktop,
  ...documents,
  ...files,
  ...general,
  ...paymentOptions,
  ...payments,
  ...presentation,
  ...privateHours,
  ...recordChanges,
  ...recordedWork,
  ...records,
  ...smtp,
  ...updates,
}

type Key = keyof typeof base | keyof typeof extras | keyof typeof messages

/** A text with places for values, such as `{total}`. */
export type Template = Extract<Key, `${string}{${string}}${string}`>

/** A text that stands as it is. */
export type Text = Exclude<Key, Template>

type Names<K extends string> = K extends `${string}{${infer Name}}${infer Rest}` ? Name | Names<Rest> : never

/** The values that a template asks for. */
export type ValuesOf<K extends string> = { readonly [N in Names<K>]: string | number }

/** `T('Save client')`, `T('{shown} of {total}', { shown: 20, total: 135 })`: a text in the user's language. */
export type Translate = <K extends Text | Template>(text: K, ...values: [K] extends [Template] ? [values: ValuesOf<K>] : []) => string
