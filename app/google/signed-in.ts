// How businesses that open with Google, and the account at the account service, know each other. The account's side is in `cloud/`, which
// nothing here imports; each puts its own into `Handed`.

import type { BindingOutcome, CloudAccountStatus, SignInStage } from '../shared/cloud.ts'
import type { PersonalBinding } from './bindings.ts'

/** Somebody is signed in for records of their own, and nothing else is under way. */
export interface PersonalContext {
  readonly accountId: string
  readonly email: string
  readonly displayName: string
  /** Throws `GOOGLE_SESSION_CHANGED` as soon as that isn't so any more. Ask after every wait. */
  check(): void
}

/** The account. Only where a release offers cloud companies are there businesses that open with Google. */
export interface SignedIn {
  status(): CloudAccountStatus
  personalContext(): PersonalContext
  /** The business of this context is open: the account's next step is to work in it. */
  completePersonalWorkspace(context: PersonalContext): Promise<CloudAccountStatus>
  personalBindings(): Promise<PersonalBinding[]>
  /** Stores a new binding, or one that has got ready or whose recovery key was saved; refuses any other change. */
  rememberPersonal(binding: PersonalBinding): Promise<void>
  /** What `rememberPersonal` has reserved came to nothing: another binding takes its place, if there is one. Works whoever is signed in. */
  forgetPersonal(reserved: PersonalBinding, instead?: PersonalBinding): Promise<void>
  /** Asks Google once more, then puts a binding aside for which `verify` still answers true. */
  retirePersonal(binding: PersonalBinding, verify: () => boolean): Promise<CloudAccountStatus>
  /** Proves with the service that the account is still this user's. Only online. */
  confirmPersonalIdentity(): Promise<void>
}

export interface PersonalOpening extends PersonalContext {
  /** Opens what is there and is ready; makes and changes nothing. */
  existingOnly: boolean
  /** Where it stands, for the case that it fails. */
  reportStage(stage: SignInStage, outcome?: BindingOutcome): void
}

/** Businesses that open with Google. */
export interface PersonalBusinesses {
  /** Opens that of the account; it may be made for it. Runs inside a transaction in which no business is open. */
  open(input: PersonalOpening, account: SignedIn): Promise<void>
}
