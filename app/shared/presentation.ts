import type { BusinessRecords, Features, Module, UiMode } from './records.ts'
import { MODULES } from './records/preferences.ts'
import { refusal } from './refusal.ts'
import labels from './texts/presentation.ts'

// How much of the program a business sees. What its users may do is another matter: that is for their rights.

export { MODULES as modules }
export const modes = ['simple', 'full', 'custom'] as const satisfies readonly UiMode[]

export type MainView = 'dashboard' | 'documents' | 'clients' | Module
type Presented = Pick<BusinessRecords, 'mode' | 'preferences' | 'tax'>

/** Those of the first release: every business has stored whether it shows them. It need not say so of any that came later. */
const STORED = [
  'unpaid',
  'expenses',
  'bank',
  'jobs',
  'quotes',
  'workers',
  'recurring',
  'reports',
  'services',
  'accountant',
  'taxTools',
  'calculators',
  'sole',
  'email',
  'notebook',
] as const satisfies readonly Module[]

const SIMPLE: ReadonlySet<Module> = new Set(['unpaid', 'expenses', 'workers', 'reports'])

export const isMode = (value: unknown): value is UiMode => (modes as readonly unknown[]).includes(value)

/** The view mode as older versions, and the stored form sections, name it. */
export const olderMode = (mode: UiMode): BusinessRecords['mode'] => (mode === 'simple' ? 'easy' : 'advanced')

/** The short label of a page in the lower part of the sidebar; null for pages that have no label of their own. */
export function utilityLabel(view: string, locale: string): string | null {
  const label = view === 'users' ? 'Users' : view === 'background' ? 'Background' : null
  return label && ((labels[label] as Partial<Record<string, string>>)[locale] ?? label)
}

export const mode = ({ mode, preferences }: Omit<Presented, 'tax'>): UiMode =>
  isMode(preferences.uiMode) ? preferences.uiMode : mode === 'advanced' ? 'full' : 'simple'

/** Fills in what is missing; a value that stands there is left alone, so that `validate` can judge it. */
export function initialise<R extends Omit<Presented, 'tax'>>(records: R): R {
  const { preferences } = records
  preferences.uiMode ??= mode(records)
  preferences.moduleVisibility ??= Object.fromEntries(MODULES.map(name => [name, true])) as Record<Module, boolean>
  preferences.visualStyle ??= 'classic'
  preferences.modeAccents ??= true
  preferences.density ??= 'comfortable'
  return records
}

export function included(records: Presented, name: Module, view: UiMode = mode(records)): boolean {
  if (name === 'sole' && records.tax.businessType !== 'sole') return false
  if (view === 'simple') return SIMPLE.has(name)
  return view === 'full' || (view === 'custom' && records.preferences.moduleVisibility?.[name] !== false)
}

/** The main pages in their order, before anybody's rights are looked at. */
export function navigation(records: Presented): MainView[] {
  const optional = MODULES.filter(name => included(records, name))
  return [
    'dashboard',
    'documents',
    'clients',
    ...optional.filter(name => name === 'workers'),
    ...optional.filter(name => name !== 'workers'),
  ]
}

export function features(records: Omit<Presented, 'tax'>): Features {
  const view = mode(records)
  if (view !== 'custom') {
    const full = view === 'full'
    return { workers: true, jobs: full, quotes: full, supplierCredit: full, advanced: full }
  }
  const { features: stored, moduleVisibility: shown } = records.preferences
  return {
    supplierCredit: false,
    ...stored,
    workers: shown?.workers !== false,
    jobs: shown?.jobs !== false,
    quotes: shown?.quotes !== false,
    advanced: true,
  }
}

export function validate({ preferences: { uiMode, moduleVisibility, visualStyle } }: Pick<BusinessRecords, 'preferences'>): true {
  const complete =
    typeof moduleVisibility === 'object' && moduleVisibility !== null && STORED.every(name => typeof moduleVisibility[name] === 'boolean')
  if (!isMode(uiMode) || !complete || (visualStyle !== 'classic' && visualStyle !== 'modern')) {
    throw refusal('Invalid presentation preferences.')
  }
  return true
}
