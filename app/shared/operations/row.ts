import type { Permission } from '../rights.ts'

export interface Rule {
  /**
   * queued: one transaction of the write queue. immediate: at once, beside the queue.
   * export-dialog, vault-dialog: at once, with a check of the session after every wait.
   */
  class: 'queued' | 'immediate' | 'export-dialog' | 'vault-dialog'
  /** The right it takes; `login` is any signed-in user. Without one, rules of its own decide. */
  right?: Permission | 'login'
  /** Needs nobody signed in. */
  public?: true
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
  /** Belongs to the office copy: refused on a USB travel copy. */
  notOnTravelCopy?: true
}

type Signature = (...args: never[]) => unknown
declare const signature: unique symbol

export interface Operation<F extends Signature> extends Rule {
  readonly [signature]?: F
}

/** A row of the operation table. Without a signature the operation can't be called yet. */
export const operation = <F extends Signature = (notBuiltYet: never) => never>(rule: Rule): Operation<F> => rule
