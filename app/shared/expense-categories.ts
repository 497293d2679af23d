import type { Text } from './texts/index.ts'

/** How a sole trader's tax return groups costs, in its order. */
export const CATEGORIES = {
  materials: 'Materials / goods',
  office: 'Office, phone & software',
  travel: 'Travel / parking',
  vehicle: 'Actual vehicle costs',
  premises: 'Premises / utilities',
  repairs: 'Repairs / maintenance',
  professional: 'Insurance / professional fees',
  marketing: 'Marketing',
  staff: 'Staff / subcontractors',
  other: 'Other — review eligibility',
} as const satisfies Record<string, Text>
type TaxCategory = keyof typeof CATEGORIES

export const isCategory = (value: unknown): value is TaxCategory => typeof value === 'string' && Object.hasOwn(CATEGORIES, value)
