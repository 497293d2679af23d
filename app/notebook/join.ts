import type { Join } from '../contract.ts'
import { append as audit } from '../records/activity/chain.ts'
import { archived } from '../records/company/business-lifecycle.ts'
import { fields } from '../records/helpers.ts'
import type { LoggedAction } from '../shared/activity-words.ts'
import type { BusinessRecords, NotebookEntry } from '../shared/records.ts'
import type { PublicState } from '../shared/state.ts'
import { sourceActive } from '../travel/trip.ts'
import * as notebook from './notebook.ts'

export const join: Join = main => {
  /** Each reminder is told of once in a session, and again when it falls due at another time. */
  const noticed = new Set<string>()
  main.onLock(() => noticed.clear())
  main.every(() => {
    // There the page has no notebook in which it could be looked up, or put away.
    if (archived(main.records, main.profile) || sourceActive(main.records)) return
    for (const { id, due } of notebook.missed(main.records, main.user)) {
      const stamp = `${id}|${due}`
      if (noticed.has(stamp)) continue
      noticed.add(stamp)
      // Who stands before a locked screen need not read what it is about.
      main.notice('ZRN Pane reminder', 'You have a saved reminder. Open your notebook to view it.')
      main.notify('state-changed')
    }
  }, 'Reminders could not be shown.')

  function change(name: LoggedAction, work: (records: BusinessRecords) => NotebookEntry): PublicState {
    main.requireWrite()
    const copy = main.copy()
    const { id } = work(copy)
    audit(copy, name, { entityType: 'note', entityId: id })
    return main.commit(copy)
  }
  return {
    'notebook-save': input => change('Saved notebook item', records => notebook.save(records, fields(input), main.user)),
    'notebook-action': input => change('Updated notebook item', records => notebook.action(records, fields(input), main.user)),
  }
}
