import assert from 'node:assert/strict'
import { test } from 'node:test'
import { invoice, sender } from '../main/mail-sample.fake.ts'
import { payment } from '../records/payments/payments.ts'
import { letter, templateInput, trial } from './templates.ts'

test('a letter says what its document says, whatever the client is called', () => {
  const records = sender()
  const document = invoice(records)
  document.client.name = 'The {due}\nPub'
  assert.deepEqual(letter(records, document, 'document'), {
    subject: 'Invoice INV-00001 from Hill Plumbing Ltd',
    text: 'Dear The {due} Pub,\n\nPlease find invoice INV-00001 for £100.00 attached. Payment is due by 31/10/2026.\n\nKind regards\nHill Plumbing Ltd',
  })
  records.email.templates = { reminder: { subject: '{client}'.padEnd(500, '!'), text: '{balance}' } }
  const reminder = letter(records, document, 'reminder')
  assert.deepEqual([reminder.subject.length, reminder.text], [500, '£100.00'])
  assert.equal(
    letter(records, { ...document, creditNote: true }, 'document').text.split('\n')[2],
    'Please find credit note INV-00001 for £100.00 attached.',
  )
  const afterPaying = (amount: string) => {
    payment(records, document.id, { amount, date: document.date })
    return letter(records, document, 'document').text.split('\n')[2]
  }
  assert.equal(afterPaying('40'), 'Please find invoice INV-00001 for £100.00 attached. £60.00 is still to be paid by 31/10/2026.')
  const own = { subject: 'Hello', text: 'Please pay {total} by {due}.' }
  const written = { ...records, email: { ...records.email, templates: { invoice: own, reminder: own } } }
  for (const kind of ['document', 'reminder'] as const)
    assert.equal(letter(written, document, kind).text, 'Please pay £100.00 (£60.00 still to pay) by 31/10/2026.')
  assert.equal(afterPaying('60'), 'Please find invoice INV-00001 for £100.00 attached.')
  // Who has put all into one sentence still writes a letter, but asks nobody to pay again.
  for (const [text, said] of [
    ['Hi {client}, please pay invoice {number} by {due}.', /by 31\/10\/2026 \(£0\.00 still to pay\)\.$/],
    ['Due {due}', /^Due 31\/10\/2026 \(£0\.00 still to pay\)$/],
  ] as const) {
    records.email.templates = { invoice: { subject: '{number}', text } }
    for (const paid of [document, { ...document, creditNote: true, payments: [] }])
      assert.match(letter(records, paid, 'document').text, said)
  }
})

test('a letter of one’s own that names no day of payment still doesn’t ask for what is paid', () => {
  const records = sender()
  const document = invoice(records)
  const after = (amount: string, text: string) => {
    if (amount) payment(records, document.id, { amount, date: document.date })
    records.email.templates = { invoice: { subject: 'Hello', text } }
    return letter(records, document, 'document').text
  }
  const plain = 'Your invoice.\nPlease pay at hill.co.uk within 14 days.\nAnn'
  assert.equal(after('40', plain), 'Your invoice.\nPlease pay at hill.co.uk within 14 days (£60.00 still to pay).\nAnn')
  assert.equal(after('60', plain), 'Your invoice.\nPlease pay at hill.co.uk within 14 days (£0.00 still to pay).\nAnn')
  assert.equal(after('', 'Our bill for {total}. Pay within a week.'), 'Our bill for £100.00 (£0.00 still to pay). Pay within a week.')
  assert.equal(after('', 'Your invoice. Pay at hill.co.uk by 5.30pm on {due}.'), 'Your invoice.')
  assert.equal(after('', 'Thank you, {client}.\nAnn Payne'), 'Thank you, Acme Ltd.\nAnn Payne')
  assert.equal(
    after('', 'We are closed on the bank holiday. Please pay within 14 days.'),
    'We are closed on the bank holiday. Please pay within 14 days (£0.00 still to pay).',
  )
})

test('a template that couldn’t be sent isn’t saved', () => {
  const sound = { subject: 'Invoice {number}', text: 'Dear {client},\r\nHello' }
  assert.deepEqual(templateInput(sound), { subject: 'Invoice {number}', text: 'Dear {client},\nHello' })
  for (const wrong of [
    { subject: ' ' },
    { subject: 'a\nBcc: b@example.com' },
    { subject: 'a'.repeat(501) },
    { text: '{password}' },
    { text: 'a'.repeat(8001) },
  ]) {
    assert.throws(() => templateInput({ ...sound, ...wrong }), { code: 'EMAIL_TEMPLATE_INVALID' }, JSON.stringify(wrong).slice(0, 40))
  }
})

test('a template is tried on an example or on an issued document of its kind', () => {
  const records = sender()
  const { id: documentId } = invoice(records)
  const template = { kind: 'invoice', subject: '{number}', text: '{total}' }
  assert.deepEqual(trial(records, { ...template, documentId: 'example' }), { subject: 'INV-00042', text: '£1,234.56' })
  assert.deepEqual(trial(records, { ...template, documentId }), { subject: 'INV-00001', text: '£100.00' })
  for (const wrong of [{ documentId: 'other' }, { documentId, kind: 'quote' }]) {
    assert.throws(() => trial(records, { ...template, ...wrong }), { code: 'EMAIL_TEMPLATE_INVALID' })
  }
})
