import { actions, B, card, empty, field, grid, items, M, pounds, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { VAT_RATES } from '../../shared/records/common.ts'
import type { Modal } from '../context.ts'
import { usualVat } from '../documents/editor/lines.ts'
import type { Shell } from '../shell/shell.ts'

/** The page "Saved services": lines for invoices that are typed only once. */
export function services({ T, D, head }: Shell): Markup {
  const saved = D().services
  const add = B('new-service', T('Add service'), { class: 'primary', icon: 'add' })
  return html`${head(T('Saved services'), T('Reuse descriptions and prices instead of typing them again.'), saved.length > 0 && add)}
    ${
      saved.length === 0
        ? empty(T('Save your regular work'), '', add)
        : card(
            items(
              saved.map(({ id, description, pricePence, vat }) => ({
                main: description,
                details: `${M(pricePence)} · ${vat}${T('% VAT')}`,
                end: [
                  B('edit-service', T('Edit'), { class: 'small', id, opens: true }),
                  B('x-service-delete', T('Delete'), { class: 'small danger', id }),
                ],
              })),
            ),
          )
    }`
}

export function serviceForm(shell: Shell, { id = '' }: Modal): Markup {
  const { T, D } = shell
  const service = D().services.find(service => service.id === id)
  return html`<form data-form="service">
    <input type="hidden" name="id" value="${service?.id}">
    ${field(T('Description'), 'description', { value: service?.description, required: true })}
    ${grid(
      field(T('Unit price £'), 'price', { type: 'number', value: pounds(service?.pricePence ?? 0), required: true }),
      select(
        T('VAT'),
        'vat',
        VAT_RATES.map(rate => [rate, `${rate}%`]),
        service?.vat ?? Number(usualVat(shell)),
      ),
    )}
    ${actions(submit(T('Save service')), B('close', T('Cancel')))}
  </form>`
}
