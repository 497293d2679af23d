import type { Main } from '../../contract.ts'
import { fields } from '../../records/helpers.ts'
import { isOwnerOrAdmin } from '../../records/users/users.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import { moveOriginals } from '../saving/move-originals.ts'
import type { ProcessState } from '../process.ts'

export const originalsHandlers = (main: Main, state: ProcessState) =>
  ({
    /** Gives the open business a store for its receipts and documents, which then no longer fill its records. */
    async 'object-vault-migrate'(input) {
      main.requireWrite()
      if (!state.keepsOriginals) {
        throw refusal('Attachment storage is still undergoing migration acceptance. It is not enabled in this release.')
      }
      if (fields(input)['confirm'] !== true) throw refusal('Confirm the separate attachment-storage preview.')
      if (!isOwnerOrAdmin(main.user) || state.workspace.mode === 'usb') throw refusal('Use an office business for this storage preview.')
      if (state.originals) return { state: main.publicState(), alreadyMigrated: true }
      await moveOriginals(main, state)
      const answer = { state: main.publicState(), legacyRetained: true } as const
      // Whatever was begun on the old file ends here.
      state.sessionEpoch++
      return answer
    },
  }) satisfies Partial<Handlers>
