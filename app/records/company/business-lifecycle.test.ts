import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { message, wire } from '../../shared/error-messages.ts'
import type { BusinessProfile } from '../../shared/installation.ts'
import { type OperationName, operationNames } from '../../shared/operations/index.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { addRows } from '../../shared/texts/dictionary.ts'
import { rows } from '../../shared/texts/translator.ts'
import { archived, enforce, guardType, guardVATBasis, history, setStatus, summary } from './business-lifecycle.ts'

const profile = (status: 'active' | 'archived' = 'active'): BusinessProfile => ({ id: 'a', label: 'A', status })
const records = (more: object = {}): BusinessRecords => Object.assign(rules.migrate(rules.initial()), more)
const document = (more: object = {}) => ({ id: 'd', ...more }) as BusinessRecords['documents'][number]

const passes = (name: OperationName, ...args: unknown[]) => {
  try {
    return enforce(undefined, profile('archived'), name, args)
  } catch (error) {
    assert.equal((error as { code?: string }).code, 'BUSINESS_ARCHIVED')
    return false
  }
}

test('an archived business can be read, exported, looked at and deleted from, and nothing else', () => {
  const open: [OperationName, ...unknown[]][] = [
    ['vault-unlock'],
    ['google-start-resume', { intent: 'personal' }],
    ['cloud-company-choose', { company: 'c1' }],
    ['document-pdf-save', 'd'],
    ['business-status-set', { archived: false }],
    ['record-change', 'appearance', {}],
    ['record-change', 'service-delete', {}],
    ['document-delete-confirm', { action: 'trash' }],
    ['client-bulk-commit', { action: 'delete' }],
    ['worker-attachment-remove', {}],
  ]
  const barred: [OperationName, ...unknown[]][] = [
    ['business-create', 'New'],
    ['document-readiness', { id: 'd' }],
    ['record-change', 'client', {}],
    ['record-change', 'tax-settings', {}],
    ['record-change'],
    ['record-change', 'constructor'],
    ['document-delete-confirm', { action: 'restore' }],
    ['document-delete-confirm'],
    ['client-bulk-commit', { action: 'archive' }],
    ['notebook-action', null],
  ]
  for (const request of open) assert.ok(passes(...request), request.join(' '))
  for (const request of barred) assert.ok(!passes(...request), request.join(' '))
  assert.ok(operationNames.every(name => enforce(records(), profile(), name)))
})

test('records or profile: one that says archived is enough', () => {
  const changed = setStatus(records({ businessLifecycle: { v: 1, status: 'active', transitionId: 't' } }), true, new Date(0))
  assert.deepEqual(changed.businessLifecycle, { v: 1, status: 'archived', transitionId: 't', statusChangedAt: '1970-01-01T00:00:00.000Z' })
  assert.ok(archived(changed, profile()))
  assert.ok(archived(setStatus(changed, false), profile('archived')))
  assert.ok(!archived(changed, profile()))
  assert.deepEqual(summary(undefined, { ...profile('archived'), businessType: 'sole' }, [profile(), profile('archived')]), {
    archived: true,
    hasFinancialHistory: false,
    type: 'sole',
    effectiveDate: null,
    predecessorProfileId: null,
    proposedActiveBusinesses: 1,
  })
})

test('a draft is a financial history, a tombstone and a bank account are none', () => {
  for (const [more, expected] of [
    [{}, false],
    [{ documents: [document({ deletedAt: 'x' })] }, true],
    [{ documents: [document({ purgedAt: 'x' })], bankAccounts: [{}], leave: [{}] }, false],
    [{ historicalReceivables: [{}] }, true],
    [{ bankClassifications: [{}] }, true],
    [{ workers: [{ hours: [{}] }] }, true],
    [{ sole: { entries: [{}] } }, true],
  ] as const) {
    assert.equal(history(records(more)), expected, JSON.stringify(more))
  }
})

test('with a history, a business keeps its legal structure and its VAT status', () => {
  const save = (more: object, change: (records: BusinessRecords) => void) => {
    const before = records(more)
    const after = structuredClone(before)
    change(after)
    return () => guardType(before, after)
  }
  const toSole = ({ company }: BusinessRecords) => (company.businessType = 'sole')
  const toVat = ({ company }: BusinessRecords) => (company.vatRegistered = true)
  const toCash = ({ tax }: BusinessRecords) => (tax.vatBasis = 'cash')
  const purged = { documents: [document({ purgedAt: 'x' })] }
  const used = { expenses: [{}] }
  const closed = { periodLocks: [{}] }

  for (const change of [toSole, toVat, toCash]) assert.doesNotThrow(save({}, change))
  assert.doesNotThrow(save({ ...used, ...purged }, () => {}))
  assert.throws(save(used, toSole), error => {
    // As the page words it, which knows all texts: the way on is in it.
    addRows(rows)
    const shown = message(wire(error))
    globalThis.ZRNTranslations = undefined
    return shown.startsWith('Use Business structure & history')
  })
  assert.throws(save(used, toVat), { code: 'VAT_STATUS_CHANGE_REQUIRES_EFFECTIVE_DATE' })
  assert.doesNotThrow(save(purged, toSole))
  assert.throws(save(purged, toVat), { code: 'VAT_STATUS_CHANGE_REQUIRES_EFFECTIVE_DATE' })
  assert.throws(save(closed, toCash), { code: 'VAT_BASIS_PERIOD_CLOSED' })
  assert.doesNotThrow(() => guardVATBasis(records(closed)))
})
