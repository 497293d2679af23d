// Roughly how much tax a company sets aside for a year. A sole trader has a workspace of their own in its place.
import { type Amount, card, check, field, fold, folds, grid, M, notice, outcome, select, submit, sums } from '../../shared/builders.ts'
import { add, addYears, today, yearStart } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { TaxSettings } from '../../shared/records.ts'
import { REGIONS } from '../../shared/records/preferences.ts'
import type { TaxEstimate } from '../../shared/tax-figures.ts'
import { CORPORATION, KNOWN, NAMED, type TaxYear, thisYear } from '../../shared/tax-year.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Forms, Pages, UxContext } from '../context.ts'
import { paint } from '../common/paint.ts'
import { beforeVatChange } from '../common/vat-method.ts'
import * as soleTrader from './sole-trader.ts'

const TYPES = { limited: 'UK limited trading company', sole: 'Sole trader' } as const satisfies Record<string, Text>
const BASES = { standard: 'Standard · tax-point dates', cash: 'Cash accounting · payment dates' } as const satisfies Record<string, Text>

function settings(ux: UxContext): Markup {
  const { T, D, allowed } = ux
  const { country, region, businessType, vatBasis } = D().tax
  const inUK = country === 'GB'
  const of = (texts: Readonly<Record<string, Text>>) => Object.entries(texts).map(([value, label]) => [value, T(label)] as const)
  const place = html`<p>${T('Business country')}: <b>${inUK ? T('United Kingdom') : `${T('Unsupported legacy country')}: ${country}`}</b></p>`
  // Its line already tells the rest to those who can't change it.
  const form =
    allowed('settings.manage') &&
    html`<form class="stack" data-form="x-tax-settings">
      <input type="hidden" name="country" value="GB">
      ${grid(
        select(
          T('UK tax region'),
          'region',
          REGIONS.map(region => [region, T(region)]),
          region,
        ),
        select(T('Business type'), 'businessType', of(TYPES), businessType, { wide: true }),
        select(T('VAT accounting basis'), 'vatBasis', of(BASES), vatBasis, { wide: true, hint: beforeVatChange(ux) }),
      )}
      <div class="row">${submit(T('Save'), { class: '' })}</div>
    </form>`
  return fold(T('Tax settings'), [place, form], {
    open: !inUK,
    value: [T(region as Text), T(TYPES[businessType]), T(BASES[vatBasis])].join(' · '),
  })
}

const { earlier, latest } = NAMED
const percent = (rate: number) => Math.round(rate * 10_000) / 100
const rates = ({ ni }: TaxYear) => ({
  main: percent(ni.main),
  upper: percent(ni.upper),
  employer: percent(ni.employer),
  small: percent(CORPORATION.smallRate),
  large: percent(CORPORATION.mainRate),
})

/** The accounting year that runs today; once the rules for it aren't known, the last one for which they are. */
function accountingYear({ financialYearStart }: { financialYearStart?: string }): { from: string; to: string } {
  const first = financialYearStart || '2000-04-01'
  const latest = add(addYears(KNOWN.to, -1), 1)
  const from = yearStart(first, today() < latest ? today() : latest)
  return { from, to: add(addYears(from, 1), -1) }
}

function page(ux: UxContext): Markup {
  const { T, D, head } = ux
  const { tax, company } = D()
  if (tax.businessType === 'sole') return tax.country === 'GB' ? soleTrader.page(ux) : html`${soleTrader.page(ux)}${folds(settings(ux))}`
  const { from, to } = accountingYear(company)
  const how = fold(T('How to use this'), [
    html`<p>${T('1. Choose your business type and VAT method. 2. Record issued invoices, expenses and worker company costs. 3. Choose your accounting year. 4. Confirm a full year and calculate. Results estimate what to reserve; nothing is submitted to HMRC.')}</p>`,
    html`<p>${T('A limited company accounting year may differ from the personal tax year (6 April–5 April). An incomplete year cannot give a final annual tax figure.')}</p>`,
  ])
  const top = html`${head(T('UK tax planning'), T('Verified years: {earlier} and {latest}. Planning estimates; no tax return or payroll filing.', { earlier, latest }))}
    ${folds(how, settings(ux))}`
  if (tax.country !== 'GB') {
    const why = T(
      'Automatic tax rules are not available for this country. Records remain usable in GBP; no foreign tax calculation is claimed.',
    )
    return html`${top}${notice(why, { warm: true })}`
  }
  return html`${top}
    ${card(
      html`<div class="beside">
        <form data-form="x-tax">
          ${grid(
            field(T('Period start'), 'from', { type: 'date', value: from, required: true }),
            field(T('Period end'), 'to', { type: 'date', value: to, required: true }),
            field(T('Tax adjustments £ · signed'), 'adjustment', { type: 'number', value: 0, min: -100_000_000 }),
            field(T('Other associated companies'), 'associated', { type: 'number', value: 0 }),
          )}
          ${check(T('This is a full 12-month accounting / tax year. I have reviewed deductible costs and VAT evidence.'), 'fullYear', { required: true })}
          <div class="row">${submit(T('Calculate estimate'))}</div>
          ${soleTrader.quarterlyVat(ux)}
        </form>
        <div class="few" data-keep="taxResult" id="taxResult">${outcome()}</div>
      </div>`,
      { title: T('Business tax estimate') },
    )}
    ${card(
      html`<p>${T('Employee NI: {main}% / {upper}%; employer NI: {employer}% above the applicable threshold. Regular holiday: up to 5.6 weeks. Irregular-hours accrual: 12.07%, rounded once per pay period. Corporation Tax: {small}% to {large}% with marginal relief.', rates(thisYear()))}</p>
        <small>${T('Sources and limitations are included in the supplied tax guide. UK calculations do not submit anything to HMRC.')}</small>`,
      { title: T('UK {year}', { year: thisYear().year }) },
    )}`
}

function result({ T, D }: UxContext, estimate: TaxEstimate): Markup {
  const isCompany = 'cashRevenue' in estimate
  const basis: TaxSettings['vatBasis'] = isCompany ? estimate.vatBasis : D().tax.vatBasis
  const rows: Amount[] = [
    [T(isCompany ? 'Earned revenue ex VAT · CT basis' : 'Revenue ex VAT · income-tax method'), M(estimate.revenue)],
    ...(isCompany ? [[T('Cash receipts ex VAT'), M(estimate.cashRevenue)] as const] : []),
    [T('Business costs ex VAT'), M(estimate.costs)],
    [T('Worker company cost'), M(estimate.payrollCost)],
    [T('Adjusted profit estimate'), M(estimate.profit), 'main'],
    [T('VAT balance estimate'), M(estimate.vatBalance)],
    [T('Tax estimate'), M(estimate.incomeOrCorporationTax + estimate.class4), 'main'],
  ]
  return html`${outcome(sums(rows), html`<small>${T('VAT basis')}: ${T(BASES[basis])} · ${T('Rules year')}: ${estimate.rulesYear} · ${T('Estimated')}</small>`)}
    ${estimate.warnings.map(warning => html`<small>${T(warning as Text)}</small>`)}`
}

export const pages = { taxTools: { label: 'Tax planning', right: 'tax.view', draw: page } } satisfies Pages

const show = (content: Markup) => paint(document.querySelector('#taxResult'), content)
/** Beside other values it would be taken for what comes of them. */
const forget = () => show(outcome())

export const forms = {
  'x-tax-settings': async ({ mutate }, values) => {
    await mutate('tax-settings', values)
    forget()
  },
  'x-tax': {
    draft: false,
    async send(ux, values) {
      const input = { ...values, fullYear: 'fullYear' in values }
      const estimate = await ux.call('tax-estimate', input)
      show(result(ux, estimate))
      // The home page shows it from now on. An archived business remembers nothing new.
      if (ux.allowed('settings.manage') && !ux.state.businessLifecycle.archived) await ux.mutate('tax-preview-settings', input)
    },
    input: forget,
  },
} satisfies Forms
