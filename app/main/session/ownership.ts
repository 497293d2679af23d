import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { fields, text } from '../../records/helpers.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { transfer } from '../../vault/user-changes.ts'

export const ownershipHandlers = (main: Main) =>
  ({
    async 'ownership-transfer'(input) {
      main.requireWrite()
      const { id, confirm } = fields(input)
      const copy = main.copy()
      transfer(copy, text(id), main.user, confirm)
      append(copy, 'Transferred business ownership', { entityType: 'user', entityId: text(id) })
      return main.commit(copy)
    },
  }) satisfies Partial<Handlers>
