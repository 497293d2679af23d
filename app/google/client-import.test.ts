import assert from 'node:assert/strict'
import { linkSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { importClient } from './client-import.ts'
import { CLIENT } from './identity-server.fake.ts'
import { osProtection } from './protection.ts'
import { strings } from './strings.fake.ts'

test('only Google’s own file for this program is taken over, and nobody can read it afterwards', t => {
  const home = temporaryFolder(t)
  const directory = join(home, 'OAuthPrivate')
  const chosen = join(home, 'client.json')
  const given = { client_id: CLIENT.clientId, client_secret: CLIENT.clientSecret, auth_uri: 'https://accounts.google.com' }
  const take = (content: unknown, platform = 'win32') => {
    writeFileSync(chosen, typeof content === 'string' ? content : JSON.stringify(content))
    importClient(chosen, { directory, protection: osProtection(strings(), platform), clientId: CLIENT.clientId })
  }
  const whole = JSON.stringify({ installed: given })
  take(whole + ' '.repeat(16_384 - whole.length))
  const kept = join(directory, 'desktop-client.v1')
  const before = readFileSync(kept, 'utf8')
  assert.ok(!before.includes(CLIENT.clientSecret))

  const wrong = [
    { installed: given, web: {} },
    { web: given },
    { installed: { ...given, client_id: '9999-other.apps.googleusercontent.com' } },
    { installed: { ...given, client_secret: 'short' } },
    { installed: { ...given, client_secret: 'with a.point' } },
    whole + ' '.repeat(16_385 - whole.length),
    '{',
    '',
  ]
  for (const content of wrong)
    assert.throws(() => take(content), { code: 'GOOGLE_DESKTOP_CREDENTIALS_INVALID' }, JSON.stringify(content).slice(0, 80))
  assert.throws(() => take({ installed: given }, 'linux'), { code: 'ACCOUNT_OS_PROTECTION_UNAVAILABLE' })
  symlinkSync(chosen, join(home, 'link.json'))
  const options = { directory, protection: osProtection(strings(), 'win32'), clientId: CLIENT.clientId }
  assert.throws(() => importClient(join(home, 'link.json'), options), { code: 'GOOGLE_DESKTOP_CREDENTIALS_INVALID' })
  linkSync(kept, join(home, 'other'))
  assert.throws(() => importClient(chosen, options), { code: 'GOOGLE_DESKTOP_CREDENTIALS_STORAGE' })
  assert.equal(readFileSync(kept, 'utf8'), before)
  assert.deepEqual(readdirSync(directory), ['desktop-client.v1'])
})
