import assert from 'node:assert/strict'
import { test } from 'node:test'
import { supportText } from './session-panel.ts'

const told = { version: 1, reference: '0123456789abcdef', code: 'GOOGLE_OAUTH_RETRY', stage: 'token-exchange' }

test('support is told only what has its proper form', () => {
  const facts = (more: object, version = '1.2.3') => JSON.parse(supportText({ ...told, ...more }, version) || 'null') as object | null
  const plain = {
    app: 'ZRN Pane',
    version: '1.2.3',
    reference: told.reference,
    code: told.code,
    stage: told.stage,
    oauthBuild: 'OAuth102.1',
  }
  assert.deepEqual(facts({ token: 'secret', httpStatus: 302, providerCode: 'Some words' }), plain)
  assert.deepEqual(facts({ httpStatus: 401, providerCode: 'invalid_grant' }), { ...plain, httpStatus: 401, providerCode: 'invalid_grant' })
  assert.deepEqual(
    [facts({}, '1.2.3.4'), facts({}, '1.2')],
    [
      { ...plain, version: '1.2.3.4' },
      { ...plain, version: 'unknown' },
    ],
  )
  for (const more of [{ version: 2 }, { reference: '0123456789ABCDEF' }, { reference: 'abc' }, { code: 'with words' }, { stage: 'A' }])
    assert.equal(facts(more), null, JSON.stringify(more))
  assert.equal(supportText(null, '1.2.3'), '')
})
