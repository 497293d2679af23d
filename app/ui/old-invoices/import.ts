// Where old invoices come in: from a folder, an archive, a list of another program, or one PDF.
import { B, check, empty, notice } from '../../shared/builders.ts'
import { groupsToSave } from '../../shared/folder-import.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { ListFailure, ListPreview, PdfPreview } from '../../shared/old-invoices.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Fields, Modal, ScreenModule, UxContext } from '../context.ts'
import { mayEnter } from './entry.ts'
import { goOn, hasUnsaved, IMPORT, type Intake, intakeOf, keepCurrent, leave, look, save, start, stop } from './intake.ts'
import { drawList, type Importing, listOf } from './list.ts'
import { fillFrom } from './read.ts'
import { drawResults } from './results.ts'
import { read } from './scanned.ts'

function draw(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { preview } = modal as Importing
  const intake = intakeOf(ux)
  const list = listOf(modal)
  const problem = preview && problemOf(preview)
  if (!mayEnter(ux)) {
    return html`<div class="row">${B('migration-file', T('Choose file'), { class: 'primary' })}<span>${T(HELP)}</span></div>
      ${problem && notice(T(problem), { warm: true, role: 'alert' })}
      ${list && drawList(ux, list)}
      ${isPdf(preview) && preview.documentType === 'invoice' && html`<strong>${preview.filename}</strong>${read(ux, preview)}`}`
  }
  return html`${list || intake.results ? sources(ux, intake, modal) : beginning(ux, intake)}
    ${problem && notice(T(problem), { warm: true, role: 'alert' })}
    ${list ? drawList(ux, list) : intake.results && drawResults(ux, intake, intake.results)}`
}

const isPdf = (preview: Importing['preview']): preview is PdfPreview =>
  preview !== undefined && 'format' in preview && preview.format === 'pdf'

const HELP: Text = 'Import your sales invoices here. Add receipts in Expenses and statements in Bank statements.'

const watchBox = ({ T }: UxContext, { watch }: Intake) =>
  check(T('Check for new files automatically'), 'invoice-folder-watch', { checked: watch })

/** What needs no folder. */
const others = ({ T }: UxContext, kind = '') => [
  B('migration-file', T('Choose file'), { class: kind }),
  B('migration-open-manual', T('Enter old invoice manually'), { class: kind }),
  B('historical-imports', T('Imported invoices'), { class: kind }),
]

/** Nothing was chosen yet. */
function beginning(ux: UxContext, intake: Intake): Markup {
  const { T } = ux
  const ways = [
    B('migration-folder-choose', T('Choose folder'), { class: 'primary', icon: 'open' }),
    B('migration-archive-choose', T('Choose ZIP or RAR')),
    ...others(ux),
  ]
  return html`${empty(T('Import old invoices'), T(HELP), html`<div class="row">${ways}</div><div class="row">${watchBox(ux, intake)}</div>`)}
    ${intake.isLost && notice(T('Could not update the progress. Check the source again.'), { warm: true, role: 'alert' })}`
}

/** The ways to something else, small above what is shown. */
function sources(ux: UxContext, intake: Intake, modal: Modal): Markup {
  const { T } = ux
  const { results, reviewed, saving } = intake
  if (listOf(modal)) {
    return html`<div class="row">${results && B('migration-folder-back', T('Back to import results'), { class: 'small', icon: 'back' })}${others(ux, 'small')}</div>`
  }
  const isArchive = results?.source === 'archive'
  // What waits in the list belongs to this source.
  const source = (action: string, label: Text, disabled = reviewed.length > 0 || saving !== null) =>
    B(action, T(label), { class: 'small', disabled })
  return html`<div class="row"><span>${T(HELP)}</span>${!isArchive && watchBox(ux, intake)}</div>
    <div class="row">
      ${source('migration-folder-choose', 'Choose folder')}
      ${results?.status !== 'scanning' && source('migration-folder-check', isArchive ? 'Check archive' : 'Check folder', saving !== null)}
      ${isArchive && source('migration-folder-resume', 'Open saved folder')}
      ${source('migration-archive-choose', 'Choose ZIP or RAR')}
      ${others(ux, 'small')}
    </div>`
}

/** Why there is nothing to fill an old invoice from. */
function problemOf(preview: ListPreview | PdfPreview | { error: ListFailure }): Text | undefined {
  if ('error' in preview) {
    return preview.error === 'UNREADABLE'
      ? 'Could not read the file. Choose an unprotected CSV, XLSX or PDF.'
      : 'Use a single worksheet with 1–1000 rows, up to 500 characters per cell, or a PDF of up to 12 pages. Maximum file size is 2 MB.'
  }
  if (preview.format !== 'pdf') return undefined
  if (preview.blockHistoricalDraft) return 'Check the seller and printed total in the original. Open the company that issued the invoice.'
  if (preview.warnings.includes('non_sterling_currency')) return 'Only GBP is supported'
  return preview.documentType === 'invoice' || preview.manualInvoiceScan ? undefined : 'Skipped · no sales invoice found'
}

export const dialogs = {
  [IMPORT]: {
    title: 'Import old invoices',
    width: 'import',
    begins: () => ({ saved: new Map() }),
    first: 'tbody [data-action="migration-fill"], .btn.primary',
    draw,
    drawn: keepCurrent,
    closing: leave,
  },
} satisfies Dialogs

/** Checks a folder or an archive, which takes the place of what a single file has told. */
async function begin(ux: UxContext, ...how: [choose: Parameters<typeof start>[1], options?: Parameters<typeof start>[2]]) {
  await start(ux, ...how)
  ux.refreshModal({ preview: undefined }, IMPORT)
}

async function saveReviewed(ux: UxContext) {
  const { reviewed, results } = intakeOf(ux)
  if (reviewed.length === 0 || results?.status !== 'complete') return
  await save(ux, groupsToSave(reviewed), { total: reviewed.length })
  goOn('[data-action="historical-list"]')
}

export const waiting: NonNullable<ScreenModule['waiting']> = {
  exists: ux => hasUnsaved(intakeOf(ux)),
  question: 'You have not saved the old invoices you checked. If you discard them, you will have to check them again.',
  async save(ux) {
    if (ux.modal?.type !== IMPORT) ux.open({ type: IMPORT })
    await saveReviewed(ux)
    return !hasUnsaved(intakeOf(ux))
  },
}

const isWatched = (ux: UxContext) => ({ watch: intakeOf(ux).watch })

export const actions = {
  'migration-open': {
    atOnce: true,
    do(ux) {
      if (!ux.allowed('invoices.create')) return
      ux.open({ type: IMPORT }, { over: true })
      if (mayEnter(ux)) void start(ux, false)
    },
  },
  async 'migration-file'(ux) {
    const preview = await ux.call('old-invoice-list-preview')
    if (!preview || !ux.refreshModal({ preview, saved: new Map() }, IMPORT)) return
    if (isPdf(preview) && mayEnter(ux) && !problemOf(preview)) fillFrom(ux, preview, { original: preview.scannedOriginal })
    else document.querySelector<HTMLElement>('#modalroot tbody .btn')?.focus()
  },
  'migration-folder-choose': ux => begin(ux, true, isWatched(ux)),
  'migration-archive-choose': ux => begin(ux, 'archive'),
  'migration-folder-check': ux => begin(ux, false, isWatched(ux)),
  'migration-folder-resume': ux => begin(ux, 'folder'),
  'migration-folder-stop': stop,
  'migration-folder-back': { atOnce: true, do: ux => void ux.refreshModal({ preview: undefined }, IMPORT) },
  async 'migration-folder-page'(ux, page) {
    await look(ux, { page: Number(page) })
    goOn('#invoice-folder-results tbody .btn')
  },
  async 'migration-customer-filter'(ux) {
    await look(ux, { page: 0, customerOnly: !intakeOf(ux).results?.customerOnly })
  },
  'migration-batch-save': saveReviewed,
  'migration-company-details': {
    atOnce: true,
    do(ux) {
      const { unmatchedSeller } = intakeOf(ux).results ?? {}
      const { label } = ux.state.business
      ux.navigate('settings')
      const name = document.querySelector<HTMLInputElement>('[data-form="company"] [name="name"]')
      if (name && !name.value && label === unmatchedSeller) name.value = label
      name?.focus()
    },
  },
} satisfies Actions

export const change = {
  'invoice-folder-watch'(ux, box) {
    const intake = intakeOf(ux)
    intake.watch = (box as HTMLInputElement).checked
    if (intake.results) start(ux, false, isWatched(ux)).catch((error: Error) => ux.notify(error.message))
  },
  'sales-accept-vat'(ux, box) {
    const intake = intakeOf(ux)
    intake.vatAcceptedFor = (box as HTMLInputElement).checked ? intake.results?.watchId : undefined
    ux.refreshModal({}, IMPORT)
  },
} satisfies Fields
