import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Desktop } from '../app/ui/desktop.ts'
import { newBusiness } from './new-business.ts'

declare const desktop: Desktop

/** What is typed into fields, by their labels, and what the program says to the last of them. */
type Attempt = [typed: Record<string, string>, says: string]

test('every form says what is wrong with what was typed, and keeps it', async t => {
  const { page } = await newBusiness(t)
  await page.evaluate(async () => {
    await desktop.recordChange('company', { name: 'Hill Plumbing Ltd', address: '1 Hill Street' })
    await desktop.recordChange('client', { name: 'Acme Ltd', address: 'York', type: 'business', series: 'ACME' })
    const saved = await desktop.publicState()
    const clientId = saved.ok && saved.value.data.clients[0]?.id
    const lines = [{ description: 'Work', quantity: 1, price: 100, vat: 0 }]
    const draft = await desktop.recordChange('document', { clientId, date: '2026-10-15', due: '2026-10-29', supply: '2026-10-15', lines })
    const id = (draft.ok && draft.value.data.documents[0]?.id) || ''
    await desktop.recordChange('issue', { id })
    await desktop.recordChange('payment', { id, amount: '40', date: '2026-10-16', method: 'Cash', note: '' })
  })

  const press = async (...names: string[]) => {
    for (const name of names) await page.getByRole('button', { name, exact: true }).first().click()
  }
  // The page learns of all that with its own next change.
  await press('Full')
  const openInvoice = async () => {
    await press('Invoices & quotes', 'Open')
    await page.getByRole('heading', { name: 'INV-00001' }).waitFor()
  }
  const forms: [name: string, open: () => Promise<unknown>, send: string, attempts: Attempt[]][] = [
    [
      'client',
      () => press('Clients', 'Add client'),
      'Save client',
      [
        [{ Email: 'priya@' }, 'Fill in this field.'],
        [{ 'Client name': 'Priya Nair' }, 'Enter an email address such as name@example.com.'],
        [{ Email: 'priya@nair.example', 'Agreed hourly rate': '£40/h' }, 'Enter a number such as 1234.50.'],
        [{ 'Agreed hourly rate': '40', Website: 'my site' }, 'Enter a valid website URL.'],
        [{ Website: '', 'Client type': 'business', 'Business invoice prefix': 'acme' }, 'This business invoice prefix is already used.'],
      ],
    ],
    [
      'service',
      () => press('Saved services', 'Add service'),
      'Save service',
      [
        [{ 'Unit price': '12.345' }, 'Fill in this field.'],
        [{ Description: 'Boiler service' }, 'Enter a number with fewer digits after the decimal point.'],
        [{ 'Unit price': '1,234' }, 'Enter a number such as 1234.50.'],
      ],
    ],
    [
      'payment option',
      () => press('Settings', 'Add payment option'),
      'Save',
      [
        [
          { 'Option name': 'Bank', 'Sort code': '12-34' },
          'Use a 6-digit UK sort code. For international details use Other with instructions.',
        ],
      ],
    ],
    [
      'payment',
      () => openInvoice().then(() => press('Record payment')),
      'Save payment',
      [
        [{ 'Amount received': '0', Note: 'First half' }, 'Enter 0.01 or more.'],
        [{ 'Amount received': '60.01' }, 'Enter 60.00 or less.'],
        [{ 'Amount received': '50', 'Payment date': '2999-01-01' }, 'Choose today or an earlier day.'],
        [{ 'Payment date': '2026-10-20' }, 'Tick this box to go on.'],
      ],
    ],
    [
      'refund',
      () => openInvoice().then(() => press('Reverse / refund')),
      'Save',
      [
        [{ Action: 'refund', 'Refund amount': '40.01' }, 'Enter 40.00 or less.'],
        [{ 'Refund amount': '40', 'Refund date': '2026-10-15' }, 'Choose 16 Oct 2026 or a later day.'],
        [{ 'Refund date': '2026-10-16' }, 'Fill in this field.'],
      ],
    ],
    [
      'correction',
      async () => {
        await openInvoice()
        await page.getByText('Other actions').click()
        await press('Correct wording / contacts')
      },
      'Save corrected version',
      [[{ Address: '', 'Description 1': 'Boiler', 'Reason for correction': 'Moved' }, 'Fill in this field.']],
    ],
    [
      'sent',
      async () => {
        await openInvoice()
        await page.getByText('Other actions').click()
        await press('Mark as sent manually')
      },
      'Mark as sent manually',
      [[{ 'Optional note': 'Second class' }, 'Tick this box to go on.']],
    ],
  ]

  for (const [name, open, send, attempts] of forms) {
    await open()
    const dialog = page.getByRole('dialog')
    if (name === 'client') await dialog.getByText('More client details').click()
    const kept = new Map<string, string>()
    for (const [typed, says] of attempts) {
      for (const [label, value] of Object.entries(typed)) {
        const field = dialog.getByLabel(label).first()
        if ((await field.evaluate(({ localName }) => localName)) === 'select') await field.selectOption(value)
        else await field.fill(value)
        kept.set(label, value)
      }
      await dialog.getByRole('button', { name: send, exact: true }).click()
      await page.getByText(says, { exact: true }).first().waitFor()
      for (const [label, value] of kept) {
        assert.equal(await dialog.getByLabel(label).first().inputValue(), value, `${name}: ${label} after "${says}"`)
      }
    }
    await dialog.getByRole('button', { name: 'Close' }).click()
    const question = page.getByRole('alertdialog')
    if (name !== 'sent') await question.getByRole('button', { name: 'Discard' }).click()
    await dialog.waitFor({ state: 'detached' })
  }
  const state = await page.evaluate(() => desktop.publicState())
  assert.ok(state.ok)
  const { clients, services, documents } = state.value.data
  assert.deepEqual([clients.length, services.length, documents[0]?.payments.length], [1, 0, 1])
})
