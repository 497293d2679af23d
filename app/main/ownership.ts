import type { Main } from '../contract.ts'
import { append as audit } from '../records/audit-chain.ts'
import { fields, text } from '../records/helpers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { transfer } from '../vault/access.ts'

export const ownershipHandlers = (main: Main) =>
  ({
    async 'ownership-transfer'(input) {
      main.requireWrite()
      const { id, confirm, actorPassword } = fields(input)
      await main.reauthenticate({ password: actorPassword })
      const copy = main.copy()
      transfer(copy, text(id), main.user, confirm)
      audit(copy, 'Transferred business ownership', { entityType: 'user', entityId: text(id) })
      return main.commit(copy)
    },
  }) satisfies Partial<Handlers>
