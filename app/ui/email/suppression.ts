import { B, check, field, items, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { SuppressedAddress } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Action, Form, UxContext } from '../context.ts'
import { when } from './times.ts'

const REASONS: Record<SuppressedAddress['reason'], Text> = {
  bounce: 'Returned as undeliverable',
  complaint: 'The recipient complained',
  manual: 'Other reason',
}

/** The tab of addresses that get nothing any more. */
export function suppressionList(ux: UxContext): Markup {
  const { T, D } = ux
  const entries = D().email?.suppression ?? []
  return html`<small>${T('Check bounces/complaints in your provider. No mailbox reading is enabled.')}</small>
    <form class="card" data-form="x5-suppress">
      <div class="row">
        ${field(T('Email address'), 'address', { type: 'email', required: true })}
        ${select(
          T('Reason'),
          'reason',
          Object.entries(REASONS).map(([reason, label]) => [reason, T(label)]),
        )}
        ${check(T('Confirm suppression change'), 'confirm', { required: true })}
        ${submit(T('Add address'))}
      </div>
    </form>
    ${
      entries.length > 0 &&
      html`<div class="card">${items(
        entries.map(({ address, reason, at }) => ({
          main: address,
          details: `${T(REASONS[reason])} · ${when(ux, at)}`,
          end: B('x5-unsuppress', T('Remove after resolving with provider'), { class: 'small', id: address }),
        })),
      )}</div>`
    }`
}

export const form: Form['send'] = async (ux, { address, reason, confirm }) =>
  ux.receive(await ux.call('email-suppression-change', { address, reason, confirm: confirm !== undefined }))

export const remove: Action['do'] = async (ux, address) =>
  ux.receive(await ux.call('email-suppression-change', { address, remove: true, confirm: true }))
