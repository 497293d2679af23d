// Bank statements and the payments in them.
import {
  actions as buttons,
  area,
  B,
  check,
  choices,
  type Column,
  empty,
  fold,
  folds,
  M,
  pill,
  recordHead,
  type Row,
  submit,
  table,
  type Tone,
  twoLines,
} from '../../shared/builders.ts'
import type { BankReviewRow } from '../../shared/bank-import.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import type { BankAction, BankSession, BankTransaction } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Fields, Forms, Lists, Modal, Pages, UxContext } from '../context.ts'
import * as originals from '../evidence/evidence.ts'
import * as files from './files.ts'
import * as payment from './payment.ts'
import * as rules from './rules.ts'

// ---- What the main side thinks of the open statement

interface Review {
  sessionId: string
  rows: Map<string, BankReviewRow>
}
let review: Review | null = null

const SHOWN = { all: 'All', open: 'To review', done: 'Reconciled' } as const satisfies Record<string, Text>
let shown: keyof typeof SHOWN = 'all'

async function read(ux: UxContext, sessionId: string) {
  const rows = await ux.call('bank-import-review', { sessionId })
  review = { sessionId, rows: new Map(rows.map(row => [row.transactionId, row])) }
}

export const reset = () => {
  review = null
  shown = 'all'
}

// ---- The payments of a statement

interface Line {
  transaction: BankTransaction
  duplicate: boolean
  action: BankAction | undefined
  found: BankReviewRow | undefined
}

function linesOf({ D }: UxContext, session: BankSession): Line[] {
  const { bankTransactions, bankActions } = D()
  const transactions = new Map(bankTransactions.map(transaction => [transaction.id, transaction]))
  const applied = new Map(bankActions.filter(({ state }) => state === 'applied').map(action => [action.transactionId, action]))
  return session.rows.flatMap(({ transactionId, status }): Line[] => {
    const transaction = transactions.get(transactionId)
    if (!transaction) return []
    const found = review?.sessionId === session.id ? review.rows.get(transactionId) : undefined
    return [{ transaction, duplicate: status === 'duplicate', action: applied.get(transactionId), found }]
  })
}

/** The invoice on which somebody has entered this payment already, as it seems. */
const recorded = ({ transaction, found }: Line) =>
  transaction.separate ? undefined : found?.suggestions.slice(0, 1).find(({ existing }) => existing > 0)

const isDoubtful = (line: Line) => !line.action && !line.duplicate && Boolean(line.found?.similar || recorded(line))

const strong = (line: Line) =>
  line.action || line.duplicate || isDoubtful(line)
    ? undefined
    : line.found?.suggestions.find(({ strong, existing }) => strong && !existing)

/** Payments that need somebody come first, then what matches, last what is done. */
const rank = (line: Line) => (line.duplicate ? 3 : line.action ? 2 : strong(line) ? 1 : 0)

const KINDS = {
  invoice: 'Invoice payment',
  income: 'Other income',
  expense: 'An expense',
  credit: 'Money held for a client',
  classification: 'Not recorded',
} as const satisfies Record<string, Text>

function status({ T, D }: UxContext, line: Line): Content {
  const { duplicate, action, found, transaction } = line
  const tell = (text: Text, tone: Tone, more?: Content) => html`${pill(T(text), tone)} ${more}`
  if (action) {
    const invoice = D().documents.find(({ id }) => id === action.invoiceId)
    return tell('Reconciled', 'green', invoice?.number ?? T(KINDS[action.kind as keyof typeof KINDS]))
  }
  if (duplicate) return tell('Duplicate @payment', 'neutral')
  if (isDoubtful(line)) return tell('Possible duplicate', 'amber', recorded(line)?.number)
  const match = strong(line)
  if (match) return tell('Match found', 'green', match.number)
  if ((transaction.amount ?? 0) < 0) return tell('Money out', 'neutral')
  return tell(found?.suggestions.length ? 'Choose the right invoice' : 'To review', 'amber')
}

const current = ({ D, filter }: UxContext) => D().bankSessions.find(({ id }) => id === filter)

function drawLines(ux: UxContext, lines: readonly Line[]): Markup {
  const { T, day, allowed } = ux
  if (lines.length === 0) return empty(T('No matching records'), '')
  const columns: Column[] = [
    { label: T('Date'), kind: 'date' },
    { label: T('Description') },
    { label: T('Amount'), kind: 'number' },
    { label: T('Status') },
    { label: '', kind: 'buttons' },
  ]
  const may = allowed('bank.confirm')
  const button = (line: Line) => {
    const { action, duplicate } = line
    const { id } = line.transaction
    if (action) return may && B('bank-undo', T('Undo reconciliation'), { class: 'small', id: action.id })
    if (duplicate || isDoubtful(line)) return B('bank-duplicate', T('Compare'), { class: 'small', id, opens: true })
    return may && B('bank-row', T('Review payment'), { class: 'small', id, opens: true })
  }
  const rows = lines.map((line): Row => {
    const { date, description = '', reference = '', amount = 0 } = line.transaction
    return [day(date), twoLines(description, reference), M(amount), status(ux, line), button(line)]
  })
  return table(T('Payments on this statement'), columns, rows)
}

function statement(ux: UxContext, session: BankSession): Markup {
  const { T, day, D, allowed, list, search } = ux
  const { fileName = '', from = '', to = '', accountId, warnings = [] } = session
  const account = D().bankAccounts.find(({ id }) => id === accountId)
  const lines = linesOf(ux, session)
  const matches = lines.filter(strong).length
  const may = allowed('bank.confirm')
  return html`${recordHead(fileName, [account?.name, ` · ${day(from)} – ${day(to)}`], {
    end: [
      may && matches > 0 && B('bank-unpaid', `${T('Record matched payments')} · ${matches}`, { class: 'primary' }),
      may && lines.some(({ action }) => action) && B('bank-undo', T('Undo all of this statement'), { id: session.id }),
      B('bank-list', T('All statements')),
    ],
  })}
  ${warnings.map(warning => html`<p class="muted">${files.told(T, warning)}</p>`)}
  <div class="row">
    <select name="bankShown" aria-label="${T('Show')}">${choices(
      Object.entries(SHOWN).map(([value, label]) => [value, T(label)]),
      shown,
    )}</select>
    <input${attributes({ name: 'bankSearch', placeholder: T('Search payments'), 'aria-label': T('Search payments'), ...search('bank') })}>
  </div>
  ${list('bank')}`
}

/** The statements that were read so far, newest first. */
export function page(ux: UxContext): Markup {
  const { T, day, D } = ux
  const open = current(ux)
  if (open) return statement(ux, open)
  const { bankSessions, bankAccounts, bankActions } = D()
  const applied = new Set(bankActions.filter(({ state }) => state === 'applied').map(({ transactionId }) => transactionId))
  const rows = bankSessions.toReversed().map(({ id, fileName = '', accountId, from = '', to = '', rows }): Row => {
    const own = rows.filter(({ status }) => status !== 'duplicate')
    const left = own.filter(({ transactionId }) => !applied.has(transactionId)).length
    return [
      twoLines(fileName, bankAccounts.find(account => account.id === accountId)?.name),
      `${day(from)} – ${day(to)}`,
      own.length,
      left > 0 ? pill(`${T('To review')} · ${left}`, 'amber') : pill(T('Reconciled'), 'green'),
      B('bank-open', T('Open'), { class: 'small', id, opens: true }),
    ]
  })
  const columns: Column[] = [
    { label: T('Statement') },
    { label: T('Period'), kind: 'date' },
    { label: T('Payments'), kind: 'number' },
    { label: T('Status'), kind: 'date' },
    { label: '', kind: 'buttons' },
  ]
  return table(T('Previous bank reconciliations'), columns, rows)
}

/** Statements are kept as originals; payments are entered from them. What was reconciled from files stays to be looked up. */
function bank(ux: UxContext): Markup {
  const { T, D, head, state } = ux
  if (current(ux) || state.statementImport) return reconciling(ux)
  const any = D().sourceDocuments?.some(({ kind }) => kind === 'statement')
  const intro = [
    T('Save the original and enter checked payments or expenses.'),
    any
      ? T('A file alone does not change any financial totals. You can fill in its details later.')
      : T('Download the statement from your bank as a PDF: payments are read from it. A CSV file cannot be opened here.'),
  ]
  return html`${head(T('Bank statements'), intro.join(' '), any && originals.uploadButton(ux, 'statement'))}
    ${originals.library(ux, 'statement', { ownPage: true })}
    ${D().bankSessions.length > 0 && folds(fold(T('Previous bank reconciliations'), page(ux), { value: D().bankSessions.length }))}`
}

function reconciling(ux: UxContext): Markup {
  const { T, D, head, state } = ux
  const start = state.statementImport && B('bank-import', T('Import statement files'), { class: current(ux) ? '' : 'primary', icon: 'add' })
  const settings = state.statementImport && B('bank-rules', T('Payment rules'))
  const any = D().bankSessions.length > 0
  return html`${head(T('Bank statements'), T('See which invoices your bank has received money for. Nothing is recorded until you say so.'), any && [settings, start])}
    ${any ? page(ux) : empty(T('No statements yet'), T('Download a statement from your bank as CSV, Excel, OFX, QIF or PDF and choose it here.'), start)}
    ${!current(ux) && originals.library(ux, 'statement')}`
}

function undo({ T }: UxContext, modal: Modal): Markup {
  return html`<form data-form="bank-undo">
    <input type="hidden" name="id" value="${modal.id}">
    <p>${T('This removes the payments and expenses you recorded from this statement. The statement stays, so you can match it again.')}</p>
    ${area(T('Reason'), 'reason', { required: true, maxlength: 1000, rows: 2 })}
    ${check(T('I understand and confirm'), 'confirm', { required: true })}
    ${buttons(submit(T('Undo reconciliation'), { class: 'danger' }), B('close', T('Cancel')))}
  </form>`
}

// ---- For the shell

async function openStatement(ux: UxContext, id: string) {
  await read(ux, id)
  shown = 'all'
  ux.navigate('bank', id)
}

/** Shows what the records say now, with new suggestions. */
async function renew(ux: UxContext) {
  if (review) await read(ux, review.sessionId)
  ux.paint()
}

const lineOf = (ux: UxContext, transactionId: string) => {
  const session = current(ux)
  return session && linesOf(ux, session).find(({ transaction }) => transaction.id === transactionId)
}

export const pages = {
  bank: { label: 'Bank', right: 'bank.import', draw: bank },
} satisfies Pages

export const lists = {
  bank: {
    rows(ux, found) {
      const session = current(ux)
      const lines = session ? linesOf(ux, session) : []
      return lines
        .filter(({ action, duplicate }) => shown === 'all' || (shown === 'done') === (action !== undefined || duplicate))
        .filter(({ transaction: { description, reference, amount = 0 } }) => found([description, reference, M(amount)].join(' ')))
        .toSorted((a, b) => rank(a) - rank(b) || a.transaction.date.localeCompare(b.transaction.date))
    },
    draw: drawLines,
  },
} satisfies Lists

export const actions = {
  ...files.actions,
  ...payment.actions,
  ...rules.actions,
  'bank-open': openStatement,
  'bank-list': { atOnce: true, do: ux => ux.navigate('bank') },
  'bank-row': {
    atOnce: true,
    do(ux, id) {
      const line = lineOf(ux, id)
      if (line) payment.open(ux, line.transaction, line.found, ux.filter)
    },
  },
  'bank-duplicate': {
    atOnce: true,
    do(ux, id) {
      const line = lineOf(ux, id)
      if (!line) return
      const { duplicate, found } = line
      ux.open({ type: 'bank-duplicate', id, sessionId: ux.filter, similar: found?.similar, invoice: recorded(line), duplicate })
    },
  },
  async 'bank-same'(ux) {
    await payment.decide(ux, true)
    await renew(ux)
  },
  async 'bank-own'(ux) {
    await payment.decide(ux, false)
    await renew(ux)
  },
  'bank-unpaid': {
    atOnce: true,
    do(ux) {
      const session = current(ux)
      const matches = (session ? linesOf(ux, session) : []).flatMap(line => {
        const match = strong(line)
        return match ? [{ transaction: line.transaction, match }] : []
      })
      ux.open({ type: 'bank-unpaid', matches, sessionId: ux.filter })
    },
  },
  'bank-undo': { atOnce: true, do: (ux, id) => ux.open({ type: 'bank-undo', id }) },
} satisfies Actions

export const dialogs = {
  ...files.dialogs,
  ...payment.dialogs,
  ...rules.dialogs,
  'bank-undo': { title: 'Undo reconciliation', draw: undo },
} satisfies Dialogs

/** After each of these the statement is looked at anew: what was just paid is suggested no more. */
const thenRenewed = (forms: Forms): Forms =>
  Object.fromEntries(
    Object.entries(forms).map(([name, form]) => {
      const { send, ...rest } = typeof form === 'function' ? { send: form } : form
      return [
        name,
        {
          ...rest,
          async send(...given: Parameters<typeof send>) {
            await send(...given)
            await renew(given[0])
          },
        },
      ]
    }),
  )

export const forms: Forms = {
  ...files.forms,
  'bank-preview': { ...files.forms['bank-preview'], send: async (ux, values) => openStatement(ux, await files.keep(ux, values)) },
  ...rules.forms,
  ...thenRenewed({
    ...payment.forms,
    async 'bank-undo'({ mutate, close, D }, { id = '', reason = '', confirm }) {
      const isSession = D().bankSessions.some(session => session.id === id)
      await mutate('bank-undo', { [isSession ? 'sessionId' : 'id']: id, reason, confirm: confirm === 'on' })
      close()
    },
  }),
}

export const change = {
  bankShown(ux, { value }) {
    shown = value as keyof typeof SHOWN
    ux.renewList('bank')
  },
} satisfies Fields

export const events = {
  'bank-progress': (_: UxContext, value: unknown) => progress(value as { file: string; page: number; pages: number }),
}

/** Tells how far a long statement is read, in its own box or in the sign that work is going on. */
export function progress({ file, page, pages }: { file: string; page: number; pages: number }) {
  const place = document.querySelector('#bankProgress') ?? document.querySelector('.busy > span')
  if (place) place.textContent = `${file} · ${page}/${pages}`
}
