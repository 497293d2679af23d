import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { DocumentPreview, PreviewFields, PreviewWarning } from '../../shared/document-preview.ts'
import type { Translate } from '../../shared/texts/index.ts'
import { notes, proposed } from './read.ts'

const read = <V>(value: V, text = '') => ({ status: 'suggested' as const, value, evidence: [{ page: 1, text }] })
const missing = { status: 'missing' as const, value: null, evidence: [] }
const FIELDS: PreviewFields = {
  reference: read('A-7'),
  issuedOn: read('2021-05-12'),
  dueOn: missing,
  customer: read('Harbour Ltd', 'Bill to: Harbour Ltd'),
  customerAddress: missing,
  customerEmail: missing,
  customerFirstName: missing,
  customerLastName: missing,
  netPence: missing,
  vatPence: missing,
  totalPence: read(12345, 'Total £123.45'),
  supplier: read('Rowan'),
}

const preview = (fields: Partial<PreviewFields> = {}, ...warnings: PreviewWarning[]): DocumentPreview => ({
  documentType: 'invoice',
  documentKind: 'invoice',
  format: 'pdf',
  pages: 1,
  pagesWithoutText: [],
  warnings,
  category: null,
  fields: { ...FIELDS, ...fields },
})

test('only what was read for certain is proposed', () => {
  const sure = { number: 'A-7', issuedOn: '2021-05-12', originalAmount: '123.45' }
  const { number: _number, ...unnumbered } = sure
  const { originalAmount: _amount, ...unsummed } = sure
  assert.deepEqual(proposed({ ...preview(), clientMatch: { status: 'suggested', id: 'harbour', name: '' } }), {
    ...sure,
    clientId: 'harbour',
  })
  assert.deepEqual(proposed({ ...preview(), clientMatch: { status: 'review' } }), sure)
  assert.deepEqual(proposed(preview({ reference: read('7'.repeat(81)) })), unnumbered)
  assert.deepEqual(proposed(preview({ reference: read('A\u202e7') })), unnumbered)
  assert.deepEqual(proposed(preview({}, 'totals_do_not_reconcile')), unsummed)
  assert.deepEqual(proposed(preview({}, 'check_document_identity')), {})
  assert.deepEqual(proposed({ ...preview(), documentType: 'other' }), {})
})

test('a field that is left open names the lines that could mean it', () => {
  const T = ((text: string) => text) as Translate
  const issuedOn = {
    status: 'ambiguous',
    value: null,
    evidence: ['Date 03/04/2021', 'Date 03/04/2021', 'Date 5 May'].map(text => ({ page: 1, text })),
  }
  assert.deepEqual(notes({ T }, preview({ issuedOn } as Partial<PreviewFields>, 'totals_do_not_reconcile')), {
    clientId: 'In the file: Harbour Ltd',
    issuedOn: 'Check source: Date 03/04/2021 · Date 5 May',
    originalAmount: 'Amounts do not add up',
  })
  assert.equal(notes({ T }, preview({}, 'check_document_identity')).originalAmount, 'Check source: Total £123.45')
})
