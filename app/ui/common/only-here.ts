import { B } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { VisibleRecords } from '../../shared/state.ts'
import type { UxContext } from '../context.ts'

/** Some write no invoices, and keep only what they earned in cash and spent. */
const hasRecords = ({ documents, expenses, sole, historicalReceivables: old }: VisibleRecords) =>
  [documents, expenses, sole.entries, old].some(list => (list?.length ?? 0) > 0)

/**
 * A drive that fails, or a computer that is stolen, takes with it all copies that lie there. A backup saved by hand somewhere else
 * holds nothing that came later, so this is true then, too.
 */
export const onlyHere = ({ T, D, state, allowed }: UxContext) =>
  hasRecords(D()) &&
  !D().preferences.backupLocation &&
  !state.cloudSync &&
  state.workspace.mode !== 'usb' &&
  allowed('backup.manage') &&
  allowed('settings.manage') &&
  html`<div class="row"><span class="muted">${T('New records are saved only on this computer.')}</span>${B('x-backup-location', T('Choose second backup location'), { class: 'small plain' })}</div>`
