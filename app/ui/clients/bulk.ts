// Several clients at once: put aside, or deleted. Each is looked at before anything happens.
import { actions as buttons, area, B, notice, type Row, submit, table } from '../../shared/builders.ts'
import type { BulkPlan } from '../../shared/client-import.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'

async function review({ call, open, modal }: UxContext, ids: readonly string[], action: BulkPlan['action']) {
  open({ type: 'ci-bulk', plan: await call('client-bulk-preview', [...ids], action), fromDialog: modal !== null })
}

function reviewed({ T, allowed }: UxContext, modal: Modal): Markup {
  const { action, items, protected: linked } = modal['plan'] as BulkPlan
  if (action === 'archive') {
    return html`<form data-form="ci-bulk-confirm">
      <h3>${T('Mark selected clients inactive')}</h3>
      <p>${T('Select the clients you no longer serve.')} ${T('Their invoices and payments stay. Use the Inactive filter to find them.')}</p>
      ${table(
        T('Review selected clients'),
        [{ label: T('Client') }],
        items.map(({ name }) => [html`<strong>${name}</strong>`]),
      )}
      ${area(T('Optional note for all selected clients'), 'note', { maxlength: 1000 })}
      ${buttons(submit(T('Mark inactive')), B('close', T('Cancel')))}
    </form>`
  }
  const rows = items.map(({ name, references, invoiceCount }): Row => {
    const kinds = references.map(kind => (kind === 'Invoices / quotes' ? `${T(kind)} (${invoiceCount})` : T(kind)))
    const kept = [T('Linked records are kept: '), kinds.join(', ')]
    return [html`<strong>${name}</strong>`, references.length > 0 ? kept : T('No linked records. This card will be permanently removed.')]
  })
  return html`<form data-form="ci-bulk-confirm">
    ${linked > 0 && notice(T('These clients have linked records. Deleting hides their cards and keeps all linked history. Enter your password only if you want to continue.'), { warm: true })}
    <p>${T('Deleted cards disappear from the client list. This screen cannot restore deleted cards. Mark inactive instead to keep an easy way back.')}</p>
    ${table(T('Review selected clients'), [{ label: T('Client') }, { label: T('What happens') }], rows)}
    ${buttons(
      submit(T('Delete'), { class: 'danger' }),
      allowed('clients.edit') && B('ci-bulk-archive', T('Mark inactive instead · reversible')),
      B('close', T('Cancel')),
    )}
  </form>`
}

export const actions = {
  'ci-inactive-selected': ux => review(ux, ux.ticked('client'), 'archive'),
  'ci-delete-selected': ux => review(ux, ux.ticked('client'), 'delete'),
  'ci-delete-one': { leaves: 'dialog', do: (ux, id) => review(ux, [id], 'delete') },
  'ci-bulk-archive': ux => {
    const { items } = (ux.modal as Modal)['plan'] as BulkPlan
    return review(
      ux,
      items.map(({ id }) => id),
      'archive',
    )
  },
} satisfies Actions

export const dialogs = {
  'ci-bulk': { title: 'Review selected clients', width: 'wide', first: '[data-action="close"].btn', draw: reviewed },
} satisfies Dialogs

export const forms = {
  'ci-bulk-confirm': {
    draft: false,
    async send(ux, { note = '' }) {
      const { plan, fromDialog } = ux.modal as Modal
      const { items, action, fingerprint } = plan as BulkPlan
      const ids = items.map(({ id }) => id)
      const { changed, state } = await ux.call('client-bulk-commit', { ids, action, fingerprint, confirm: true, note })
      ux.untick('client')
      ux.receive(state)
      // The card that led here is that of somebody who is gone.
      if (fromDialog && action === 'delete') ux.navigate('clients')
      else ux.close()
      ux.notify(ux.T(action === 'archive' ? 'Clients marked inactive: {count}' : 'Clients deleted: {count}', { count: changed }))
    },
  },
} satisfies Forms
