import assert from 'node:assert/strict'
import { describe, test } from 'node:test'
import { actions, operationNames } from '../shared/operations/index.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { PERMISSIONS, type Permission, type Role } from '../shared/rights.ts'
import { authorize } from './authorize.ts'

const user = (role: Role, permissions: Permission[] = []): User => ({ id: role, name: role, role, active: true, permissions })
const ROLES: Role[] = ['Owner', 'Admin', 'Manager', 'Staff', 'Accountant']

const records = {
  documents: [{ id: 'draft' }],
  sourceDocuments: [
    { id: 'receipt', kind: 'receipt' },
    { id: 'statement', kind: 'statement' },
  ],
} as unknown as BusinessRecords

const outcome = (who: User | undefined, name: string, args: readonly unknown[]): string => {
  try {
    authorize(records, who, name, args)
    return 'allowed'
  } catch (error) {
    return (error as Error).message
  }
}
const rolesFor = (name: string, args: readonly unknown[]) => ROLES.filter(role => outcome(user(role), name, args) === 'allowed').join(' ')

/** Turns "who: names" into "name: who". */
const byName = (table: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(table).flatMap(([who, names]) =>
      names
        .trim()
        .split(/\s+/)
        .map(name => [name, who]),
    ),
  )

test('each role may run exactly these operations', () => {
  const expected = byName({
    'Owner Admin Manager Staff Accountant': `
      boot-state vault-unlock session-lock activity-ping quit-request locale-set window-theme-set legal-dialog legal-texts
      support-draft-open mail-help-open recovery-login-reset storage-recover business-switch business-create
      google-start-status google-start-sign-in google-start-resume google-start-cancel google-start-sign-out
      personal-google-choices personal-google-link personal-google-create
      company-team cloud-company-choose cloud-company-create company-access-request
      public-state page-renew unfinished-document workflow-search password-change product-site-open
      google-account-status google-account-start google-account-check google-account-sign-out google-account-cancel
      privacy-status account-deletion-preview account-deletion-confirm notebook-save notebook-action`,
    'Owner Admin Manager Accountant': `
      document-preview document-pdf-save document-print document-archive-export document-archive-cancel correction-pdf-save adjustment-pdf-save
      email-draft-open email-queue-state old-invoice-original-export old-invoice-page-image chosen-original-page-image
      old-invoice-original-summary invoice-import-history invoice-import-review old-invoice-payment
      receipt-preview-window receipt-original-export receipt-content receipt-page-image receipt-choose receipt-pending-clear
      business-figures comparison-export chart-data chart-export
      source-upload source-receipt-save source-details-save source-operation-review source-operation-confirm
      source-content source-page-image source-original-export`,
    'Owner Admin Manager': `
      old-invoice-list-preview old-invoice-review old-invoice-original-choose old-invoice-save old-invoice-mark-unpaid
      folder-scan-start folder-scan-status folder-scan-stop folder-results-page folder-item folder-batch
      folder-customer-choices folder-save document-email-send email-queue-preview email-queue-confirm email-queue-action
      cloud-invoice-issue document-readiness invoice-warnings-reset invoice-guidance-open invoice-work-photo-choose
      client-bulk-preview client-bulk-commit client-example-save client-file-open client-file-layout client-import-preview
      client-import-confirm client-import-clear client-import-history`,
    'Owner Admin Accountant': `
      tax-estimate sole-report-export sole-guide-export sole-accountant-export invoice-csv-export
      worker-statement-export worker-photo worker-document-export worker-month payroll-estimate
      bank-import-review bank-file-open bank-layout-set bank-import-preview bank-import-confirm bank-import-clear
      statement-payment-rows`,
    'Owner Admin': `
      document-delete-preview document-delete-confirm trash-cleanup-run invoice-import-undo
      client-import-undo-preview client-import-undo clients-export source-pack-export source-images-pdf
      worker-photo-choose worker-document-add worker-attachment-remove local-user-save ownership-transfer
      trash-settings-preview trash-settings-save smtp-test smtp-disconnect email-settings-save email-suppression-change
      email-template-save email-template-preview update-check update-from-file update-online update-rollback legal-accept
      document-style-preview setup-export setup-open setup-apply background-settings-save company-logo-choose business-rename
      cloud-storage-status cloud-cleanup-review cloud-cleanup-run cloud-cleanup-retry cloud-sync-now cloud-conflict-preview
      cloud-conflict-resolve cloud-publish-preview cloud-publish cloud-publish-end-preview cloud-publish-end offline-password-set workspace-sync-set
      storage-folder-open storage-folder-choose storage-folder-move connection-mode-set
      gmail-status gmail-connect gmail-connect-cancel gmail-disconnect google-client-configure
      history-page history-export accountant-pack-export backup-save backup-location-choose backup-restore recovery-key-export
      diagnostics-export object-vault-migrate usb-prepare usb-return-open usb-return-merge usb-return-clear usb-trip-cancel`,
    Owner: `
      history-clear-view business-transition-preview business-transition-confirm business-status-set
      local-deletion-preview local-deletion-confirm`,
  })
  const input = { id: 'receipt', sourceDocumentId: 'receipt', kind: 'receipt', action: 'archive' }
  const names = operationNames.filter(name => name !== 'record-change')
  assert.deepEqual(Object.fromEntries(names.map(name => [name, rolesFor(name, [input])])), expected)
})

test('each role may make exactly these changes of the records', () => {
  const expected = byName({
    'Owner Admin Manager Accountant': `
      payment payment-adjust expense expense-save expense-duplicate expense-reverse sole-expense-review`,
    'Owner Admin Manager': `
      document duplicate quote-job quote-convert job-invoice issue financial-edit correct-document mark-sent undo-sent schedule
      schedule-cancel quote-state recurring recurring-edit recurring-toggle recurring-cancel recurring-generate recurring-catchup
      client client-details client-site client-inactive client-active client-delete job job-save`,
    'Owner Admin Accountant': `
      payroll-cost-separate tax-reminder tax-reminder-done period-lock period-unlock bank-account bank-rule bank-duplicate
      bank-correct-row bank-reject-match bank-enable-outgoing bank-confirm bank-undo`,
    'Owner Admin': `
      cancel-invoice sole-settings sole-plan sole-entry sole-entry-delete company-fy kpi-settings presentation document-style
      document-style-reset company workspace-mode preferences appearance features numbering profit-basis chart-preferences
      tax-settings tax-preview-settings ui-section ui-sections ui-layout-reset ui-layout-undo smtp service service-delete
      rates-enabled rates-plan rates-bulk rate-plan rate-plan-delete rate-plan-toggle
      payment-method-save payment-method-default payment-method-delete
      worker timesheet timesheet-link timesheet-delete worker-payment worker-payment-reverse leave leave-delete worker-inactive worker-active worker-delete contact-delete`,
  })
  const found = Object.keys(actions).map(action => [action, rolesFor('record-change', [action, { kind: 'workers' }])])
  assert.deepEqual(Object.fromEntries(found), expected)
})

describe('what also depends on the input, the records or single rights', () => {
  const without = (...missing: Permission[]) =>
    user(
      'Custom',
      PERMISSIONS.filter(right => !missing.includes(right)),
    )
  const change = (action: string, input = {}) => ['record-change', action, input] as const
  const cases: [string, User | undefined, readonly [string, ...unknown[]], string][] = [
    ['nobody is signed in', undefined, ['document-preview'], 'Permission denied: invoices.view'],
    ['nobody is signed in', undefined, ['public-state'], 'Log in first.'],
    ['nobody is signed in', undefined, ['source-content', 'receipt'], 'Log in first.'],
    ['nobody is signed in', undefined, ['vault-unlock'], 'allowed'],
    [
      'a disabled Owner',
      { ...user('Owner'), active: false },
      ['history-page'],
      'Permission denied: only Owner/Admin may view activity history or manage USB trips.',
    ],
    ['an unknown operation', user('Owner'), ['constructor'], 'Permission denied: unknown operation.'],
    ['an unknown change', user('Owner'), change('toString'), 'Permission denied: unknown action.'],
    [
      'all rights, but a role of their own',
      without(),
      ['backup-restore'],
      'Permission denied: only Owner/Admin may perform this sensitive operation.',
    ],
    [
      'nothing but backups',
      user('Custom', ['backup.manage']),
      ['recovery-key-export'],
      'Permission denied: only Owner/Admin may perform this sensitive operation.',
    ],
    [
      'all rights, but a role of their own',
      without(),
      ['clients-export'],
      'Permission denied: only Owner/Admin may export client contacts.',
    ],

    ['a new draft', without('invoices.create'), change('document', { id: 'new' }), 'Permission denied: invoices.create'],
    ['a stored draft', without('invoices.create'), change('document', { id: 'draft' }), 'allowed'],
    ['a stored draft', without('invoices.edit'), change('document', { id: 'draft' }), 'Permission denied: invoices.edit'],
    [
      'workers on an invoice',
      without('workers.manage'),
      change('correct-document', { staffWork: [{}] }),
      'Permission denied: workers.manage',
    ],
    ['no workers on an invoice', without('workers.manage'), change('correct-document', { staffWork: [], workerIds: [] }), 'allowed'],
    ['scheduling', without('invoices.view'), change('schedule'), 'Permission denied: invoices.view'],
    ['a tax entry', without('tax.view'), change('sole-entry'), 'Permission denied: tax.view'],
    [
      'a cost beside the payroll',
      without('workers.view', 'workers.manage'),
      change('payroll-cost-separate'),
      'Permission denied: workers.view',
    ],
    [
      'deleting a client',
      user('Owner'),
      change('contact-delete', { kind: 'clients' }),
      'Use Clients > Delete to review linked records and confirm deletion as Owner/Admin.',
    ],

    ['a chart of hours', user('Manager'), ['chart-data', { type: 'hours' }], 'Permission denied: workers.view'],
    ['a chart of the owner’s tax', user('Manager'), ['chart-data', { type: 'tax' }], 'Permission denied: tax.view'],
    ['uploading a statement', user('Manager'), ['source-upload', { kind: 'statement' }], 'Permission denied: document upload.'],
    ['reading a statement', user('Manager'), ['source-content', 'statement'], 'Permission denied: document access.'],
    ['reading a receipt', user('Manager'), ['source-content', 'receipt'], 'allowed'],
    ['changing a receipt', without('expenses.manage'), ['source-details-save', { id: 'receipt' }], 'Permission denied: document access.'],
    ['an original that is gone', user('Owner'), ['source-operation-review', { sourceDocumentId: 'x' }], 'Document not found.'],
    [
      'clients updated by an import',
      without('clients.view'),
      ['client-import-preview', { options: { duplicates: 'update' } }],
      'Permission denied: clients.view',
    ],
    ['clients added by an import', without('clients.view'), ['client-import-preview', { options: { duplicates: 'skip' } }], 'allowed'],
    ['deleting many clients', user('Manager'), ['client-bulk-commit', { action: 'delete' }], 'Only Owner/Admin may delete clients.'],
    ['an invoice list without tax figures', without('tax.view'), ['invoice-csv-export'], 'Permission denied: tax.view'],
  ]
  for (const [what, who, [name, ...args], expected] of cases) {
    test(`${name}: ${what}`, () => assert.equal(outcome(who, name, args), expected))
  }

  test('only an Owner clears the displayed history; the refusal has a code of its own', () => {
    assert.throws(() => authorize(records, user('Admin'), 'history-clear-view', []), { code: 'HISTORY_VIEW_OWNER_REQUIRED' })
  })

  test('the server manages the users of a cloud company, not even its Owner does', () => {
    const cloud = { ...records, cloud114: {} }
    for (const name of ['backup-restore', 'local-user-save', 'ownership-transfer']) {
      assert.throws(() => authorize(cloud, user('Owner'), name, [{}]), /managed by the server/)
    }
  })
})
