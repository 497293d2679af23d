import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import { activeProfile } from '../process.ts'
import { program } from '../program.fake.ts'
import { publicStates } from './public-state.ts'

afterEach(() => setClock())

test('figures are worked out once for the same records, day and look', async t => {
  const { state, open } = await program(t)
  await open()
  const { publicState, forgetProjection } = publicStates(state)
  const overview = () => publicState().overview
  let last = overview()
  const isNew = () => last !== (last = overview())

  assert.equal(isNew(), false)
  const tomorrow = Date.now() + 24 * 3_600_000
  setClock(() => tomorrow)
  assert.equal(isNew(), true)
  activeProfile(state).workspaceMode = 'full'
  assert.equal(isNew(), true)
  forgetProjection()
  assert.equal(isNew(), true)
  state.session = { ...state.session!, db: { ...state.session!.db } }
  assert.equal(isNew(), true)
  assert.equal(isNew(), false)
})

test('the locked screen names who can log in, and says what is wrong with the records', async t => {
  const { state, ask, open } = await program(t)
  await ask('locale-set', 'cy')
  await assert.rejects(ask('locale-set', 'fr'), /Choose a supported language/)
  const fresh = await ask('boot-state')
  assert.deepEqual([fresh.exists, fresh.loginUsers, fresh.recoveryAvailable, fresh.locale], [false, [], false, 'cy'])

  const { storageSafety, currentUser } = await open()
  assert.ok(storageSafety.performance, 'the Owner sees how long saving takes')
  await ask('session-lock')
  const boot = await ask('boot-state')
  assert.deepEqual([boot.exists, boot.loginUsers, boot.recoveryAvailable], [true, [{ id: currentUser.id, name: 'Owner' }], true])

  writeFileSync(join(state.folder, 'business.flvault'), '{}')
  const damaged = await ask('boot-state')
  assert.deepEqual([damaged.recoveryRequired, damaged.loginUsers], [true, []])
  assert.match(damaged.error ?? '', /Invalid encrypted file/)
})
