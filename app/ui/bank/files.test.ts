import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { BankAccount } from '../../shared/records.ts'
import type { Modal, UxContext } from '../context.ts'
import { actions } from './files.ts'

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
