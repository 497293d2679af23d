// A sole trader's workspace: what comes in, what goes out, and what may belong to the tax office.
import {
  B,
  type ButtonOptions,
  card,
  check,
  type Column,
  choices,
  empty,
  field,
  fold,
  folds,
  grid,
  headline,
  items,
  M,
  notice,
  pill,
  select,
  statCards,
  submit,
  sums,
  table,
  twoLines,
} from '../../shared/builders.ts'
import { add, taxPeriod, today } from '../../shared/business-date.ts'
import { render } from '../../shared/charts.ts'
import { expensePeriodClosed } from '../../shared/closed-periods.ts'
import { type Content, html, type Markup, nothing } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import type { BusinessDate, SoleEntry } from '../../shared/records.ts'
import { REGIONS } from '../../shared/records/preferences.ts'
import { ALL_FIGURES, type Permission } from '../../shared/rights.ts'
import { isReversed } from '../../shared/cost-review.ts'
import { type ClaimRow, hasTax, type SoleReport, type SoleReports } from '../../shared/tax-figures.ts'
import { KNOWN, MTD, NAMED } from '../../shared/tax-year.ts'
import type { Text } from '../../shared/texts/index.ts'
import { dayRefused } from '../common/closed-period.ts'
import { isMeant } from '../common/last-year.ts'
import { mayBegin } from '../common/may-begin.ts'
import { announced, january, lacksProfit, nextTax, paidAhead } from '../common/next-tax.ts'
import { changePaid } from '../common/sole-expense-fields.ts'
import { beforeVatChange } from '../common/vat-method.ts'
import type { Actions, Fields, Forms, FormValues, Lists, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import { dialogs, KINDS } from './sole-records.ts'

const taxYear = (year: number) => taxPeriod(`${year}-12-31`).label

/** The tax year that is shown, once somebody has chosen one; until then the present one. */
let year: number | undefined

type Report = SoleReports[number]
const reportsOf = ({ state }: Pick<UxContext, 'state'>): Report[] => Object.values(state.soleReports ?? {})

const mayEdit = ({ allowed }: UxContext) => allowed('tax.view') && allowed('tax.manage')
const reportOf = (ux: UxContext) => {
  const wanted = year ?? taxPeriod().year
  const reports = reportsOf(ux)
  return reports.find(report => report.year === wanted) ?? reports.at(-1)
}

/** Whoever catches up on another year chooses the day: with today's, a record would count in this one, and not be seen there. */
const isPresent = (ux: UxContext) => reportOf(ux)?.year === taxPeriod().year

// ---- The page

export function page(ux: UxContext): Markup {
  const { T, D, allowed, head } = ux
  if (D().tax.businessType !== 'sole') {
    return html`${head(T('Sole trader'), T('A separate workspace for UK self-employment.'))}${empty(
      T('Sole trader'),
      T(
        'Choose Sole trader in Settings → My business, then save your legal name and business address. Limited company records are kept as they are.',
      ),
      allowed('settings.manage') && B('nav', T('Open business settings'), { class: 'primary', 'data-view': 'settings' }),
    )}`
  }
  const report = reportOf(ux)
  if (!report) {
    return notice(T('These tax tools are UK-only. Choose United Kingdom in tax settings to use the sole-trader workspace.'), { warm: true })
  }
  return html`${head(T('Your self-employed workspace'), T('Invoices, everyday records and an explained personal tax estimate.'))}
    ${nextDue(ux, report)}
    ${toolbar(ux, report)}
    ${warnings(ux, report)}
    ${daily(ux)}
    ${statCards(
      [
        [T('Business income'), M(report.turnover)],
        [T('Reviewed allowable costs'), M(report.costs)],
        [T('Recorded profit / loss'), M(report.profit)],
        ...(hasTax(report) ? [[T('Annual tax estimate'), M(report.totalTax)] as const] : []),
      ],
      { sum: true },
    )}
    ${leftOut(ux, report)}
    ${hasTax(report) ? [html`<div class="beside">${numbers(ux, report)}${personalTax(ux, report)}</div>`, payments(ux, report)] : numbers(ux, report)}
    ${folds(
      fold(T('Review expenses and business use'), expenses(ux, report), { value: `· ${report.expenseRows.length}` }),
      fold(T('Self-employed records'), records(ux, report), { value: `· ${report.entries.length}` }),
      fold(T('Profile, accounting method and MTD check'), profile(ux, report)),
    )}
    ${hasTax(report) && accountant(ux, report)}`
}

/** What the figures above don't contain. */
function leftOut(ux: UxContext, report: Report): Markup | false {
  const unreviewed =
    report.reviewCount > 0 &&
    ux.T('{count} expense(s) need review and are excluded from the deduction. Review them below so profit is not overstated.', {
      count: report.reviewCount,
    })
  const twice = vehicleTwice(ux, report)
  const earlier = earlierProfit(ux, report)
  const told = [unreviewed, twice, earlier, oldMoney(ux, report)].filter(Boolean)
  return (
    told.length > 0 &&
    notice(
      told.map(text => html`<div>${text}</div>`),
      { warm: Boolean(unreviewed || twice || earlier) },
    )
  )
}

/**
 * The first day of which anything is recorded here, unless a year has hardly begun by then. Old invoices don't count: neither costs nor
 * what a shop sells over the counter come with them.
 */
function lateBegin(ux: UxContext, { from }: SoleReport): BusinessDate | undefined {
  const rows = reportsOf(ux).flatMap(({ invoiceRows, expenseRows, entries }) => [...invoiceRows, ...expenseRows, ...entries])
  const first = rows.reduce((first, { date }) => (date < first ? date : first), rows[0]?.date ?? from)
  return first > add(from, 31) ? first : undefined
}

/** The tax bill is for the whole year, also for whoever went on in a new business, as for VAT, or began to use the program in the middle. */
function earlierProfit(ux: UxContext, report: Report): string | false {
  const { T, day, state } = ux
  // Some have entered it as an adjustment.
  if (!hasTax(report) || report.plan.otherTradingProfit > 0 || report.plan.adjustment > 0) return false
  const begin = lacksProfit(ux, report) ? state.businessLifecycle.effectiveDate : lateBegin(ux, report)
  if (!begin) return false
  return T(
    'The records here begin on {day}. If you were already self-employed in {year}, enter the profit from before below, under “{section}”, as “{field}”: the tax shown leaves it out.',
    {
      day: day(begin),
      year: taxYear(report.year),
      section: T('Other income, credits and deduction settings'),
      field: T('Profit from other self-employed trades £'),
    },
  )
}

/** The rate for a mile contains the fuel: somebody who also keeps those receipts would deduct it twice. */
function vehicleTwice({ T }: UxContext, report: Report): string | false {
  const { categories, mileageTotal } = report
  const costs = categories['vehicle'] ?? 0
  if (!hasTax(report) || report.plan.method === 'allowance' || mileageTotal === 0 || costs === 0) return false
  return T(
    'Mileage and {amount} of actual vehicle costs are both deducted. If they are for the same vehicle, set those costs to “{treatment}” below, under “{review}”.',
    { amount: M(costs), treatment: T('Personal / non-deductible'), review: T('Review expenses and business use') },
  )
}

/** Tax may be owed on what old invoices brought, or on what they charged: no figure here contains it. */
function oldMoney(ux: UxContext, report: Report): string {
  const { T, D } = ux
  const { basis, from, to } = report
  // What came before the records begin belongs to the profit from before, which is asked for as a whole.
  const since = (hasTax(report) && lateBegin(ux, report)) || report.from
  const old = D().historicalReceivables?.filter(({ paymentIssuedInvoiceId }) => !paymentIssuedInvoiceId) ?? []
  const within = (date: BusinessDate, first = since) => date >= first && date <= to
  const settled = old.filter(({ openingPence, issuedOn }) => openingPence !== null && within(issuedOn))
  const received =
    sum(
      old.flatMap(({ payments }) => payments).filter(({ date }) => within(date)),
      ({ amountPence }) => amountPence,
    ) +
    // Paid before it was imported: no payment tells when, but hardly in another year.
    sum(settled, ({ originalPence, openingPence }) => originalPence - (openingPence ?? 0))
  const unknown = sum(
    old.filter(({ outstandingPence, issuedOn }) => outstandingPence === null && within(issuedOn, from)),
    ({ originalPence }) => originalPence,
  )
  const billed = sum(
    old.filter(({ issuedOn }) => within(issuedOn)),
    ({ originalPence }) => originalPence,
  )
  const missing: string[] = []
  if (basis === 'cash') {
    if (received > 0) missing.push(T('{amount} received on old invoices is not in these figures.', { amount: M(received) }))
    if (unknown > 0)
      missing.push(
        T('Old invoices of this tax year with unknown payment status: {amount}. What you received on them is not in these figures.', {
          amount: M(unknown),
        }),
      )
  } else if (billed > 0) missing.push(T('Old invoices of this tax year: {amount}. They are not in these figures.', { amount: M(billed) }))
  if (missing.length > 0 && hasTax(report)) {
    const place = { section: T('Other income, credits and deduction settings'), field: T('Accountant adjustment') }
    missing.push(T('Unless you have paid tax on this money before, enter it below, under “{section}”, as “{field}”.', place))
    if (D().company.vatRegistered) missing.push(T('Leave out the VAT: it is not your income.'))
  }
  return missing.join(' ')
}

function toolbar(ux: UxContext, { basis, year }: Report): Markup {
  const { T, D } = ux
  const years = choices(
    reportsOf(ux).map(({ year }) => [year, taxYear(year)]),
    year,
  )
  return html`<div class="row">
    ${pill(T('Sole trader'), 'blue')}
    ${pill(T(basis === 'cash' ? 'Cash basis · paid money' : 'Traditional · earned income'))}
    <span class="muted">${T(D().tax.region as Text)} · ${T(D().company.vatRegistered ? 'VAT registered' : 'Not VAT registered')}</span>
    <label class="row push"><small>${T('Tax year · 6 April–5 April')}</small><select name="soleYear">${years}</select></label>
  </div>`
}

function warnings(ux: UxContext, report: Report): Markup {
  const { T, day, D, allowed } = ux
  const setUp = allowed('settings.manage') && B('nav', T('Set up business'), { class: 'small', 'data-view': 'settings' })
  const { last } = NAMED
  const late =
    today() > KNOWN.to &&
    notice(
      hasTax(report)
        ? T('Tax rules after 5 April {last} need a new verified update. These estimates cover the selected supported year only.', { last })
        : `${T('These figures go up to {day}. For later dates, update ZRN Pane.', { day: day(KNOWN.to) })} ${T('Until then everything you record is kept. Income and costs still count; tax, mileage and working from home are worked out after the update.')}`,
      { warm: true },
    )
  const nameless =
    !D().company.soleTraderName && notice(T('Add your legal name before issuing a sole-trader invoice.'), { warm: true, buttons: setUp })
  return html`${late}${nameless}`
}

/** Nobody has entered it, so whoever has paid another amount must learn of it. What was due before the program was used isn't known here. */
function assumedPaid(ux: UxContext, report: SoleReport): Content {
  const { T, state } = ux
  const { year, plan, balance } = report
  const amount = paidAhead(ux, report)
  const before = state.soleReports?.[year - 1]
  const isKnown = plan.paymentsPaid > 0 || plan.nonePaid || before?.turnover || before?.costs
  const isUnknown = amount === 0 && !isKnown && balance > 0
  if (amount === 0 && !isUnknown) return false
  const said = isUnknown
    ? 'If you have paid part of the tax for {year} in advance, enter it under “{section}”: it is not deducted yet.'
    : 'The January payment assumes {amount} paid in advance for {year}. If it is another amount, enter it under “{section}”.'
  const section = T('Other income, credits and deduction settings')
  return html`<small>${T(said, { amount: M(amount), year: taxYear(year), section })}</small>`
}

/** What somebody comes for in January. It belongs to an earlier year than the one that is shown. */
function nextDue(ux: UxContext, shown: Report): Content {
  const { T, day } = ux
  const next = nextTax(ux)
  if (!next) return false
  const { report, date, amount, ahead, isBlank, traded } = next
  const year = taxYear(report.year)
  const unknown =
    date === report.deadlines.july
      ? 'No income or costs of {year} are recorded here, so the amount is not known. Your HMRC statement shows whether a payment on account is due by this day.'
      : 'No income or costs of {year} are recorded here, so the amount is not known. If you traded then, your return is due by this day.'
  // Nought would say that nothing is owed.
  return html`<div class="stack tight">${headline([
    [html`${T('Next due, for the tax year {year}', { year })} ${date < today() && pill(T('Overdue'), 'red')}`, day(date)],
    ...(isBlank ? [] : [[T('About @amount'), M(amount)] as const]),
  ])}
    ${isBlank && html`<small>${T(unknown, { year })}</small>`}
    ${ahead > 0 && html`<small>${T('Of this, {amount} is paid in advance for the next tax year.', { amount: M(ahead) })}</small>`}
    ${!isBlank && date === report.deadlines.online && assumedPaid(ux, report)}
    ${
      traded &&
      report.year !== shown.year &&
      html`<div class="row"><span>${T('The figures below are for {year}.', { year: taxYear(shown.year) })}</span>${B('x-sole-year', T('Show {year}', { year }), { class: 'small', id: String(report.year) })}</div>`
    }</div>`
}

/** Buttons that this user has the right for. */
const button = (right: Permission | boolean, action: string, label: string, options: ButtonOptions, { allowed }: UxContext) =>
  (typeof right === 'boolean' ? right : allowed(right)) && B(action, label, options)

function daily(ux: UxContext): Markup {
  const { T } = ux
  const edit = mayEdit(ux)
  const entry = (kind: SoleEntry['kind'], label: Text, options: ButtonOptions = {}) =>
    button(edit, 'x-sole-entry', T(label), { id: kind, ...options }, ux)
  return card(html`<small class="eyebrow">${T('DAILY ACTIONS')}</small><div class="row">
      ${button(mayBegin(ux), 'new-document', T('Invoice'), { class: 'primary', icon: 'add', 'data-kind': 'invoice' }, ux)}
      ${button('expenses.manage', 'new-expense', T('Expense / receipt'), { icon: 'add', ...(!isPresent(ux) && { id: 'undated' }) }, ux)}
      ${entry('income', 'Income without invoice', { icon: 'add' })}
      ${entry('drawings', 'Money for yourself')}
    </div>
    <small>${T('Invoice payments: record them against the invoice. Use “Income without invoice” only for sales not already in your invoices. Money you take for yourself never reduces taxable profit.')}</small>
    ${
      edit &&
      fold(
        T('Mileage, home working and your own funding'),
        html`<div class="row">${entry('mileage', 'Add business mileage')}${entry('home', 'Home flat-rate claim')}${entry('capital', 'Add your own money')}</div>`,
      )
    }`)
}

/** Where whoever is VAT registered finds what the next return needs. */
export const quarterlyVat = ({ T, D }: UxContext): Content =>
  D().company.vatRegistered &&
  html`<small>${T('For the VAT of a quarter, open “{reports}”, choose “{vat}” and enter the first and the last day under “{period}”.', {
    reports: T('Charts & reports'),
    vat: T('VAT to pay / credit'),
    period: T('Period and appearance'),
  })} ${T('VAT is not worked out here for the Flat Rate Scheme.')}</small>`

function numbers(ux: UxContext, report: Report): Markup {
  const { T, locale } = ux
  const rows = [
    { label: T('Income'), value: report.turnover },
    { label: T('Costs'), value: report.costs },
    { label: T('Profit / loss'), value: report.profit },
  ]
  return card(
    html`${sums([
      [T('Invoice income · based on selected method'), M(report.invoiceIncome)],
      [T('Other business sales'), M(report.manualIncome)],
      [T('Reviewed expenses · business portion'), M(report.ordinary)],
      [T('Recorded staff costs'), M(report.staff)],
      ...(hasTax(report) ? [[T('Mileage / home flat-rate claims'), `${M(report.mileageTotal)} / ${M(report.homeTotal)}`] as const] : []),
      [T('Money for yourself / your own funding · excluded from profit'), `${M(report.drawings)} / ${M(report.capital)}`],
    ])}
    ${render({ title: T('Recorded business results'), unit: 'GBP', rows, note: '' }, 'bars', { locale: locale(), translate: T, metric: 'revenue' })}
    <small>${T('Income Tax accounting and VAT accounting are separate settings. Traditional-mode costs use entered expense dates and paid staff costs; unpaid wages, stock, prepayments and basis changes need manual accountant adjustments. Do not record the same staff cost both as an expense and a worker payment.')}</small>
    ${quarterlyVat(ux)}`,
    {
      title: T('Where the numbers come from'),
      buttons: hasTax(report) && button('tax.view', 'x-sole-report', T('Save PDF'), { class: 'small', icon: 'download' }, ux),
    },
  )
}

function personalTax(ux: UxContext, report: SoleReport): Markup {
  const { T } = ux
  return card(
    html`${sums([
      [T('Profit after selected deductions and adjustments'), M(report.adjustedProfit)],
      [T('Personal Allowance used'), M(report.personalAllowance)],
      [T('Income Tax · all entered non-savings income'), M(report.incomeTax)],
      [T('Class 4 National Insurance · all entered trading profit'), M(report.class4)],
      [T('Optional voluntary Class 2'), M(report.class2)],
      [T('Income Tax / NI before recorded credits'), M(report.totalTax), 'main'],
      [T('Remaining balance · negative means possible credit'), M(report.balance), 'main'],
    ])}
    <small>${T(
      report.class2Credited
        ? 'Class 2 is treated as paid at this profit level; no compulsory Class 2 charge added.'
        : 'Low profits: voluntary Class 2 may protect your NI record. Enter eligible weeks only if you choose to pay.',
    )}</small>
    <small>${T('This uses recorded profit for the selected tax year, not an automatic forecast of the rest of the year. Other personal income and other trades must be included below to estimate annual personal tax. Savings, dividends, property profits, student loans, pension relief, loss relief and Class 1/Class 4 annual maxima are not calculated.')}</small>
    ${fold(T('Other income, credits and deduction settings'), mayEdit(ux) ? planForm(ux, report) : planRows(ux, report))}`,
    { title: T('How much to put aside'), buttons: html`<small class="eyebrow">${T('PERSONAL TAX · PLANNING ONLY')}</small>` },
  )
}

function planForm(ux: UxContext, report: SoleReport): Markup {
  const { T } = ux
  const { plan, year } = report
  const amount = (label: Text, name: 'otherIncome' | 'otherTradingProfit' | 'taxWithheld', hint?: string) =>
    field(T(label), name, { type: 'number', value: plan[name] / 100, wide: true, hint })
  return html`<form data-form="x-sole-plan">
    <input type="hidden" name="year" value="${year}">
    ${grid(
      amount('Other employment / pension income £ · annual', 'otherIncome'),
      amount('Profit from other self-employed trades £', 'otherTradingProfit'),
      amount('Tax already deducted £ · PAYE / eligible credits', 'taxWithheld', T('Tax that contractors took off (CIS) belongs here too.')),
      field(T('Self Assessment payments already paid for this year £'), 'paymentsPaid', {
        type: 'number',
        value: plan.paymentsPaid === 0 && !plan.nonePaid ? '' : plan.paymentsPaid / 100,
        wide: true,
        hint: announced(ux, report) > 0 && T('If this is empty, what was due in advance counts as paid. If you paid nothing, enter 0.'),
      }),
      field(T('Accountant adjustment £ · + adds profit / − deducts'), 'adjustment', {
        type: 'number',
        value: plan.adjustment / 100,
        min: -100_000_000,
        wide: true,
      }),
      field(T('Optional voluntary Class 2 weeks · 0–53'), 'voluntaryWeeks', {
        type: 'number',
        value: plan.voluntaryWeeks,
        max: 53,
        step: 1,
        wide: true,
      }),
    )}
    ${select(
      T('Deduction method'),
      'method',
      [
        ['expenses', T('Reviewed expenses')],
        ['allowance', T('£1,000 trading allowance instead of expenses')],
      ],
      plan.method,
    )}
    ${check(T('If choosing the trading allowance, I checked eligibility and have no other trades using this allowance. It is not added to expenses.'), 'allowanceEligible', { checked: plan.allowanceEligible })}
    <small>${T('The £1,000 allowance is shared across your trades. It may not apply to income from your employer, connected company/partnership. If unsure use reviewed expenses and ask your accountant. Losses are shown but not offset against other income here.')}</small>
    <div class="row">${submit(T('Save and recalculate'), { class: '' })}</div>
  </form>`
}

const planRows = ({ T }: UxContext, { plan }: SoleReport) =>
  sums([
    [T('Other employment / pension income'), M(plan.otherIncome)],
    [T('Profit from other trades'), M(plan.otherTradingProfit)],
    [T('Tax already deducted'), M(plan.taxWithheld)],
    [T('Payments already paid'), M(plan.paymentsPaid)],
    [T('Accountant adjustment'), M(plan.adjustment)],
  ])

function payments(ux: UxContext, report: SoleReport): Markup {
  const { T, day } = ux
  const { deadlines, july } = report
  return card(
    html`${statCards([
      [T('Online return / balancing payment'), day(deadlines.online)],
      [T('Illustrative January balance + next advance'), M(january(ux, report))],
      [html`${T('Illustrative second advance')} · <span class="num">${day(deadlines.july)}</span>`, M(july)],
    ])}
    ${assumedPaid(ux, report)}
    <small>${T('Payments on account are an illustration based on this estimate. Actual notices, prior-year liabilities, tax collected elsewhere and reductions can differ. Check your HMRC statement. New registration if required: 5 October after the tax year. Keep records at least five years after the 31 January filing deadline; late-return exceptions apply.')}</small>`,
    {
      title: T('Dates and payments on account'),
      buttons: button('tax.view', 'x-sole-guide', T('HMRC payment guidance'), { class: 'small', id: 'payments' }, ux),
    },
  )
}

// ---- What lies behind the figures

const TREATMENTS = {
  review: ['Needs review', 'amber'],
  allowable: ['Allowable', 'green'],
  disallowed: ['Not deductible', 'red'],
} as const satisfies Record<ClaimRow['treatment'], readonly [Text, string]>

const expenses = (ux: UxContext, { expenseRows }: Report) =>
  html`<small>${ux.T('Existing expenses start as “Needs review”. Review the business share and paid date; receipts stay attached. Drawings, Income Tax, own NI and loan principal are not business deductions.')}</small>
    ${
      expenseRows.length > 0
        ? ux.list('sole-expense')
        : html`<p class="muted">${ux.T('No paid expenses in this period. Unpaid expenses are excluded under cash basis. Find all expenses on the Expenses page.')}</p>`
    }
    <div class="row">${button('expenses.view', 'nav', ux.T('All expenses'), { class: 'small', 'data-view': 'expenses' }, ux)}</div>`

function drawExpenses(ux: UxContext, rows: readonly ClaimRow[]): Markup {
  const { T, day, D, allowed } = ux
  const reviewable = (id: string) =>
    allowed('expenses.manage') &&
    D().expenses.some(expense => expense.id === id && !isReversed(expense) && !expensePeriodClosed(D(), expense))
  const columns: Column[] = [
    { label: T('Expense') },
    { label: T('Business share'), kind: 'number' },
    { label: T('Treatment') },
    { label: T('Deduction'), kind: 'number' },
    { label: '', kind: 'buttons' },
  ]
  return table(
    T('Review expenses and business use'),
    columns,
    rows.map(({ id, description, date, percent, treatment, claim }) => {
      // What was taken back needs no decision any more.
      const reversed = treatment === 'review' && D().expenses.some(expense => expense.id === id && isReversed(expense))
      const [label, tone] = reversed ? (['Reversed', 'neutral'] as const) : TREATMENTS[treatment]
      return [
        twoLines(description, day(date)),
        `${percent}%`,
        pill(T(label), tone),
        M(claim),
        button(reviewable(id), 'x-sole-review', T('Review @button'), { class: 'small', id, opens: true }, ux),
      ]
    }),
  )
}

const records = (ux: UxContext, { entries }: Report) =>
  entries.length > 0 ? ux.list('sole-entry') : html`<p class="muted">${ux.T('No separate records yet.')}</p>`

function quantity({ T }: UxContext, entry: SoleEntry): string {
  if (entry.kind === 'mileage') return `${entry.miles} mi`
  return entry.kind === 'home' ? T('{hours} h', { hours: entry.hours }) : M(entry.amount)
}
const detail = (entry: SoleEntry) => ('description' in entry && entry.description) || ('vehicle' in entry && entry.vehicle) || entry.note

function drawEntries(ux: UxContext, rows: readonly SoleEntry[]): Markup {
  const { T, day } = ux
  const edit = mayEdit(ux)
  const columns: Column[] = [
    { label: T('Date'), kind: 'date' },
    { label: T('Type / detail') },
    { label: T('Amount / quantity'), kind: 'number' },
    { label: '', kind: 'buttons' },
  ]
  return table(
    T('Self-employed records'),
    columns,
    rows.map(entry => [
      day(entry.date),
      twoLines(T(KINDS[entry.kind]), detail(entry)),
      quantity(ux, entry),
      [
        button(edit, 'x-sole-entry-edit', T('Edit'), { class: 'small', id: entry.id, opens: true }, ux),
        button(edit, 'x-sole-entry-delete', T('Delete'), { class: 'small danger', id: entry.id }, ux),
      ],
    ]),
  )
}

export const lists = {
  'sole-expense': { rows: ux => reportOf(ux)?.expenseRows ?? [], draw: drawExpenses },
  'sole-entry': {
    rows: ux => (reportOf(ux)?.entries ?? []).toSorted((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0)),
    draw: drawEntries,
  },
} satisfies Lists

// ---- Profile

const METHODS = {
  cash: 'Cash basis · income received / expenses paid',
  traditional: 'Traditional · dates earned / billed',
} as const satisfies Record<string, Text>
const VAT_METHODS = { standard: 'Standard · tax-point dates', cash: 'Cash VAT · payment dates' } as const satisfies Record<string, Text>

function profile(ux: UxContext, report: Report): Markup {
  const { T, day, D } = ux
  // The incomes that decide it are the same in each year.
  const start = reportsOf(ux).find(hasTax)?.mtd.start ?? null
  const { vatBasis, region } = D().tax
  const known =
    start === null ? T('Enter earlier qualifying gross income to check the threshold.') : `${T('Possible MTD start: 6 April')} ${start}`
  return html`${
    mayEdit(ux)
      ? settingsForm(ux)
      : html`<p>${T('Accounting method')}: ${T(METHODS[report.basis])} · ${T(region as Text)} · ${T('VAT')}: ${T(VAT_METHODS[vatBasis])}</p>`
  }
    ${notice(html`<b>${known}</b> ${T('ZRN Pane is an offline record/planning tool, not HMRC-connected MTD software. This check is indicative; it does not assess exemptions, registration or submit updates. Use compatible software or your accountant for filing.')}`)}
    ${
      start !== null &&
      hasTax(report) &&
      report.year >= start && [
        html`<h3>${T('Standard cumulative update periods')}</h3>`,
        items(
          report.deadlines.quarters.map(({ from, to, due }) => ({
            main: `${day(from)} → ${day(to)}`,
            end: `${T('Due @update')} ${day(due)}`,
          })),
        ),
      ]
    }
    <div class="row">${button('tax.view', 'x-sole-guide', T('Official MTD guidance'), { class: 'small', id: 'mtd' }, ux)}</div>`
}

function settingsForm(ux: UxContext): Markup {
  const { T, D } = ux
  const { sole, tax } = D()
  const of = (texts: Readonly<Record<string, Text>>) => Object.entries(texts).map(([value, label]) => [value, T(label)] as const)
  const incomes = MTD.map(({ year }) => {
    const income = sole.mtd?.[year]
    return field(`${taxYear(year)} £`, `income${year}`, { type: 'number', value: income == null ? '' : income / 100 })
  })
  return html`<form class="stack" data-form="x-sole-settings">
    ${grid(
      select(T('Income Tax accounting method'), 'basis', of(METHODS), sole.basis, { wide: true }),
      select(
        T('Personal UK tax region'),
        'region',
        REGIONS.map(region => [region, T(region)]),
        tax.region,
      ),
      select(T('VAT accounting method · separate from Income Tax'), 'vatBasis', of(VAT_METHODS), tax.vatBasis, {
        wide: true,
        hint: beforeVatChange(ux),
      }),
      field(T('UTR · optional, private, 10 digits'), 'utr', { type: 'password', value: sole.utr, autocomplete: 'off', wide: true }),
    )}
    <small>${T('UTR is encrypted with your records and never appears on customer invoices. Changing accounting method can require transitional adjustments; ask your accountant first.')}</small>
    <h3>${T('MTD qualifying gross income')}</h3>
    <small>${T('Enter total self-employment + property gross income from the relevant returns, before expenses. This is not your profit. Leave unknown values blank. Check exemptions and HMRC requirements separately.')}</small>
    ${grid(incomes)}
    <div class="row">${submit(T('Save profile and check'), { class: '' })}</div>
  </form>`
}

function accountant(ux: UxContext, { year }: SoleReport): Markup {
  const { T, allowed } = ux
  if (!ALL_FIGURES.every(allowed)) return nothing
  return card(
    html`<p>${T('Export invoices, cash income, expenses with business shares, mileage/home claims, drawings and the personal-tax working paper. Original receipts are optional. The export is readable and unencrypted; keep it secure.')}</p>
      <form data-form="x-sole-accountant">
        <input type="hidden" name="year" value="${year}">
        ${check(T('Include receipt photos / PDFs'), 'receipts')}
        ${check(T('Include private UTR for the accountant'), 'includePrivate')}
        ${check(T('I understand this export contains readable financial records.'), 'confirm', { required: true })}
        ${submit(T('Export accountant pack'), { class: '' })}
      </form>`,
    { title: T('Give the records to your accountant') },
  )
}

// ---- What the shell asks for

export const pages = { sole: { label: 'Sole trader', right: 'tax.view', draw: page } } satisfies Pages

export { dialogs }

export const actions = {
  'x-sole-entry': {
    atOnce: true,
    do(ux, kind) {
      ux.open({ type: 'x-sole-entry', kind, ...(!isPresent(ux) && { given: { date: '' } }) })
    },
  },
  'x-sole-entry-edit': { atOnce: true, do: ({ open }, id) => open({ type: 'x-sole-entry', id }) },
  async 'x-sole-entry-delete'({ T, mutate }, id) {
    const question = T('Delete this record? The tax working paper will change. Invoice records are separate.')
    if (await confirm(question, { yes: T('Delete'), danger: true })) await mutate('sole-entry-delete', { id, confirm: true })
  },
  /** Whoever files a return would otherwise copy the figures of the present year. */
  'x-sole-year': {
    atOnce: true,
    leaves: 'page',
    do(ux, id) {
      year = Number(id)
      if (document.querySelector('[name="soleYear"]')) ux.paint()
      else ux.navigate('sole')
    },
  },
  'x-sole-review': { atOnce: true, do: ({ open }, id) => open({ type: 'x-sole-review', id }) },
  'x-sole-guide': ({ call }, guide) => call('sole-guide-export', guide),
  async 'x-sole-report'(ux) {
    const { year } = reportOf(ux) ?? {}
    if (year && (await ux.call('sole-report-export', { year }))) ux.notify(ux.T('PDF saved'))
  },
} satisfies Actions

const recalculated = (action: 'sole-plan' | 'sole-settings') => async (ux: UxContext, values: FormValues) => {
  await ux.mutate(action, values)
  ux.notify(ux.T('Saved and recalculated'))
}

/** The takings of a day are soon entered twice, and taxed twice then. */
async function isAnother({ T, D, day }: UxContext, { kind, date = '', amount = '' }: FormValues): Promise<boolean> {
  const pence = Math.round(Number(amount) * 100)
  const same = D().sole.entries?.some(entry => entry.kind === 'income' && entry.date === date && entry.amount === pence)
  if (kind !== 'income' || !same) return true
  return confirm(T('Income of {amount} on {day} is already recorded. Record it once more?', { amount: M(pence), day: day(date) }))
}

export const forms = {
  'x-sole-plan': recalculated('sole-plan'),
  'x-sole-settings': recalculated('sole-settings'),
  'x-sole-entry': {
    async send(ux, values) {
      if (!values['id'] && !((await isMeant(ux, values['date'] ?? '', confirm)) && (await isAnother(ux, values)))) return
      await ux.mutate('sole-entry', values)
      ux.close()
    },
    refused: (ux, _failure, form) =>
      dayRefused(ux, form, 'date', 'This record or payment period is closed. Reopen it with a reason first.'),
  },
  'x-sole-review': {
    async send({ mutate, close }, values) {
      await mutate('sole-expense-review', { ...values, taxPaid: 'taxPaid' in values })
      close()
    },
    change: { taxPaid: changePaid },
  },
  'x-sole-accountant': {
    draft: false,
    async send({ call, notify, T }, values) {
      const [receipts = false, includePrivate = false, confirm = false] = ['receipts', 'includePrivate', 'confirm'].map(
        name => name in values,
      )
      const saved = await call('sole-accountant-export', { year: Number(values['year']), receipts, includePrivate, confirm })
      if (saved) notify(T('Accountant pack saved'))
    },
  },
} satisfies Forms

export const change = {
  // Each year has figures of its own in the forms below.
  async soleYear(ux, list) {
    const { value } = list
    if (await ux.mayDrop()) {
      year = Number(value)
      ux.paint()
    } else list.value = String(reportOf(ux)?.year)
  },
} satisfies Fields

export const reset = () => {
  year = undefined
}
