// Invoices that repeat. Drafts are made when somebody asks for them, never by themselves.
import {
  actions as buttons,
  B,
  type Choice,
  check,
  type Column,
  empty,
  field,
  fold,
  folds,
  grid,
  items,
  M,
  notice,
  pill,
  recordHead,
  type Row,
  select,
  submit,
  table,
  twoLines,
} from '../../shared/builders.ts'
import { dayOf, today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Frequency } from '../../shared/records.ts'
import type { VisibleDocument, VisibleRecords } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Field, Forms, FormValues, InDocument, Lists, Modal, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import { joined } from './pieces.ts'

type Template = VisibleRecords['recurring'][number]

const FREQUENCIES: Readonly<Record<Frequency, Text>> = {
  weekly: 'Every week',
  fortnightly: 'Every 2 weeks',
  monthly: 'Every month',
  quarterly: 'Every 3 months',
  yearly: 'Every year',
  custom: 'Every few days',
}
const frequencies = ({ T }: UxContext, ...names: Frequency[]): Choice[] => names.map(name => [name, T(FREQUENCIES[name])])
const rhythm = ({ T }: UxContext, { frequency, interval }: Template) =>
  frequency === 'custom' ? T('Every {days} days', { days: interval }) : T(FREQUENCIES[frequency])

const work = ({ template }: Template) => template.lines[0]?.description.slice(0, 80) ?? ''
const clientName = ({ D }: UxContext, { template }: Template) =>
  D().clients.find(({ id }) => id === template.clientId)?.name ?? template.client.name

const running = ({ D }: Pick<UxContext, 'D'>) => D().recurring.filter(({ cancelledAt }) => !cancelledAt)

/** What is due comes first, what rests last. */
const urgency = ({ active, catchup }: Template) => (catchup?.count ? 0 : active ? 1 : 2)

function recurring(ux: UxContext): Markup {
  const { T, day, D, head, list } = ux
  const ended = D().recurring.filter(({ cancelledAt }) => cancelledAt)
  return html`${head(T('Repeat invoices'), T('The app creates drafts only when you request them. Review and issue each draft separately.'))}
    ${list('recurring')}
    ${
      ended.length > 0 &&
      folds(
        fold(
          T('Cancelled @repeat'),
          items(
            ended.map(template => ({
              main: clientName(ux, template),
              details: joined(work(template), rhythm(ux, template), template.cancelledAt && day(dayOf(template.cancelledAt))),
            })),
          ),
          { value: String(ended.length) },
        ),
      )
    }`
}

/** The list of repeats tells of the business's income. Whoever may bill, but not see that, would set up again what repeats already. */
const isHidden = ({ allowed }: Pick<UxContext, 'allowed'>) => !allowed('reports.view')
const ASK: Text = 'Ask the Owner or Admin whether this work repeats already, so that nobody is billed twice.'

function templateTable(ux: UxContext, rows: readonly Template[]): Markup {
  const { T } = ux
  if (isHidden(ux)) return empty(T('You may not see repeat invoices'), T(ASK))
  if (rows.length === 0) {
    return empty(
      T('No repeat invoices yet'),
      T('Open an invoice and choose “Repeat this work”.'),
      B('nav', T('Invoices & quotes'), { 'data-view': 'documents' }),
    )
  }
  const columns: Column[] = [
    { label: T('Client') },
    { label: T('Repeat') },
    { label: T('Next work date'), kind: 'date' },
    { label: T('Due @repeat'), kind: 'date' },
    { label: T('Amount'), kind: 'number' },
    { label: '', kind: 'buttons' },
  ]
  return table(
    T('Repeat invoices'),
    columns,
    rows.map(template => row(ux, template)),
  )
}

function row(ux: UxContext, template: Template): Row {
  const { T, day } = ux
  const { id, active, next, catchup } = template
  const { count = 0, truncated, blocked } = catchup ?? {}
  return [
    twoLines(clientName(ux, template), work(template)),
    rhythm(ux, template),
    day(next),
    !active
      ? pill(T('Paused'))
      : [
          count > 0 && pill(`${count}${truncated ? '+' : ''}`, 'amber'),
          blocked && pill(T('Client inactive'), 'amber', { title: T(blocked) }),
        ],
    M(template.template.total),
    [
      active &&
        !blocked &&
        (count > 1
          ? B('wf-catchup', T('Review due dates'), { class: 'small', id })
          : // Before its day there is no hurry.
            B('wf-rec-next', T('Create next draft'), { class: count > 0 ? 'small' : 'small plain', id })),
      B('wf-rec-edit', T('Edit'), { class: 'small', id, opens: true }),
    ],
  ]
}

// ---- The schedule

const find = ({ D }: UxContext, id: string | undefined) => D().recurring.find(template => template.id === id)

const summary = (ux: UxContext, template: Template, ...more: string[]) =>
  recordHead(clientName(ux, template), joined(work(template), ...more, M(template.template.total)))

function editForm(ux: UxContext, { id }: Modal): Markup {
  const { T } = ux
  const template = find(ux, id)
  if (!template) return html`<p>${T('Recurring invoice not found.')}</p>`
  const { frequency, interval, next, dueDays, active, catchup } = template
  return html`<form data-form="wf-rec-save">
    <input type="hidden" name="id" value="${template.id}">
    ${summary(ux, template)}
    ${catchup?.blocked && notice(T(catchup.blocked), { warm: true })}
    ${grid(
      select(T('Repeat'), 'frequency', frequencies(ux, 'weekly', 'fortnightly', 'monthly', 'quarterly', 'yearly', 'custom'), frequency),
      html`<div data-interval${frequency !== 'custom' && html` hidden`}>${field(T('Days between invoices'), 'interval', { type: 'number', value: interval, min: 1, max: 366, step: 1 })}</div>`,
      field(T('Next work date'), 'next', { type: 'date', value: next, required: true }),
      field(T('Payment due after, days'), 'dueDays', { type: 'number', value: dueDays, min: 0, max: 366, step: 1 }),
    )}
    ${buttons(
      submit(T('Save')),
      B('wf-rec-toggle', T(active ? 'Pause' : 'Resume'), { id }),
      B('wf-rec-cancel', T('Cancel recurring invoice'), { class: 'danger', id }),
    )}
  </form>`
}

/** Only one of the rhythms has a number of days of its own. */
function showInterval(_ux: UxContext, { form, value }: Field) {
  form?.querySelector('[data-interval]')?.toggleAttribute('hidden', value !== 'custom')
}

function newForm(ux: UxContext, { id }: Modal): Markup {
  const { T, D } = ux
  const invoice = D().documents.find(document => document.id === id)
  if (!invoice) return html`<p>${T('Document not found.')}</p>`
  // A new price takes a new template, and the old one goes on.
  const repeats = running(ux).some(({ template }) => template.clientId === invoice.clientId)
  const twice = T(
    'This client already has repeat invoices. If this one replaces another, cancel the other one, or you will bill the work twice.',
  )
  return html`<form data-form="wf-rec-save">
    <input type="hidden" name="documentId" value="${invoice.id}">
    ${recordHead(invoice.client.name, joined(invoice.lines[0]?.description.slice(0, 80), M(invoice.total)))}
    <p>${T('The app creates drafts only when you request them. Review and issue each draft separately.')}</p>
    ${repeats && notice(twice, { warm: true })}
    ${isHidden(ux) && notice([html`<b>${T('You may not see repeat invoices')}</b>`, html`<small>${T(ASK)}</small>`], { warm: true })}
    ${grid(
      select(T('Repeat'), 'frequency', frequencies(ux, 'weekly', 'monthly'), 'weekly'),
      field(T('Next work date'), 'next', { type: 'date', value: today(), required: true }),
    )}
    <small>${T('To repeat every 2 weeks or at another interval, save this first, then choose “{edit}” in “{repeatInvoices}” (view “{full}”).', { edit: T('Edit'), repeatInvoices: T('Repeat invoices'), full: T('Full') })}</small>
    ${buttons(submit(T('Create repeat template')), B('open-document', T('Cancel'), { id: invoice.id }))}
  </form>`
}

function catchUpForm(ux: UxContext, { id }: Modal): Markup {
  const { T, day } = ux
  const template = find(ux, id)
  if (!template?.catchup) return html`<p>${T('Recurring invoice not found.')}</p>`
  return html`<form data-form="wf-catchup">
    <input type="hidden" name="id" value="${template.id}">
    ${summary(ux, template, rhythm(ux, template))}
    <div class="stack tight">${template.catchup.dates.map(date => check(day(date), `date-${date}`, { value: date, checked: true }))}</div>
    <small>${T('If you untick a date, no invoice is ever created for it.')}</small>
    ${buttons(submit(T('Create selected drafts')), B('close', T('Cancel')))}
  </form>`
}

/** An invoice can become the pattern of those to come. */
export const inDocument = ({ T, allowed }: UxContext, { id, kind, deletedAt }: VisibleDocument): InDocument => ({
  others: kind === 'invoice' && !deletedAt && allowed('invoices.edit') && B('recurring-create', T('Repeat this work'), { id }),
})

export const pages = { recurring: { label: 'Repeat invoices', right: 'invoices.edit', draw: recurring } } satisfies Pages

export const lists = {
  recurring: {
    rows: ux => running(ux).toSorted((a, b) => urgency(a) - urgency(b) || (a.next < b.next ? -1 : 1)),
    draw: templateTable,
  },
} satisfies Lists

export const dialogs = {
  recurring: { title: 'Repeat this work', draw: newForm },
  'wf-rec-edit': { title: 'Recurring invoice', draw: editForm },
  'wf-catchup': { title: 'Review due dates', first: '.actions .btn', draw: catchUpForm },
} satisfies Dialogs

async function save(ux: UxContext, { documentId, ...schedule }: FormValues) {
  if (documentId) {
    await ux.mutate('recurring', { id: documentId, ...schedule })
    if (ux.openViews().some(({ view }) => view === 'recurring')) ux.navigate('recurring')
    else {
      ux.close()
      ux.notify(ux.T('Repeat saved. Choose Full to see your repeat invoices.'))
    }
    return
  }
  await ux.mutate('recurring-edit', schedule)
  ux.close()
}

/** Decides only about the dates that stand in the form: another one may have come due since it was drawn. */
async function catchUp(ux: UxContext, { id = '' }: FormValues, form: HTMLFormElement) {
  const boxes = [...form.querySelectorAll<HTMLInputElement>('[type="checkbox"]')]
  const days = (ticked: boolean) => boxes.filter(({ checked }) => checked === ticked).map(({ value }) => value)
  const chosen = days(true)
  await ux.mutate('recurring-catchup', { id, dates: chosen, skip: days(false), confirm: true })
  ux.close()
  ux.notify(ux.T('Drafts created: {count}', { count: chosen.length }))
}

export const forms = {
  'wf-rec-save': { send: save, change: { frequency: showInterval } },
  'wf-catchup': { send: catchUp, draft: false },
} satisfies Forms

export const actions = {
  'recurring-create': { atOnce: true, do: (ux, id) => ux.open({ type: 'recurring', id }) },
  'wf-rec-edit': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-rec-edit', id }) },
  'wf-catchup': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-catchup', id }) },
  async 'wf-rec-next'(ux, id) {
    const { data } = await ux.mutate('recurring-generate', { id })
    const draft = data.documents.findLast(({ recurringId, issued }) => recurringId === id && !issued)
    if (draft) ux.open({ type: 'document', id: draft.id })
  },
  async 'wf-rec-toggle'(ux, id) {
    await ux.mutate('recurring-toggle', { id })
    ux.refreshModal({}, 'wf-rec-edit')
  },
  async 'wf-rec-cancel'(ux, id) {
    const { T } = ux
    const question = T('This repeat invoice stops for good. The invoices it has created stay.')
    if (!(await confirm(question, { yes: T('Cancel recurring invoice'), no: T('Keep it'), danger: true }))) return
    await ux.mutate('recurring-cancel', { id, confirm: true })
    ux.close()
  },
} satisfies Actions
