// All invoices that are ready, before they are saved together: which of them, and what is still owed.
import { actions as buttons, B, type Column, empty, M, notice, type Row, submit, table, twoLines } from '../../shared/builders.ts'
import type { ReadyRow } from '../../shared/folder-import.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import { refusal } from '../../shared/refusal.ts'
import { finder } from '../../shared/search-text.ts'
import type { Actions, Dialogs, Field, Forms, List, Lists, Modal, UxContext } from '../context.ts'
import { ACCEPT_VAT } from './entry.ts'
import { type Choice, goOn, type Intake, intakeOf, look, type Reviewed, save, stopSaving } from './intake.ts'
import { ready, savingProgress } from './results.ts'
import { plainNumber } from '../common/plain-number.ts'
import { checkNumber } from '../common/numbers.ts'
import { confirm } from '../shell/system-messages.ts'

const SALES = 'invoice-migration-sales'
const FORM = 'migration-sales-batch'
const BALANCE = 'balance-'

/** With the page of the main side that it stands on: what stands on one is saved at once. */
type SalesRow = ReadyRow & { commitPage: number }

interface Batch extends Modal {
  rows: readonly SalesRow[]
  watchId: string
  query: string
}

const batchOf = (modal: Modal | null) => (modal?.type === SALES ? (modal as Batch) : undefined)

/** A file that has changed since is another one: nothing was said about that. */
function choiceOf({ choices }: Intake, { id, digest }: ReadyRow): Choice {
  const choice = choices.get(id)
  return choice?.digest === digest ? choice : { digest, isSelected: true, openingAmount: '' }
}

/** Remembers only what differs from the usual. */
function choose(intake: Intake, row: ReadyRow, change: Partial<Choice>) {
  const choice = { ...choiceOf(intake, row), ...change }
  if (choice.isSelected && !choice.openingAmount) intake.choices.delete(row.id)
  else intake.choices.set(row.id, choice)
}

const selected = (intake: Intake, { rows }: Batch) => rows.filter(row => choiceOf(intake, row).isSelected)

const reviewed = ({ id, digest, name, values, requiresUnspecifiedVAT }: ReadyRow, openingAmount: string): Reviewed => ({
  id,
  digest,
  name,
  kind: 'invoice',
  values: { ...values, openingAmount },
  acceptsVAT: requiresUnspecifiedVAT === true,
})

// ---- The dialog

function draw(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const batch = modal as Batch
  const { saving, failure } = intakeOf(ux)
  if (saving) return savingProgress(ux, saving)
  if (batch.rows.length === 0) {
    const none = 'No more invoices are ready for group review. Use the file list to review invoices with missing or conflicting details.'
    return html`<p>${T(none)}</p>${buttons(B('close', T('Back to import results')))}`
  }
  const search = T('Find an invoice by number, customer or file')
  return html`<form data-form="${FORM}">
    <p>${T('Check the invoice dates, customers and totals.')}
      <small id="sales-balance-help">${T('Leave blank if you do not know the payment status. Enter 0 if paid, or enter the amount still owed.')}</small></p>
    ${failure && html`<div id="folder-batch-error" tabindex="-1">${notice(failure, { warm: true, role: 'alert' })}</div>`}
    <input${attributes({ type: 'search', name: 'sales-query', value: batch.query, placeholder: search, 'aria-label': search, autocomplete: 'off' })}>
    ${ux.list('sales')}
    ${buttons(submit(T('Save selected old invoices')), B('close', T('Back to import results')), counted(ux, batch))}
  </form>`
}

const counted = (ux: UxContext, batch: Batch): Markup =>
  html`<span role="status">${ux.T('Selected to save')} · <b>${selected(intakeOf(ux), batch).length} / ${batch.rows.length}</b></span>`

function found({ modal }: UxContext): readonly SalesRow[] {
  const { rows = [], query = '' } = batchOf(modal) ?? {}
  const isFound = finder(query)
  return rows.filter(({ name, client, values }) => [values.number, customerName(values, client), name].some(isFound))
}

const customerName = ({ customer }: ReadyRow['values'], printed: string) => customer?.name ?? printed

function drawRows(ux: UxContext, rows: readonly SalesRow[]): Markup {
  const { T, day, D } = ux
  if (rows.length === 0) return empty(T('No matching records'), '')
  const intake = intakeOf(ux)
  const clients = new Map(D().clients.map(({ id, name }) => [id, name]))
  const columns: Column[] = [
    { label: '', kind: 'check' },
    { label: T('Invoice number') },
    { label: T('Invoice date'), kind: 'date' },
    { label: T('Due date'), kind: 'date' },
    { label: T('Customer') },
    { label: T('Invoice total'), kind: 'number' },
    { label: T('Opening balance (GBP)') },
  ]
  const drawn = rows.map((row): Row => {
    const { id, name, client, requiresUnspecifiedVAT, values } = row
    const { number, issuedOn, dueOn, customer, clientId, originalAmount } = values
    const { isSelected, openingAmount } = choiceOf(intake, row)
    const balance = {
      name: BALANCE + id,
      value: openingAmount,
      inputmode: 'decimal',
      autocomplete: 'off',
      min: 0,
      max: originalAmount,
      step: 0.01,
      maxlength: 13,
      disabled: !isSelected,
      'aria-label': `${T('Opening balance (GBP)')} ${number}`,
      'aria-describedby': 'sales-balance-help',
    }
    return [
      html`<input${attributes({ type: 'checkbox', name: 'selected', value: id, checked: isSelected, 'aria-label': `${T('Select invoice')} ${number}` })}>`,
      twoLines(number, name),
      day(issuedOn),
      day(dueOn) || '—',
      html`${clients.get(clientId) ?? customerName(values, client)}${customer && html`<small>${T('Add new customer')}</small>`}`,
      html`${M(Math.round(Number(originalAmount) * 100))}${requiresUnspecifiedVAT && html`<small>${T('VAT not stated')}</small>`}`,
      html`<div class="row"><input${attributes(balance)}>${B('migration-sales-row-unpaid', T('Mark unpaid'), { class: 'small', id, disabled: !isSelected, 'aria-label': `${T('Mark unpaid')} ${number}` })}</div>`,
    ]
  })
  return table(T('Review and import sales invoices'), columns, drawn)
}

/** What is said of all selected invoices at once; while somebody searches, how many were found. */
const above = (ux: UxContext): Markup =>
  batchOf(ux.modal)?.query.trim()
    ? html`<p role="status">${ux.T('Search results')} · ${found(ux).length}</p>`
    : html`<div class="row">${B('migration-sales-paid', ux.T('Mark selected invoices as paid'), { class: 'small' })}${B(
        'migration-sales-unpaid',
        ux.T('Mark selected invoices as unpaid'),
        { class: 'small' },
      )}${B('migration-sales-unknown', ux.T('Leave selected payment statuses unknown'), { class: 'small' })}</div>`

export const lists = { sales: { rows: found, draw: drawRows, batch: above } satisfies List<SalesRow> } as Lists

export const dialogs = {
  // What is chosen is remembered at once, so there is nothing to lose by leaving.
  [SALES]: {
    title: 'Review and import sales invoices',
    width: 'import',
    first: '[name="sales-query"]',
    draw,
    draft: () => false,
    // Hundreds of invoices are saved by their button, never by a key pressed in passing. In a balance it leads on to the next one.
    drawn({ T }) {
      // A balance that was refused is drawn anew with every tick.
      for (const balance of document.querySelectorAll<HTMLInputElement>(`[name^="${BALANCE}"]`)) checkNumber(balance, T)
      document.querySelector<HTMLElement>(`[data-form="${FORM}"]`)?.addEventListener('keydown', event => {
        if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
        event.preventDefault()
        const balances = [...document.querySelectorAll<HTMLInputElement>(`[name^="${BALANCE}"]:enabled`)]
        if (balances.includes(event.target)) balances[balances.indexOf(event.target) + 1]?.focus()
      })
    },
  },
} satisfies Dialogs

// ---- What somebody chooses

function rowOf(ux: UxContext, id: string) {
  return batchOf(ux.modal)?.rows.find(row => row.id === id)
}

function changed(ux: UxContext, field: Field) {
  const batch = batchOf(ux.modal)
  if (!batch) return
  const intake = intakeOf(ux)
  if (field.name === 'selected') {
    const row = rowOf(ux, field.value)
    if (row) choose(intake, row, { isSelected: (field as HTMLInputElement).checked })
    ux.refreshModal({}, SALES)
  } else if (field.name.startsWith(BALANCE)) {
    const row = rowOf(ux, field.name.slice(BALANCE.length))
    if (row) choose(intake, row, { openingAmount: plainNumber(field.value) })
  }
}

function typed(ux: UxContext, field: Field) {
  if (field.name !== 'sales-query') {
    if (field.name.startsWith(BALANCE)) changed(ux, field)
    return
  }
  const batch = batchOf(ux.modal)
  if (!batch) return
  batch.query = field.value
  ux.renewList('sales')
}

/** Says of all selected invoices what is still owed, also of those on other pages. */
const setAll = (owed: (row: SalesRow) => string) => ({
  atOnce: true as const,
  do(ux: UxContext) {
    const batch = batchOf(ux.modal)
    if (!batch) return
    const intake = intakeOf(ux)
    for (const row of selected(intake, batch)) choose(intake, row, { openingAmount: owed(row) })
    ux.refreshModal({}, SALES)
  },
})

// ---- Reading and saving them

const changedMeanwhile = () => refusal('Could not update the progress. Check the source again.')

/** All pages of what is ready. Together they have to be the whole: a save in between would leave some out. */
async function readBatch(ux: UxContext, watchId: string, acceptUnspecifiedVAT: boolean): Promise<SalesRow[]> {
  const rows = new Map<string, SalesRow>()
  const ask = (page: number) => ux.call('folder-batch', { businessId: ux.state.business.id, watchId, page, acceptUnspecifiedVAT })
  const first = await ask(0)
  for (let page = 0; page < first.pages; page++) {
    const next = page === 0 ? first : await ask(page)
    const isWhole = next.page === page && next.pages === first.pages && next.readyCount === first.readyCount
    if (!isWhole || next.rows.some(({ id }) => rows.has(id))) throw changedMeanwhile()
    for (const row of next.rows) rows.set(row.id, { ...row, commitPage: page })
  }
  if (rows.size !== first.readyCount) throw changedMeanwhile()
  // What is still owed is mostly among the newest.
  return [...rows.values()].toSorted((a, b) => b.values.issuedOn.localeCompare(a.values.issuedOn))
}

/** What is ready now, with what was chosen for it. Choices for others are let go: nobody could see them. */
async function current(ux: UxContext): Promise<Pick<Batch, 'rows' | 'watchId'> | undefined> {
  const intake = intakeOf(ux)
  const { results } = intake
  if (!results) return undefined
  const { watchId } = results
  const rows = await readBatch(ux, watchId, ready(intake, results).acceptsVAT)
  if (intakeOf(ux) !== intake || intake.results?.watchId !== watchId) return undefined
  const ids = new Set(rows.map(({ id }) => id))
  for (const id of intake.choices.keys()) if (!ids.has(id)) intake.choices.delete(id)
  return { rows, watchId }
}

/** Saves rows of the batch with what `owed` says of them, each page of the main side at once. */
function saveRows(ux: UxContext, { rows, watchId }: Pick<Batch, 'rows' | 'watchId'>, owed: (row: SalesRow) => string) {
  const groups = Map.groupBy(rows, ({ commitPage }) => commitPage).values()
  const items = [...groups].map(group => group.map(row => reviewed(row, owed(row))))
  return save(ux, items, { total: rows.length, watchId })
}

export const actions = {
  async 'migration-sales-batch'(ux) {
    const intake = intakeOf(ux)
    if (intake.reviewed.length > 0) return
    const batch = await current(ux)
    if (!batch) return
    intake.failure = ''
    if (batch.rows.length === 0) {
      await look(ux)
      return
    }
    ux.open({ type: SALES, ...batch, query: '' }, { over: true })
    ux.renewList('sales')
  },
  async 'migration-sales-all'(ux) {
    const { T } = ux
    const intake = intakeOf(ux)
    const { results } = intake
    if (!results?.salesBatchAvailable || intake.reviewed.length > 0 || intake.choices.size > 0) return
    const { acceptsVAT } = ready(intake, results)
    const question =
      'Import the ready sales invoices from this check? Payment status will stay unknown. Invoices that need review will stay in the results.'
    const isMeant = await confirm([T(question), acceptsVAT && T(ACCEPT_VAT)].filter(Boolean).join('\n'))
    if (!isMeant || intakeOf(ux) !== intake || intake.results?.watchId !== results.watchId) return
    const batch = await current(ux)
    if (!batch) return
    await saveRows(ux, batch, () => '')
    goOn('[data-action="historical-list"]')
  },
  'migration-save-stop': {
    always: true,
    atOnce: true,
    do(ux) {
      stopSaving(intakeOf(ux))
      ux.refreshModal({})
    },
  },
  'migration-sales-paid': setAll(() => '0.00'),
  'migration-sales-unpaid': setAll(({ values }) => values.originalAmount),
  'migration-sales-unknown': setAll(() => ''),
  'migration-sales-row-unpaid': {
    atOnce: true,
    do(ux, id) {
      const row = rowOf(ux, id)
      if (!row) return
      choose(intakeOf(ux), row, { openingAmount: row.values.originalAmount })
      ux.refreshModal({}, SALES)
      goOn(`[name="${BALANCE}${id}"]`)
    },
  },
} satisfies Actions

export const forms = {
  [FORM]: {
    draft: false,
    input: typed,
    change: changed,
    async send(ux) {
      const batch = batchOf(ux.modal)
      if (!batch) return
      const intake = intakeOf(ux)
      const chosen = selected(intake, batch)
      if (chosen.length === 0) {
        ux.notify(ux.T('Select at least one invoice to save.'))
        return
      }
      const isSaved = await saveRows(ux, { ...batch, rows: chosen }, row => choiceOf(intake, row).openingAmount)
      if (intakeOf(ux) !== intake) return
      if (isSaved) {
        ux.close()
        goOn('[data-action="historical-list"]')
        return
      }
      // What wasn't saved stays to be mended.
      ux.refreshModal({ ...(await current(ux).catch(() => undefined)) }, SALES)
      goOn('#folder-batch-error')
    },
  },
} satisfies Forms
