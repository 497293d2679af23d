// How much of the program a business sees.
import { B, card, check, grid, notice, select, submit } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { included, isMode, mode, modules } from '../../shared/presentation.ts'
import type { Module, UiMode } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import { businessType } from '../common/is-sole.ts'
import { mayBegin } from '../common/may-begin.ts'
import { onlyHere } from '../common/only-here.ts'
import { taxBill } from '../common/tax-bill.ts'
import type { Field, Forms, Pages, UxContext, View } from '../context.ts'
import { paint } from '../common/paint.ts'

const LABELS: Readonly<Record<Module, Text>> = {
  unpaid: 'Unpaid',
  expenses: 'Expenses',
  bank: 'Bank',
  jobs: 'Jobs',
  quotes: 'Quotes',
  workers: 'Workers',
  recurring: 'Recurring invoices',
  reports: 'Reports',
  services: 'Saved services',
  accountant: 'Accountant export',
  taxTools: 'Tax planning',
  calculators: 'Calculators',
  sole: 'Sole Trader',
  email: 'Email centre',
  notebook: 'Notebook',
}

type Selection = { readonly [M in Module]?: boolean }

function moduleList(ux: UxContext, names: readonly Module[], view: UiMode, selection: Selection): Content {
  const { T, D } = ux
  const records = D()
  const type = businessType(ux)
  const tried = {
    ...records,
    tax: { ...records.tax, businessType: type },
    preferences: { ...records.preferences, moduleVisibility: { ...selection } as Record<Module, boolean> },
  }
  return names.map(name => {
    const supported = name !== 'sole' || type === 'sole'
    const checked = included(tried, name, view)
    const fixed = view !== 'custom' || !supported
    return check(T(LABELS[name]), name, {
      checked,
      disabled: fixed,
      hint: T(supported ? (checked ? 'Included' : 'Excluded') : 'Not available for this business'),
      'aria-readonly': fixed && 'true',
    })
  })
}

/** The page of the view modes. Back leads to where the user came from. */
function features(ux: UxContext): Markup {
  const { T, D, exists } = ux
  const current = mode(D())
  const moduleVisibility: Selection = D().preferences.moduleVisibility ?? {}
  // Modules that are still to come keep their choice.
  const toCome = modules.filter(name => !exists(name) && moduleVisibility[name] !== false)
  return html`${ux.head(
    T('Workspace mode'),
    T('Simple and Full are fixed presets. Choose Custom to change individual modules.'),
    B('nav', T('Back'), { icon: 'back', 'data-view': ux.before, 'data-workspace-back': true }),
  )}${card(html`<form data-form="x6-presentation" data-custom-selection="${JSON.stringify(moduleVisibility)}">
    ${grid(
      select(
        T('Workspace mode'),
        'mode',
        [
          ['simple', T('Simple · invoices and clients')],
          ['full', T('Full · all supported tools')],
          ['custom', T('Custom · your choice of modules')],
        ],
        current,
        { wide: true },
      ),
    )}
    <div class="grid modules" data-custom-modules data-current-mode="${current}">${moduleList(ux, modules.filter(exists), current, moduleVisibility)}</div>
    ${toCome.map(name => html`<input type="hidden" name="${name}" value="on">`)}
    ${submit(T('Save workspace'))}
  </form>`)}`
}

/** Shows what another mode includes. The ticks of the own choice come back when that mode is chosen again. */
function showMode(ux: UxContext, { form, value }: Field) {
  const list = form?.querySelector<HTMLElement>('[data-custom-modules]')
  if (!form || !list || !isMode(value)) return
  const selection: Record<string, boolean> = JSON.parse(form.dataset['customSelection'] ?? '{}')
  const boxes = [...list.querySelectorAll('input')]
  if (list.dataset['currentMode'] === 'custom') {
    for (const { name, checked, disabled } of boxes) if (!disabled) selection[name] = checked
    form.dataset['customSelection'] = JSON.stringify(selection)
  }
  list.dataset['currentMode'] = value
  const names = boxes.map(({ name }) => name as Module)
  paint(list, html`${moduleList(ux, names, value, selection)}`)
}

/** A tick says at once what it means. */
function showChoice({ T }: UxContext, field: Field) {
  const hint = field.closest('.check')?.querySelector('small')
  if (hint) hint.textContent = T((field as HTMLInputElement).checked ? 'Included' : 'Excluded')
}

const NAMED: readonly View[] = ['unpaid', 'expenses', 'workers', 'reports', 'bank', 'jobs', 'taxTools']

/** The first of the dates that must not be missed, once it is near. */
function nearDeadline(ux: UxContext) {
  const { taxReminders, actionCentre } = ux.D()
  const near = taxReminders.filter(({ id }) => actionCentre?.groups.deadlines.includes(id))
  return [taxBill(ux) ?? [], near].flat().toSorted((a, b) => (a.due < b.due ? -1 : 1))[0]
}

/** The home page of the simple mode. */
function simpleHome(ux: UxContext): Markup {
  const { T, D, day, head, allowed, exists } = ux
  const deadline = nearDeadline(ux)
  // This mode has no page for them, and nobody else would bill that work.
  const repeats = D().actionCentre?.groups.recurring.length ?? 0
  if (!allowed('reports.view')) return head(T('Welcome'), exists('notebook') && T('Use your notebook and assigned business records.'))
  return html`${head(T('Your invoices, made simple'), T('Create an invoice, record payments and keep client details in one place.'))}
    <div class="starts">
      ${mayBegin({ allowed }) && B('new-document', T('New invoice'), { class: 'primary', icon: 'add', 'data-kind': 'invoice' })}
      ${allowed('clients.edit') && B('new-client', T('Add client'), { icon: 'add' })}
      ${allowed('invoices.view') && B('show-unpaid', T('Who owes me?'), { icon: 'unpaid' })}
    </div>
    ${
      // Whoever never leaves this mode pays the fine all the same.
      deadline &&
      notice(`${deadline.title}: ${day(deadline.due)}`, { warm: true, buttons: B('wf-deadlines', T('Deadlines'), { class: 'small' }) })
    }
    ${
      repeats > 0 &&
      notice(`${T('Repeat invoices due')}: ${repeats}`, {
        warm: true,
        buttons: allowed('settings.manage') && B('mode', T('Full'), { class: 'small', 'data-mode': 'full' }),
      })
    }
    ${
      NAMED.every(exists) &&
      html`<small>${T(
        'Invoices, payments, expenses, workers and reports are available here. Use Full for manual bank statement review, jobs and tax tools. Switching mode keeps your records.',
      )}</small>`
    }
    ${onlyHere(ux)}`
}

export const pages = {
  dashboard: { label: 'Home', draw: simpleHome },
  features: { label: 'Features', right: 'settings.manage', draw: features },
} satisfies Pages

export const forms = {
  'x6-presentation': {
    async send({ mutate, notify, T }, values) {
      await mutate('presentation', values)
      notify(T('Preferences saved'))
    },
    change: (ux, field) => (field.name === 'mode' ? showMode : showChoice)(ux, field),
  },
} satisfies Forms
