import type { ActionName, FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { initial } from './initial.ts'

/**
 * Fills what older records, or new ones, don't have yet. It runs at every opening and before every save:
 * so it is quick, and a second run changes nothing.
 */
export type Fill = (records: BusinessRecords) => unknown

/** Throws the first fault it finds; repairs nothing. */
export type Check = (records: BusinessRecords) => unknown

/** Makes a change of the working copy if the action is one of its own, and answers whether it was. Throws to refuse. */
export type Apply = (records: BusinessRecords, action: ActionName, input: FormInput) => boolean

/**
 * An older copy comes back: what may have happened since must not happen twice. Changes the migrated copy, whose users are those of now;
 * `by` is the one who brings it back.
 */
export type Restored = (records: BusinessRecords, by?: User) => unknown

/** Where changed records come from, if not from somebody's work on the saved ones. */
export interface Origin {
  /** A backup, which replaces everything. */
  restored?: boolean
  /** The newer records of a company that has them on several computers. */
  cloud?: boolean
  /** A trip on a USB drive that begins, ends or comes home. */
  trip?: boolean
}

/** Throws unless the saved records may become the changed ones. */
export type Guard = (before: BusinessRecords, after: BusinessRecords, origin: Origin) => unknown

/** One function for each change that a module makes. */
export type Changes = { readonly [Action in ActionName]?: (records: BusinessRecords, input: FormInput) => void }

/** Makes the change, if it is one of these. Where it was, the compiler knows it for one of them. */
export const applying =
  <Own extends Changes>(changes: Own) =>
  (records: BusinessRecords, action: ActionName, input: FormInput): action is ActionName & keyof Own => {
    const change = changes[action]
    change?.(records, input)
    return change !== undefined
  }

/** What the record modules bring, each list in the order in which its steps run. */
export interface RecordModules {
  fill: readonly Fill[]
  /** Must hold for stored records of every age, before anything is filled. */
  structure: readonly Check[]
  /** Must hold for complete records. */
  check: readonly Check[]
  /** The first that takes an action ends the offer. */
  apply: readonly Apply[]
  restored: readonly Restored[]
  guard: readonly Guard[]
}

/** All that others need to know of the records' rules, whoever brought which of them. */
export type Rules = ReturnType<typeof createRules>

export const createRules = ({ fill, structure, check, apply, restored, guard }: RecordModules) => ({
  initial,

  /** Brings records of any age up to date, in place. A refusal may leave them half done: give it a copy. */
  migrate: (records: BusinessRecords): BusinessRecords => {
    for (const step of fill) step(records)
    return records
  },

  /** Throws unless these are sound records, of whatever age. */
  validateDatabase: (records: BusinessRecords): true => {
    for (const step of structure) step(records)
    return true
  },

  /** Throws unless these migrated records may be saved. */
  validate: (records: BusinessRecords): true => {
    for (const step of check) step(records)
    return true
  },

  /** Offers a change to the modules. False: it is none of theirs. */
  apply: (records: BusinessRecords, action: ActionName, input: FormInput): boolean => apply.some(step => step(records, action, input)),

  /** Prepares migrated records of an older copy to become the current ones. */
  restored: (records: BusinessRecords, by?: User): BusinessRecords => {
    for (const step of restored) step(records, by)
    return records
  },

  /** Every save asks, before anything else is looked at. */
  guard: (before: BusinessRecords, after: BusinessRecords, origin: Origin = {}): void => {
    for (const step of guard) step(before, after, origin)
  },
})
