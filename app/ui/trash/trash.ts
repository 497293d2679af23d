// Deleted documents: how they get there, back, or away for good.
import { actions as buttons, asides, B, card as panel, check, fold, items, M, notice, submit } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { refusal } from '../../shared/refusal.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { DocumentDeletePlan, TrashAction } from '../../shared/trash.ts'
import { identity } from '../common/identity.ts'
import type { Action, Actions, Dialogs, Forms, InDocument, Modal, UxContext } from '../context.ts'

const cleansUp = ({ D }: UxContext) => D().preferences.trashCleanup?.enabled === true

/** The way from the settings to what was deleted. */
export const link = ({ T }: UxContext): Markup => B('trash-settings-open', T('Deleted & cleanup'))

/** Stands above the list of deleted documents: what becomes of them. */
export function card(ux: UxContext): Markup {
  const { T, allowed } = ux
  const setting = T(cleansUp(ux) ? 'Draft cleanup: 30 days' : 'Manual draft deletion only')
  const text =
    'Drafts can be restored or permanently deleted. Correct or cancel issued invoices instead; previous encrypted backups may still contain older records. The computer clock affects draft cleanup.'
  return panel(
    html`<small>${T('Deleted drafts are excluded from active totals and sending. Restore any previously deleted issued invoice to keep its original record; it is never automatically purged.')}</small>
      ${asides(
        allowed('settings.manage') && allowed('invoices.void') ? fold(setting, cleanupForm(ux)) : html`<small>${setting}</small>`,
        fold(T('Deletion and backups'), html`<p>${T(text)}</p>`),
      )}`,
    { title: T('Deleted documents') },
  )
}

function cleanupForm(ux: UxContext): Markup {
  const { T, D } = ux
  const enabled = cleansUp(ux)
  const drafts = D().documents.filter(({ deletedAt, issued }) => deletedAt && !issued)
  const hint =
    'Off: permanently delete drafts only when you choose. On: draft cleanup runs while this business is unlocked with deletion permission.'
  const grace =
    'Turning this on gives existing deleted drafts a fresh 30 days. Issued invoices are never automatically purged. Saving this setting removes nothing.'
  return html`<form data-form="trash-settings">
    ${check(T('Automatically clean deleted drafts after 30 days'), 'enabled', { checked: enabled, hint: T(hint) })}
    <p class="grace"${enabled && html` hidden`}>${T(grace)} · <b>${drafts.length}</b></p>
    ${submit(T('Save cleanup setting'), { class: '' })}
  </form>`
}

export function inDocument({ T, allowed, state }: UxContext, { id, deletedAt, issued }: VisibleDocument): InDocument {
  if (!allowed('invoices.void')) return {}
  const danger = { id, class: 'danger' }
  return {
    others: deletedAt
      ? [
          !state.businessLifecycle.archived && B('ci-doc-restore', T('Restore'), { id }),
          !issued && B('ci-doc-purge', T('Delete permanently'), danger),
        ]
      : !issued && B('ci-doc-delete', T('Delete'), danger),
  }
}

const TITLES = { restore: 'Restore documents', purge: 'Delete permanently', trash: 'Move to Deleted' } as const satisfies Record<
  TrashAction,
  Text
>
const MEANS = {
  trash:
    'These drafts move to “Deleted”, where you can restore them. They no longer count in your totals, and emails waiting to be sent are cancelled.',
  restore: 'These documents return to your lists. Cancelled emails stay cancelled.',
  purge: 'These drafts are deleted for good. Only earlier encrypted backups still contain them.',
} as const satisfies Record<TrashAction, Text>

/** So many are named; of the others only the number is told. */
const NAMED = 50

/** What exactly is about to happen, before the password is asked. */
function reviewed({ T, state }: UxContext, { plan: given }: Modal): Markup {
  const plan = given as DocumentDeletePlan
  const { action, items: documents, count, linkedProposalCount } = plan
  const { content, missing } = identity(T, state)
  const paid = documents.some(({ paid }) => paid) && action !== 'restore'
  const notes: Content[] = [
    paid && T('You have recorded payments for these drafts. Deleting a draft does not refund your client.'),
    linkedProposalCount > 0 && T('Proposed credits and refunds deleted with them: {count}', { count: linkedProposalCount }),
  ].filter(Boolean)
  return html`<form data-form="ci-document-delete">
    <p>${T(MEANS[action])}</p>
    ${items(
      documents.slice(0, NAMED).map(({ number, clientName, date, total }) => ({
        main: number === 'Draft' ? T('Draft') : number,
        details: [clientName, date].filter(Boolean).join(' · '),
        end: html`<b class="num">${M(total)}</b>`,
      })),
    )}
    ${count > NAMED && html`<p>${T('Further documents: {count}', { count: count - NAMED })}</p>`}
    ${notes.map(text => notice(text, { warm: true }))}
    ${content}
    ${buttons(submit(T(TITLES[action]), { class: action === 'purge' ? 'primary danger' : 'primary', disabled: missing }), B('close', T('Cancel')))}
  </form>`
}

/** Has the main side say what would happen, and shows it. */
async function review({ D, call, open }: UxContext, action: TrashAction, ids: readonly string[]) {
  if (ids.length === 0) throw refusal('Select documents first')
  const wanted = new Set(ids)
  if (action !== 'restore' && D().documents.some(({ id, issued }) => issued && wanted.has(id))) {
    throw refusal('Issued invoices cannot be deleted. Select drafts only; correct or cancel issued invoices.')
  }
  open({ type: 'ci-invoice-trash', plan: await call('document-delete-preview', { ids, action }) })
}

const one =
  (action: TrashAction): Action['do'] =>
  (ux, id) =>
    review(ux, action, [id])
const ticked =
  (action: TrashAction): Action['do'] =>
  ux =>
    review(ux, action, ux.selectedInvoices())

export const actions = {
  'trash-settings-open': { atOnce: true, do: ({ navigate }) => navigate('documents', 'deleted') },
  'ci-doc-delete': one('trash'),
  'ci-doc-restore': one('restore'),
  'ci-doc-purge': one('purge'),
  'ci-doc-delete-selected': ticked('trash'),
  'ci-doc-restore-selected': ticked('restore'),
  'ci-doc-purge-selected': ticked('purge'),
} satisfies Actions

export const dialogs = {
  'ci-invoice-trash': {
    title: ({ T }, { plan }) => T(TITLES[(plan as DocumentDeletePlan).action]),
    first: '[name=password]',
    draw: reviewed,
  },
} satisfies Dialogs

export const forms = {
  'ci-document-delete': {
    draft: false,
    async send({ modal, call, close, receive, refreshModal }, { password }) {
      const plan = modal?.['plan'] as DocumentDeletePlan | undefined
      if (!plan) return
      const { ids, action, fingerprint } = plan
      try {
        const { state } = await call('document-delete-confirm', { ids, action, fingerprint, confirm: true, ...(password && { password }) })
        close()
        receive(state)
      } catch (error) {
        // Where the records have changed since, the next try must be about what they are now.
        const now = await call('document-delete-preview', { ids, action })
        if (now.fingerprint !== fingerprint) refreshModal({ plan: now }, 'ci-invoice-trash')
        throw error
      }
    },
  },
  'trash-settings': {
    draft: false,
    async send({ call, receive }, values) {
      const enabled = 'enabled' in values
      const { fingerprint } = await call('trash-settings-preview', enabled)
      receive(await call('trash-settings-save', { enabled, confirm: true, fingerprint }))
    },
    change: {
      enabled(_ux, field) {
        const { form, checked } = field as HTMLInputElement
        const grace = form?.querySelector<HTMLElement>('.grace')
        if (grace) grace.hidden = !checked
      },
    },
  },
} satisfies Forms
