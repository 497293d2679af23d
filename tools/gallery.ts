// Every piece that screens are made of, in all its states, and a few whole screens: to look at while the style sheet changes.
// `npx node tools/gallery.ts` writes them to build/gallery.
import { mkdirSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import {
  actions,
  area,
  asides,
  B,
  calendar,
  card,
  check,
  columnChart,
  dot,
  empty,
  facts,
  field,
  fold,
  folds,
  grid,
  headline,
  icon,
  items,
  M,
  notice,
  original,
  outcome,
  pageHead,
  pager,
  pill,
  portions,
  recordHead,
  ring,
  type Row,
  select,
  shares,
  statCards,
  sums,
  tabs,
  timeline,
  submit,
  type Tone,
  table,
  twoLines,
  ways,
} from '../app/shared/builders.ts'
import { render } from '../app/shared/charts.ts'
import { type Icon, icons } from '../app/shared/icons.ts'
import { type Content, html, type Markup, source } from '../app/shared/markup.ts'
import { buildPage, sprite } from './build-page.ts'

const LONG = 'The Worshipful Company of Gardeners, Hedge Layers and Wrought-Iron Gate Makers of Llanfairpwllgwyngyll Ltd'
const PAGES: [Icon, string][] = [
  ['dashboard', 'Home'],
  ['documents', 'Invoices & quotes'],
  ['clients', 'Clients'],
  ['workers', 'Workers'],
  ['unpaid', 'Unpaid'],
  ['expenses', 'Expenses'],
  ['bank', 'Bank'],
  ['jobs', 'Jobs'],
  ['recurring', 'Repeat invoices'],
  ['reports', 'Charts & reports'],
  ['accountant', 'For accountant'],
  ['notebook', 'Notebook'],
  ['travel', 'Work on USB'],
  ['history', 'Activity history'],
]
const UTILITIES: [Icon, string][] = [
  ['settings', 'Settings'],
  ['storage', 'Storage'],
  ['access', 'Access'],
  ['features', 'Features'],
  ['appearance', 'Style'],
  ['users', 'Users'],
  ['background', 'Background'],
  ['privacy', 'Privacy'],
  ['help', 'Help'],
]

const nav = ([view, label]: [Icon, string]) =>
  html`<button type="button" class="nav" data-action="nav" data-view="${view}"${view === 'documents' && html` aria-current="page"`}>${icon(view)}${label}</button>`

const kpi = (label: string, value: string) => html`<span class="kpi">${label}<b>${value}</b></span>`

const frame = (page: Content, business = 'Rowan Garden Care') => html`<div class="shell" data-workspace-mode="simple">
  <aside class="sidebar" id="workspaceNav117" aria-label="Main navigation">
    ${B('nav117-close', 'Close menu ×', { class: 'small' })}
    <a class="skip-main" href="#workspaceMain">Skip to main content</a>
    <div class="brand"><img src="brand-icon.png" alt="" width="37" height="37"><div>ZRN Pane.<small>Invoices and books</small></div></div>
    <nav class="navgroup">${PAGES.map(nav)}</nav>
    <nav class="utility" aria-label="Settings and help">${UTILITIES.map(nav)}</nav>
    <div class="leaving">
      ${B('lock', 'Switch user / Lock', { class: 'small' })}${B('x-quit', 'Exit', { class: 'small' })}
      ${B('nav', '', { class: 'small', icon: 'about', 'aria-label': 'About ZRN Pane' })}
    </div>
  </aside>
  <div class="workspace-content">
    <div class="workspace-header" data-header-pinned="true">
      <div class="topbar">
        <div class="row">
          ${B('nav117-toggle', 'Menu', { class: 'small', icon: 'menu' })}
          <select aria-label="Business"><option>${business}</option></select>
          <span class="count">Clients: 38</span><span class="count">Workers: 2</span>${pill('Owner · Owner')}
          ${B('x4-note-new', '+ Quick note', { class: 'small' })}
          <span class="muted" role="status">Saved locally</span>
        </div>
        <div class="row">
          ${B('wf-search', 'Search · Ctrl+K', { class: 'small' })}${B('x-internet-mode', [html`<span class="offline"></span>`, 'Offline'], { class: 'small' })}
          <div class="modepick">
            <button type="button" aria-pressed="true">Simple</button><button type="button">Full</button><button type="button">Custom</button>
          </div>
        </div>
      </div>
      <section class="kpi-strip">
        ${B('kpi117-toggle', 'Business totals', { class: 'small plain', icon: 'down' })}
        <div class="row"><small>Business totals</small><select aria-label="Period"><option>This month</option></select></div>
        <div id="kpiValues">${kpi('Invoices issued', '4')}${kpi('Invoiced · gross', M(275760))}${kpi('Received · gross', M(41160))}${kpi('Outstanding at period end', M(478200))}</div>
        ${B('x6-kpi-settings', 'Choose counters', { class: 'small plain push' })}
      </section>
    </div>
    <main class="content" id="workspaceMain" tabindex="-1">${page}</main>
    <footer class="app-clock"><span>15 Oct 2026, 14:32:08 · Europe/London · Records on this computer</span></footer>
  </div>
  <button type="button" class="nav117-backdrop" aria-hidden="true" tabindex="-1"></button>
</div>`

const dialog = (
  title: string,
  layout: string,
  body: Content,
) => html`<div class="modalback"><div class="modal ${layout}" role="dialog" aria-modal="true" aria-label="${title}">
  <div class="modalhead"><h2>${title}</h2><button type="button" class="closebtn" data-action="close" aria-label="Close">×</button></div>
  <div class="modalbody">${body}</div>
</div></div>`

type Sale = [number: string, kind: string, client: string, due: string, total: number, state: string, tone: Tone]
const SALES: Sale[] = [
  ['INV-00131', 'Invoice · 2026-10-12', 'Harbour & Vale Property Ltd', '2026-10-26', 184200, 'Awaiting payment', 'blue'],
  ['Draft', 'Invoice · 2026-10-11', 'Priya Nair', '2026-10-25', 24000, 'Draft', 'neutral'],
  ['INV-00130', 'Invoice · 2026-09-24', 'Northgate Dental Practice', '2026-10-08', 61560, 'Overdue · 7 days late', 'amber'],
  ['INV-00129', 'Invoice · 2026-09-18', 'Ewa Kowalczyk-Thompson', '2026-10-02', 9600, 'Paid', 'green'],
  ['INV-00127', 'Invoice · 2026-07-30', LONG, '2026-08-13', 99999999999, 'Overdue · 63 days late', 'red'],
]

const sale = ([number, kind, client, due, total, state, tone]: Sale): Row => [
  html`<input type="checkbox" aria-label="${number}">`,
  twoLines(number, kind),
  client,
  due,
  twoLines(M(total), `Due: ${M(total)}`),
  pill(state, tone),
  pill('Not sent', 'amber'),
  B('view-document', 'Open', { class: 'small' }),
]

const list = (rows: number) => [
  pageHead('Invoices & quotes', 'Drafts can be edited. Issued documents keep their original details.', [
    B('invoice-migration', 'Import old invoices'),
    B('new-document', 'New invoice', { class: 'primary', icon: 'add' }),
  ]),
  html`<div class="row">
    <input type="search" placeholder="Find client or invoice number" aria-label="Search documents">
    <select aria-label="Filter documents"><option>All documents</option></select>
    <select aria-label="Sort by"><option>Date added</option></select>${B('sort', '↓ Newest first')}
    <span class="row push"><small>Selected: 0</small>${B('batch', 'Download selected PDFs', { disabled: true })}</span>
  </div>`,
  table(
    'Invoices & quotes',
    [
      { label: html`<input type="checkbox" aria-label="Select visible documents">`, kind: 'check' },
      { label: 'Document', kind: 'date' },
      { label: 'Client' },
      { label: 'Due', kind: 'date' },
      { label: 'Amount', kind: 'number' },
      { label: 'Status', kind: 'date' },
      { label: 'Sending status', kind: 'date' },
      { label: '', kind: 'buttons' },
    ],
    Array.from({ length: rows }, (_, i) => sale(SALES[i % SALES.length] as Sale)),
  ),
  rows >= 50 &&
    pager(
      'Page 1 / 3 · 1–50 / 131',
      B('doc-page-prev', 'Previous', { class: 'small', disabled: true }),
      B('doc-page-next', 'Next', { class: 'small' }),
    ),
]

const details = dialog(
  'Expense details',
  'wide',
  html`<form>
    ${grid(
      field('Supplier', 'supplier', { value: LONG, wide: true }),
      field('Date', 'date', { type: 'date', value: '2026-10-15', required: true }),
      field('Amount', 'amount', { type: 'number', value: '1234567.89' }),
    )}
    ${folds(
      fold('Receipt', 'None yet'),
      fold('VAT', field('VAT', 'vat', { type: 'number', value: '12.50' }), { value: '£12.50' }),
      fold('Note', area('Note', 'note', { value: 'Side gate is unlocked on Tuesdays.' }), { open: true }),
    )}
    ${actions(submit('Save'), B('close', 'Cancel'))}
  </form>`,
)

const settings = [
  pageHead('Settings', 'Your details appear on every new document.'),
  tabs(
    'setting-tab',
    [
      ['company', 'My business'],
      ['language', 'Interface language'],
      ['security', 'Password & backup'],
      ['email', 'Email sending'],
    ],
    'company',
  ),
  card(
    html`<form>
      ${grid(
        field('Business name', 'name', { value: LONG, required: true, long: true }),
        area('Address', 'address', { value: '4 Quay Street\nTruro\nTR1 2HE' }),
        field('Email', 'email', { type: 'email', value: 'office@rowan.example' }),
        field('Phone', 'phone', { type: 'tel', value: '01872 000000' }),
        field('VAT number', 'vat', { hint: 'Leave it empty if you are not registered.' }),
        field('First invoice number', 'next', { type: 'number', value: -3, error: 'Use a number of 1 or more.' }),
        field('Financial year starts', 'year', { type: 'date', value: '2026-04-06' }),
        field('Company number', 'company', { value: 'Only companies have one', readonly: true }),
      )}
      ${check('Show the VAT total on invoices', 'printVat', { checked: true })}
      ${check('Remind me when an invoice is late', 'remind', { hint: 'Once a day, while the program runs.' })}
      ${check('Send reminders by email', 'send', { disabled: true })}
      ${actions(submit('Save'), B('cancel', 'Cancel'))}
    </form>`,
    { title: 'Business details', buttons: B('logo', 'Choose logo', { class: 'small', icon: 'photo' }) },
  ),
]

const tones: Tone[] = ['neutral', 'green', 'blue', 'amber', 'red']
const blocks = [
  notice('Save your recovery key before entering real data.', { warm: true, buttons: B('key', 'Save recovery key', { class: 'small' }) }),
  notice('3 reminders were missed while the program was closed.', { buttons: B('open', 'Show', { class: 'small' }) }),
  pageHead('Every piece', 'In all its states.', B('help', 'How to', { class: 'small' })),
  card(
    [
      html`<div class="row">${B('a', 'Next step', { class: 'primary' })}${B('a', 'Another')}${B('a', 'Delete', { class: 'danger' })}${B('a', 'Delete permanently', { class: 'danger primary' })}${B('a', 'Plain', { class: 'plain' })}${B('a', 'With a sign', { icon: 'download' })}</div>`,
      html`<div class="row">${B('a', 'Next step', { class: 'primary', disabled: true })}${B('a', 'Another', { disabled: true })}${B('a', 'Small', { class: 'small' })}${B('a', 'Small', { class: 'small danger', icon: 'delete' })}${B('a', 'Small', { class: 'small primary' })}</div>`,
      html`<div class="row">${tones.map(tone => pill(`Tone ${tone}`, tone))}${pill(LONG, 'blue')}</div>`,
      html`<div class="row"><div class="segments"><button type="button" aria-pressed="true">Bars</button><button type="button">Ring</button></div><progress value="0.4"></progress><a href="#x">A link</a><span class="muted">Muted text</span></div>`,
    ],
    { title: 'Buttons and signs' },
  ),
  statCards([
    ['Invoiced', M(275760)],
    ['Received', M(41160)],
    ['Still owed', M(99999999999)],
    ['Clients', 38],
  ]),
  card(html`<div class="row">${Object.keys(icons).map(name => html`<span title="${name}">${icon(name as Icon)}</span>`)}</div>`, {
    title: 'Icons',
  }),
  card(
    [
      items([
        {
          main: LONG,
          details: 'Invoice INV-00127 is 63 days late',
          end: [pill('Overdue', 'red'), B('a', 'Send reminder', { class: 'small' })],
        },
        { main: 'Priya Nair', details: 'Quotation Q-00017 was accepted', end: B('a', 'Make invoice', { class: 'small' }) },
      ]),
      facts([
        ['Client', LONG],
        ['Document date', '2026-10-15'],
        ['Balance', M(184200)],
        ['Reference', '—'],
      ]),
    ],
    { title: 'Today' },
  ),
  empty(
    'No documents match these filters',
    'Your saved documents are still available. Clear the search and filters to see them.',
    B('all', 'Show all documents'),
  ),
]

const figures = [
  pageHead('Figures', 'Amounts, states and lists with a form of their own.'),
  headline([
    ['Profit so far', M(1843260)],
    ['Set aside for tax', M(421510)],
  ]),
  statCards(
    [
      ['Income', M(2757600)],
      ['Expenses', M(914340)],
      ['Profit', M(1843260)],
    ],
    { sum: true },
  ),
  html`<div class="beside">${card(
    [
      html`<div class="row">${ring(
        478200,
        [
          [184200, 'blue'],
          [61560, 'amber'],
          [232440, 'red'],
        ],
        M(478200),
      )}${sums([
        ['Not due yet', M(184200)],
        ['Late', M(294000), 'main'],
        ['Owed', M(478200), 'total'],
      ])}</div>`,
      portions(100, [
        [60, 'green'],
        [25, 'amber'],
        [15, 'red'],
      ]),
      shares([
        ['Not due', 184200, 'blue'],
        ['30 days', 61560, 'amber'],
        ['Over 60 days', 232440, 'red'],
      ]),
    ],
    { title: 'A whole in its parts' },
  )}${card(
    [
      recordHead('Ewa Kowalczyk-Thompson', 'Gardener since 2024-03-01', {
        picture: html`<div class="portrait">${icon('workers')}</div>`,
        end: pill('Active', 'green'),
      }),
      ways([
        { action: 'a', start: pill('3', 'amber'), main: 'Invoices are late', details: LONG, figure: M(294000) },
        { action: 'a', start: icon('calendar'), main: 'Repeat invoice is due', figure: '2026-10-20' },
      ]),
      timeline([
        ['2026-10-12', 'Sent by email'],
        ['2026-10-14', 'Part paid: £100.00'],
      ]),
      html`<p>${dot('Sent, but the answer of the mail server did not arrive', 'amber')}</p>`,
      asides(fold('Rules', 'One rule'), fold('History', 'Nothing yet')),
    ],
    { title: 'States and places' },
  )}</div>`,
  columnChart(
    'Hours a month',
    ['Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep'].map((name, i) => [name, 40 + i * 17, String(40 + i * 17)] as const),
  ),
  calendar(
    'October 2026',
    ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'],
    3,
    Array.from({ length: 31 }, (_, i) => ({
      label: i + 1,
      today: i === 14,
      entries: i % 9 === 0 && html`<button type="button" class="${tones[i % 5]}">Hedge at Quay Street</button>`,
    })),
  ),
]

const months = Array.from({ length: 18 }, (_, i) => ({
  label: `${2025 + Math.floor((i + 4) / 12)}-${String(((i + 4) % 12) + 1).padStart(2, '0')}`,
  value: Math.round(300_000 * Math.sin(i / 3) + 90_000),
}))
const people = [LONG, 'Priya Nair', 'Ewa Kowalczyk-Thompson'].map((label, i) => ({ label, value: [184_200, -61_560, 9600][i] as number }))
const chart = (layout: string, metric: string, rows = months) => render({ title: 'Monthly profit', rows, note: '' }, layout, { metric })
const charts = [
  pageHead('Charts', 'Columns, a line and bars; a loss has its own colour.'),
  card(chart('columns', 'profit')),
  card(chart('line', 'received')),
  card(chart('columns', 'revenue', people)),
  card(chart('bars', 'worker', people)),
]

const paper = dialog(
  'Receipt',
  'wide',
  html`<div class="beside">${original('Receipt', html`<p>No preview of this file.</p>${B('a', 'Retry preview')}`, B('a', 'Larger', { class: 'small' }))}<div>${field('Supplier', 'supplier')}${field('Amount', 'amount', { type: 'number' })}${outcome(
    sums([
      ['Owed before', M(12000)],
      ['Owed after', M(0), 'total'],
    ]),
  )}</div></div>`,
)

const question = html`<div class="question-back exit-choice-backdrop"><div class="question" role="alertdialog" aria-modal="true" aria-labelledby="q"><h2 id="q">Unsaved changes</h2><p>Save your changes before exiting?</p>${actions(B('a', 'Save and exit', { class: 'primary' }), B('b', 'Discard and exit'), B('c', 'Cancel'))}</div></div>`

const popover = html`<div class="context-popover-root"><section id="contextPopover" class="context-popover context-counters" role="dialog" aria-label="Choose counters" style="right: 24px; top: 108px; width: min(560px, 100vw - 24px); max-height: 60vh">
  <div class="context-popover-head"><h2>Choose counters</h2><button type="button" class="closebtn" aria-label="Close">×</button></div>
  <form class="stack">${check('Business totals', 'visible', { checked: true })}${check('Pin counters while scrolling', 'pinned')}
    ${select('Default period', 'preset', [
      ['month', 'Month'],
      ['year', 'Year'],
    ])}
    <hr>${['Invoices issued', 'Invoiced · gross', 'Received · gross', 'Outstanding at period end', 'Drafts', 'Quotes', 'Clients'].map(label => check(label, label))}
    <div class="row kpi-panel-actions">${submit('Save counters')}${B('close', 'Cancel')}<small>Preview changes are not saved</small></div></form></section></div>`

export const scenes: Record<string, Markup> = {
  list: frame(list(50)),
  nothing: frame([
    list(0)[0],
    empty(
      'Your first invoice starts here',
      'Choose a client, add your work and see a preview.',
      B('new', 'Create invoice', { class: 'primary' }),
    ),
  ]),
  settings: frame(settings, LONG),
  charts: frame(charts),
  blocks: html`${frame(blocks)}<div class="busy" role="status">Working… ${B('x-internet-mode', 'Offline', { class: 'small' })}</div><div id="toastroot"><div class="toast">PDF archive saved: 12</div></div>`,
  figures: frame(figures),
  dialog: html`${frame(list(9))}${details}`,
  paper: html`${frame(list(9))}${paper}`,
  question: html`${frame(list(9))}${question}`,
  popover: html`${frame(list(9))}${popover}`,
}

/** One scene as a page of its own, with the attributes that the preferences set on the body. */
function scenePage(name: string, look: Record<string, string> = {}): string {
  const preferences = Object.entries({ theme: 'dark', 'visual-style': 'modern', density: 'comfortable', ...look })
  const body = source(scenes[name] as Markup).replaceAll('src="brand-icon.png"', 'src="../page/brand-icon.png"')
  return `<!doctype html><html lang="en"><meta charset="utf-8"><title>${name}</title>
    <link rel="stylesheet" href="../page/style.css"><link rel="stylesheet" href="../page/compact117.css">
    <body ${preferences.map(([key, value]) => `data-${key}="${value}"`).join(' ')}>${sprite()}${body}</body></html>`
}

export async function writeGallery() {
  await buildPage()
  const folder = resolve(import.meta.dirname, '../build/gallery')
  mkdirSync(folder, { recursive: true })
  for (const name of Object.keys(scenes)) writeFileSync(join(folder, `${name}.html`), scenePage(name))
  return folder
}

if (import.meta.main) console.log(await writeGallery())
