// Printed customers who could be one of several clients, or perhaps none of them: somebody picks, for all invoices of each.
import { B, type Choice, fold, folds, inOneLine, pager, select, submit } from '../../shared/builders.ts'
import type { CustomerGroup, FolderResults } from '../../shared/folder-import.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Forms, UxContext } from '../context.ts'
import { whereabouts } from './customers.ts'
import { goOn, type Intake, intakeOf, look, renew } from './intake.ts'

const FORM = 'migration-confirm-customers'

export function customerGroups(ux: UxContext, { picks }: Intake, results: FolderResults): Markup {
  const { T } = ux
  const { salesCustomerGroups, salesCustomerGroupCount, customerGroupPage: page, customerGroupPages: pages } = results
  const turn = (label: Text, to: number) =>
    B('migration-customer-group-page', T(label), { class: 'small', id: String(to), disabled: to < 0 || to >= pages })
  return folds(
    fold(
      T('Choose existing customer cards'),
      html`<form data-form="${FORM}">
        <small>${T('One choice applies to every invoice in that group.')}</small>
        ${salesCustomerGroups.map(group => choiceOf(ux, group, picks.get(group.id)))}
        <div class="row">${submit(T('Confirm selected customers'), { class: '' })}</div>
      </form>
      ${pages > 1 && pager(`${T('Page')} ${page + 1} / ${pages}`, turn('Previous customer groups', page - 1), turn('Next customer groups', page + 1))}`,
      { value: salesCustomerGroupCount },
    ),
  )
}

function choiceOf({ T }: UxContext, { id, customer, address, count, options }: CustomerGroup, picked: string | undefined): Markup {
  const cards = options.map(
    ({ invoiceCount, email, ...client }): Choice => [
      client.id,
      [whereabouts(client), email, `${T('Invoices on this card')}: ${invoiceCount}`, `#${client.id.slice(-8)}`].filter(Boolean).join(' · '),
    ],
  )
  return select(`${customer} · ${T('Old invoices')}: ${count}`, id, [['', T('Choose an existing customer')], ...cards], picked, {
    hint: inOneLine(address),
  })
}

const FIRST = `[data-form="${FORM}"] select`

export const actions = {
  async 'migration-customer-group-page'(ux, page) {
    await look(ux, { customerGroupPage: Number(page) })
    goOn(FIRST)
  },
} satisfies Actions

export const forms = {
  [FORM]: {
    draft: false,
    change: (ux, { name, value }) => void intakeOf(ux).picks.set(name, value),
    async send(ux, picked) {
      const intake = intakeOf(ux)
      const choices = Object.entries(picked).flatMap(([groupId, clientId]) => (clientId ? [{ groupId, clientId }] : []))
      if (choices.length === 0) {
        ux.notify(ux.T('Choose an existing customer'))
        return
      }
      const watchId = intake.results?.watchId ?? ''
      const results = await ux.call('folder-customer-choices', { businessId: ux.state.business.id, watchId, choices })
      if (intakeOf(ux) !== intake) return
      for (const { groupId } of choices) intake.picks.delete(groupId)
      await renew(ux, results)
      if (!goOn(FIRST)) goOn('.btn.primary')
    },
  },
} satisfies Forms
