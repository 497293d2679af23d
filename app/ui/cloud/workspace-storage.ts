// Where the business is stored, and the way into a folder of its own.
import { B, card, dot, facts, fold, topic } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { WorkspaceStorage } from '../../shared/state.ts'
import { cloudOffered } from '../common/cloud-offered.ts'
import type { Actions, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import * as cleanup from './cleanup.ts'
import * as cloud from './storage.ts'

function storage(ux: UxContext): Markup {
  const { T, state, head, exists, allowed } = ux
  const { storage } = state.workspace
  return html`${head(T('Storage'), '')}
    ${card([
      topic(
        T('Where this business is stored'),
        null,
        storage.cloudLinked
          ? choice(ux, storage)
          : html`<p><strong>${T(state.workspace.mode === 'usb' ? 'USB copy' : 'This computer only')}</strong></p>`,
        storage.folder && details(ux, storage),
      ),
      cloud.panel(ux),
      allowed('backup.manage') &&
        topic(
          T('Encrypted backups'),
          T('Daily: 7 · Weekly: 5 · Monthly: 12. Verified backups include business records and original files.'),
          // An archived business has no settings.
          state.businessLifecycle.archived
            ? B('backup', T('Save backup'))
            : B('nav', T('Password & backup'), { 'data-view': 'settings', 'data-tab': 'security' }),
        ),
      cloudOffered(state) &&
        !storage.cloudLinked &&
        exists('google-account') &&
        topic(
          T('Google and cloud options'),
          T('Cloud sync is optional. To enable it later, open Google sign-in and review publishing this business before confirming.'),
          B('ga-open', T('Google and cloud options')),
        ),
    ])}
    ${cleanup.panel(ux)}`
}

const mayChange = ({ state }: UxContext) => state.currentUser.role === 'Owner' && !state.businessLifecycle.archived

/** Whether this computer takes part in the sync of its company. */
function choice(ux: UxContext, { syncMode }: WorkspaceStorage): Markup {
  const { T } = ux
  const disabled = !mayChange(ux)
  const one = (value: WorkspaceStorage['syncMode'], label: string) => {
    const marks = {
      name: 'workspace-storage-choice',
      value,
      checked: value === syncMode,
      disabled,
      'data-workspace-sync': value === 'cloud',
    }
    return html`<label class="check"><input type="radio"${attributes(marks)}><span>${label}</span></label>`
  }
  return html`<fieldset class="stack tight" aria-label="${T('Where this business is stored')}">
      ${one('local', T('This computer only'))}${one('cloud', T('This computer and cloud sync'))}
    </fieldset>
    ${syncMode === 'local' && html`<p>${dot(T('Changes stay on this computer · cloud sync is off'), 'neutral')}</p>`}
    <p class="hint">${T('This setting applies to this business on this computer. Turning it off stops uploads and downloads. Previously uploaded copies remain in the cloud. Drafts and local edits stay here; issuing a cloud-numbered invoice still requires sync. Use a separate local business for invoices that must never go to the cloud.')}</p>
    <div class="row">${B('workspace-sync-save', T('Save storage choice'), { disabled })}</div>`
}

function details(ux: UxContext, { folder, vaultName, automatic, retainedFolders = [] }: WorkspaceStorage): Markup {
  const { T } = ux
  return fold(
    T('Folder and file details'),
    html`<p>${T('Invoices, clients and original documents are stored together in an encrypted business vault. They are not separate editable files in this folder. Export PDFs or a verified backup from ZRN Pane. Do not move the active vault while the app is running.')}</p>
      <p>${T(automatic ? 'An automatic folder is used. Choosing another folder is optional.' : 'Your chosen folder. The original copy was kept.')}</p>
      ${facts([
        [T('Folder'), folder],
        [T('Encrypted file'), vaultName],
      ])}
      <div class="row">
        ${B('workspace-folder-open', T('Open folder'))}
        ${mayChange(ux) && B('workspace-folder-change', T('Change storage folder'))}
      </div>
      ${
        retainedFolders.length > 0 &&
        html`<p>${T('Other managed locations where copies may remain:')}</p>
          <ul>${retainedFolders.map(other => html`<li>${other}</li>`)}</ul>`
      }`,
  )
}

export const pages = { storage: { label: 'Storage', right: 'settings.manage', draw: storage } } satisfies Pages

export const actions = {
  'workspace-folder-open': ({ call }) => call('storage-folder-open'),

  async 'workspace-folder-change'({ T, call, receive, notify, currentAccessScope }) {
    const scope = currentAccessScope()
    const plan = await call('storage-folder-choose')
    if (plan.cancelled || scope !== currentAccessScope()) return
    const from = T(
      'Copy this encrypted business to the new folder? Every original is verified before switching. The source copy is kept.\nFrom: ',
    )
    const agreed = await confirm(`${from}${plan.sourceFolder}${T('\nTo: ')}${plan.destinationFolder}`)
    if (!agreed || scope !== currentAccessScope()) return
    receive(await call('storage-folder-move', { token: plan.token, confirm: true }))
    notify(T('Storage folder changed after verification. The original copy was kept.'))
  },

  async 'workspace-sync-save'({ T, state, call, receive, currentAccessScope }) {
    const mode = document.querySelector<HTMLInputElement>('[data-workspace-sync]')?.checked ? 'cloud' : 'local'
    if (mode === state.workspace.storage.syncMode) return
    const scope = currentAccessScope()
    const question =
      mode === 'cloud'
        ? 'Enable cloud sync for this business on this computer? Local edits and original files will be uploaded after the existing conflict checks.'
        : 'Turn off cloud uploads and downloads for this business on this computer? A verified local backup is created first. Previously uploaded cloud copies remain.'
    if (!(await confirm(T(question))) || scope !== currentAccessScope()) return
    receive(await call('workspace-sync-set', { mode, confirm: true }))
  },
} satisfies Actions
