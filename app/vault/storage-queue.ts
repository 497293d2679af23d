import { AsyncLocalStorage } from 'node:async_hooks'

/**
 * A queue of transactions: each starts when the one before it has ended, well or badly. Records and files are changed
 * only inside the running one, and this is the only lock there is. Waits for the network stay outside.
 */
export function create() {
  interface Transaction {
    openDialogs: number
  }
  // What a transaction starts keeps carrying it, also beyond its end; so owning also takes that it still runs.
  const carried = new AsyncLocalStorage<Transaction>()
  let active: Transaction | undefined
  let pending = 0
  let tail: Promise<unknown> = Promise.resolve()

  const owns = () => active !== undefined && carried.getStore() === active

  return {
    /** Whether the caller belongs to the running transaction. */
    owns,

    /** Queues `work` and answers with its result. Inside a transaction only with `defer`, and without waiting for it there. */
    run<T>(work: () => T | Promise<T>, { defer = false } = {}): Promise<T> {
      if (owns() && !defer) {
        return Promise.reject(new Error('Nested write queue request: use the current transaction or defer background work.'))
      }
      pending++
      const ended = tail.then(async () => {
        const transaction = { openDialogs: 0 }
        active = transaction
        try {
          return await carried.run(transaction, work)
        } finally {
          active = undefined
          pending--
        }
      })
      tail = ended.catch(() => {})
      return ended
    },

    /** The one wait for the user that may hold the queue: the auto-lock needn't wait for it. */
    async waitForUser<T>(dialog: () => Promise<T>): Promise<T> {
      const transaction = active
      if (!transaction || !owns()) throw new Error('A native file dialog must belong to the active write transaction.')
      transaction.openDialogs++
      try {
        return await dialog()
      } finally {
        transaction.openDialogs--
      }
    },

    /** Settles when everything that is queued by now has ended. */
    async drain() {
      await tail
    },

    /** How many transactions run or wait. */
    get pending() {
      return pending
    },

    get waitsForUser() {
      return active !== undefined && active.openDialogs > 0
    },
  }
}

export type Queue = ReturnType<typeof create>
