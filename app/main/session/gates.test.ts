import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { accept, bundle } from '../../privacy/legal.ts'
import { run } from '../../request.ts'
import { setClock } from '../../shared/business-date.ts'
import type { User } from '../../shared/records.ts'
import { exportSession, requireWrite } from './gates.ts'
import { closeSession, currentUser, openSession, type ProcessState, type Session } from '../process.ts'
import { inMemory } from '../program.fake.ts'

afterEach(() => setClock())

test('an export that takes its time ends when it no longer tells how things stand, or for whom', () => {
  const CHANGED = /^Error: Session changed during export/
  const meanwhile: Record<string, [change: (state: ProcessState, session: Session, user: User) => void, refusal: RegExp]> = {
    'somebody saves': [(_, session) => void (session.db = { ...session.db }), CHANGED],
    'the user gets another role': [(_, __, user) => void (user.role = 'Admin'), CHANGED],
    'the user loses the right': [(_, __, user) => void (user.permissions = []), /Permission denied/],
    'the program ends': [state => void (state.closing = true), CHANGED],
    'nobody is there': [() => setClock(() => Date.now() + 16 * 60_000), CHANGED],
    'the business is closed': [closeSession, /Unlock the app first/],
    'it is opened again': [(state, session) => openSession(state, { ...session }), /Session changed/],
  }
  for (const [what, [change, refusal]] of Object.entries(meanwhile)) {
    const state = inMemory('Custom')
    const user = currentUser(state) as User
    user.permissions = ['invoices.view']
    const work = () => {
      const check = exportSession(state)
      check()
      change(state, state.session as Session, user)
      assert.throws(check, refusal, what)
    }
    run(user, state.sessionEpoch, work, { channel: 'document-pdf-save', args: [] })
    setClock()
  }
})

test('a right that a server has withdrawn meanwhile changes nothing any more', () => {
  const state = inMemory()
  accept(state.meta, { ...bundle(), confirm: true }, currentUser(state)!)
  const change = () => run(currentUser(state), state.sessionEpoch, () => requireWrite(state), { channel: 'record-change', args: [] })
  change()
  const check = () => {
    throw new Error('Your access has ended.')
  }
  state.admissions.push({ check, renew: async () => {} })
  assert.throws(change, /Your access has ended/)
})
