// Client lists from elsewhere: a file, a look at what becomes of it, and the way back.
import {
  actions as buttons,
  asides,
  B,
  check,
  type Column,
  empty,
  fold,
  grid,
  headline,
  notice,
  pill,
  portions,
  type Row,
  select,
  submit,
  table,
  type Tone,
  twoLines,
} from '../../shared/builders.ts'
import { dayOf } from '../../shared/business-date.ts'
import {
  type ClientField,
  type ClientFile,
  type ClientFileLayout,
  type ClientImportOptions,
  type ClientImportResult,
  type ClientPreview,
  type ClientPreviewRow,
  type Duplicates,
  ENCODINGS,
  type ImportDetail,
  type ImportSummary,
  type RowStatus,
  type UndoPlan,
} from '../../shared/client-import.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { Actions, Dialogs, Field, Forms, Modal, UxContext } from '../context.ts'
import * as bulk from './bulk.ts'

// ---- The open file

const IMPORT = 'x-import-clients'

interface Opened extends Modal {
  file: ClientFile
  choice: ClientImportOptions
  preview: ClientPreview | null
  /** Why there is no preview. */
  problem: string
  /** A field can only come from one column; the other one lost it. */
  moved: boolean
  validOnly: boolean
  confirmed: boolean
  remember: boolean
  /** The section in which the last choice was made: it stays open. */
  section: '' | 'columns' | 'duplicates' | 'layout'
}

const FIELDS = {
  name: 'Client or company name',
  companyName: 'Company name',
  contact: 'Contact person',
  firstName: 'First name',
  lastName: 'Last name',
  address: 'Full address',
  postcode: 'Postcode',
  email: 'Email',
  phone: 'Phone',
  type: 'Client type',
  companyNumber: 'Company number',
  vatNumber: 'VAT registration number',
  notes: 'Notes',
} as const satisfies Record<ClientField, Text>

/** These may stand in several columns: an address in its parts, a second telephone. */
const SEVERAL = new Set<ClientField | ''>(['', 'address', 'postcode', 'email', 'phone', 'firstName', 'lastName', 'notes'])

const STATUS = {
  add: ['Will add', 'green'],
  update: ['Will update', 'blue'],
  skip: ['Duplicate · skipped', 'neutral'],
  invalid: ['Needs correction', 'amber'],
  none: ['Not imported', 'neutral'],
} as const satisfies Record<RowStatus, readonly [Text, Tone]>

const DUPLICATES = {
  skip: 'Skip duplicates',
  update: 'Update existing clients',
  add: 'Add as separate clients',
} as const satisfies Record<Duplicates, Text>

const SEPARATORS = [
  [',', 'Comma'],
  [';', 'Semicolon'],
  ['\t', 'Tab'],
] as const satisfies readonly (readonly [string, Text])[]

function importClients(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { file, preview, problem, validOnly, choice, confirmed, section } = modal as Opened
  const { duplicates } = choice.options
  const counts = preview?.counts
  const isNew = counts && counts.add + counts.update > 0
  const asks = duplicates !== 'skip' && counts && (duplicates === 'update' ? counts.update > 0 : counts.add > 0)
  const question = duplicates === 'update' ? 'I checked the updates to existing clients' : 'Add duplicates as separate clients'
  return html`<form data-form="ci-import">
    <div class="stack">
      <div class="row"><strong>${file.name}</strong>${
        counts &&
        html`<small>${T('Showing {shown} of {total}', { shown: preview.rows.length, total: counts.total })} · ${T('Totals cover the whole file.')}</small>`
      }</div>
      ${counts && summary(ux, counts)}
    </div>
    ${file.remembered !== false && notice(T('Saved column choices applied. Review this file and confirm any updates, duplicate additions or skipped rows again. Email corrections were cleared.'))}
    ${problem && notice([problem, html`<small>${T('Check the worksheet or choose the column with client names.')}</small>`], { warm: true })}
    ${asides(
      fold(T('Adjust detected fields'), columnChoices(ux, modal as Opened), {
        open: section === 'columns' || Boolean(problem),
        value: file.unrecognised.length > 0 && T('Some columns were not recognised.'),
      }),
      fold(
        T('When a client already exists'),
        select(
          T('Duplicates'),
          'duplicates',
          Object.entries(DUPLICATES).map(([value, label]) => [value, T(label)]),
          duplicates,
        ),
        { open: section === 'duplicates', value: T(DUPLICATES[duplicates]) },
      ),
      fold(T('File layout options'), layout(ux, file), {
        open: section === 'layout',
        value: file.sheet || `${T('Heading row')} ${file.headerRow}`,
      }),
    )}
    ${preview && preview.rows.length > 0 && previewTable(ux, modal as Opened, preview.rows)}
    ${preview && preview.attention.length > 0 && html`<h3>${T('{count} rows need attention', { count: preview.attention.length })}</h3>${previewTable(ux, modal as Opened, preview.attention)}`}
    ${counts && !isNew && counts.invalid === 0 && notice(T(counts.skip > 0 ? 'All clients in this file are already present.' : 'No row of this file can be imported.'))}
    ${buttons(
      submit(T('Import clients'), { disabled: !isNew || (counts.invalid > 0 && !validOnly) || (asks && !confirmed) }),
      counts && isNew && counts.invalid > 0 && check(T('Import valid rows only'), 'validOnly', { checked: validOnly }),
      asks && isNew && check(T(question), 'confirmed', { checked: confirmed }),
      B('close', T('Cancel')),
    )}
  </form>`
}

/** What will happen to the whole file, as one line and in words. */
function summary({ T }: UxContext, counts: ClientPreview['counts']): Markup {
  const all = (Object.keys(STATUS) as RowStatus[]).filter(status => counts[status] > 0)
  return html`${portions(
    counts.total,
    all.map(status => [counts[status], STATUS[status][1]]),
  )}<div class="row">${all.map(status => pill(`${T(STATUS[status][0])} · ${counts[status]}`, STATUS[status][1]))}</div>`
}

function previewTable({ T }: UxContext, { file, choice }: Opened, rows: readonly ClientPreviewRow[]): Markup {
  /** Below each heading stand those of the file, so that a wrong column is seen at once. */
  const from = (...fields: ClientField[]) => file.headers.filter((_, i) => fields.includes(choice.columns[i] as ClientField)).join(', ')
  const columns: Column[] = [
    { label: T('Row'), kind: 'number' },
    { label: twoLines(T('Client or company name'), from('name', 'companyName', 'contact', 'firstName', 'lastName')) },
    { label: twoLines(T('Full address'), from('address', 'postcode')) },
    { label: twoLines(T('Email'), from('email')) },
    { label: twoLines(T('Phone'), from('phone')) },
    { label: T('Status'), kind: 'date' },
  ]
  const drawn = rows.map((row): Row => {
    const { row: number, name, address, email, phone, status, error, notes } = row
    const [label, tone] = STATUS[status]
    const correct = status === 'invalid' && name !== '' && email !== ''
    const details = [
      error && html`<small class="error" id="error-${number}">${T(error)}</small>`,
      notes.map(note => html`<small>${T(note)}</small>`),
    ]
    return [
      number,
      html`<strong>${name || '—'}</strong>${details}`,
      unbroken(address) || '—',
      correct ? emailField(T, number, choice.corrections[number] ?? email) : email || '—',
      phone || '—',
      pill(T(label), tone),
    ]
  })
  return table(T('Clients in this file'), columns, drawn)
}

const emailField = (T: UxContext['T'], row: number, email: string) =>
  html`<input${attributes({ type: 'text', name: `email-${row}`, value: email, 'aria-label': T('Email'), 'aria-invalid': 'true', 'aria-describedby': `error-${row}`, autocomplete: 'off', maxlength: 254 })}>${B('ci-email-blank', T('Leave email blank'), { class: 'small', id: String(row) })}`

/** A postcode stands in one line. */
const unbroken = (address: string) => address.replace(/\b([A-Z]{1,2}\d[A-Z\d]?) (\d[A-Z]{2})$/i, '$1\u00a0$2')

/** Only columns that hold something: some lists have ninety, nearly all of them empty. */
function columnChoices({ T }: UxContext, { file, choice, moved, remember }: Opened): Content {
  const fields = [['', T('Do not import')] as const, ...Object.entries(FIELDS).map(([value, label]) => [value, T(label)] as const)]
  const filled = [...file.headers.entries()].filter(([column]) => (file.samples[column] ?? []).length > 0)
  return [
    moved && notice(T('This field was moved from another column.')),
    grid(
      ...filled.map(([column, heading]) =>
        select(heading || T('Unnamed column'), `column-${column}`, fields, choice.columns[column], {
          hint: (file.samples[column] ?? []).join(' · ').slice(0, 60),
        }),
      ),
    ),
    html`<div class="row">${check(T('Remember these column choices'), 'remember', { checked: remember })}${
      file.remembered === true && B('ci-columns-forget', T('Forget saved column choices'), { class: 'small' })
    }</div>`,
  ]
}

function layout({ T }: UxContext, { format, sheet, sheets, delimiter, encoding, headerRow }: ClientFile): Content {
  const row = select(
    T('Heading row'),
    'headerRow',
    Array.from({ length: Math.max(15, headerRow) + 1 }, (_, i) => [i, i || '—']),
    headerRow,
  )
  if (format === 'XLSX')
    return grid(
      select(
        T('Worksheet'),
        'sheet',
        sheets.map(name => [name, name]),
        sheet,
      ),
      row,
    )
  return grid(
    select(
      T('Separator'),
      'delimiter',
      SEPARATORS.map(([value, label]) => [value, T(label)]),
      delimiter,
    ),
    select(
      T('Text encoding'),
      'encoding',
      ENCODINGS.map(name => [name, name.toUpperCase()]),
      encoding,
    ),
    row,
  )
}

// ---- What somebody changes in it

/** What comes of the last choice. The answer to an older question says nothing any more. */
let newest: ReturnType<typeof see> | undefined

/** What comes of a choice, or why nothing can. */
const see = ({ call }: UxContext, choice: ClientImportOptions): Promise<Pick<Opened, 'preview' | 'problem'>> =>
  call('client-import-preview', choice).then(
    preview => ({ preview, problem: '' }),
    (error: Error) => ({ preview: null, problem: error.message }),
  )

/** Shows what comes of a choice. */
async function look(ux: UxContext, choice: ClientImportOptions, more: Partial<Opened> = {}): Promise<void> {
  // Nothing is drawn before the answer: the Tab key would lose its place.
  Object.assign(ux.modal as Opened, { ...more, choice })
  const answer = see(ux, choice)
  newest = answer
  const seen = await answer
  if (newest === answer) ux.refreshModal({ ...seen, confirmed: false }, IMPORT)
}

const corrected = ({ choice }: Opened, row: string, email: string): ClientImportOptions => ({
  ...choice,
  corrections: { ...choice.corrections, [row]: email },
})

const firstChoice = ({ columns }: ClientFile): ClientImportOptions => ({ columns, options: { duplicates: 'skip' }, corrections: {} })

async function arrange(ux: UxContext, changes: ClientFileLayout & { forget?: true }) {
  const { file } = ux.modal as Opened
  const { sheet, delimiter, encoding } = file
  const kept = { ...(sheet && { sheet }), ...(delimiter && { delimiter }), ...(encoding && { encoding }) }
  try {
    const next = await ux.call('client-file-layout', { ...kept, ...changes })
    await look(ux, firstChoice(next), { file: next, moved: false, section: 'layout' })
  } catch (error) {
    ux.refreshModal({ preview: null, problem: (error as Error).message }, IMPORT)
  }
}

/** Keeps each letter of an address: the answer to an earlier choice may draw everything anew while somebody types. */
function typed({ modal }: UxContext, { name, value }: Field) {
  const [kind, row = ''] = name.split('-')
  const opened = modal as Opened
  if (kind === 'email') opened.choice = corrected(opened, row, value)
}

function changed(ux: UxContext, field: Field): unknown {
  const { name, value } = field
  const { choice } = ux.modal as Opened
  const [kind = '', place = ''] = name.split('-')
  const ticked = 'checked' in field && field.checked
  switch (kind) {
    case 'column': {
      const chosen = value as ClientField | ''
      const others = choice.columns.map(column => (column === chosen && !SEVERAL.has(chosen) ? '' : column))
      const columns = others.with(Number(place), chosen)
      return look(ux, { ...choice, columns }, { section: 'columns', moved: others.some((column, i) => column !== choice.columns[i]) })
    }
    case 'email':
      return look(ux, corrected(ux.modal as Opened, place, value))
    case 'duplicates':
      return look(ux, { ...choice, options: { duplicates: value as Duplicates } }, { section: 'duplicates' })
    case 'sheet':
    case 'delimiter':
    case 'encoding':
      return arrange(ux, { [kind]: value })
    case 'headerRow':
      return arrange(ux, { headerRow: Number(value) })
    default:
      return ux.refreshModal({ [kind]: ticked, ...(kind === 'remember' && { section: 'columns' }) }, IMPORT)
  }
}

// ---- What came of it

function result({ T }: UxContext, modal: Modal): Markup {
  const { added, updated, skipped, notImported } = modal['result'] as ClientImportResult
  return html`${headline([
    [T('Clients added'), added],
    updated > 0 ? [T('Clients updated'), updated] : [T('Skipped duplicates'), skipped],
    [T('Not imported'), notImported],
  ])}${buttons(B('close', T('Close'), { class: 'primary' }), B('ci-history', T('Import history')))}`
}

const BATCH = {
  active: ['Imported', 'green'],
  partial: ['Partly undone', 'amber'],
  undone: ['Undone', 'neutral'],
} as const satisfies Record<ImportSummary['status'], readonly [Text, Tone]>

function history({ T, day }: UxContext, modal: Modal): Markup {
  const all = modal['batches'] as ImportSummary[]
  const example = buttons(B('ci-example', T('Save Excel example')), B('close', T('Close')))
  if (all.length === 0) return html`${empty(T('No imports yet'), T('Client lists that you import will appear here.'))}${example}`
  const rows = all.map((batch): Row => {
    const { id, at, fileName, added, updated, skipped, notImported, status } = batch
    const counts = [
      [T('Clients added'), added],
      [T('Clients updated'), updated],
      [T('Skipped duplicates'), skipped],
      [T('Not imported'), notImported],
    ] as const
    const told = counts.filter(([, count]) => count > 0).map(([label, count]) => `${label}: ${count}`)
    return [
      day(dayOf(at)),
      twoLines(fileName, told.join(' · ')),
      pill(T(BATCH[status][0]), BATCH[status][1]),
      B('ci-detail', T('Open'), { class: 'small', id, opens: true }),
    ]
  })
  const columns: Column[] = [
    { label: T('Date'), kind: 'date' },
    { label: T('File') },
    { label: T('Status'), kind: 'date' },
    { label: '', kind: 'buttons' },
  ]
  return html`${table(T('Import history'), columns, rows)}${example}`
}

function detail(ux: UxContext, modal: Modal): Markup {
  const { T, day } = ux
  const { id, fileName, at, clients, status } = modal['batch'] as ImportDetail
  const rows = clients.map(({ name, type, undone }): Row => {
    const [label, tone] = undone ? BATCH.undone : type === 'add' ? (['Added', 'green'] as const) : (['Updated', 'blue'] as const)
    return [html`<strong>${name || '—'}</strong>`, pill(T(label), tone)]
  })
  return html`<p><strong>${fileName}</strong> · ${day(dayOf(at))}</p>
    ${table(T('Import batch'), [{ label: T('Client') }, { label: T('Status'), kind: 'date' }], rows)}
    ${buttons(
      B('ci-show-batch', T('Show these clients'), { class: 'primary', id }),
      B('x-import-clients', T('Import this list again'), { id }),
      isAdmin(ux.state) && status !== 'undone' && B('ci-undo', T('Undo batch'), { class: 'danger', id }),
      B('ci-history', T('Back')),
    )}`
}

function undo({ T }: UxContext, modal: Modal): Markup {
  const { items, eligible, protected: kept } = modal['plan'] as UndoPlan
  const words = (type: 'add' | 'update') => T(type === 'add' ? 'Will be removed' : 'Gets its earlier details back')
  const rows = items.map(
    ({ name, type, eligible, reason }): Row => [
      html`<strong>${name || '—'}</strong>`,
      eligible ? pill(words(type), type === 'add' ? 'red' : 'blue') : html`${pill(T('Stays as it is'))} ${reason && T(reason)}`,
    ],
  )
  return html`<form data-form="ci-undo-confirm">
    ${headline([
      [T('Will be undone'), eligible],
      [T('Stay as they are'), kept],
    ])}
    ${table(T('Review import rollback'), [{ label: T('Client') }, { label: T('What happens') }], rows)}
    ${buttons(submit(T('Undo batch'), { class: 'danger', disabled: eligible === 0 }), B('close', T('Cancel')))}
  </form>`
}

// ---- For the shell

export const dialogs = {
  ...bulk.dialogs,
  [IMPORT]: {
    title: 'Import clients',
    width: 'wide',
    first: '[aria-invalid="true"], .btn.primary:enabled',
    draw: importClients,
    draft: () => false,
    closing({ call }) {
      newest = undefined
      call('client-import-clear').catch(() => {})
    },
  },
  'ci-result': { title: 'Import complete', draw: result },
  'ci-history': { title: 'Import history', width: 'wide', draw: history },
  'ci-detail': { title: 'Import batch', width: 'wide', draw: detail },
  'ci-undo': { title: 'Review import rollback', width: 'wide', draw: undo },
} satisfies Dialogs

export const actions = {
  ...bulk.actions,
  async 'x-import-clients'(ux, batchId) {
    const file = await ux.call('client-file-open', batchId ? { batchId } : {})
    if (!file) return
    const choice = firstChoice(file)
    const none = { moved: false, validOnly: false, confirmed: false, section: '' }
    ux.open({ type: IMPORT, file, choice, ...(await see(ux, choice)), ...none, remember: file.remembered === true })
  },
  'ci-email-blank': {
    atOnce: true,
    do(ux, row) {
      return look(ux, corrected(ux.modal as Opened, row, ''))
    },
  },
  'ci-columns-forget': { atOnce: true, do: ux => arrange(ux, { headerRow: (ux.modal as Opened).file.headerRow, forget: true }) },
  async 'ci-example'({ call, notify, T }) {
    if (await call('client-example-save')) notify(T('Excel example saved'))
  },
  async 'ci-history'({ call, open }) {
    open({ type: 'ci-history', batches: await call('client-import-history', {}) })
  },
  async 'ci-detail'({ call, open }, id) {
    open({ type: 'ci-detail', id, batch: await call('client-import-history', { id }) })
  },
  async 'ci-undo'({ call, open }, id) {
    open({ type: 'ci-undo', id, plan: await call('client-import-undo-preview', { id }) })
  },
} satisfies Actions

export const forms = {
  ...bulk.forms,
  'ci-import': {
    draft: false,
    input: typed,
    change: changed,
    async send(ux) {
      // Whoever goes straight from a field to the button means what stands in the field.
      await newest
      const { choice, preview, validOnly, confirmed, remember } = ux.modal as Opened
      if (!preview) return
      const { fingerprint } = preview
      const input = { ...choice, fingerprint, validOnly, confirmUpdates: confirmed, confirmAdditions: confirmed, remember }
      const { state, ...result } = await ux.call('client-import-confirm', input)
      ux.receive(state)
      ux.open({ type: 'ci-result', result })
    },
  },
  'ci-undo-confirm': {
    draft: false,
    async send(ux) {
      const { id, fingerprint } = (ux.modal as Modal)['plan'] as UndoPlan
      const { state, removed, restored, kept } = await ux.call('client-import-undo', { id, fingerprint, confirm: true })
      ux.close()
      ux.receive(state)
      ux.notify(ux.T('Import undone. Removed: {removed}. Restored: {restored}. Kept: {kept}.', { removed, restored, kept }))
    },
  },
} satisfies Forms
