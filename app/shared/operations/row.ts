import type { Permission } from '../rights.ts'

interface Qualities {
  /**
   * queued: one transaction of the write queue. immediate: at once, beside the queue; also what a page reads when it opens, so
   * that nobody waits behind a save.
   * export-dialog, vault-dialog: at once, with a check of the session after every wait; so is the reading of a file from elsewhere,
   * which may be made to take a minute.
   */
  class: 'queued' | 'immediate' | 'export-dialog' | 'vault-dialog'
  /** Works while a confirmed deletion of a business is unfinished. */
  erasureSafe?: true
  /** Doesn't count as running work. */
  uncounted?: true
  /** Works in an archived business too: it reads, exports or keeps the records safe. */
  archived?: true
  /**
   * Deletes something, which is always allowed: in an archived business, and before the current terms are accepted.
   * A list: only with one of these as the `action` of its input.
   */
  deletes?: true | readonly string[]
  /**
   * Asks who is there once more, before anything else of it happens: the password comes in its input, under this name, and its handler
   * doesn't get it. An account may stand in for it.
   */
  confirms?: 'password' | 'actorPassword'
  /** But not with one of these as the `action` of its input. */
  confirmsNot?: readonly string[]
  /** The handler gets that password all the same: something new opens with it. */
  keepsPassword?: true
  /** Belongs to the office copy: refused on a USB travel copy. */
  notOnTravelCopy?: true
}

/** Nobody needs to be signed in, or it takes a right. */
export type Rule = Qualities &
  (
    | { public: true; right?: never }
    | {
        public?: never
        /**
         * Of a list all are needed, and the first one missing is named. `login` is any signed-in user. What else depends on
         * the role or on the input stands in `authorize`.
         */
        right: Permission | readonly Permission[] | 'login'
      }
  )

type Signature = (...args: never[]) => unknown
declare const signature: unique symbol

export type Operation<F extends Signature> = Rule & { readonly [signature]?: F }

/** A row of the operation table. Without a signature no page can call the operation. */
export const operation = <F extends Signature = (isMissing: never) => never>(rule: Rule): Operation<F> => rule
