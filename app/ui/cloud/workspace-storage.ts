// Where the business is stored, and the way into a folder of its own.
import { B, card, facts, fold, topic } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { WorkspaceStorage } from '../../shared/state.ts'
import type { Actions, Pages, UxContext } from '../context.ts'

function storage(ux: UxContext): Markup {
  const { T, state, head, exists } = ux
  const { storage } = state.workspace
  return html`${head(T('Storage'), '')}
    ${card([
      topic(
        T('Where this business is stored'),
        null,
        html`<p><strong>${T('This computer only')}</strong></p>`,
        storage.folder && details(ux, storage),
      ),
      exists('google-account') &&
        topic(
          T('Google and cloud options'),
          T('Cloud sync is optional. To enable it later, open Google sign-in and review publishing this business before confirming.'),
          B('ga-open', T('Google and cloud options')),
        ),
    ])}`
}

function details({ T, state }: UxContext, { folder, vaultName, automatic, retainedFolders = [] }: WorkspaceStorage): Markup {
  const mayMove = state.currentUser.role === 'Owner' && !state.businessLifecycle.archived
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
        ${mayMove && B('workspace-folder-change', T('Change storage folder'))}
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
    const agreed = await ZRNConfirm(`${from}${plan.sourceFolder}${T('\nTo: ')}${plan.destinationFolder}`)
    if (!agreed || scope !== currentAccessScope()) return
    receive(await call('storage-folder-move', { token: plan.token, confirm: true }))
    notify(T('Storage folder changed after verification. The original copy was kept.'))
  },
} satisfies Actions
