// Opening statement files: what the program found in them, one question where it isn't clear, and a look before they are kept.
import {
  actions as buttons,
  B,
  check,
  type Column,
  field,
  grid,
  M,
  notice,
  pill,
  recordHead,
  type Row,
  select,
  statCards,
  submit,
  table,
  twoLines,
} from '../../shared/builders.ts'
import {
  BANK_FIELDS,
  type BankField,
  type BankFile,
  type BankFileChoice,
  type BankPreview,
  type BankQuestion,
  type DayOrder,
} from '../../shared/bank-import.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import { dates } from '../../shared/dates.ts'
import type { Actions, Dialogs, Forms, FormValues, Modal, UxContext } from '../context.ts'

// ---- What the readers say

const WARNINGS = [
  'Running balance does not match on page {number}.',
  'Running balance does not match in row {number}.',
  'Another account may begin on page {number}.',
  'No statement table found on page {number}.',
  'Page {number} has no readable text. Optional OCR or a structured export is required.',
] as const

/** A warning comes in English, with its number filled in. */
export function told(T: UxContext['T'], warning: string): string {
  const [number = ''] = /\d+/.exec(warning) ?? []
  const known = WARNINGS.find(text => text.replace('{number}', number) === warning)
  return known ? T(known, { number }) : warning
}

const FIELDS = {
  date: 'Date',
  description: 'Description',
  reference: 'Payment reference',
  amount: 'Amount',
  in: 'Money in',
  out: 'Money out',
  fee: 'Fee',
  balance: 'Balance',
  direction: 'Money in or out',
  state: 'Status',
  currency: 'Currency',
  account: 'Bank account',
  id: 'Payment number',
} as const satisfies Record<BankField, Text>

const QUESTIONS = {
  columns: 'Which columns hold the date, the text and the amount?',
  signs: 'Most of these payments look like money in. Is this a card statement that shows spending without a minus sign?',
  dates: 'These dates can be read in more than one way. When was the first payment?',
  account: 'This file holds several accounts. Which one do you want?',
} as const satisfies Record<BankQuestion, Text>

const numbered = (index: number, name: string) => `${name}-${index}`

const signs = (T: UxContext['T'], index: number) => [
  B('bank-turned', T('Yes, it is money I spent'), { class: 'small', id: String(index) }),
  B('bank-unturned', T('No, this money came in'), { class: 'small', id: String(index) }),
]

const orders = ({ locale }: UxContext, { orders }: BankFile, index: number) =>
  orders.map(({ order, date }) =>
    B('bank-order', dates(locale(), { dateStyle: 'long', timeZone: 'UTC' }).format(new Date(date)), {
      class: 'small',
      id: `${index} ${order}`,
    }),
  )

function layout(ux: UxContext, file: BankFile, index: number): Markup {
  const { T } = ux
  const { name, headers, samples, columns, questions, turned, accounts, account, sheets, sheet, headerRow, nonSterling, currency } = file
  const fields = [['', T('Do not import')] as const, ...BANK_FIELDS.map(field => [field, T(FIELDS[field])] as const)]
  const examples = (column: number) => samples.map(row => row[column]?.trim()).filter(Boolean)
  const filled = [...headers.entries()].filter(([column]) => examples(column).length > 0 || columns[column])
  return html`<h3>${name}</h3>
    ${nonSterling && notice(currency ? T('These amounts are in another currency: {currency}. You can only import statements in pounds.', { currency }) : T('You can only import statements in pounds.'), { warm: true })}
    ${questions.map(question => notice(T(QUESTIONS[question]), { warm: true, buttons: (question === 'signs' && signs(T, index)) || (question === 'dates' && orders(ux, file, index)) }))}
    ${
      accounts.length > 1 &&
      select(
        T('Bank account'),
        numbered(index, 'account'),
        accounts.map(name => [name, name]),
        account,
      )
    }
    ${columns.includes('amount') && !questions.includes('signs') && check(T('Spending has no minus sign: swap money in and money out'), numbered(index, 'turned'), { checked: turned })}
    ${grid(
      ...filled.map(([column, heading]) =>
        select(heading || T('Unnamed column'), numbered(index, `column${column}`), fields, columns[column], {
          hint: examples(column).join(' · ').slice(0, 60),
        }),
      ),
    )}
    ${
      headers.length > 0 &&
      grid(
        field(T('Heading row'), numbered(index, 'headerRow'), {
          type: 'number',
          value: headerRow,
          step: 1,
          hint: T('Enter 0 if the file has no headings'),
        }),
        sheets.length > 1 &&
          select(
            T('Worksheet'),
            numbered(index, 'sheet'),
            sheets.map(name => [name, name]),
            sheet,
          ),
      )
    }`
}

function map(ux: UxContext, modal: Modal): Markup {
  const files = modal['files'] as BankFile[]
  const isClear = files.every(({ questions, nonSterling }) => questions.length === 0 && !nonSterling)
  return html`<form data-form="bank-map">
    ${files.map((file, i) => layout(ux, file, i))}
    ${buttons(submit(ux.T('Continue'), { disabled: !isClear }), B('close', ux.T('Cancel')))}
  </form>`
}

/** What is chosen for one file. What was answered once stays answered. */
function choiceOf(file: BankFile, kind: string, value: string | boolean): Omit<BankFileChoice, 'file'> {
  const { sheet, headerRow, columns, turned, order, account, questions } = file
  const sheetOnly = sheet ? { sheet } : {}
  if (kind === 'sheet') return { sheet: String(value) }
  if (kind === 'headerRow') return { ...sheetOnly, headerRow: Number(value) }
  const kept = {
    ...sheetOnly,
    headerRow,
    columns,
    ...(account && !questions.includes('account') && { account }),
    ...(!questions.includes('signs') && { turned }),
    ...(order && { order }),
  }
  if (kind === 'account') return { ...kept, account: String(value) }
  if (kind === 'turned') return { ...kept, turned: value === true }
  if (kind === 'order') return { ...kept, order: value as DayOrder }
  const field = BANK_FIELDS.find(field => field === value) ?? ''
  return { ...kept, columns: columns.with(Number(kind.slice('column'.length)), field) }
}

async function arrange(ux: UxContext, name: string, value: string | boolean) {
  const [kind = '', place] = name.split('-')
  const index = Number(place)
  const file = (ux.modal?.['files'] as BankFile[] | undefined)?.[index]
  // The dialog may be closed before its turn comes.
  if (!file) return
  try {
    ux.refreshModal({ ...(await ux.call('bank-layout-set', { ...choiceOf(file, kind, value), file: index })) }, 'bank-map')
  } catch (error) {
    ux.notify((error as Error).message)
  }
}

let arranged: Promise<unknown> = Promise.resolve()
/** One choice after another: each begins with what the last one has made of the file. */
function rearrange(...choice: Parameters<typeof arrange>) {
  arranged = arranged.then(() => arrange(...choice))
}

// ---- A look before they are kept

const STATUS = {
  new: ['New', 'green'],
  duplicate: ['Already known', 'neutral'],
  invalid: ['Can’t be read', 'amber'],
} as const satisfies Record<BankPreview['rows'][number]['status'], readonly [Text, 'green' | 'neutral' | 'amber']>

const MOST = 100

function preview(ux: UxContext, modal: Modal): Markup {
  const { T, day, D } = ux
  const files = modal['files'] as BankFile[]
  const { rows, counts, from, to, totals } = modal['preview'] as BankPreview
  const accounts = D().bankAccounts.filter(({ active }) => active !== false)
  const accountId = modal['accountId'] as string
  const drawn = rows.slice(0, MOST).map(({ date, amount, description, reference, status, error, reviewRequired, sourceRow }): Row => {
    const [label, tone] = STATUS[status]
    return [
      day(date) || `${T('Row')} ${sourceRow}`,
      html`${twoLines(description, reference)}${error ? html`<small class="error">${T(error)}</small>` : reviewRequired && html`<small>${T('Compare this with the original')}</small>`}`,
      M(amount),
      pill(T(label), tone),
    ]
  })
  const columns: Column[] = [
    { label: T('Date'), kind: 'date' },
    { label: T('Description') },
    { label: T('Amount'), kind: 'number' },
    { label: T('Status'), kind: 'date' },
  ]
  const warnings: Content[] = files.flatMap(({ warnings }) => warnings).map(warning => html`<small>${told(T, warning)}</small>`)
  const adjust = files.some(({ headers }) => headers.length > 0) && B('bank-map', T('Adjust columns'))
  if (rows.length === 0) {
    return html`${notice([T('No payments were found in this file.'), warnings], { warm: true })}${buttons(B('close', T('Close'), { class: 'primary' }), adjust)}`
  }
  return html`<form data-form="bank-preview">
    ${recordHead(files.map(({ name }) => name).join(', '), `${day(from)} – ${day(to)}`)}
    ${statCards([
      [T('New payments'), counts.new],
      [T('Already known'), counts.duplicate],
      [T('Money in'), M(totals.in)],
      [T('Money out'), M(totals.out)],
    ])}
    ${warnings.length > 0 && notice([T('Compare these with the original:'), warnings], { warm: true })}
    ${grid(
      select(
        T('Bank account'),
        'accountId',
        [...accounts.map(({ id, name = '' }) => [id, name] as const), ['', T('New bank account')]],
        accountId,
      ),
      !accountId && field(T('Name of the bank account'), 'name', { required: true, maxlength: 100, value: T('Business account') }),
      !accountId && field(T('Last 4 digits'), 'last4', { maxlength: 4, value: files.find(({ last4 }) => last4)?.last4 }),
    )}
    ${table(T('Payments on this statement'), columns, drawn)}
    ${rows.length > MOST && html`<small>${T('Showing {shown} of {total}', { shown: MOST, total: counts.new + counts.duplicate + counts.invalid })}</small>`}
    ${buttons(
      submit(T('Add statement'), { disabled: counts.new === 0 }),
      adjust,
      B('close', T('Cancel')),
      counts.new === 0 && html`<small>${T('All payments in this file are already known.')}</small>`,
    )}
  </form>`
}

/** The account whose statement this is, as far as can be seen; none where it must be a new one. */
async function accountOf({ D, call }: UxContext, files: readonly BankFile[]): Promise<string> {
  const accounts = D().bankAccounts.filter(({ active }) => active !== false)
  const last4 = files.find(({ last4 }) => last4)?.last4
  const named = accounts.find(account => last4 && account.last4 === last4)
  if (named) return named.id
  const possible = accounts.filter(account => !last4 || !account.last4)
  if (possible.length < 2) return possible[0]?.id ?? ''
  // Most files don't name their account. But statements overlap, and known payments show where they belong.
  const known = new Map<string, number>()
  for (const { id } of possible) known.set(id, (await call('bank-import-preview', { accountId: id })).counts.duplicate)
  return possible.toSorted((a, b) => known.get(b.id)! - known.get(a.id)!)[0]?.id ?? ''
}

async function look(ux: UxContext, files: readonly BankFile[], wanted?: string) {
  const accountId = wanted ?? (await accountOf(ux, files))
  const preview = await ux.call('bank-import-preview', { accountId })
  ux.open({ type: 'bank-preview', files, preview, accountId })
}

// ---- For the shell

/** The open files are forgotten. */
const closing = ({ call }: UxContext) => void call('bank-import-clear').catch(() => {})

/** Keeps the open statement, in an account that may be new; answers what it is called from now on. */
export async function keep(ux: UxContext, { accountId = '', name = '', last4 = '' }: FormValues): Promise<string> {
  const id = accountId || (await ux.mutate('bank-account', { name, last4 })).data.bankAccounts.at(-1)?.id || ''
  // Should the rest fail, the next try is about the same account.
  if (!accountId) ux.refreshModal({ accountId: id }, 'bank-preview')
  const { fingerprint } = await ux.call('bank-import-preview', { accountId: id })
  const { sessionId, state } = await ux.call('bank-import-confirm', { accountId: id, fingerprint, confirm: true })
  ux.close()
  ux.receive(state)
  return sessionId
}

export const actions = {
  async 'bank-import'(ux) {
    const opened = await ux.call('bank-file-open')
    if (!opened) return
    const isClear = opened.files.every(({ questions, nonSterling }) => questions.length === 0 && !nonSterling)
    if (isClear) await look(ux, opened.files)
    else ux.open({ type: 'bank-map', ...opened })
  },
  'bank-map': { atOnce: true, do: ux => ux.open({ type: 'bank-map', files: ux.modal?.['files'] }) },
  'bank-turned': { atOnce: true, do: (ux, index) => rearrange(ux, numbered(Number(index), 'turned'), true) },
  'bank-order': {
    atOnce: true,
    do(ux, id) {
      const [index, ...order] = id.split(' ')
      rearrange(ux, numbered(Number(index), 'order'), order.join(' '))
    },
  },
  'bank-unturned': { atOnce: true, do: (ux, index) => rearrange(ux, numbered(Number(index), 'turned'), false) },
} satisfies Actions

export const dialogs = {
  'bank-map': { title: 'What the columns hold', width: 'wide', draw: map, closing },
  'bank-preview': { title: 'Check the statement', width: 'wide', first: '.btn.primary:enabled', draw: preview, closing },
} satisfies Dialogs

export const forms = {
  'bank-map': {
    draft: false,
    change: (ux, field) => rearrange(ux, field.name, field.type === 'checkbox' ? (field as HTMLInputElement).checked : field.value),
    send: ux => look(ux, (ux.modal as Modal)['files'] as BankFile[]),
  },
  'bank-preview': {
    draft: false,
    change: {
      accountId: (ux, { value }) =>
        look(ux, (ux.modal as Modal)['files'] as BankFile[], value).catch(({ message }: Error) => ux.notify(message)),
    },
    send: keep,
  },
} satisfies Forms
