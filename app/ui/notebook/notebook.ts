// Notes, tasks and reminders, on a calendar and below each other.
import {
  actions as buttons,
  area,
  B,
  calendar,
  card,
  check,
  type Choice,
  choices,
  DATE,
  type Day,
  empty,
  field,
  fold,
  folds,
  grid,
  notice as say,
  pill,
  select,
  submit,
} from '../../shared/builders.ts'
import { localInput, now, today } from '../../shared/business-date.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import { isMissed } from '../../shared/notebook.ts'
import type { NotebookEntry } from '../../shared/records.ts'
import { LINK_TYPES } from '../../shared/records/access.ts'
import { paint } from '../common/paint.ts'
import { dates } from '../../shared/dates.ts'
import type { Actions, Dialogs, Field, Fields, Forms, List, Lists, Modal, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'

const SPANS = ['day', 'week', 'month'] as const
type Span = (typeof SPANS)[number]

let span: Span = 'month'
/** A day of what is shown; today's, until somebody chooses another. */
let anchor = ''

export function reset() {
  span = 'month'
  anchor = ''
}

// The calendar shows the computer's own days: there a reminder stands on the day on which it is heard.
const atMidnight = (day: string) => new Date(`${day}T00:00`)
const dayOf = (time: Date) => [time.getFullYear(), time.getMonth() + 1, time.getDate()].map(part => String(part).padStart(2, '0')).join('-')
const later = (day: Date, days: number) => new Date(day.getFullYear(), day.getMonth(), day.getDate() + days)
/** A whole week, from a Monday on. */
const MONDAY_ON = Array.from({ length: 7 }, (_, i) => new Date(2001, 0, 1 + i))
const weekday = (day: Date) => (day.getDay() + 6) % 7

function shownDays(): Date[] {
  const day = atMidnight(anchor || today())
  const first = span === 'day' ? day : span === 'week' ? later(day, -weekday(day)) : new Date(day.getFullYear(), day.getMonth(), 1)
  const count = span === 'day' ? 1 : span === 'week' ? 7 : new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate()
  return Array.from({ length: count }, (_, i) => later(first, i))
}

const dueDay = ({ due }: NotebookEntry) => (due ? dayOf(new Date(due)) : '')

/** Pinned ones first, then by their time; what has none stands before what has. */
const order = (a: NotebookEntry, b: NotebookEntry) => Number(b.pinned) - Number(a.pinned) || (a.due < b.due ? -1 : a.due > b.due ? 1 : 0)

/** What belongs to the shown days, or to none. */
function listed({ D }: UxContext): NotebookEntry[] {
  const days = shownDays().map(dayOf)
  const [first = '', last = first] = [days.at(0), days.at(-1)]
  return D()
    .notebook.filter(entry => !entry.due || (dueDay(entry) >= first && dueDay(entry) <= last))
    .toSorted(order)
}

function notebook(ux: UxContext): Markup {
  const { T, D, head, list } = ux
  const days = shownDays()
  const start = days[0] ?? now()
  const end = days.at(-1) ?? start
  const byDay = Map.groupBy(D().notebook.toSorted(order), dueDay)
  const weekdays = dates(ux.locale(), { weekday: 'short' })
  const ends = [...new Set([start, end].map(day => ux.day(dayOf(day))))].join(' — ')
  return html`${head(T('Notebook & calendar'), T('Your tasks, saved reminders and linked notes.'), B('x4-note-new', T('Quick note'), { class: 'primary', icon: 'add' }))}
    <div class="row">
      <div class="segments">${SPANS.map(name => B('x4-calendar', T(name === 'day' ? 'Day' : name === 'week' ? 'Week' : 'Month'), { id: name, 'aria-pressed': String(name === span) }))}</div>
      <input${attributes({ ...DATE, id: 'notebookDate', name: 'notebookDate', 'data-keep': 'notebookDate', 'aria-label': T('Calendar date'), value: anchor || today() })}>
      <span class="muted">${ends}</span>
    </div>
    <div class="beside">
      <div class="most">${calendar(
        T('Notebook & calendar'),
        MONDAY_ON.map(day => weekdays.format(day)),
        span === 'month' ? weekday(start) : 0,
        days.map(day => drawDay(ux, day, byDay.get(dayOf(day)) ?? [])),
      )}</div>
      <div class="few">${list('notebook')}</div>
    </div>`
}

const tone = ({ completed, priority }: NotebookEntry) => (completed ? 'over' : priority === 'high' ? 'red' : 'neutral')

function drawDay(ux: UxContext, day: Date, entries: readonly NotebookEntry[]): Day {
  const date = dayOf(day)
  return {
    label: dates(ux.locale(), { day: 'numeric', month: 'short' }).format(day),
    today: date === dayOf(now()),
    entries: entries.map(
      entry =>
        html`<button type="button"${attributes({ class: tone(entry), 'data-action': 'x4-note-edit', 'data-id': entry.id, title: entry.text.slice(0, 200) })}>${entry.text.slice(0, 45)}</button>`,
    ),
  }
}

/** Shared notes are there for everybody to read. */
const mayChange = ({ state, allowed }: UxContext, { authorId }: NotebookEntry) =>
  authorId === state.currentUser.id || allowed('notes.admin')

const about = ({ T, dayAndTime }: UxContext, { kind, pinned, due, linkType }: NotebookEntry) =>
  [`${T(kind)}${pinned ? ' ★' : ''}`, due && `${dayAndTime(due)} · Europe/London`, T(linkType)].filter(Boolean).join(' · ')

function reminderCard(ux: UxContext, entry: NotebookEntry): Markup {
  const { T } = ux
  const { id, kind, text, completed, priority } = entry
  const state = completed ? pill(T('Done'), 'green') : priority === 'high' ? pill(T(priority), 'red') : T(priority)
  const one = { class: 'small', id }
  const change = { ...one, ...(!mayChange(ux, entry) && { disabled: true, title: T(ONLY_AUTHOR) }) }
  return fold(
    text.length > 120 ? `${text.slice(0, 120)}…` : text,
    html`${text.length > 120 && html`<p class="plain-text">${text}</p>`}<small>${about(ux, entry)}</small>
      <div class="row">
        ${B('x4-note-edit', T('Open'), one)}${B('x4-note-complete', T('Done / reopen'), change)}
        ${kind === 'reminder' && [B('x4-note-snooze', T('Snooze 1 hour'), change), B('x4-note-dismiss', T('Dismiss'), change)]}
        ${B('x4-note-delete', T('Delete'), { ...change, class: 'small danger' })}
      </div>`,
    { open: !completed, value: state },
  )
}

function reminderCards(ux: UxContext, entries: readonly NotebookEntry[]): Markup {
  const { T, D } = ux
  if (entries.length > 0) return folds(entries.map(entry => reminderCard(ux, entry)))
  if (D().notebook.length > 0) return card(html`<p>${T('No entries in this period.')}</p>`)
  return empty(T('Nothing noted yet'), T('Write down anything you need to remember. Add a reminder to be told at the right time.'))
}

/** Above every page, until somebody deals with them. */
export function notice({ T, D, state, allowed }: UxContext): Markup | false {
  if (!allowed('notes.manage')) return false
  const time = now().getTime()
  const missed = D().notebook.filter(entry => isMissed(entry, state.currentUser, time))
  const [first] = missed
  if (!first) return false
  const one = { class: 'small', id: first.id }
  return say([`${T('Saved reminders waiting')}: ${missed.length}`, html`<small>${first.text.slice(0, 120)}</small>`], {
    warm: true,
    role: 'status',
    buttons: [B('x4-note-edit', T('Open'), one), B('x4-note-snooze', T('Snooze 1 hour'), one), B('x4-note-dismiss', T('Dismiss'), one)],
  })
}

// ---- One note

const ONLY_AUTHOR = 'Only the author or notebook admin may edit this item.'

const RIGHTS = { client: 'clients.view', job: 'jobs.view', invoice: 'invoices.view', worker: 'workers.view' } as const

/** The records that a note can be about. */
function linkable({ D, T }: UxContext, type: string): Choice[] {
  const { clients, jobs, documents, workers } = D()
  if (type === 'client') return clients.map(({ id, name }) => [id, name])
  if (type === 'job') return jobs.map(({ id, title }) => [id, title])
  if (type === 'invoice')
    return documents.filter(({ deletedAt }) => !deletedAt).map(({ id, number, client }) => [id, `${number ?? T('Draft')} · ${client.name}`])
  return type === 'worker' ? workers.map(({ id, name }) => [id, name]) : []
}

const linkChoices = (ux: UxContext, type: string): Choice[] => [['', '—'], ...linkable(ux, type)]

function noteForm(ux: UxContext, { id }: Modal): Markup {
  const { T, D, allowed } = ux
  const note = D().notebook.find(note => note.id === id)
  if (note && !mayChange(ux, note)) {
    return html`<p class="plain-text">${note.text}</p><small>${about(ux, note)}</small>${say(T(ONLY_AUTHOR))}${buttons(B('close', T('Close')))}`
  }
  const type = note?.linkType ?? 'general'
  const types = LINK_TYPES.filter(type => type === 'general' || allowed(RIGHTS[type]))
  const linked = linkable(ux, type).find(([id]) => id === note?.linkId)
  return html`<form data-form="x4-note">
    <input type="hidden" name="id" value="${note?.id}">
    ${select(
      T('Type'),
      'kind',
      [
        ['note', T('Note')],
        ['task', T('Task')],
        ['reminder', T('Reminder')],
      ],
      note?.kind ?? 'note',
    )}
    ${area(T('Text'), 'text', { value: note?.text, required: true, maxlength: 4000, rows: 3 })}
    ${grid(
      field(T('Reminder / task date · London'), 'due', {
        type: 'datetime-local',
        value: note?.due && localInput(note.due),
        hint: T('Add a date and time, or you will not be reminded.'),
        wide: true,
      }),
      select(
        T('Priority'),
        'priority',
        [
          ['low', T('Low')],
          ['normal', T('Normal')],
          ['high', T('High')],
        ],
        note?.priority ?? 'normal',
      ),
    )}
    ${fold(
      T('Link type'),
      grid(
        select(
          T('Link type'),
          'linkType',
          types.map((type): Choice => [type, T(type === 'general' ? 'General' : type)]),
          type,
        ),
        select(T('Linked record (empty for general)'), 'linkId', linkChoices(ux, type), note?.linkId, { wide: true }),
      ),
      { value: linked ? [T(type), ' · ', linked[1]] : '—' },
    )}
    ${check(T('Pin'), 'pinned', { checked: note?.pinned })}
    ${check(T('Share within this business'), 'shared', { checked: note?.shared })}
    ${buttons(submit(T('Save')), B('close', T('Cancel')), !note && B('nav', T('Notebook'), { icon: 'notebook', 'data-view': 'notebook' }))}
  </form>`
}

function changeLinkType(ux: UxContext, { form, value }: Field) {
  paint(form?.querySelector('[name="linkId"]') ?? null, html`${choices(linkChoices(ux, value), '')}`)
}

export const lists = {
  notebook: { rows: listed, draw: reminderCards } satisfies List<NotebookEntry>,
} as Lists

export const pages = { notebook: { label: 'Notebook', right: 'notes.manage', draw: notebook } } satisfies Pages

export const dialogs = {
  'x4-note': { title: 'Quick note', first: '[name="text"]', draw: noteForm },
} satisfies Dialogs

export const forms = {
  'x4-note': {
    async send(ux, { linkType, linkId, ...values }) {
      // Its record may be gone since: then it is a note like any other.
      const link = linkType !== 'general' && linkId ? { linkType, linkId } : { linkType: 'general', linkId: '' }
      const state = await ux.call('notebook-save', { ...values, ...link })
      ux.close()
      ux.receive(state)
      ux.notify(ux.T('Saved in your notebook'))
    },
    change: { linkType: changeLinkType },
  },
} satisfies Forms

/** Other days begin with their first notes. */
function showOthers(ux: UxContext) {
  ux.renewList('notebook')
  ux.paint()
}

export const change = {
  notebookDate(ux, { value, validity }) {
    // Typed by hand, a year begins as the year 2.
    if (!value || !validity.valid) return
    anchor = value
    showOthers(ux)
  },
} satisfies Fields

const act = (action: string) => async (ux: UxContext, id: string) =>
  ux.receive(await ux.call('notebook-action', { id, action, minutes: 60, confirm: true }))

export const actions = {
  'x4-note-new': { atOnce: true, do: ux => ux.open({ type: 'x4-note' }) },
  'x4-note-edit': { atOnce: true, do: (ux, id) => ux.open({ type: 'x4-note', id }) },
  'x4-note-complete': act('complete'),
  'x4-note-snooze': act('snooze'),
  'x4-note-dismiss': act('dismiss'),
  async 'x4-note-delete'(ux, id) {
    if (await confirm(ux.T('Delete this note?'), { yes: ux.T('Delete'), danger: true })) await act('delete')(ux, id)
  },
  'x4-calendar': {
    atOnce: true,
    do(ux, id) {
      span = SPANS.find(name => name === id) ?? 'month'
      showOthers(ux)
    },
  },
} satisfies Actions

export const topBar = ({ T, allowed, state }: UxContext) => ({
  start:
    allowed('notes.manage') &&
    !state.businessLifecycle.archived &&
    B('x4-note-new', T('Quick note'), { class: 'small', icon: 'add', title: T('Quick note') }),
})
