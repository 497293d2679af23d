// One search for everything.
import { B, icon, ways } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { SearchResult } from '../../shared/summaries.ts'
import type { Icon } from '../../shared/icons.ts'
import type { Text } from '../../shared/texts/index.ts'
import { searchHelp } from '../common/help-search.ts'
import { choose, optionsIn, steer } from '../common/options.ts'
import { paint } from '../common/paint.ts'
import type { Actions, Dialogs, Field, Fields, ScreenModule, UxContext } from '../context.ts'

const KINDS: Readonly<Record<SearchResult['type'], readonly [Text, Icon]>> = {
  client: ['Client', 'clients'],
  worker: ['Worker', 'workers'],
  job: ['Job', 'jobs'],
  document: ['Document', 'documents'],
  historical: ['Old invoice', 'history'],
}
const WAIT = 120

let timer: ReturnType<typeof setTimeout> | undefined
/** Rises with each typed letter: answers to what was typed before are late. */
let asked = 0
/** What is typed has no answer yet: below it still stands what was found before. After Enter, the first answer opens by itself. */
let pending: false | 'show' | 'open' = false

const field = () => document.querySelector<HTMLInputElement>('#workflowSearch')
const results = () => document.querySelector<HTMLElement>('#workflowSearchResults')
const options = () => optionsIn(results())

function forget() {
  clearTimeout(timer)
  asked++
  pending = false
}

function palette({ T }: UxContext): Markup {
  return html`<input id="workflowSearch" name="workflowSearch" type="text" autocomplete="off" spellcheck="false" maxlength="200" role="combobox"
      aria-expanded="false" aria-controls="workflowSearchResults" aria-autocomplete="list" aria-label="${T('Search')}" placeholder="${T('Client, job, invoice number …')}">
    <div id="workflowSearchResults" role="listbox" aria-label="${T('Search results')}"></div>`
}

function show({ T, day, say }: UxContext, found: readonly SearchResult[] | null) {
  // Whoever searched for a way and not for a record finds it there.
  const inHelp = { action: 'wf-search-help', id: '', start: icon('help'), main: T('Search instructions'), role: 'option' as const }
  const list = found?.map(({ type, id, title, subtitle }, i) => ({
    action: 'wf-search-result',
    id: `${type}|${id}`,
    start: icon(KINDS[type][1]),
    main: title || T('Draft'),
    details: [T(KINDS[type][0]), ...subtitle.split(' · ').map(day)].filter(Boolean).join(' · '),
    role: 'option' as const,
    'aria-selected': String(i === 0),
  }))
  paint(
    results(),
    html`${list && (list.length > 0 ? ways(list) : html`<p class="muted">${T('No matching records')}</p>${ways([inHelp])}`)}`,
  )
  if (list) say(list.length > 0 ? `${T('Search results')}: ${list.length}` : T('No matching records'))
  options().forEach((option, i) => Object.assign(option, { id: `workflowSearch-${i}`, tabIndex: -1 }))
  field()?.setAttribute('aria-expanded', String(options().length > 0))
  const first = list?.length ? options()[0] : undefined
  choose(field(), options(), first)
  const opens = pending === 'open'
  pending = false
  if (opens) first?.click()
}

function typed(ux: UxContext, { value }: Field) {
  forget()
  if (!value.trim()) {
    show(ux, null)
    return
  }
  pending = 'show'
  const [turn, scope] = [asked, ux.currentAccessScope()]
  const isCurrent = () => asked === turn && field()?.value === value && ux.currentAccessScope() === scope
  timer = setTimeout(() => {
    ux.call('workflow-search', value).then(
      found => isCurrent() && show(ux, found),
      (error: Error) => {
        if (!isCurrent()) return
        show(ux, null)
        ux.notify(error.message)
      },
    )
  }, WAIT)
}

function key(event: KeyboardEvent) {
  const box = field()
  if (pending && event.key === 'Enter') pending = 'open'
  else if (box && steer(box, options(), event.key)) event.preventDefault()
}

/** Opens what was found, as long as it is still there and may be seen. */
function open(ux: UxContext, both: string) {
  const [type, ...rest] = both.split('|')
  const id = rest.join('|')
  const { D, allowed } = ux
  if (type === 'client') ux.open({ type: 'wf-client', id })
  else if (type === 'job') ux.open({ type: 'wf-job', id })
  else if (type === 'worker') ux.open({ type: 'x-profile', id })
  else if (type === 'document' && allowed('invoices.view') && D().documents.some(document => document.id === id && !document.deletedAt)) {
    ux.open({ type: 'document', id })
  } else if (type === 'historical' && allowed('invoices.view') && allowed('clients.view')) {
    if (D().historicalReceivables?.some(invoice => invoice.id === id)) ux.open({ type: 'historical-invoice-detail', id })
  }
}

export const keys = { 'Ctrl+k': 'wf-search' } satisfies ScreenModule['keys']

export const dialogs = {
  'wf-search': {
    title: 'Search',
    width: 'palette',
    first: '#workflowSearch',
    draw: palette,
    drawn(ux) {
      const box = field()
      box?.addEventListener('keydown', key)
      // It was drawn again over other records, and what was found has gone with the last drawing.
      if (box?.value) typed(ux, box)
    },
    closing: forget,
  },
} satisfies Dialogs

export const input = { workflowSearch: typed } satisfies Fields

export const actions = {
  'wf-search': {
    only: ({ boot }) => boot.edition !== 'mini',
    leaves: 'dialog',
    atOnce: true,
    do: ux => (ux.modal?.type === 'wf-search' ? field()?.focus() : ux.open({ type: 'wf-search' })),
  },
  'wf-search-result': { atOnce: true, do: open },
  'wf-search-help': { atOnce: true, do: ux => searchHelp(ux, field()?.value ?? '') },
} satisfies Actions

export const topBar = ({ T }: UxContext) => ({ end: B('wf-search', T('Search · Ctrl+K'), { class: 'small' }) })

export const reset = forget
