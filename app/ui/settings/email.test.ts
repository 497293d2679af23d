import assert from 'node:assert/strict'
import { test } from 'node:test'
import { html, source } from '../../shared/markup.ts'
import { translator } from '../../shared/texts/translator.ts'
import { emptyRecords } from '../sample.fake.ts'
import type { Shell } from '../shell/shell.ts'
import { createState } from '../shell/state.ts'
import { emailSending } from './email.ts'

test('a provider only fills in the form, and a saved password needn’t be typed again', () => {
  const smtp = { host: 'mail.rowan.example', port: 587, user: 'office', password: '', from: 'office@rowan.example', secure: false }
  const drawn = (mailProvider: string, hasPassword: boolean) => {
    const D = () => ({ ...emptyRecords(), smtp: { ...smtp, hasPassword } })
    const shell = { T: translator('en'), D, page: { ...createState(), mailProvider } } as unknown as Shell
    const text = source(html`${emailSending(shell)}`)
    return ['host', 'password'].map(name => new RegExp(`<input[^>]* name="${name}"[^>]*>`).exec(text)?.[0])
  }
  const [host, password] = drawn('custom', true)
  assert.match(host ?? '', /value="mail\.rowan\.example"/)
  assert.doesNotMatch(password ?? '', /required/)
  const [gmail, firstPassword] = drawn('gmail', false)
  assert.match(gmail ?? '', /value="smtp\.gmail\.com"/)
  assert.match(firstPassword ?? '', /required/)
})
