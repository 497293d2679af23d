import assert from 'node:assert/strict'
import { test } from 'node:test'
import { objection } from './lint.ts'

test('imports go one way', () => {
  const allowed = [
    ['main/save.ts', 'vault/seal.ts'],
    ['bank/read.ts', 'clients/find.ts'],
    ['vault/seal.ts', 'host/host.ts'],
    ['main/page.ts', 'ui/scripts.ts'],
    ['ui/bank/bank-ui.ts', 'ui/texts/languages.ts'],
    ['ui/bank/bank-ui.ts', 'shared/markup.ts'],
  ]
  const refused = [
    ['shared/finance.ts', 'records/payments.ts'],
    ['records/payments.ts', 'bank/read.ts'],
    ['bank/read.ts', 'main/save.ts'],
    ['bank/read.ts', 'host/chromium/pipe.ts'],
    ['main/page.ts', 'ui/bank/bank-ui.ts'],
    ['ui/bank/bank-ui.ts', 'host/host.ts'],
  ]
  const objected = ([from = '', to = '']: string[]) => objection(from, to) !== null
  assert.deepEqual(allowed.filter(objected), [])
  assert.deepEqual(
    refused.filter(pair => !objected(pair)),
    [],
  )
})
