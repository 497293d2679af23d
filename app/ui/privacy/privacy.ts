// Where the records of a business are, and the end of it: deleted from this computer for good. The online account is another thing.
import { actions as buttons, B, check, field, fold, notice, recordHead, statCards, submit, topic } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { DeletionReview } from '../../shared/privacy.ts'
import type { GoogleAccountStatus } from '../../shared/google-account.ts'
import { supportAddress } from '../../shared/product.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Forms, Modal, Pages, UxContext } from '../context.ts'

const LOCAL: Text = 'Delete this local business'
const REMOVES: Text = 'Removes this business, its local users and app-managed backups. Other businesses are kept.'
const REMAINS: Text =
  'Exported files, USB workspaces and external backups must be managed separately. No software wipe can guarantee physical erasure from every SSD or backup.'
const IN_CLOUD: Text =
  'Deleting the local business or turning sync off does not erase existing cloud copies. Review Cloud Storage separately.'
const NOT_OWNER: Text = 'Only the Owner can permanently remove this local business.'
const ON_TRIP: Text = 'Return USB work and manage local business deletion in the installed office program.'

const mayDelete = ({ state }: UxContext) => state.currentUser.role === 'Owner' && state.workspace.mode !== 'usb'

function page(ux: UxContext): Markup {
  const { T, state } = ux
  const own = mayDelete(ux)
    ? html`<p>${T('Saving a copy is optional. You can go directly to deletion confirmation.')}</p>
      <div class="row">${B('pr-backup', T('Save a copy…'))}${B('pr-local', T('Review permanent deletion'), { class: 'danger' })}</div>`
    : html`<p>${T(state.workspace.mode === 'usb' ? ON_TRIP : NOT_OWNER)}</p>`
  return html`${ux.head(
    T('Privacy & deletion'),
    T('Business records are encrypted on this computer. Cloud sync is optional; Google sign-in alone does not publish a business.'),
  )}
    ${state.workspace.storage.cloudLinked && notice(T(IN_CLOUD), { warm: true })}
    <section class="card" data-online-account>
      ${topic(T(LOCAL), T(REMOVES), own, html`<p class="hint">${T(REMAINS)}</p>`)}
      ${topic(
        T('Delete my ZRN account'),
        T(
          'Online account deletion is separate from local data deletion. It never deletes your Google account. Internet and server confirmation are required.',
        ),
        account(ux),
      )}
    </section>`
}

// ---- The online account

/** What was last heard of the account, and by whom. */
interface Heard {
  scope: string
  at: number
  status?: GoogleAccountStatus | 'error'
}
const FRESH = 5000
let heard: Heard | undefined

export const reset = () => void (heard = undefined)

/** Only the test service tells of accounts; it is asked now and then while the page is looked at. */
async function askAccount(ux: UxContext): Promise<void> {
  const scope = ux.currentAccessScope()
  const own: Heard = (heard = { ...(heard?.scope === scope && heard), scope, at: Date.now() })
  own.status = await ux.call('google-account-status').catch(() => 'error' as const)
  own.at = Date.now()
  if (heard === own && ux.currentAccessScope() === scope) ux.paint()
}

/** Why nothing can be asked of the service; nothing where support helps. */
function hindrance({ state, D, currentAccessScope }: UxContext): Text | undefined {
  if (state.releaseEnvironment === 'live') return undefined
  const status = heard?.scope === currentAccessScope() ? heard.status : undefined
  if (status && status !== 'error' && status.accountId && (status.status === 'saved' || status.status === 'signed-in')) return undefined
  if (D().preferences.offline || (status && status !== 'error' && status.offline)) {
    return 'Connect to the internet before requesting online account deletion. Your local business remains available.'
  }
  if (!status) return 'Checking the connected ZRN account…'
  if (status === 'error') return 'Cannot check the connected ZRN account right now. Try again before requesting deletion.'
  return status.status === 'expired'
    ? 'Your ZRN account session has expired. Sign in again under Google & Gmail before requesting online account deletion.'
    : 'No ZRN Google account is connected on this computer. Connect it in Google & Gmail before requesting online account deletion. Your local business remains available.'
}

/** The page was drawn. */
export function painted(ux: UxContext) {
  const isKnown = heard?.scope === ux.currentAccessScope() && Date.now() - heard.at < FRESH
  if (!isKnown && document.querySelector('[data-online-account]') && ux.state.releaseEnvironment !== 'live') void askAccount(ux)
}

function account(ux: UxContext): Markup {
  const { T } = ux
  const why = hindrance(ux)
  if (why) return notice(T(why), { warm: true, buttons: B('pr-account-check', T('Check connected account'), { class: 'small' }) })
  const help = T(
    'To request help closing your ZRN online account, contact support at {email}. This does not delete the local business on this computer.',
    { email: supportAddress },
  )
  return html`<p>${help}</p><div class="row">${B('x-support', T('Open support email'), { icon: 'send' })}</div>`
}

export const pages = { privacy: { label: 'Privacy & deletion', short: 'Privacy', draw: page } } satisfies Pages

/** What was looked at is what is deleted. */
const planOf = (modal: Modal) => modal['plan'] as DeletionReview

const withGoogle = ({ state, D }: UxContext) => state.authMode === 'google' && !D().preferences.offline

function confirmation(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { businessLabel, hasBusinessRecords, counts, cloudCopiesMayRemain, activeUsbTrip, hasUnsent, stays } = planOf(modal)
  const refused = modal['refused'] as string | undefined
  const about = html`${recordHead(businessLabel, T(REMOVES))}
    ${statCards([
      [T('Clients'), counts.clients],
      [T('Invoices'), counts.invoices],
      [T('Workers'), counts.workers],
    ])}
    <div class="stack tight">
      ${
        hasBusinessRecords
          ? notice(
              T(
                'Saving a copy is optional and is not required to delete. Business records may still be needed for tax or other legal obligations.',
              ),
              { warm: true },
            )
          : notice(T('This business has no saved business records. You can delete it without saving a copy.'))
      }
      ${cloudCopiesMayRemain && notice(T(IN_CLOUD), { warm: true })}
      ${hasUnsent && notice(T('Some changes on this computer have not reached the cloud. They will be deleted.'), { warm: true })}
      ${
        activeUsbTrip &&
        notice(T('Return USB work before deleting the office business.'), {
          warm: true,
          buttons: ux.exists('travel') && B('travel-open', T('Work on USB'), { class: 'small' }),
        })
      }
    </div>
    ${stays.length > 0 && html`<div><p>${T('These stay on this computer:')}</p><ul>${stays.map(path => html`<li><small>${path}</small></li>`)}</ul></div>`}
    ${fold(T('What will be removed'), html`<p>${T(REMOVES)}</p><p class="hint">${T(REMAINS)}</p>`)}`
  if (activeUsbTrip) return html`${about}${buttons(B('close', T('Cancel')))}`
  if (refused) {
    const again = B('pr-local', T('Review permanent deletion'), { class: 'small' })
    return html`${about}${notice(refused, { warm: true, role: 'alert', buttons: again })}${buttons(B('close', T('Cancel')))}`
  }
  return html`<form data-form="pr-delete-local">
    ${about}
    ${
      withGoogle(ux)
        ? html`<p>${T('Confirm with your current Google account. Do not enter your Google password here.')}</p>`
        : field(T('Your login password'), 'password', { type: 'password', required: true, autocomplete: 'current-password' })
    }
    ${check(T('I understand this cannot be undone in ZRN Pane.'), 'confirm', { required: true })}
    ${buttons(submit(T('Delete permanently'), { class: 'danger primary' }), B('close', T('Cancel')))}
  </form>`
}

export const dialogs = {
  'pr-delete-local': { title: LOCAL, first: '#password', draw: confirmation },
} satisfies Dialogs

function requireOwner(ux: UxContext) {
  if (!mayDelete(ux)) throw refusal(NOT_OWNER)
}

export const actions = {
  async 'pr-backup'(ux) {
    const { T } = ux
    requireOwner(ux)
    const scope = ux.currentAccessScope()
    try {
      if ((await ux.call('backup-save')) && ux.currentAccessScope() === scope) ux.notify(T('Encrypted backup saved.'))
    } catch (error) {
      const { code } = error as { code?: string }
      if (code !== 'GOOGLE_OFFLINE_BACKUP_PASSWORD_REQUIRED') throw error
      const text =
        'To save a password-restorable copy, open Access and set an offline password. You can delete without saving a copy; Google sign-in does not need this password.'
      throw Object.assign(new Error(T(text), { cause: error }), { code })
    }
  },
  'pr-account-check': askAccount,
  async 'pr-local'(ux) {
    const scope = ux.currentAccessScope()
    const plan = await ux.call('local-deletion-preview')
    if (ux.currentAccessScope() === scope) ux.open({ type: 'pr-delete-local', plan })
  },
} satisfies Actions

/** What is shown there isn't true any more, and looking again is the way on. */
const OUTDATED = new Set(['PRIVACY_REVIEW_CHANGED', 'PRIVACY_REVIEW_EXPIRED'])

export const forms = {
  'pr-delete-local': {
    draft: false,
    async send(ux, { password = '', confirm }) {
      const { modal } = ux
      if (!modal) return
      if (confirm === undefined) throw refusal('I understand this cannot be undone in ZRN Pane.')
      const scope = ux.currentAccessScope()
      const typed = withGoogle(ux) ? await ux.verifySensitive(true) : password
      if (ux.currentAccessScope() !== scope) throw refusal('Your business or account changed. Review deletion again.')
      const { token, businessLabel } = planOf(modal)
      const result = await ux.call('local-deletion-confirm', { token, password: typed, confirm: true })
      if (!result.localRecordsDeleted) {
        throw refusal('Deletion was not confirmed. Do not assume the server account is deleted.')
      }
      ux.erased({ ...result, businessLabel })
    },
    refused(ux, { code, message }) {
      return OUTDATED.has(code) && ux.refreshModal({ refused: message }, 'pr-delete-local')
    },
  },
} satisfies Forms
