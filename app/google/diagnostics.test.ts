import assert from 'node:assert/strict'
import { test } from 'node:test'
import { diagnostic, facts, failure } from './diagnostics.ts'

const reply = (status: number, error: string, error_description?: string) => ({ response: { status, data: { error, error_description } } })

test('of a failure only what is known to be harmless is told', () => {
  const checks = {
    clientIdPresent: true,
    codePresent: true,
    redirectUriMatches: true,
    grantTypeAuthorizationCode: true,
    verifierPresent: true,
    clientSecretPresent: false,
    formEncoded: true,
  }
  const cases: [thrown: unknown, stage: string, told: object][] = [
    [undefined, 'nowhere', { code: 'GOOGLE_LOGIN_FAILED', stage: 'prepare' }],
    [{ code: 'EACCES', path: '/home/ann' }, 'token-exchange', { code: 'GOOGLE_LOGIN_FAILED', stage: 'token-exchange' }],
    [{ code: 'ETIMEDOUT' }, 'browser', { code: 'GOOGLE_LOGIN_FAILED', stage: 'browser' }],
    [{ code: 'ETIMEDOUT' }, 'token-exchange', { code: 'GOOGLE_TOKEN_TIMEOUT', stage: 'token-exchange' }],
    [{ cause: { code: 'ENOTFOUND' } }, 'token-exchange', { code: 'GOOGLE_TOKEN_UNAVAILABLE', stage: 'token-exchange' }],
    [
      reply(400, 'invalid_grant', 'Bad Request'),
      'token-exchange',
      {
        code: 'GOOGLE_OAUTH_RETRY',
        stage: 'token-exchange',
        providerDescription: 'Bad Request',
        providerCode: 'invalid_grant',
        httpStatus: 400,
      },
    ],
    [reply(302, 'ann@gmail.example', 'Bad Request'), 'browser', { code: 'GOOGLE_LOGIN_FAILED', stage: 'browser' }],
    [
      reply(599, 'access_denied', 'ann@gmail.example said no'),
      'browser',
      {
        code: 'GOOGLE_PROVIDER_REJECTED',
        stage: 'browser',
        providerDescriptionWithheld: true,
        providerCode: 'access_denied',
        httpStatus: 599,
      },
    ],
    [
      { code: 'GMAIL_RATE_LIMIT', providerCode: 'invalid_client', tokenRequest: { ...checks, code: 'secret' } },
      'prepare',
      { code: 'GMAIL_RATE_LIMIT', stage: 'prepare', tokenRequest: checks, providerCode: 'invalid_client' },
    ],
    [{ tokenRequest: { ...checks, formEncoded: 'yes' } }, 'prepare', { code: 'GOOGLE_LOGIN_FAILED', stage: 'prepare' }],
  ]
  for (const [thrown, stage, told] of cases) {
    assert.deepEqual(facts(thrown, stage), told)
    assert.deepEqual(facts(failure(thrown, stage), 'session-check'), told, 'told once more, it is the same')
  }
  assert.equal(diagnostic({}, 'prepare', '0123456789abcdef').reference, '0123456789abcdef')
  assert.equal(diagnostic({}, 'prepare', '0123456789ABCDEF').reference, 'unavailable')
})
