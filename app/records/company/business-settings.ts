import { CHARTS } from '../../shared/charts.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessRecords, Preferences } from '../../shared/records.ts'
import { COUNTRIES, FONT_SIZES, REGIONS, THEMES } from '../../shared/records/preferences.ts'
import { refusal } from '../../shared/refusal.ts'
import { guardVATBasis } from './business-lifecycle.ts'
import { date, oneOf, text, ticked } from '../helpers.ts'

const LAYOUTS = ['bars', 'columns', 'line']

export function chart({ preferences }: BusinessRecords, input: Fields<'type' | 'layout' | 'from' | 'to' | 'basis' | 'expectedProfit'>) {
  const { from, to } = input
  const [type, layout] = [oneOf(CHARTS, input.type), oneOf(LAYOUTS, input.layout)]
  if (!type || !layout || !date(from) || !date(to) || from > to) throw refusal('Choose a valid chart and period.')
  const basis = oneOf(['received'], input.basis, 'invoiced')
  preferences.chart = { type, layout, from, to, basis, expectedProfit: text(input.expectedProfit, 30) }
}

export function profitBasis({ preferences }: BusinessRecords, input: Fields<'basis'>) {
  const basis = oneOf(['invoiced', 'received'], input.basis)
  if (!basis) throw refusal('Choose profit calculation basis.')
  preferences.profitBasis = basis
}

export function taxSettings(records: BusinessRecords, input: Fields<'country' | 'region' | 'businessType' | 'vatBasis'>) {
  const vatBasis = oneOf(['cash'], input.vatBasis, 'standard')
  guardVATBasis(records, vatBasis)
  const country = oneOf(COUNTRIES, input.country)
  if (!country) throw refusal('Choose a supported country.')
  const businessType = oneOf(['sole'], input.businessType, 'limited')
  records.tax = { country, region: oneOf(REGIONS, input.region, 'England'), businessType, vatBasis }
  records.company.businessType = businessType
}

/** What is not given, or is no choice, stays as it is. */
export function appearance({ preferences }: BusinessRecords, input: Fields<keyof Preferences>) {
  const { headerPinned = preferences.headerPinned ?? true, skippedUpdateVersion: skipped = preferences.skippedUpdateVersion ?? '' } = input
  if (typeof headerPinned !== 'boolean') throw refusal('Choose a valid header pin setting.')
  if (typeof skipped !== 'string' || !/^(\d+\.\d+\.\d+)?$/.test(skipped)) {
    throw refusal('Use a valid skipped version, such as 0.98.0, or leave blank.')
  }
  const switches = ['modeAccents', 'offline', 'background', 'startWithWindows', 'comfort', 'reduceMotion', 'sounds'] as const
  for (const name of switches) if (input[name] !== undefined) preferences[name] = ticked(input[name])
  Object.assign(preferences, {
    headerPinned,
    updateChannel: oneOf(['preview'], input.updateChannel ?? preferences.updateChannel, 'stable'),
    skippedUpdateVersion: skipped,
    visualStyle: oneOf(['classic', 'modern'], input.visualStyle, preferences.visualStyle ?? 'classic'),
    theme: oneOf(THEMES, input.theme, preferences.theme),
    font: oneOf(['system', 'readable', 'serif'], input.font, preferences.font),
    fontSize: oneOf(FONT_SIZES, Number(input.fontSize), preferences.fontSize),
    updateUrl: text(input.updateUrl ?? preferences.updateUrl, 1000),
    density: oneOf(['comfortable', 'compact'], input.density, preferences.density ?? 'comfortable'),
  } satisfies Partial<Preferences>)
}
