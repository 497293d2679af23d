// A period of the business as files that an accountant can read, with controls that prove them. Working data, never a return.
import { exportPack } from '../evidence/export-pack.ts'
import { allEntries } from '../records/activity/packed.ts'
import { decode, fileOrNote } from '../records/attachments.ts'
import { netCost, paidOn } from '../records/figures/costs.ts'
import { events as incomeEvents } from '../records/figures/ledger.ts'
import { date, today } from '../records/helpers.ts'
import { canonical, entries } from '../records/work/work.ts'
import { pounds } from '../shared/builders.ts'
import { now } from '../shared/business-date.ts'
import { isIssuedInvoice } from '../shared/finance.ts'
import { balance, status } from '../shared/invoice-status.ts'
import { sum } from '../shared/money-math.ts'
import { original } from '../shared/original-figures.ts'
import type { BusinessDate, BusinessRecords, Expense, Pence, User, WorkerPayment, WorkEntry } from '../shared/records.ts'
import { makersNotice, website } from '../shared/product.ts'
import { refusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import { byWorker } from '../staff/contribution.ts'
import { csv } from '../tables/csv.ts'
import { omit } from '../rights/hide-members.ts'
import { allowed } from '../rights/source-access.ts'
import { period } from './controls.ts'
import { oldInvoicesRemark, oldVatRemark } from './estimate.ts'
import { soleFiles } from './sole-files.ts'

export interface PackInput {
  from: unknown
  to: unknown
  basis?: unknown
  includePrivate: boolean
  rawAudit: boolean
  receipts: boolean
}

/** Files by their names, in the order in which the archive lists them. */
export type PackFiles = Record<string, string | Uint8Array>

type Cell = string | number
type Inside = (row: { date: BusinessDate }) => boolean

const json = (value: unknown) => JSON.stringify(value, null, 2)
const lines = (all: readonly string[]) => all.map(line => `${line}\n`).join('')
const total = <T>(rows: readonly T[], amount: (row: T) => Pence) => pounds(sum(rows, amount))

/** What the papers are written from: the records of the period, and the figures that several papers share. */
interface Pack {
  records: BusinessRecords
  input: PackInput
  from: BusinessDate
  to: BusinessDate
  isInside: Inside
  names: ReadonlyMap<string, string>
  costs: readonly Expense[]
  wages: readonly WorkerPayment[]
  work: readonly Worked[]
  workRows: readonly WorkEntry[]
  controls: ReturnType<typeof period>
  originals: ReturnType<typeof exportPack> | undefined
}

/** Every paper by its name, in the order in which the archive lists them. Nothing is written where a paper answers with nothing. */
const PAPERS: Readonly<Record<string, (pack: Pack) => string | undefined>> = {
  'invoices.csv': invoices,
  'invoice-lines.csv': invoiceLines,
  'payments.csv': payments,
  'expenses.csv': expenses,
  'worker-hours.csv': hours,
  'worker-hours-totals.csv': hourTotals,
  'bank-income.csv': bankIncome,
  'bank-reconciliation.json': pack => json(bankLineage(pack)),
  'audit-events.json': ({ records }) => json(auditEvents(records)),
  'RAW-FORENSIC-AUDIT-SENSITIVE.json': rawAudit,
  'ACCOUNTANT-SUMMARY.txt': controlSummary,
  'worker-hours-review.csv': hoursToReview,
  'worker-payments.csv': workerPayments,
  'invoice-adjustments.csv': adjustments,
  'FINANCIAL-CONTROLS.json': ({ controls }) => json(controls),
  'RULES-AND-SOURCES.json': ({ controls }) => json(controls.rules),
  'VAT-working-paper.csv': vatPaper,
  'READ-ME-ACCOUNTANT.txt': readMe,
}

export function pack(records: BusinessRecords, input: PackInput, user?: User): PackFiles {
  const { from, to } = input
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid export period.')
  const isInside: Inside = ({ date }) => from <= date && date <= to
  const view = canonical(records)
  const own = byWorker(view)
  const work = records.workers.map(worker => ({ worker, ...entries(records, worker.id, from, to, own(worker.id)) }))
  const all: Pack = {
    records,
    input,
    from,
    to,
    isInside,
    names: new Map(records.workers.map(({ id, name }) => [id, name])),
    costs: records.expenses.filter(expense => isCost(records, expense, isInside)),
    wages: records.workerPayments.filter(isInside),
    work,
    workRows: work.flatMap(({ rows }) => rows),
    controls: period(records, { from, to, basis: input.basis }),
    originals: input.receipts && records.sourceDocuments?.length ? exportPack(records, { from, to }, user) : undefined,
  }

  const files: PackFiles = {}
  for (const [name, write] of Object.entries(PAPERS)) {
    const paper = write(all)
    if (paper !== undefined) files[name] = paper
  }
  // One of the same name takes the general one's place.
  if (records.tax.businessType === 'sole') Object.assign(files, soleFiles(records, { from, to, includePrivate: input.includePrivate }))
  // An expense from a bank statement carries the whole statement, and not everybody who may have the figures may read that.
  const barred = new Set(records.sourceDocuments?.filter(({ kind }) => !allowed(user, kind)).map(({ id }) => id))
  for (const { id, attachment, sourceDocumentId = '' } of input.receipts ? all.costs : []) {
    if (!attachment || barred.has(sourceDocumentId)) continue
    const { type, data } = attachment
    const [name, content] = fileOrNote(`receipts/${pathId(id)}.${ending(type)}`, () => decode(data, LIMITS.receipt))
    files[name] = content
  }
  for (const [name, file] of Object.entries(all.originals?.files ?? {})) files[`source-documents/${name}`] = file
  return files
}

const ending = (type: string) =>
  type === 'application/pdf' ? 'pdf' : type === 'image/jpeg' ? 'jpg' : pathId(type.slice(type.indexOf('/') + 1))

/** Records also come from other computers, and what they call themselves becomes a path on the accountant's. */
const pathId = (id: string) => id.replaceAll(/[^\w-]/g, '_')

// ---- Costs

/** With cash VAT accounting a purchase counts when it is paid. */
const isPurchase = ({ tax }: BusinessRecords, expense: Expense, isInside: Inside) =>
  isInside({ date: tax.vatBasis === 'cash' ? (paidOn(expense) ?? '') : expense.date })

const isCost = (records: BusinessRecords, expense: Expense, isInside: Inside) =>
  isPurchase(records, expense, isInside) ||
  (records.tax.vatBasis !== 'cash' && records.tax.businessType === 'sole' && isInside({ date: expense.paidDate || expense.date }))

function expenses({ costs }: Pack) {
  return csv([
    ['Date', 'Description', 'Category', 'Gross GBP', 'VAT GBP', 'Net GBP', 'VAT eligible', 'Receipt filename', 'Payment date'],
    ...costs.map(({ date, description, category, amount, vat, vatEligible, attachment, paidDate }) => [
      date,
      description,
      category,
      pounds(amount),
      pounds(vat),
      pounds(amount - vat),
      vatEligible === true ? 'Review eligible' : 'Not claimed',
      attachment?.name ?? '',
      paidDate ?? '',
    ]),
  ])
}

// ---- Invoices

const invoicesOf = ({ records, isInside }: Pack) =>
  records.documents.filter(document => isIssuedInvoice(document) && isInside(original(document)))

function invoices(pack: Pack) {
  const { input, names } = pack
  const day = today()
  return csv([
    [
      'Number',
      'Client',
      'Document date',
      'Tax point',
      'Due',
      'Net GBP',
      'VAT GBP',
      'Total GBP',
      'Balance GBP',
      'SMTP accepted UTC',
      'Manually sent UTC',
      'Schedule state',
      'Private worker allocation',
      'Current status',
      'Revision',
      'Current net GBP',
      'Current VAT GBP',
      'Current total GBP',
    ],
    ...invoicesOf(pack).map(document => {
      const first = original(document)
      const who = input.includePrivate ? (first.workerIds ?? []).map(id => names.get(id) ?? '').join('; ') : ''
      return [
        first.number ?? '',
        first.client.name,
        first.date,
        first.supply,
        first.due,
        ...[first.net, first.vat, first.total, balance(document, day)].map(pounds),
        document.sentAt ?? '',
        document.manualSentAt ?? '',
        document.emailSchedule?.status ?? '',
        who,
        status(document, day),
        document.revision ?? 0,
        ...[document.net, document.vat, document.total].map(pounds),
      ]
    }),
  ])
}

function invoiceLines(pack: Pack) {
  return csv([
    ['Number', 'Description', 'Quantity', 'Unit', 'Price GBP', 'VAT rate', 'Net GBP', 'VAT GBP'],
    ...invoicesOf(pack).flatMap(document => {
      const { number, lines } = original(document)
      return lines.map(({ description, quantity, unit, pricePence, vat, net, tax }): Cell[] => [
        number ?? '',
        description,
        quantity,
        unit,
        pounds(pricePence),
        vat,
        pounds(net),
        pounds(tax),
      ])
    }),
  ])
}

function payments({ records, isInside }: Pack) {
  return csv([
    ['Invoice', 'Client', 'Payment date', 'Amount GBP', 'Method', 'Notes'],
    ...incomeEvents(records).flatMap(event => {
      const client = 'client' in event ? event.client.name : 'description' in event ? event.description : ''
      return event.payments
        .filter(isInside)
        .map(({ date, amount, method, note }) => [
          event.number ?? '',
          client || 'Direct bank income',
          date,
          pounds(amount),
          method ?? '',
          note ?? '',
        ])
    }),
  ])
}

function adjustments({ records, isInside }: Pack) {
  return csv([
    ['Invoice', 'Adjustment', 'Date', 'Reason', 'Net delta GBP', 'VAT delta GBP', 'Total delta GBP'],
    ...records.documents
      .filter(({ deletedAt, purgedAt }) => !deletedAt && !purgedAt)
      .flatMap(document =>
        (document.financialAdjustments ?? [])
          .filter(isInside)
          .map(({ number, date, reason, net, vat, total }) => [
            document.number ?? '',
            number,
            date,
            reason ?? '',
            ...[net, vat, total].map(pounds),
          ]),
      ),
  ])
}

// ---- Work

function hours({ records, workRows, names }: Pack) {
  const sites = new Map(records.jobs.map(({ id, name }) => [id, name]))
  const notes = new Map(records.timesheets.map(({ id, notes }) => [id, notes]))
  return csv([
    [
      'Worker',
      'Date',
      'Hours',
      'Rate GBP',
      'Work amount GBP',
      'Site',
      'Notes',
      'Work entry ID',
      'Origin ID',
      'Source',
      'Invoice',
      'Approval / review',
      'Worker ID',
    ],
    ...workRows.map(row => [
      names.get(row.workerId) ?? '',
      row.date,
      row.hours,
      pounds(row.rate),
      pounds(row.amount),
      sites.get(row.jobId) ?? '',
      notes.get(row.sourceId) || row.description,
      row.workEntryId,
      row.originId,
      row.source,
      row.number ?? '',
      row.needsReview ? 'Needs review' : row.approvalState,
      row.workerId,
    ]),
  ])
}

type Worked = ReturnType<typeof entries> & { worker: { id: string; name: string } }

function hourTotals({ workRows: all, work }: Pack) {
  const from = (rows: readonly WorkEntry[], kind: string) =>
    rows.filter(({ sourceRefs }) => sourceRefs.some(({ source }) => source === kind)).length
  const sources = (rows: readonly WorkEntry[]) => [from(rows, 'timesheet'), from(rows, 'invoice')]
  const hours = work.reduce((sum, { totalHours }) => sum + Math.round(totalHours * 1000), 0) / 1000
  return csv([
    [
      'Scope',
      'Total hours',
      'Total gross work cost GBP',
      'Manual source count',
      'Invoice source count',
      'Needs review entries',
      'Worker ID',
    ],
    ['ALL', hours, total(all, ({ amount }) => amount), ...sources(all), all.filter(({ needsReview }) => needsReview).length, ''],
    ...work.map(({ worker, totalHours, totalGross, rows, needsReview }) => [
      worker.name,
      totalHours,
      pounds(totalGross),
      ...sources(rows),
      needsReview,
      worker.id,
    ]),
  ])
}

function hoursToReview({ work }: Pack) {
  return csv([
    ['Worker', 'Work entry ID', 'Origin ID', 'Review state', 'Excluded hours', 'Excluded gross GBP'],
    ...work.flatMap(({ worker, excluded }) =>
      excluded.map(row => [worker.name, row.workEntryId, row.originId, row.approvalState, row.hours, pounds(row.amount)]),
    ),
  ])
}

function workerPayments({ wages, names }: Pack) {
  return csv([
    ['Worker', 'Date', 'Actual net payment GBP', 'Total company cost GBP', 'Reference', 'Notes', 'Worker ID'],
    ...wages.map(({ workerId, date, amount, companyCost, reference, notes }) => [
      names.get(workerId) ?? '',
      date,
      pounds(amount),
      pounds(companyCost),
      reference,
      notes,
      workerId,
    ]),
  ])
}

// ---- Bank and activity

function bankIncome({ records, isInside }: Pack) {
  return csv([
    ['Record', 'Date', 'Description', 'Gross GBP', 'VAT GBP', 'Net GBP', 'State', 'Tax review', 'Bank transaction', 'Import session'],
    ...records.bankIncome
      .filter(isInside)
      .map(({ id, date, description, amount, vat, net, state, taxReview, bankOrigin }) => [
        id,
        date,
        description,
        ...[amount, vat, net].map(pounds),
        state,
        taxReview ? 'Needs review' : 'Reviewed',
        bankOrigin?.transactionId ?? '',
        bankOrigin?.sessionId ?? '',
      ]),
  ])
}

/** From which statements the period's payments came, and what was made of them. */
function bankLineage({ records, from, to, isInside }: Pack) {
  const transactions = records.bankTransactions.filter(isInside)
  const ids = new Set(transactions.map(({ id }) => id))
  const accounts = new Set(transactions.map(({ accountId }) => accountId))
  const sessions = new Set(transactions.flatMap(({ sources }) => sources.map(({ sessionId }) => sessionId)))
  const isOfThese = ({ transactionId, bankOrigin }: { transactionId?: string; bankOrigin?: { transactionId: string } }) =>
    ids.has(transactionId ?? '') || ids.has(bankOrigin?.transactionId ?? '')
  return {
    note: 'Selected-period source lineage only. Raw statement originals and bank rules are excluded. Held deposits need VAT tax-point review.',
    from,
    to,
    accounts: records.bankAccounts.filter(({ id }) => accounts.has(id)),
    sessions: records.bankSessions
      .filter(({ id }) => sessions.has(id))
      .map(session => ({ ...omit(session, 'totals'), rows: session.rows.filter(({ transactionId }) => ids.has(transactionId)) })),
    transactions,
    actions: records.bankActions.filter(({ transactionId }) => ids.has(transactionId)),
    credits: records.bankCredits.filter(isOfThese),
    classifications: records.bankClassifications.filter(isOfThese),
  }
}

const auditEvents = ({ auditVersion, activity }: BusinessRecords) => ({
  auditVersion,
  exportedAt: now().toISOString(),
  note: 'Complete retained audit chain, including events outside the selected business-data period. Local actor placeholders; not independently signed.',
  events: Array.from(allEntries(activity), ({ id, at, date, action, entityType, entityId, actor, reason, hash, previousHash }) => ({
    id,
    at,
    date,
    action,
    entityType,
    entityId,
    actor,
    reason,
    hash,
    previousHash,
    validationStatus: 'Local retained chain; verify against source',
  })),
})

function rawAudit({ records, input }: Pack) {
  if (!input.rawAudit) return undefined
  const warning = 'May contain private snapshots and binary assets. Unencrypted forensic export.'
  return json({ warning, events: [...allEntries(records.activity)] })
}

// ---- Papers

function controlSummary({ records, from, to, controls, costs, workRows, wages, originals }: Pack) {
  const { company } = records
  const { invoiceControls: invoiced, profit } = controls
  const old = oldInvoicesRemark(records, { from, to })
  return lines([
    'ZRN Pane accountant control summary',
    `Company: ${company.name}`,
    `Period: ${from} to ${to}`,
    `Invoice count: ${invoiced.count}`,
    `Invoiced net GBP: ${pounds(invoiced.net)}`,
    `Invoiced VAT GBP: ${pounds(invoiced.vat)}`,
    `Invoiced gross GBP: ${pounds(invoiced.invoiced)}`,
    `Received gross GBP: ${pounds(invoiced.received)}`,
    `Outstanding gross at period end GBP: ${pounds(invoiced.outstanding)}`,
    `Expense records: ${costs.length}`,
    `Expense gross less eligible input VAT GBP: ${total(costs, cost => netCost(cost, company))}`,
    `Expenses VAT GBP: ${total(costs, ({ vat }) => vat)}`,
    `Expenses gross GBP: ${total(costs, ({ amount }) => amount)}`,
    `Worker entries: ${workRows.length}`,
    `Recorded gross worker cost GBP: ${total(workRows, ({ amount }) => amount)}`,
    `Worker actual payment records: ${wages.length}`,
    `Worker review items: ${workRows.filter(({ needsReview }) => needsReview).length}`,
    `Credit impact GBP: ${pounds(invoiced.credits)}`,
    'VAT working paper: incomplete; review unmodelled boxes and evidence.',
    'Empty CSV sections contain headers and zero records. Compact audit is the default; raw snapshots require opt-in. Invoice totals include original events plus dated adjustments; do not add current revised totals twice.',
    'Bank direct income is separate in bank-income.csv. These invoice control totals exclude direct bank income. Not a tax return.',
    '',
    `Selected profit basis: ${controls.basis}`,
    `Recorded revenue ex VAT GBP: ${pounds(profit.revenue)}`,
    `Eligible recorded costs GBP: ${pounds(profit.expenses)}`,
    `Recorded worker company cost GBP: ${pounds(profit.labour)}`,
    `Profit estimate before tax GBP: ${pounds(profit.profit)}`,
    `Rules version: ${controls.rules.version}`,
    'Use FINANCIAL-CONTROLS.json for exact-pence controls and method notes. Proposals, forecasts and Trash are excluded. Invoice-control totals exclude direct bank income; profit controls include it.',
    ...(records.tax.businessType === 'sole'
      ? [
          'The profit for Income Tax is in SOLE-SELECTED-PERIOD.csv. It can differ from the estimate above: it also deducts mileage and home claims, and of the expenses only those reviewed as allowable.',
        ]
      : []),
    ...(originals ? [`Source originals: ${originals.count}; unfilled: ${originals.unfilled} (excluded from accounting totals).`] : []),
    ...(old ? [old] : []),
  ])
}

function vatPaper({ records, from, to, controls: { vat }, isInside }: Pack) {
  const purchases = records.expenses.filter(expense => isPurchase(records, expense, isInside))
  const missing = 'Not modelled — accountant input required'
  return csv([
    ['UK VAT box', 'Description', 'Recorded estimate GBP', 'Status'],
    [1, 'VAT on recorded sales', pounds(vat.output), `Review actual VAT tax points and scope${oldVatRemark(records, from, to)}`],
    [2, 'VAT on qualifying NI/EU acquisitions', '', missing],
    [3, 'Total VAT due boxes 1 + 2', '', 'Not complete without box 2'],
    [4, 'Eligible recorded input VAT', pounds(vat.input), 'Review invoices and reclaim eligibility'],
    [5, 'Net VAT due / repayable', '', 'Not complete without boxes 2 and 3'],
    [6, 'Recorded sales excluding VAT', pounds(vat.salesNet), 'Review all required supplies'],
    // Without any VAT, reclaimed or not: so the return wants it.
    [7, 'Recorded purchases excluding VAT', total(purchases, ({ amount, vat }) => amount - vat), 'Excludes payroll; review scope'],
    [8, 'Qualifying NI/EU goods supplies', '', missing],
    [9, 'Qualifying NI/EU goods acquisitions', '', missing],
  ])
}

function readMe({ records: { company, tax }, from, to }: Pack) {
  return lines([
    'ZRN Pane — ACCOUNTANT HANDOVER',
    `Company: ${company.name}`,
    `Period: ${from} to ${to}`,
    'Currency: GBP',
    `VAT basis: ${tax.vatBasis}`,
    '',
    'This is an exported working-data pack, NOT a tax return, HMRC-approved form or filing. No submission is made to HMRC. Review VAT evidence, tax points, completeness, deductibility, payroll and statutory records before filing. VAT boxes that are not modelled are deliberately left blank, not assumed zero. Income/Corporation Tax, CT600 and PAYE/RTI are not produced here.',
    'Invoice CSV primary amounts and line CSV retain the originally issued amounts. Current status/revision/current amounts are separate columns. Apply invoice-adjustments.csv deltas on their correction dates; do not add deltas to current amounts a second time. Invoice CSV uses document dates; VAT working paper uses recorded tax-point dates for standard basis and received payment dates for cash basis. Expense records are dated as entered; cash-basis purchases must have been paid. worker-hours.csv includes canonical manual and issued-invoice work; shared origins count once. Check worker-hours-totals.csv and any Needs review records. Worker payment records are actual entered payments/costs, not certified payroll deductions. Shared worker revenue is an internal allocation.',
    'Exports and receipt files are NOT encrypted. Store and transfer this pack securely. Receipts are included only if explicitly selected.',
    `${makersNotice} · ${website}`,
  ])
}
