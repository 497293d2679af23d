import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Form, FormValues, Modal } from '../context.ts'
import { fakeDesktop } from '../desktop.fake.ts'
import { sampleState } from '../sample.fake.ts'
import type { Found } from './registry.ts'
import { createShell } from './renderer.ts'

/** Sends a form from the open dialog; answers the record changes that it asked for. */
async function send(name: string, values: FormValues, modal: Modal | null = null) {
  const state = sampleState()
  const fake = fakeDesktop({ 'record-change': () => state })
  globalThis.desktop = fake.desktop
  const shell = createShell()
  Object.assign(shell.page, { state, boot: fake.boot, modal })
  Object.assign(shell, { render() {}, open() {}, close() {}, toast() {} })
  const { entry, context } = shell.registry.form(name) as Found<Form>
  await entry.send(context(), values, null as never)
  return fake.calls.map(([operation, ...args]) => (operation === 'record-change' ? args : operation))
}

const sent = { type: 'x-manual-send', id: 'INV-1' }
const change = (reason: string) => ({ id: 'INV-1', confirm: true, reason })

test('forms send what was ticked and typed, and the dialog’s document with it', async () => {
  const note = 'x'.repeat(1000)
  const cases: [name: string, values: FormValues, modal: Modal | null, changes: unknown[]][] = [
    ['client', { name: 'Acme' }, null, [['client', { name: 'Acme', active: false }]]],
    ['client', { name: 'Acme', active: 'on' }, null, [['client', { name: 'Acme', active: true }]]],
    ['company', { name: 'Rowan' }, null, [['company', { name: 'Rowan', vatRegistered: false }]]],
    [
      'payment',
      { amount: '50', date: '2026-10-15', method: 'Cash', note: '' },
      { type: 'payment', id: 'INV-1', paymentRequestId: 'r' },
      [['payment', { id: 'INV-1', amount: '50', date: '2026-10-15', method: 'Cash', note: '', paymentRequestId: 'r' }]],
    ],
    [
      'x-payment-adjust',
      { kind: 'refund', amount: '5', date: '2026-10-15', reason: 'Twice', confirm: 'on' },
      { type: 'x-payment-adjust', id: 'INV-1:pay-1', adjustmentRequestId: 'r' },
      [
        [
          'payment-adjust',
          {
            id: 'INV-1',
            paymentId: 'pay-1',
            kind: 'refund',
            amount: '5',
            date: '2026-10-15',
            reason: 'Twice',
            confirm: true,
            adjustmentRequestId: 'r',
          },
        ],
      ],
    ],
    [
      'x-manual-send',
      { method: 'post', reason: ' ', confirm: 'on' },
      { ...sent, operation: 'mark' },
      [['mark-sent', change('Sent manually: Post / letter')]],
    ],
    [
      'x-manual-send',
      { method: 'email', reason: note, confirm: 'on' },
      { ...sent, operation: 'mark' },
      [['mark-sent', change(`Sent manually: Email outside app — ${note.slice(0, 800)}`)]],
    ],
  ]
  for (const [name, values, modal, changes] of cases) assert.deepEqual(await send(name, values, modal), changes, name)
})

test('a form that is not ready sends nothing', async () => {
  const cases: [name: string, values: FormValues, modal: Modal | null, refusal: string][] = [
    ['password', { oldPassword: 'a', newPassword: 'new one', confirm: 'new on' }, null, 'Passwords do not match'],
    ['x-manual-send', { method: 'post' }, { ...sent, operation: 'mark' }, 'Confirm the manual status change.'],
    ['x-manual-send', { method: 'pigeon', confirm: 'on' }, { ...sent, operation: 'mark' }, 'Choose how the invoice was sent.'],
    ['x-manual-send', { reason: ' ', confirm: 'on' }, { ...sent, operation: 'undo' }, 'Enter a reason for removing the sent flag.'],
  ]
  for (const [name, values, modal, message] of cases) await assert.rejects(send(name, values, modal), { message })
})
