import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { BankAccount } from '../../shared/records.ts'
import type { Field, Modal, UxContext } from '../context.ts'
import { actions, forms } from './files.ts'

const account = (id: string, last4 = ''): BankAccount => ({ id, last4, currency: 'GBP' })

/** Opens a file and answers the account that is proposed; `known` says how many of its payments each account has already. */
async function proposed(bankAccounts: BankAccount[], last4: string, known: Record<string, number> = {}) {
  let opened: Modal | undefined
  const answers: Record<string, (input: { accountId: string }) => unknown> = {
    'bank-file-open': () => ({ files: [{ last4, questions: [], nonSterling: false }] }),
    'bank-import-preview': ({ accountId }) => ({ counts: { duplicate: known[accountId] ?? 0 } }),
  }
  const ux = {
    D: () => ({ bankAccounts }),
    call: (name: string, input: { accountId: string }) => Promise.resolve(answers[name]?.(input)),
    open: (modal: Modal) => (opened = modal),
  }
  await actions['bank-import'](ux as unknown as UxContext)
  return opened?.['accountId']
}

test('a statement goes to the account that it names, or whose payments it repeats; another account’s is a new one', async () => {
  const both = [account('business', '1111'), account('savings', '2222')]
  assert.equal(await proposed(both, '2222'), 'savings')
  assert.equal(await proposed(both, '', { savings: 3 }), 'savings')
  assert.equal(await proposed(both, ''), 'business')
  assert.equal(await proposed(both, '3333'), '')
  assert.equal(await proposed([account('old')], '3333'), 'old')
  assert.equal(await proposed([], ''), '')
})

test('columns that are chosen quickly all count, also after a dialog was closed in between', async () => {
  const ux = {
    modal: undefined as Modal | undefined,
    call: (_: string, { columns }: { columns: string[] }) => Promise.resolve({ files: [{ columns, questions: [] }] }),
    refreshModal: (fields: object) => ux.modal && Object.assign(ux.modal, fields),
  }
  const open = () => (ux.modal = { type: 'bank-map', files: [{ columns: ['', ''], questions: [] }] })
  const choose = (column: number, value: string) =>
    forms['bank-map'].change(ux as unknown as UxContext, { name: `column${column}-0`, value } as Field)
  open()
  choose(0, 'date')
  ux.modal = undefined
  await new Promise(setImmediate)
  const modal = open()
  choose(0, 'date')
  choose(1, 'amount')
  await new Promise(setImmediate)
  assert.deepEqual(modal.files[0]?.columns, ['date', 'amount'])
})
