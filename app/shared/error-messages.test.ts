import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { classify, labels, message, wire } from './error-messages.ts'
import { codedRefusal, refusal } from './refusal.ts'
import { addRows } from './texts/dictionary.ts'
import { rows } from './texts/translator.ts'

afterEach(() => {
  globalThis.ZRNTranslations = undefined
})

const usePage = () => addRows(rows)

test('a failure without a code gets one from its text', () => {
  const cases: [text: unknown, code: string][] = [
    [undefined, 'FAILED'],
    ['', 'FAILED'],
    ['constructor', 'FAILED'],
    ['Changing a login name requires a new password.', 'USER_RENAME_PASSWORD_REQUIRED'],
    ['Enter a valid UK National Insurance number or leave it blank.', 'WORKER_NI_INVALID'],
    [
      'This recorded work is already reserved by INV-0042. Review that invoice before restoring or issuing this one.',
      'WORK_ORIGIN_RESERVED',
    ],
    ['This document is deleted. Restore it from Deleted if available before editing or issuing.', 'DOCUMENT_DELETED'],
    ['PDF_BATCH_EMPTY', 'PDF_BATCH_EMPTY'],
    ['Review and accept the current terms in Help before making changes.', 'LEGAL_REVIEW_REQUIRED'],
    ['This London time is skipped when the clocks change. Choose another time.', 'DST_GAP'],
    ['Possible duplicate cost.', 'DUPLICATE'],
    ['Access denied.', 'PERMISSION'],
    ['Session changed. Retry after login.', 'LOCKED'],
    ['This file is blocked.', 'LOCKED'],
    ['The copy is read-only.', 'READ_ONLY'],
    ['Invalid email schedule.', 'EMAIL'],
    ['Choose a valid date and period. The start must not be after the end.', 'DATE'],
    ['USB preparation is in progress. Please wait; keep the USB connected.', 'BUSY'],
    ['ENOSPC: no space left on device', 'STORAGE'],
    ['getaddrinfo ENOTFOUND', 'NETWORK'],
    ['RATE_RANGE', 'NUMBER'],
    ['Keep these separate, within the limit.', 'NUMBER'],
    ['Choose a worker.', 'VALIDATION'],
  ]
  assert.deepEqual(
    cases.map(([text]) => [text, classify(text)]),
    cases,
  )
})

test('whatever is thrown becomes a failure that the page can read', () => {
  const id = 'a1'.repeat(32)
  const cases: [thrown: unknown, failure: object][] = [
    [null, { ok: false, error: 'Operation failed.', code: 'FAILED' }],
    ['bare text', { ok: false, error: 'Operation failed.', code: 'FAILED' }],
    [Object.assign(new Error('Access denied.'), { code: 'ENOENT' }), { ok: false, error: 'Access denied.', code: 'PERMISSION' }],
    [
      Object.assign(new Error('Choose a file.'), { folderItemId: id }),
      { ok: false, error: 'Choose a file.', code: 'VALIDATION', folderItemId: id },
    ],
    [
      Object.assign(new Error('Choose a file.'), { folderItemId: id.toUpperCase() }),
      { ok: false, error: 'Choose a file.', code: 'VALIDATION' },
    ],
    [
      Object.assign(new Error('Complete it.'), { code: 'INVOICE_DETAILS_REQUIRED', invoiceReadiness: { missing: 2 }, folderItemId: id }),
      { ok: false, error: 'Complete it.', code: 'INVOICE_DETAILS_REQUIRED', invoiceReadiness: { missing: 2 } },
    ],
    [Object.assign(new Error('Complete it.'), { code: 'INVOICE_DETAILS_REQUIRED' }), { ok: false, error: 'Complete it.', code: 'FAILED' }],
  ]
  for (const [thrown, failure] of cases) assert.deepEqual(wire(thrown), failure)
})

test('the page shows a refusal in its own words, with its values, in the user’s language', () => {
  usePage()
  const failure = structuredClone(wire(refusal('{shown} of {total}', { shown: '$&', total: 135 })))
  assert.equal(message(failure, 'de'), '$& von 135')
  assert.equal(message(failure, 'en'), '$& of 135')
  assert.equal(message({ error: labels.DOCUMENT_DELETED.en }, 'pl'), labels.DOCUMENT_DELETED.pl)
  assert.match(message(wire(refusal('Sole-trader figures begin on {day}.', { day: '2025-04-06' })), 'de'), / 06\.04\.2025\./)
  const because = refusal('Cannot restore: {reason} Current records were not silently reset.', { reason: labels.DOCUMENT_DELETED.en })
  assert.ok(message(wire(because), 'pl').includes(`: ${labels.DOCUMENT_DELETED.pl} `))
  const lacking = 'Complete the required invoice details: {codes}. Your draft is saved.'
  const incomplete = Object.assign(refusal(lacking, { codes: 'companyAddress, clientName' }, 'INVOICE_DETAILS_REQUIRED'), {
    invoiceReadiness: {},
  })
  assert.equal(
    message(wire(incomplete), 'en'),
    'Complete the required invoice details: Seller address, Customer name. Your draft is saved.',
  )
  assert.ok(message(wire(incomplete), 'de').includes(': Adresse des Verkäufers, '))
})

test('a failure without words of its own shows the text of its code', () => {
  usePage()
  const reserved = 'This recorded work is already reserved by INV-0042. Review that invoice before restoring or issuing this one.'
  const cases: [shown: string, expected: string][] = [
    [message(wire(codedRefusal('HISTORY_VIEW_INVALID')), 'de'), `${labels.HISTORY_VIEW_INVALID.de} [HISTORY_VIEW_INVALID]`],
    [message(wire(codedRefusal('PDF_BATCH_EMPTY')), 'cy'), labels.PDF_BATCH_EMPTY.cy],
    [message(wire(new Error(reserved)), 'en'), `${labels.WORK_ORIGIN_RESERVED.en} [WORK_ORIGIN_RESERVED] · INV-0042`],
    [message({ code: 'toString', error: 'constructor' }, 'constructor'), `${labels.FAILED.en} [FAILED]`],
    [message(), `${labels.FAILED.en} [FAILED]`],
  ]
  for (const [shown, expected] of cases) assert.equal(shown, expected)
})

test('what the service says of a file it says in the same words when a sync has failed with it', () => {
  const texts: Readonly<Record<string, object>> = labels
  const ofFiles = Object.keys(texts).filter(code => code.startsWith('ACCOUNT114_STORAGE_'))
  assert.ok(ofFiles.length > 5)
  for (const code of ofFiles) assert.equal(texts[code.replace('ACCOUNT114', 'SYNC')], texts[code], code)
})

test('the main side has no table of texts and words the code', () => {
  assert.equal(message({ error: labels.DOCUMENT_DELETED.en }, 'uk'), `${labels.DOCUMENT_DELETED.uk} [DOCUMENT_DELETED]`)
})
