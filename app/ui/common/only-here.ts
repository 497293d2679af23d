import { B } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { UxContext } from '../context.ts'

/**
 * A drive that fails, or a computer that is stolen, takes with it all copies that lie there. A backup saved by hand somewhere else
 * holds nothing that came later, so this is true then, too.
 */
export const onlyHere = ({ T, D, state, allowed }: UxContext) =>
  D().documents.length > 0 &&
  !D().preferences.backupLocation &&
  !state.cloudSync &&
  state.workspace.mode !== 'usb' &&
  allowed('backup.manage') &&
  allowed('settings.manage') &&
  html`<div class="row"><span class="muted">${T('New records are saved only on this computer.')}</span>${B('x-backup-location', T('Choose second backup location'), { class: 'small plain' })}</div>`
