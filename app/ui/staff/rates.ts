// Hourly rates of workers and clients rise together: now, after a look at every new rate, or on a day to come.
import { B, card, check, field, grid, type Item, items, M, pill, select, submit, table, topic } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { type Content, html, type Markup, nothing } from '../../shared/markup.ts'
import type { RatePlan } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { type RatePreview, type RateRise, ratePreview } from '../../shared/worker-planning-core.ts'
import { paint } from '../common/paint.ts'
import type { Actions, Forms, FormValues, UxContext } from '../context.ts'

/** A part of the settings of the business. */
export function settings(ux: UxContext): Content {
  const { T, D, allowed } = ux
  if (!allowed('settings.manage') || !(allowed('workers.view') || allowed('clients.view'))) return false
  const { ratePlans } = D()
  return card([
    topic(
      [html`<small class="eyebrow">${T('RATE MANAGEMENT')}</small>`, T('Raise hourly rates together')],
      T(
        'Existing invoices, drafts and recorded hours keep their prices. Client rates must first be agreed and entered in each client profile. Clients without an hourly rate are skipped.',
      ),
      html`<form data-form="x-rates-bulk">
        ${increase(ux, 'now')}${targets(ux)}
        ${check(T('I confirm these agreed rate increases.'), 'confirm', { required: true })}
        <div id="ratePreview" aria-live="polite"></div>
        ${submit(T('Preview agreed increases'), { class: '' })}
      </form>`,
    ),
    topic(
      T('Automatic increase by date'),
      T(
        'Works when this business is unlocked. If the app is closed, the increase applies at the next unlock. After a gap of several years, one increase is applied and the next date moves forward. It does not fetch legal minimum wages or notify customers. Review agreed rates and applicable law yourself.',
      ),
      html`<form data-form="x-rates-plan">
        ${grid(field(T('First increase date · UK'), 'date', { type: 'date', value: today(), min: today(), required: true }))}
        ${increase(ux, 'later')}${targets(ux)}
        ${check(T('Enabled'), 'enabled', { checked: true })}${check(T('Repeat every year'), 'annual')}
        ${submit(T('Save increase schedule'), { class: '' })}
      </form>`,
      ratePlans.length > 0 && items(ratePlans.map(plan => planItem(ux, plan))),
    ),
  ])
}

/** Both forms have these fields: a label leads to the field of its own one. */
const increase = ({ T }: UxContext, form: 'now' | 'later') =>
  grid(
    select(
      T('Increase type'),
      'mode',
      [
        ['amount', T('Fixed £ per hour')],
        ['percent', T('Percentage')],
      ],
      'amount',
      { wide: true, id: `${form}-mode` },
    ),
    field(T('Increase amount · £ or %'), 'amount', { type: 'number', value: 1, required: true, id: `${form}-amount` }),
  )

/** Nobody raises rates that they may not see: they couldn't look at the new ones first. */
const targets = ({ T, allowed }: UxContext) => [
  allowed('workers.view') && check(T('All workers'), 'workers'),
  allowed('clients.view') && check(T('All clients with hourly rates'), 'clients'),
]

/** One whose day has come and which is still there couldn't be applied: it would take a rate above what is possible. */
function isStuck({ D }: UxContext, plan: RatePlan) {
  if (!plan.enabled || plan.next > today()) return false
  try {
    ratePreview(D(), plan)
    return false
  } catch {
    return true
  }
}

function planItem(ux: UxContext, plan: RatePlan): Item {
  const { T, day } = ux
  const { id, mode, delta, workers, clients, enabled, annual, runs, next, last } = plan
  const isDone = !enabled && !annual && runs > 0
  const rise = mode === 'percent' ? `${(delta / 100).toFixed(2)}%` : T('{rate}/h', { rate: M(delta) })
  const whose = [workers && T('Workers'), clients && T('Clients')].filter(Boolean).join(' + ')
  const applied = `${T('Applied')}: ${runs}${last ? ` · ${day(last.date)}` : ''}`
  return {
    main: `+${rise} · ${whose}`,
    details: `${T('Next / planned')}: ${day(next)} · ${T(annual ? 'Every year' : 'One time')} · ${applied}`,
    end: [
      isStuck(ux, plan) && pill(T('Could not be applied'), 'red'),
      B('x-rates-enabled', T(isDone ? 'Completed' : enabled ? 'Disable' : 'Enable'), { class: 'small', id, disabled: isDone }),
    ],
  }
}

const previewTable = ({ T }: UxContext, rows: readonly RateRise[]): Markup =>
  table(
    T('Preview agreed increases'),
    [{ label: '' }, { label: T('Hourly rate'), kind: 'number' }],
    rows.map(({ name, from, to }) => [name, `${M(from)} → ${M(to)}`]),
  )

/** Shows what would come of the form, for somebody to agree to; without a preview it begins anew. */
function show(ux: UxContext, form: HTMLFormElement, preview?: RatePreview) {
  form.dataset['reviewed'] = preview ? JSON.stringify(preview.expected) : ''
  paint(form.querySelector('#ratePreview'), preview ? previewTable(ux, preview.rows) : nothing)
  const button = form.querySelector('[type="submit"]')
  if (button) button.textContent = ux.T(preview ? 'Apply reviewed increases' : 'Preview agreed increases')
}

/** Without anybody to raise, the limits of numbers would be blamed. */
function requireTarget({ workers, clients }: FormValues) {
  if (!workers && !clients) throw refusal('Select workers, clients, or both.')
}

export const actions = {
  'x-rates-enabled': (ux, id) => ux.mutate('rates-enabled', { id, enabled: !ux.D().ratePlans.find(plan => plan.id === id)?.enabled }),
} satisfies Actions

export const forms = {
  'x-rates-bulk': {
    async send(ux, values, form) {
      requireTarget(values)
      const preview = ratePreview(ux.D(), values)
      // The first time, and whenever it would come out otherwise, it is only shown.
      if (form.dataset['reviewed'] !== JSON.stringify(preview.expected)) {
        show(ux, form, preview)
        return false
      }
      await ux.mutate('rates-bulk', { ...values, preview: preview.expected, confirm: values['confirm'] === 'on' })
      // The page may look as before, and then keeps the form. But another rise is another decision.
      form.reset()
      show(ux, form)
      ux.notify(ux.T('Rate settings saved'))
      return true
    },
  },
  async 'x-rates-plan'(ux, values) {
    await ux.mutate('rates-plan', { ...values, confirm: false })
    ux.notify(ux.T('Rate settings saved'))
  },
} satisfies Forms
