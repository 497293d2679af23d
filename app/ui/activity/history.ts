// Who did what, and when. The list is read from the main side a page at a time; the log itself never changes.
import { deedOf, kindOf } from '../../shared/activity-words.ts'
import { actions as buttons, B, field, fold, notice, pager, pill, recordHead, select, submit, table } from '../../shared/builders.ts'
import type { HistoryFilter, HistoryPage } from '../../shared/history.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { AuditEntry } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { identity } from '../common/identity.ts'
import { keepPlace } from '../common/keep-place.ts'
import { paint, repaint } from '../common/paint.ts'
import { searchHelp } from '../common/help-search.ts'
import type { Action, Actions, Dialogs, Field, Forms, Modal, Pages, UxContext } from '../context.ts'

const ROWS = 50
const everything = (): HistoryFilter => ({ query: '', userId: '', from: '', to: '', offset: 0, limit: ROWS, includeRetained: false })

/** What is shown, and for whom: another business, user or session begins anew. */
const shown = {
  scope: '',
  filter: everything(),
  reply: undefined as HistoryPage | undefined,
  /** The last request. Replies to older ones come too late. */
  request: 0,
  loading: false,
  clearing: false,
}

const scopeOf = ({ state, currentAccessScope }: UxContext) => `${currentAccessScope()}|${state.emailSession}`

function history(ux: UxContext): Markup {
  const { T, head } = ux
  if (shown.scope !== scopeOf(ux)) forget(scopeOf(ux))
  const { query, from, to } = shown.filter
  return html`${head(T('Activity history'), T('Who changed, deleted or exported records. Owner and Admin only.'))}
    <form class="row" data-form="history-filter">
      ${field(T('Search history'), 'query', { type: 'search', value: query, maxlength: 200 })}
      <div class="slot" id="historyUsers">${users(ux)}</div>
      ${field(T('Date from'), 'from', { type: 'date', value: from })}
      ${field(T('Date to'), 'to', { type: 'date', value: to })}
      ${submit(T('Search'), { class: '' })}
      ${B('history-reset', T('Reset'), { class: 'plain' })}
    </form>
    <div class="stack" id="historyList">${content(ux)}</div>
    <small>${T('History remains after deletion, USB return and restoring an older backup. It covers actions inside ZRN Pane; Windows Explorer copies are outside the app.')}</small>`
}

const users = ({ T }: UxContext, picked = shown.filter.userId) =>
  select(T('User'), 'userId', [['', T('All users')], ...(shown.reply?.users ?? []).map(({ id, name }) => [id, name] as const)], picked)

function content(ux: UxContext): Markup {
  const { T, state } = ux
  const { reply, filter } = shown
  if (!reply) return html`<p role="status">${T('Loading history…')}</p>`
  const { rows, total, offset, viewNeedsReview } = reply
  const owner = state.currentUser.role === 'Owner'
  return html`<div class="row">
      ${pill(`${T('Verified history')} · ${total}`, 'green')}
      <div class="row push">
        ${B('history-toggle-retained', T(filter.includeRetained ? 'Show current list' : 'Show retained history'), { class: 'small' })}
        ${B('history-export', T('Export history'), { class: 'small', icon: 'download' })}
        ${owner && B('history-clear-view', T('Clear displayed list'), { class: 'small' })}
      </div>
    </div>
    ${viewNeedsReview && notice(T('The saved display setting needs review. Retained history is shown.'), { warm: true })}
    ${
      rows.length > 0
        ? table(
            T('Activity history'),
            [
              { label: T('Time'), kind: 'date' },
              { label: T('User') },
              { label: T('Action') },
              { label: T('Record') },
              { label: T('Destination / source') },
              { label: '', kind: 'buttons' },
            ],
            rows.map((entry, i) => row(ux, entry, i)),
          )
        : html`<div class="card empty"><h2>${T('No matching activity')}</h2></div>`
    }
    ${pager(
      `${total && offset + 1}–${Math.min(total, offset + rows.length)} / ${total}`,
      B('history-prev', T('Previous'), { class: 'small', disabled: offset === 0 }),
      B('history-next', T('Next'), { class: 'small', disabled: offset + ROWS >= total }),
    )}`
}

/** What else is known of a thing, below it. */
const small = (details: Content) => details && html`<small>${details}</small>`

const moment = ({ dayAndTime }: UxContext, at: string) => (Number.isNaN(Date.parse(at)) ? '—' : dayAndTime(at))

const actorOf = ({ T }: UxContext, { actor }: AuditEntry) => actor.name || actor.role || T('Unknown')
const placeOf = ({ destination, sourcePath }: AuditEntry) =>
  [destination, sourcePath].find((path): path is string => typeof path === 'string' && path !== '') ?? ''

function recordOf({ T }: UxContext, { before, after, entityType }: AuditEntry): string {
  const [earlier, later] = [before, after].map(record => (record ?? {}) as { number?: string; name?: string })
  return later?.number || earlier?.number || later?.name || earlier?.name || kindOf(T, entityType)
}

/** A path by its file; the folder it lies in stands below. */
function place(entry: AuditEntry) {
  const path = placeOf(entry)
  const [, folder = '', file = path] = /^(.*)[\\/]([^\\/]+)$/.exec(path) ?? []
  return path ? [file, small(folder)] : '—'
}

function row(ux: UxContext, entry: AuditEntry, i: number) {
  const { T } = ux
  const { at, action, actor, entityId } = entry
  // Whole, an id would be the widest thing on the page.
  const id = entityId.length > 12 ? html`<span title="${entityId}">${entityId.slice(0, 8)}…</span>` : entityId
  return [
    moment(ux, at),
    [actorOf(ux, entry), small(actor.name !== actor.role && actor.name && actor.role)],
    action.startsWith('Deleted') ? pill(deedOf(T, action), 'red') : html`<strong>${deedOf(T, action)}</strong>`,
    [recordOf(ux, entry), small(id)],
    place(entry),
    B('history-detail', T('Details'), { class: 'small', id: String(i), opens: true }),
  ]
}

/** Reads the list again. Whoever asks later, or is somebody else by then, gets an answer of their own. */
async function refresh(ux: UxContext) {
  const request = ++shown.request
  const { scope } = shown
  shown.loading = true
  try {
    const reply = await ux.call('history-page', shown.filter)
    if (request !== shown.request || scope !== shown.scope) return
    shown.reply = reply
    renew(ux)
  } finally {
    if (request === shown.request) shown.loading = false
  }
}

const list = () => document.querySelector('#historyList')

/** Reads the list again without keeping anybody waiting. */
function update(ux: UxContext) {
  refresh(ux).catch(({ message }: Error) => {
    if (shown.reply) ux.notify(message)
    // Nothing is on its way any more.
    else paint(list(), notice(message, { warm: true, role: 'alert' }))
  })
}

/** Only what the reply tells: what is typed into the filters stays, and so does a chosen user. */
function renew(ux: UxContext) {
  const [rows, choice] = [list(), document.querySelector('#historyUsers')]
  if (rows) keepPlace(rows, () => repaint(rows, content(ux)))
  if (choice) keepPlace(choice, () => repaint(choice, users(ux, choice.querySelector('select')?.value)))
}

function forget(scope = '') {
  Object.assign(shown, { scope, filter: everything(), reply: undefined, loading: false, clearing: false })
  shown.request++
}

/** All of it from its beginning. */
function restart(ux: UxContext) {
  shown.filter = everything()
  for (const field of document.querySelectorAll<Field>('[data-form="history-filter"] [name]')) field.value = ''
  return refresh(ux)
}

const turns = (by: number): Action => ({
  atOnce: true,
  async do(ux) {
    shown.filter.offset = Math.max(0, shown.filter.offset + by)
    await refresh(ux)
    list()?.querySelector<HTMLElement>('tbody .btn')?.focus()
  },
})

function detail(ux: UxContext, { entry: given }: Modal): Markup {
  const { T } = ux
  const entry = given as AuditEntry
  const {
    at,
    action,
    actor,
    entityType,
    entityId,
    reason,
    sequence,
    source,
    hash,
    before = null,
    after = null,
    records = null,
    scope = null,
  } = entry
  const who = [moment(ux, at), ...new Set([actor.name, actor.role])].filter(Boolean).join(' · ')
  return html`${recordHead(deedOf(T, action), who)}
    ${placeOf(entry) && html`<p>${placeOf(entry)}</p>`}
    <p>${T('Record')}: ${[kindOf(T, entityType), entityId].filter(Boolean).join(' · ')}</p>
    ${reason && html`<p>${reason}</p>`}
    ${fold(T('Before / after'), html`<pre>${JSON.stringify({ before, after, records, scope }, null, 2)}</pre>`)}
    <small>${T('Verified event')} #${sequence} · ${source}<br>${hash}</small>`
}

function exportForm({ T, state }: UxContext): Markup {
  const { content, missing } = identity(T, state)
  return html`<form data-form="history-export">
    <p>${T('This export is readable and may include names and file paths. Store it securely.')}</p>
    ${content}
    ${buttons(submit(T('Save history file'), { disabled: missing }), B('close', T('Cancel')))}
  </form>`
}

function clearForm({ T, state }: UxContext): Markup {
  if (state.currentUser.role !== 'Owner') return html``
  const { authMode, offlineConfigured, data } = state
  const google = authMode === 'google' && !(data.preferences.offline && offlineConfigured)
  const missing = google && data.preferences.offline
  const text = missing
    ? 'Enable internet to confirm your linked Google account, or use an already configured offline password.'
    : 'Confirm your linked Google account to clear this list. No local password is required.'
  return html`<form data-form="history-clear-view">
    <h3>${T('Clear the displayed activity list?')}</h3>
    <p>${T('Clears this list on this computer. Accounting change records remain available in retained history and export.')}</p>
    ${google ? notice(T(text), { warm: missing }) : field(T('Your login password'), 'password', { type: 'password', required: true, autocomplete: 'current-password' })}
    ${buttons(submit(T('Clear displayed list'), { disabled: missing }), B('close', T('Cancel')))}
  </form>`
}

export const pages = {
  history: { label: 'Activity history', right: 'audit.view', draw: history },
} satisfies Pages

export const actions = {
  // The page's own name, since it stands in the topic in every language.
  'wf-how': { only: (_ux, id) => id === 'history', atOnce: true, do: ux => searchHelp(ux, ux.T('Activity history')) },
  'history-reset': { atOnce: true, do: restart },
  'history-toggle-retained': {
    atOnce: true,
    do(ux) {
      Object.assign(shown.filter, { includeRetained: !shown.filter.includeRetained, offset: 0 })
      return refresh(ux)
    },
  },
  'history-prev': turns(-ROWS),
  'history-next': turns(ROWS),
  'history-detail': {
    atOnce: true,
    do({ open }, i) {
      // The list may just be read again.
      const entry = shown.reply?.rows[Number(i)]
      if (entry) open({ type: 'history-detail', entry })
    },
  },
  'history-export': { atOnce: true, do: ({ open }) => open({ type: 'history-export' }) },
  'history-clear-view': {
    atOnce: true,
    do({ open, state }) {
      if (state.currentUser.role === 'Owner' && !shown.clearing) open({ type: 'history-clear-view', scope: shown.scope })
    },
  },
} satisfies Actions

export const dialogs = {
  'history-detail': { title: 'Activity history', width: 'wide', draw: detail },
  'history-export': { title: 'Export history', draw: exportForm },
  'history-clear-view': { title: 'Clear displayed list', width: 'compact', draw: clearForm },
} satisfies Dialogs

export const forms = {
  'history-filter': {
    draft: false,
    send(ux, { query = '', userId = '', from = '', to = '' }) {
      if (from && to && from > to) throw refusal('The start date must be on or before the end date.')
      Object.assign(shown.filter, { query, userId, from, to, offset: 0 })
      update(ux)
    },
  },
  'history-export': {
    draft: false,
    async send(ux, { password }) {
      const saved = await ux.call('history-export', { ...shown.filter, ...(password && { password }) })
      if (saved === false) return
      ux.close()
      ux.notify(ux.T('History saved'))
      await refresh(ux)
    },
  },
  'history-clear-view': {
    draft: false,
    async send(ux, { password }) {
      if (shown.clearing) return
      const { scope } = shown
      if (ux.state.currentUser.role !== 'Owner' || ux.modal?.['scope'] !== scope || scopeOf(ux) !== scope) {
        throw refusal('Session changed. Retry this action.')
      }
      shown.clearing = true
      try {
        const { state } = await ux.call('history-clear-view', { confirm: true, ...(password && { password }) })
        if (shown.scope !== scope) return
        ux.close()
        ux.receive(state)
        ux.notify(ux.T('Displayed activity list cleared.'))
        await restart(ux)
      } finally {
        shown.clearing = false
      }
    },
  },
} satisfies Forms

/** The page was drawn, and what it shows may be older than the last change, also where it looks the same. */
export function painted(ux: UxContext) {
  if (list() && !shown.loading) update(ux)
}

export const reset = () => forget()
