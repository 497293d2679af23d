import type { Main } from '../contract.ts'
import { append } from '../records/activity/audit.ts'
import { fields } from '../records/helpers.ts'
import { assert, can } from '../records/users/users.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { apply, expire, plan } from './documents.ts'
import * as policy from './rules.ts'

export function join(main: Main) {
  main.every(() => cleanUp(main), 'Automatic Trash cleanup paused. Review permissions, storage and business status.')
  return {
    'document-delete-preview'(input) {
      main.requireWrite()
      const { ids, action } = fields(input)
      return plan(main.records, ids, action)
    },

    async 'document-delete-confirm'(input) {
      main.requireWrite()
      const copy = main.copy()
      const { changed } = apply(copy, fields(input))
      return { changed, state: main.commit(copy) }
    },

    'trash-settings-preview'(enabled) {
      main.requireOpen()
      assert(main.user, 'invoices.void')
      return policy.preview(main.records, enabled)
    },

    'trash-settings-save'(input) {
      main.requireWrite()
      assert(main.user, 'invoices.void')
      const copy = main.copy()
      const { enabled, days } = policy.set(copy, fields(input))
      append(copy, 'Changed automatic Trash cleanup', { entityType: 'trash-policy', source: 'trash-settings', after: { enabled, days } })
      return main.commit(copy)
    },

    'trash-cleanup-run'() {
      main.requireWrite()
      const copy = main.copy()
      return expire(copy) ? main.commit(copy) : main.publicState()
    },
  } satisfies Partial<Handlers>
}

/** Deletes for good what is due, if whoever is signed in may do that. What is left over is done the next time. */
async function cleanUp(main: Main): Promise<void> {
  const may = () => main.canWrite({ newest: true }) && can(main.user, 'invoices.void') && policy.due(main.records).length > 0
  if (!may()) return
  await main.transaction(() => {
    if (!may()) return
    const copy = main.copy()
    if (!expire(copy)) return
    append(copy, 'Automatic Trash cleanup', { entityType: 'documents', source: 'trash-maintenance' })
    main.commit(copy)
    main.notify('state-changed')
  })
}
