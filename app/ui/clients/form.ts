import { actions, area, B, check, field, fold, grid, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Client } from '../../shared/records.ts'
import { shownWebsite } from '../../shared/website.ts'
import { knownClient } from '../common/known-client.ts'
import type { Modal } from '../context.ts'
import { isMini, type Shell } from '../shell/shell.ts'
import { mayDelete } from './toolbar.ts'

/** Adds a client or changes one. Where an invoice waits for its first client, it goes on to that invoice. */
export function clientForm(shell: Shell, { id = '' }: Modal): Markup {
  const { T, D, page } = shell
  const card = D().clients.find(client => client.id === id)
  // A deleted client's draft may still lack their details.
  const client: Partial<Client> | undefined = card ?? (shell.allowed('clients.view') ? knownClient(shell, id) : undefined)
  if (id && !client) return html`<p>${T('Client not found.')}</p>`
  const continues = page.pendingEditor !== null
  return html`<form data-form="client">
    <input type="hidden" name="id" value="${client?.id}">
    ${continues && html`<p class="muted">${T('Save their details once. Use them on every invoice.')}</p>`}
    ${grid(
      field(T('Client name'), 'name', { value: client?.name, required: true, maxlength: 150, wide: true }),
      select(
        T('Client type'),
        'type',
        [
          ['individual', T('Individual')],
          ['business', T('Business @client')],
        ],
        client?.type ?? 'individual',
      ),
      area(T('Billing address'), 'address', { value: client?.address, maxlength: 1000 }),
      field(T('Email'), 'email', { type: 'email', value: client?.email, wide: true }),
      field(T('Phone'), 'phone', { type: 'tel', value: client?.phone, maxlength: 50 }),
    )}
    ${fold(T('More client details'), more(shell, client, client !== card), { open: client !== undefined })}
    ${!continues && client === card && contactStatus(shell, client)}
    ${card && !isMini(shell) && mayDelete(shell.ux()) && html`<div class="row">${B('ci-delete-one', T('Delete'), { class: 'small danger', id })}</div>`}
    ${actions(submit(T(continues ? 'Save client and continue' : 'Save client')), B('close', T('Cancel')))}
  </form>`
}

const more = ({ T }: Shell, client: Partial<Client> | undefined, isDeleted: boolean) =>
  grid(
    field(T('Business invoice prefix · optional'), 'series', {
      value: client?.series,
      maxlength: 12,
      hint: T('Letters/numbers; each business uses its own counter.'),
    }),
    field(T('Agreed hourly rate £ · optional'), 'hourlyRate', {
      type: 'number',
      value: (client?.hourlyRate ?? 0) / 100,
      hint: T('Used for new hourly invoice lines. Zero means no agreed rate.'),
    }),
    field(T('Website'), 'website', { value: shownWebsite(client?.website), maxlength: 200, wide: true }),
    // No document knows it.
    !isDeleted && area(T('Second address (optional)'), 'additionalAddress', { value: client?.additionalAddress, maxlength: 1000 }),
  )

/** Whether one still works for a client, and why not. */
const contactStatus = ({ T }: Shell, client?: Partial<Client>) => [
  check(T('Currently serviced'), 'active', { checked: client?.active ?? true }),
  area(T('Reason / status note'), 'inactiveReason', { value: client?.inactiveReason, maxlength: 1000 }),
]
