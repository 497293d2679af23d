import type { ChartData } from '../charts.ts'
import { ALL_FIGURES } from '../rights.ts'
import type { TaxEstimate } from '../tax-figures.ts'
import type { Fields } from './actions.ts'
import { operation } from './row.ts'

/** What the chart studio's form holds. */
type ChartForm = Fields<'type' | 'layout' | 'from' | 'to' | 'basis' | 'expectedProfit'>

export const tax = {
  'tax-estimate': operation<(input: Fields<'from' | 'to' | 'fullYear' | 'adjustment' | 'associated'>) => TaxEstimate>({
    class: 'immediate',
    uncounted: true,
    right: 'tax.view',
    archived: true,
  }),
  'sole-guide-export': operation<(guide: string) => boolean>({ class: 'queued', right: 'tax.view', archived: true }),
  'sole-accountant-export': operation<
    (input: { year: number; receipts: boolean; includePrivate: boolean; confirm: boolean; password?: string }) => boolean
  >({ class: 'queued', confirms: 'password', right: ALL_FIGURES, archived: true }),
  'sole-report-export': operation<(input: { year: number }) => boolean>({ class: 'queued', right: 'tax.view', archived: true }),
  'chart-data': operation<(input: ChartForm) => ChartData>({
    class: 'immediate',
    uncounted: true,
    right: 'reports.view',
    archived: true,
  }),
  'chart-export': operation<(input: ChartForm & { print: boolean }) => boolean>({
    class: 'queued',
    right: 'reports.view',
    archived: true,
  }),
} as const
