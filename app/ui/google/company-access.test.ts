import assert from 'node:assert/strict'
import { test } from 'node:test'
import { source } from '../../shared/markup.ts'
import { translator } from '../../shared/texts/translator.ts'
import type { UxContext } from '../context.ts'
import { sampleState } from '../sample.fake.ts'
import { companyAccess } from './company-access.ts'

test('the summary names the account and role only where there are any', () => {
  const drawn = (role: string, cloudAccount: object | null, releaseEnvironment = 'test') => {
    const state = { ...sampleState(), cloudAccount, releaseEnvironment, currentUser: { id: 'a', name: 'Ann', role } }
    return source(companyAccess({ T: translator('en'), D: () => state.data, state } as unknown as UxContext, 'TEAM'))
  }
  const account = { account: { id: 'a', email: 'ann@rowan.example' }, teamAccess: true }
  assert.match(drawn('Owner', account), /ann@rowan\.example.*Your workspace role<\/dt><dd>Owner.*TEAM/s)
  assert.match(drawn('Manager', null), /Google account<\/dt><dd>Not available.*role<\/dt><dd>Not available.*No active Google session/s)
  assert.doesNotMatch(drawn('Admin', account, 'live'), /ann@rowan|TEAM/)
})
