import type { Main } from '../../contract.ts'
import { fields } from '../../records/helpers.ts'
import { review } from '../../records/documents/readiness.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'

/** What stands between a draft and its issue, and the warnings about it that a user has put away. */
export const readinessHandlers = (main: Main) =>
  ({
    'document-readiness'(input) {
      main.requireOpen()
      const { id, ...others } = fields(input)
      if (typeof id !== 'string' || Object.keys(others).length) throw refusal('Choose a document to review.')
      return review(main.records, id, main.user.id)
    },

    'invoice-warnings-reset'() {
      main.requireOpen()
      const copy = main.copy()
      delete copy.preferences.invoiceWarnings115?.users[main.user.id]
      return main.commit(copy)
    },
  }) satisfies Partial<Handlers>
