// Help: what people ask, found by their words, and the way to the screen where it is done.
import { B, card, field, fold, folds, pageHead } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { supportAddress } from '../../shared/product.ts'
import { cloudOffered } from '../common/cloud-offered.ts'
import { isAdmin } from '../common/is-admin.ts'
import { tripsOffered } from '../common/trips-offered.ts'
import type { Actions, Pages, ScreenModule, UxContext } from '../context.ts'
import { NAMES, type Offer, topics } from './topics.ts'

export { topics }

export function page(ux: UxContext): Markup {
  const { T, state } = ux
  const live = state.releaseEnvironment === 'live'
  const hasCloud = cloudOffered(state)
  const offers: Record<Offer, boolean> = { cloud: hasCloud, local: !hasCloud, trips: tripsOffered(ux) }
  const names = Object.fromEntries(Object.entries(NAMES).map(([name, text]) => [name, T(text)])) as Record<keyof typeof NAMES, string>
  return html`${pageHead(
    T('Help and instructions'),
    T(
      hasCloud
        ? 'Find a task and follow its steps. Storage and access depend on the selected business and its cloud settings.'
        : 'Find a task and follow its steps.',
    ),
  )}
    ${card([
      html`<div class="row end">${field(T('Search instructions'), 'help-topic-search', { type: 'search', placeholder: T('Search instructions'), autocomplete: 'off', wide: true })}${B('help-clear', T('Clear search'), { class: 'small' })}</div>`,
      html`<small id="helpCount" role="status" data-label="${T('Matching topics')}"></small>`,
      folds(
        topics
          .filter(({ only }) => !only || offers[only])
          .map(topic => {
            const steps = topic.steps.map(line => (typeof line === 'string' ? line : offers[line.only] && line.step))
            const list = html`<ol>${steps.map(step => step && html`<li>${T(step, names)}</li>`)}</ol>`
            return fold(T(topic.title), [list, link(ux, topic)], { 'data-topic': topic.id })
          }),
      ),
      html`<p id="helpNothing" role="status" hidden>${T('No matching help topic. Try another word.')}</p>`,
    ])}
    ${card(
      html`<p><strong>${supportAddress}</strong></p>
        <p>${T('Describe what you clicked, what you expected and what happened. Include the version and a screenshot with personal data removed. The button opens a draft; you review and send it yourself. No business records are attached automatically.')}</p>
        <div class="row">${B('x-support', T('Open support email'), { class: 'primary' })}${ux.allowed('backup.manage') && B('x-diagnostics', T('Save safe diagnostic report'))}</div>`,
      { title: T('Report a problem') },
    )}
    ${card(html`<div class="row">${B('x5-legal', T(live ? 'Review terms' : 'Read / accept pilot documents'))}</div>`, {
      title: T(live ? 'Product terms' : 'Private pilot'),
    })}`
}

/** The way to where the topic's task is done, for those who may do it. */
function link({ T, allowed, visibleViews, state }: UxContext, { route }: (typeof topics)[number]): Content {
  if (!route || (route.right && !allowed(route.right)) || (route.admins && !isAdmin(state))) return false
  const { view, utility } = route
  // An archived business has few pages, whatever the view mode.
  const { archived } = state.businessLifecycle
  if (visibleViews().includes(view) || (utility && !archived)) {
    return B('nav', T('Open this section'), { class: 'small', 'data-view': view })
  }
  return (
    !archived &&
    html`<small class="muted">${T('This section is hidden in your current view. Choose Full or adjust Custom to show it.')}</small>`
  )
}

// ---- Search

/** As people type: without accents, in any case. */
const folded = (text: string) =>
  text
    .normalize('NFKD')
    .replaceAll(/[\u0300-\u036f]/g, '')
    .replaceAll('ł', 'l')
    .replaceAll('Ł', 'L')
    .toLocaleLowerCase()

/** Whether all words of a query stand in a text, in any order and also within longer words. */
export function matches(text: string, query: string): boolean {
  const searched = folded(text)
  return folded(query)
    .split(/\s+/)
    .every(word => searched.includes(word))
}

/** What was searched and opened, for whoever comes back to the page. */
let query = ''
let opened = new Set<string>()
let scope = ''

const searchBox = () => document.querySelector<HTMLInputElement>('#help-topic-search')
const entries = () => [...document.querySelectorAll<HTMLDetailsElement>('details[data-topic]')]
const idOf = (entry: HTMLElement) => entry.dataset['topic'] ?? ''

function filter() {
  query = searchBox()?.value ?? ''
  const searching = query.trim() !== ''
  const all = entries()
  for (const entry of all) {
    const { aliases = '' } = topics.find(({ id }) => id === idOf(entry)) ?? {}
    entry.hidden = !matches(`${entry.textContent} ${aliases}`, query)
    if (!entry.hidden) entry.open = searching || opened.has(idOf(entry))
  }
  const found = all.filter(({ hidden }) => !hidden).length
  const count = document.querySelector<HTMLElement>('#helpCount')
  if (count) count.textContent = `${count.dataset['label']}: ${found} / ${all.length}`
  all[0]?.parentElement?.toggleAttribute('hidden', found === 0)
  document.querySelector('#helpNothing')?.toggleAttribute('hidden', found > 0)
  document.querySelector('[data-action="help-clear"]')?.toggleAttribute('disabled', query === '')
}

function clear() {
  const box = searchBox()
  if (!box) return
  box.value = ''
  filter()
  box.focus({ preventScroll: true })
}

export function mount() {
  const box = searchBox()
  if (!box) return
  const now = document.querySelector<HTMLElement>('[data-help-scope]')?.dataset['helpScope'] ?? ''
  if (scope !== now) {
    query = ''
    opened = new Set()
    scope = now
  }
  box.value = query
  box.addEventListener('keydown', event => {
    if (event.key !== 'Escape' || !box.value) return
    event.preventDefault()
    event.stopPropagation()
    clear()
  })
  for (const entry of entries()) {
    // Not its own event, which comes later: by then somebody may be searching, and what a search opens doesn't count.
    entry.querySelector('summary')?.addEventListener('click', () => {
      if (query.trim()) return
      if (entry.open) opened.delete(idOf(entry))
      else opened.add(idOf(entry))
    })
  }
  filter()
}

export const input = { 'help-topic-search': filter } satisfies ScreenModule['input']

// ---- What the shell gets

export const pages = { help: { label: 'Help', draw: page } } satisfies Pages

export const actions = {
  help: {
    leaves: 'page',
    atOnce: true,
    do(ux) {
      ux.navigate('help')
      searchBox()?.focus()
    },
  },
  'help-clear': { atOnce: true, do: clear },
  'x-product-site': ({ call }) => call('product-site-open'),
  'x-support': ({ call }) => call('support-draft-open'),
  async 'x-diagnostics'({ call, notify, T }) {
    if (await call('diagnostics-export')) notify(T('Diagnostic report saved'))
  },
} satisfies Actions

export const keys = { F1: 'help' } satisfies ScreenModule['keys']
