import type { Client, Company, Module, PaymentOption, Preferences, Smtp, TaxSettings } from '../records.ts'
import type { Permission } from '../rights.ts'

/** What a form sends: texts as typed, check boxes as booleans, lists of rows. Rules read and check every value. */
export type FormInput = Record<string, unknown>

/** Such input by the names of its fields, as little checked. */
export type Fields<Name extends string> = { readonly [Field in Name]?: unknown }

interface Confirmed {
  id: string
  confirm: boolean
}

/**
 * Changes of the business records, by name, with the input that each takes.
 * They travel inside `record-change`.
 */
export interface Actions {
  client: Fields<keyof Client>
  service: { id?: string; description: string; price: string | number; vat: string | number }
  document: FormInput
  duplicate: { id: string; convert?: boolean }
  issue: { id: string; reviewHash?: string; suppressOptional?: boolean; acknowledgeOptional?: boolean }
  'financial-edit': FormInput
  'correct-document': FormInput
  'cancel-invoice': Confirmed & { reason: string }
  payment: { id: string; amount: string; date: string; method: string; note: string; paymentRequestId?: string }
  'payment-adjust': Confirmed & {
    paymentId: string
    kind: string
    reason: string
    amount?: string
    date?: string
    adjustmentRequestId?: string
  }
  company: Fields<keyof Company>
  'company-fy': { from: string }
  'kpi-settings': FormInput
  presentation: Fields<'mode' | Module>
  'document-style': Fields<keyof Company>
  'document-style-reset': { confirm: boolean; undo?: boolean }
  preferences: { mode?: string; language?: string; lockMinutes?: string | number }
  smtp: Fields<keyof Smtp>
  'ui-section': { mode: string; section: string; state: string }
  'ui-sections': FormInput
  'ui-layout-reset': { mode?: string }
  'ui-layout-undo': Record<string, never>
  'workspace-mode': { mode: string }

  'payment-method-save': Partial<PaymentOption> & { default?: boolean }
  'payment-method-default': { id: string }
  'payment-method-delete': Confirmed
  'client-inactive': { id: string; reason?: string }
  'client-active': { id: string }
  'client-delete': FormInput
  'service-delete': Confirmed
  'contact-delete': Confirmed & { kind: string }
  'rates-bulk': FormInput
  'rates-plan': FormInput
  'rates-enabled': FormInput
  'rate-plan': FormInput
  'rate-plan-delete': FormInput
  'rate-plan-toggle': FormInput

  'chart-preferences': Fields<'type' | 'layout' | 'from' | 'to' | 'basis' | 'expectedProfit'>
  numbering: { series: string; next: string | number }
  'profit-basis': { basis: string }
  worker: FormInput
  'worker-inactive': FormInput
  'worker-active': FormInput
  'worker-delete': FormInput
  timesheet: FormInput
  'timesheet-link': { id: string; sourceId: string }
  'timesheet-delete': Confirmed
  'worker-payment': FormInput
  'worker-payment-reverse': Confirmed & { reason: string }
  leave: FormInput
  'leave-delete': Confirmed
  appearance: Fields<keyof Preferences>
  'tax-settings': Fields<keyof TaxSettings>
  'mark-sent': Confirmed & { reason: string }
  'undo-sent': Confirmed & { reason: string }
  schedule: FormInput
  'schedule-cancel': { id: string }
  'sole-settings': FormInput
  'sole-plan': FormInput
  'sole-entry': FormInput
  'sole-entry-delete': FormInput
  'sole-expense-review': FormInput

  'payroll-cost-separate': FormInput
  job: FormInput
  'job-save': FormInput
  'job-invoice': FormInput
  'quote-state': FormInput
  'quote-job': FormInput
  'quote-convert': FormInput
  'client-details': FormInput
  'client-site': FormInput
  features: FormInput
  expense: FormInput
  'expense-save': FormInput
  'expense-duplicate': FormInput
  'expense-reverse': FormInput
  'period-lock': FormInput
  'period-unlock': FormInput
  recurring: FormInput
  'recurring-edit': FormInput
  'recurring-toggle': FormInput
  'recurring-cancel': FormInput
  'recurring-generate': FormInput
  'recurring-catchup': FormInput
  'tax-preview-settings': FormInput
  'tax-reminder': FormInput
  'tax-reminder-done': FormInput

  'bank-account': FormInput
  'bank-confirm': FormInput
  'bank-undo': FormInput
  'bank-rule': FormInput
  'bank-duplicate': FormInput
  'bank-correct-row': FormInput
  'bank-reject-match': FormInput
  'bank-enable-outgoing': FormInput
}
export type ActionName = keyof Actions

interface ActionRule {
  /** Of a list all are needed, and the first one missing is named. */
  right: Permission | readonly Permission[]
  /** Needs only an open session, not the right to write records now. */
  openSession?: true
  /** Changes only how things look, which an archived business allows too. */
  archived?: true
  /** Deletes something, which is always allowed: in an archived business, and before the current terms are accepted. */
  deletes?: true
}

/** The right that each change takes. A change without a row is refused before any rule sees it. */
export const actions = {
  document: { right: 'invoices.create' },
  duplicate: { right: 'invoices.create' },
  'quote-job': { right: 'invoices.create' },
  'quote-convert': { right: 'invoices.create' },
  'job-invoice': { right: 'invoices.create' },
  issue: { right: 'invoices.edit' },
  'financial-edit': { right: 'invoices.edit' },
  'correct-document': { right: 'invoices.edit' },
  'mark-sent': { right: 'invoices.edit' },
  'undo-sent': { right: 'invoices.edit' },
  schedule: { right: ['invoices.view', 'invoices.edit'] },
  'schedule-cancel': { right: ['invoices.view', 'invoices.edit'] },
  'quote-state': { right: 'invoices.edit' },
  recurring: { right: 'invoices.edit' },
  'recurring-edit': { right: 'invoices.edit' },
  'recurring-toggle': { right: 'invoices.edit' },
  'recurring-cancel': { right: 'invoices.edit' },
  'recurring-generate': { right: 'invoices.edit' },
  'recurring-catchup': { right: 'invoices.edit' },
  'cancel-invoice': { right: 'invoices.void' },
  payment: { right: 'payments.record' },
  'payment-adjust': { right: 'payments.record' },
  client: { right: 'clients.edit' },
  'client-details': { right: 'clients.edit' },
  'client-site': { right: 'clients.edit' },
  'client-inactive': { right: 'clients.edit' },
  'client-active': { right: 'clients.edit' },
  'client-delete': { right: 'clients.delete', deletes: true },
  expense: { right: 'expenses.manage' },
  'expense-save': { right: 'expenses.manage' },
  'expense-duplicate': { right: 'expenses.manage' },
  'expense-reverse': { right: 'expenses.manage' },
  'sole-expense-review': { right: 'expenses.manage' },
  'payroll-cost-separate': { right: ['workers.view', 'expenses.manage'] },
  'tax-reminder': { right: 'tax.view' },
  'tax-reminder-done': { right: 'tax.view' },
  'sole-settings': { right: ['tax.manage', 'tax.view'] },
  'sole-plan': { right: ['tax.manage', 'tax.view'] },
  'sole-entry': { right: ['tax.manage', 'tax.view'] },
  'sole-entry-delete': { right: ['tax.manage', 'tax.view'], deletes: true },
  'company-fy': { right: 'settings.manage' },
  'kpi-settings': { right: 'settings.manage' },
  presentation: { right: 'settings.manage', archived: true },
  'document-style': { right: 'settings.manage' },
  'document-style-reset': { right: 'settings.manage' },
  company: { right: 'settings.manage' },
  'workspace-mode': { right: 'settings.manage', openSession: true, archived: true },
  preferences: { right: 'settings.manage', openSession: true, archived: true },
  appearance: { right: 'settings.manage', openSession: true, archived: true },
  features: { right: 'settings.manage' },
  numbering: { right: 'settings.manage' },
  'profit-basis': { right: 'settings.manage', openSession: true },
  'chart-preferences': { right: 'settings.manage' },
  'tax-settings': { right: 'settings.manage', openSession: true },
  'tax-preview-settings': { right: 'settings.manage', openSession: true },
  'ui-section': { right: 'settings.manage', openSession: true, archived: true },
  'ui-sections': { right: 'settings.manage', openSession: true, archived: true },
  'ui-layout-reset': { right: 'settings.manage', openSession: true, archived: true },
  'ui-layout-undo': { right: 'settings.manage', openSession: true, archived: true },
  smtp: { right: 'settings.manage' },
  service: { right: 'settings.manage' },
  'service-delete': { right: 'settings.manage', deletes: true },
  'rates-enabled': { right: 'settings.manage' },
  'rates-plan': { right: 'settings.manage' },
  'rates-bulk': { right: 'settings.manage' },
  'rate-plan': { right: 'settings.manage' },
  'rate-plan-delete': { right: 'settings.manage', deletes: true },
  'rate-plan-toggle': { right: 'settings.manage' },
  'payment-method-save': { right: 'settings.manage' },
  'payment-method-default': { right: 'settings.manage' },
  'payment-method-delete': { right: 'settings.manage', deletes: true },
  worker: { right: 'workers.manage' },
  timesheet: { right: 'workers.manage' },
  'timesheet-link': { right: 'workers.manage' },
  'timesheet-delete': { right: 'workers.manage', deletes: true },
  'worker-payment': { right: 'workers.manage' },
  'worker-payment-reverse': { right: 'workers.manage' },
  leave: { right: 'workers.manage' },
  'leave-delete': { right: 'workers.manage', deletes: true },
  'worker-inactive': { right: 'workers.manage' },
  'worker-active': { right: 'workers.manage' },
  'worker-delete': { right: 'workers.manage', deletes: true },
  'contact-delete': { right: 'workers.manage', deletes: true },
  job: { right: 'jobs.manage' },
  'job-save': { right: 'jobs.manage' },
  'period-lock': { right: 'accountant.export' },
  'period-unlock': { right: 'accountant.export' },
  'bank-account': { right: 'bank.import' },
  'bank-rule': { right: 'bank.import' },
  'bank-duplicate': { right: 'bank.import' },
  'bank-correct-row': { right: 'bank.import' },
  'bank-reject-match': { right: 'bank.import' },
  'bank-enable-outgoing': { right: 'bank.import' },
  'bank-confirm': { right: 'bank.confirm' },
  'bank-undo': { right: 'bank.confirm' },
} as const satisfies Record<ActionName, ActionRule>

export const isAction = (name: string): name is ActionName => Object.hasOwn(actions, name)
export const actionRule = (name: ActionName): ActionRule => actions[name]
