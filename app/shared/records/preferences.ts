import type { BusinessDate, Pence } from './common.ts'
import type { BusinessType, Company } from './company.ts'

export type UiMode = 'simple' | 'full' | 'custom'
export const THEMES = ['blue', 'teal', 'warm', 'dark', 'light', 'auto'] as const
export type Theme = (typeof THEMES)[number]
export const FONT_SIZES = [16, 18, 20, 22] as const
export type VisualStyle = 'classic' | 'modern'

export interface Features {
  workers: boolean
  jobs: boolean
  quotes: boolean
  supplierCredit: boolean
  advanced: boolean
}

/** The optional parts of the workspace, in their fixed order. Stored businesses say nothing of a new one, which is then shown. */
export const MODULES = [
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
] as const
export type Module = (typeof MODULES)[number]

/** The business figures that the strip above the workspace can show, in their first order. */
export const FIGURES = [
  'count',
  'invoiced',
  'received',
  'outstanding',
  'overdue',
  'average',
  'credits',
  'clients',
  'workers',
  'expenses',
  'jobs',
  'quotes',
  'vat',
  'expenseVat',
  'payroll',
] as const
export type Figure = (typeof FIGURES)[number]

export interface Preferences {
  theme: Theme
  visualStyle?: VisualStyle
  font: 'system' | 'readable' | 'serif'
  fontSize: (typeof FONT_SIZES)[number]
  offline: boolean
  background: boolean
  startWithWindows: boolean
  updateUrl: string
  trashCleanup?: { enabled: boolean; days?: number; [member: string]: unknown }
  profitBasis?: 'invoiced' | 'received'
  headerPinned?: boolean
  features?: Features
  featuresConfigured?: boolean
  reduceMotion?: boolean
  comfort?: boolean
  sounds?: boolean
  density?: 'comfortable' | 'compact'
  /** Which form sections stand open, by mode and section. */
  sections?: Record<string, Record<string, unknown>>
  closeAction?: 'ask' | 'tray' | 'exit'
  notificationSounds?: boolean
  autoLock?: boolean
  uiMode?: UiMode
  moduleVisibility?: Partial<Record<Module, boolean>>
  modeAccents?: boolean
  updateChannel?: 'stable' | 'preview'
  skippedUpdateVersion?: string
  chart?: { type: string; layout: string; from: BusinessDate; to: BusinessDate; basis: string; expectedProfit: string }
  kpi?: { preset: string; visible: boolean; pinned: boolean; metrics: Figure[] }
  layoutUndo?: { mode: string; sections: Record<string, unknown> }
  /** How customer documents looked before the last change of that. */
  previousDocumentStyle?: Required<Pick<Company, 'documentStyle' | 'logoPosition' | 'logoWidth' | 'documentDensity' | 'color'>>
  /** Users who no longer want to see optional invoice warnings. */
  invoiceWarnings115?: { version: 1; users: Record<string, boolean> }
  backupLocation?: string
  /** The accounting period whose tax the home page estimates. */
  taxPreview?: TaxPreview
}

export interface TaxPreview {
  from: BusinessDate
  to: BusinessDate
  fullYear: boolean
  adjustment: string
  associated: string
}

/** The parts of the United Kingdom, which have tax rules of their own. */
export const REGIONS = ['England', 'Wales', 'Scotland', 'Northern Ireland'] as const

/** The countries whose taxes a business may name as its own. */
export const COUNTRIES = ['GB', 'IE', 'DE', 'FR', 'PL', 'UA', 'US'] as const

export interface TaxSettings {
  country: string
  region: string
  businessType: BusinessType
  vatBasis: 'standard' | 'cash'
}

/** What a person's tax of one year depends on beside this business. */
export interface SolePlan {
  otherIncome: Pence
  otherTradingProfit: Pence
  taxWithheld: Pence
  /** An accountant's correction of the profit, of either sign. */
  adjustment: Pence
  paymentsPaid: Pence
  /** Somebody has entered that they paid nothing. Otherwise 0 only says that nobody has entered anything. */
  nonePaid?: boolean
  method: 'expenses' | 'allowance'
  allowanceEligible: boolean
  voluntaryWeeks: number
}

interface SoleRecord {
  id: string
  date: BusinessDate
  note: string
  reference: string
}

/** Money that no invoice and no expense tells of: a sale, or what the trader takes out or puts in. */
export interface SoleMoney extends SoleRecord {
  kind: 'income' | 'drawings' | 'capital'
  /** VAT included. */
  amount: Pence
  vat: Pence
  vatRegistered: boolean
  description: string
}

export interface Journey extends SoleRecord {
  kind: 'mileage'
  vehicle: string
  vehicleType: 'car' | 'motorcycle'
  miles: number
  eligible: boolean
}

/** A month in which somebody worked from home. */
export interface HomeMonth extends SoleRecord {
  kind: 'home'
  hours: number
}

export type SoleEntry = SoleMoney | Journey | HomeMonth

/** A sole trader's own records. */
export interface Sole {
  /** How Income Tax counts: money when it moves, or work when it is done and billed. */
  basis: 'cash' | 'traditional'
  utr: string
  /** By the year in which a tax year starts. */
  plans: Record<string, SolePlan>
  entries: SoleEntry[]
  /** Gross income that decides when digital records begin; null where it isn't known. */
  mtd: Record<string, Pence | null>
}
