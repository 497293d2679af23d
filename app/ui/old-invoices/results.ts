// What the check of a folder or an archive has found: how far it is, what can be saved at once, and each file with what it wants.
import {
  B,
  card,
  check,
  type Column,
  dot,
  fold,
  folds,
  headline,
  items,
  M,
  notice,
  pager,
  portions,
  type Row,
  table,
  twoLines,
} from '../../shared/builders.ts'
import type { FolderResults } from '../../shared/folder-import.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UxContext } from '../context.ts'
import { customerGroups } from './customer-groups.ts'
import { ACCEPT_VAT } from './entry.ts'
import type { Intake } from './intake.ts'
import { ARCHIVE, counts, KIND, parts, stateOf } from './states.ts'

export const LOCAL_ONLY: Text = 'Choose a local business to save folder imports.'

/** So many documents are shown without being asked for: below them wait the others. */
const SHORT_LIST = 3

// ---- What can be saved

/** What is ready to be saved together, with the invoices whose unstated VAT was accepted. */
export function ready({ vatAcceptedFor }: Intake, results: FolderResults) {
  const acceptsVAT = vatAcceptedFor === results.watchId
  return acceptsVAT
    ? { acceptsVAT, count: results.salesReadyCountWithUnspecifiedVAT, totalPence: results.salesReadyTotalWithUnspecifiedVATPence }
    : { acceptsVAT, count: results.salesReadyCount, totalPence: results.salesReadyTotalPence }
}

/** Whether saving is the next thing to do. Documents that wait in the list come first. */
const offersSales = ({ reviewed, saving, isLost }: Intake, { localSave, hasInvoicesToReview }: FolderResults) =>
  localSave && hasInvoicesToReview && reviewed.length === 0 && !saving && !isLost

/** Nothing is ready because nobody knows which of the invoices are the user's own. */
const isMismatch = ({ D }: UxContext, { unmatchedSeller, unspecifiedVatCount }: FolderResults, count: number) =>
  count === 0 && unspecifiedVatCount === 0 && (unmatchedSeller !== undefined || !(D().company.name || D().company.soleTraderName))

// ---- The screen

export function drawResults(ux: UxContext, intake: Intake, results: FolderResults): Markup {
  const { count } = ready(intake, results)
  const sales = offersSales(intake, results)
  const told = notes(ux, intake, results)
  return html`${progress(ux, intake, results)}
    ${summary(ux, intake)}
    ${told.length > 0 && notice(told.map(text => ux.T(text)).join(' '))}
    ${sales && isMismatch(ux, results, count) && mismatch(ux, results)}
    ${intake.failure && notice(intake.failure, { warm: true, role: 'alert' })}
    ${intake.reviewed.length > 0 && waiting(ux, intake, results)}
    ${sales && panel(ux, intake, results)}
    ${sales && results.salesCustomerGroups.length > 0 && customerGroups(ux, intake, results)}
    ${found(ux, intake, results)}`
}

function heading({ status, source, checkingChanges, scanTotal }: FolderResults): Text {
  const isArchive = source === 'archive'
  if (status === 'complete') return isArchive ? 'Archive check complete' : 'Folder check complete'
  if (status === 'scanning') {
    if (checkingChanges) return 'Checking for new or changed files…'
    if (isArchive) return 'Checking archive…'
    return scanTotal === null ? 'Finding files and archives…' : 'Checking folder…'
  }
  if (status === 'stopped') return 'Check stopped'
  if (status === 'unavailable') return isArchive ? 'Could not read archive' : 'Folder unavailable'
  return ARCHIVE[status]
}

/** How far the check is, or how all of its files stand. */
function progress(ux: UxContext, { isLost, saving }: Intake, results: FolderResults): Markup {
  const { T } = ux
  const { folder, status, scanned, sourcesScanned, scanTotal, activeFile, cachedCount, scanCounts, watching } = results
  const isScanning = status === 'scanning'
  const hasFailed = !isScanning && status !== 'complete' && status !== 'stopped'
  const done = isScanning ? (sourcesScanned ?? scanned) : scanned
  const counted = T(isScanning && sourcesScanned !== undefined ? 'Files and archives checked' : 'Files checked')
  const total = isScanning ? scanTotal : null
  const told = [
    `${counted}: ${done}${total ? ` / ${total}` : ''}`,
    total && `${T('Remaining')}: ${Math.max(0, total - done)}`,
    cachedCount > 0 && `${T('Previous scan results reused')}: ${cachedCount}`,
  ].filter(Boolean)
  return html`<section class="stack" aria-label="${folder}">
    <div class="row"><h3>${folder}</h3>${!hasFailed && html`<small role="status"><b>${T(heading(results))}</b> · ${told.join(' · ')}</small>`}</div>
    ${hasFailed && notice(T(heading(results)), { warm: true, role: 'alert' })}
    ${isScanning ? html`<progress${total ? html` value="${done}" max="${Math.max(done, total)}"` : ''} aria-label="${counted}"></progress>` : scanned > 0 && portions(scanned, parts(scanCounts))}
    ${scanned > 0 && html`<small>${counts(T, scanCounts).join(' · ')}</small>`}
    ${
      isScanning &&
      html`<div class="row">${B('close', T('Continue working'))}${B('migration-folder-stop', T('Stop'))}<small>${T('The scan will continue. Reopen Import old invoices to see its progress.')}</small></div>
      <small>${activeFile ? `${T('Current file')} · ${activeFile}` : '\u00a0'}</small>`
    }
    ${watching && !isScanning && html`<small>${T('Checking this folder while the company is open.')}</small>`}
    ${isLost && notice(T('Could not update the progress. Check the source again.'), { warm: true, role: 'alert' })}
    ${saving && savingProgress(ux, saving)}
  </section>`
}

export const savingProgress = ({ T }: UxContext, { done, total, isStopped }: NonNullable<Intake['saving']>): Markup =>
  html`<div class="row"><b role="status">${T('Saving old invoices')} · ${done} / ${total}</b>${B('migration-save-stop', T('Stop'), { class: 'small', disabled: isStopped })}</div>
    <progress value="${done}" max="${total}" aria-label="${T('Saving old invoices')}"></progress>`

const BANK_DETAILS: Text =
  'Save the bank details shown on your invoices as a payment option in Settings. The program recognises your own invoices by them.'

/** What there is to do, where no button says it. */
function notes(ux: UxContext, intake: Intake, results: FolderResults): Text[] {
  const { status, scanned, scanCounts, localSave, unspecifiedVatCount } = results
  if (!localSave) return [LOCAL_ONLY]
  if (status !== 'complete') return []
  if (scanned === 0) return ['No PDFs found. Save invoice photos as PDFs to include them.', 'Save invoices from Word as PDFs, too.']
  const isReviewable = [scanCounts.READ, scanCounts.REVIEW, scanCounts.NUMBER_CONFLICT].some(Boolean)
  if (!isReviewable) return intake.saved || scanCounts.ALREADY_SAVED ? [] : ['See the status next to each file.']
  const { count } = ready(intake, results)
  const { name, bank, vatNumber, paymentMethods = [] } = ux.D().company
  const knowsLetterhead = Boolean(bank || vatNumber) || paymentMethods.some(({ type }) => type === 'bank')
  const hints: Text[] = name && !knowsLetterhead && scanCounts.REVIEW ? [BANK_DETAILS] : []
  const isForOneByOne = offersSales(intake, results) && count === 0 && unspecifiedVatCount === 0 && !isMismatch(ux, results, count)
  if (!isForOneByOne) return hints
  const help: Text =
    'No sales invoices are ready to import together. Open an invoice and check the seller, customer, number, date and total.'
  return [...hints, help, ...(intake.saved ? [] : (['Records are added after you confirm them.'] as const))]
}

function mismatch({ T, D, allowed }: UxContext, { unmatchedSeller, openCompanyName }: FolderResults): Markup {
  const text = openCompanyName
    ? html`${T('The seller on these invoices does not match the open company. Open the company that issued them.')} <b>${unmatchedSeller}</b><br>${T('Company name in settings')} · ${openCompanyName}`
    : unmatchedSeller === undefined
      ? T('Save your company name in Settings. ZRN Pane needs it to tell your invoices from your suppliers’ invoices.')
      : html`${T('Save your company name in Settings → My business. The seller on these invoices is')} <b>${unmatchedSeller}</b>`
  return notice(html`<b>${T('Batch import unavailable')}</b><br>${text}`, {
    warm: true,
    role: 'alert',
    buttons:
      !D().company.name && allowed('settings.manage') && B('migration-company-details', T('Open business details'), { class: 'small' }),
  })
}

/** What the last saving has brought, and the way to it and back. */
function summary({ T }: UxContext, { saved, saving }: Intake): Content {
  if (!saved || saving) return false
  const { invoices, totalPence, clients, duplicates, batches } = saved
  const [only, ...others] = batches
  const counts = [
    `${T('Old invoices')}: ${invoices}`,
    invoices > 0 && M(totalPence),
    clients > 0 && `${T('Clients added')}: ${clients}`,
    duplicates > 0 && `${T('Already saved')}: ${duplicates}`,
  ].filter(Boolean)
  const part = (id: string, count: number, i: number) =>
    B('historical-import-review', `${T('Review import part')} ${i + 1} / ${batches.length} · ${count}`, { class: 'small', id })
  const buttons = invoices > 0 && [
    B('historical-list', T('View saved invoices'), { class: 'small' }),
    only && others.length === 0 && B('historical-import-review', T('View this import'), { class: 'small', id: only.id }),
  ]
  return html`${notice(html`<b>${T('Documents saved')}</b> · ${counts.join(' · ')}`, { role: 'status', buttons })}
    ${others.length > 0 && folds(fold(T('Imported invoices'), html`<div class="row">${batches.map(({ id, count }, i) => part(id, count, i))}</div>`, { value: batches.length }))}`
}

/** Documents that were looked at one by one. */
function waiting({ T }: UxContext, { reviewed }: Intake, { status }: FolderResults): Markup {
  const rows = reviewed.map(({ id, name, values: { number, customer, originalAmount } }) => ({
    main: number,
    details: [name, M(Math.round(Number(originalAmount) * 100)), customer && `${T('Add new customer')}: ${customer.name}`]
      .filter(Boolean)
      .join(' · '),
    end: html`${B('migration-folder-item', T('Review document'), { class: 'small', id, opens: true, 'aria-label': `${T('Review document')} ${number}` })}${B(
      'migration-batch-remove',
      T('Remove from list'),
      { class: 'small', id, 'aria-label': `${T('Remove from list')} ${number}` },
    )}`,
  }))
  return card(rows.length > SHORT_LIST ? folds(fold(T('Details'), items(rows))) : items(rows), {
    title: `${T('Reviewed documents')} (${reviewed.length})`,
    buttons: B('migration-batch-save', T('Save reviewed documents'), { class: 'primary', disabled: status !== 'complete' }),
  })
}

/** What can be saved now stands in the one card. */
function panel({ T }: UxContext, intake: Intake, results: FolderResults): Content {
  const { unspecifiedVatCount } = results
  const { acceptsVAT, count, totalPence } = ready(intake, results)
  if (count === 0 && unspecifiedVatCount === 0) return false
  // Whoever has begun to say what is paid goes on with that.
  const isBegun = intake.choices.size > 0
  const all = !isBegun && B('migration-sales-all', T('Save all ready invoices'), { class: 'primary' })
  const review = B('migration-sales-batch', T('Review and import sales invoices'), { class: isBegun ? 'primary' : '' })
  return card(
    html`${
      count > 0 &&
      html`<div class="cardhead">${headline([
        [T('Invoices ready to save'), count],
        [T('Total on ready invoices'), M(totalPence)],
      ])}<div class="row">${all}${review}</div></div>`
    }
    ${unspecifiedVatCount > 0 && check(`${T(ACCEPT_VAT)} (${unspecifiedVatCount})`, 'sales-accept-vat', { checked: acceptsVAT })}`,
  )
}

// ---- The files

function found(ux: UxContext, intake: Intake, results: FolderResults): Markup {
  const { T } = ux
  const { rows, page, pages, total, customerOnly = false, salesCustomerReviewCount } = results
  const isFilter = customerOnly || (offersSales(intake, results) && salesCustomerReviewCount > 0)
  const turn = (label: Text, name: Text, to: number) =>
    B('migration-folder-page', T(label), { class: 'small', id: String(to), disabled: to < 0 || to >= pages, 'aria-label': T(name) })
  return html`<section class="stack" id="invoice-folder-results" aria-label="${T('File')}">
    ${
      isFilter &&
      html`<div class="row">${B('migration-customer-filter', customerOnly ? T('Show all invoices') : `${T('Show invoices to review')} · ${salesCustomerReviewCount}`, { 'aria-controls': 'invoice-folder-results' })}
      <small role="status">${customerOnly ? (total > 0 ? `${T('Confirm customer')} · ${total}` : T('No invoices need customer confirmation')) : T('Open the marked invoices and choose the customer.')}</small></div>`
    }
    ${rows.length > 0 && fileTable(ux, intake, results)}
    ${
      pages > 1 &&
      pager(`${T('Page')} ${page + 1} / ${pages}`, turn('Previous', 'Previous results', page - 1), turn('Next', 'Next results', page + 1))
    }
  </section>`
}

function fileTable({ T }: UxContext, intake: Intake, { rows }: FolderResults): Markup {
  const columns: Column[] = [{ label: T('File') }, { label: T('Document type') }, { label: T('Status') }, { label: '', kind: 'buttons' }]
  const drawn = rows.map((row): Row => {
    const { id, name, documentKind, status, changed, reviewReason, open } = row
    // Known by its content, it wasn't read again.
    const isKnown = status === 'ALREADY_SAVED' || status === 'DUPLICATE'
    const { label, tone, details } = stateOf(intake, row)
    const action = reviewReason === 'scanNeedsManualReview' ? 'Open PDF' : 'Review document'
    const slash = name.lastIndexOf('/')
    const folder = [name.slice(0, Math.max(0, slash)), changed && T('File changed')].filter(Boolean).join(' · ')
    return [
      twoLines(name.slice(slash + 1), folder),
      isKnown && !KIND[documentKind] ? '—' : T(KIND[documentKind] ?? 'Unidentified'),
      html`${dot(T(label), tone)}${details.map(text => html`<small>${T(text)}</small>`)}`,
      open && B('migration-folder-item', T(action), { class: 'small', id, opens: true, 'aria-label': `${T(action)} ${name}` }),
    ]
  })
  return table(T('File'), columns, drawn)
}
