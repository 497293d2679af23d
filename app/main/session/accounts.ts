import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { fields } from '../../records/helpers.ts'
import * as users from '../../records/users/users.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import type { UserInput } from '../../shared/state.ts'
import { translator } from '../../shared/texts/translator.ts'
import { slot } from '../../vault/key-slots.ts'
import { reauthenticate } from '../../vault/login.ts'
import { saveUser } from '../../vault/user-changes.ts'
import { requireOpenHere } from './gates.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import type { ProcessState, Session } from '../process.ts'

// Users and passwords change who gets at the vault key, never the key itself: so the recovery key and every older backup
// go on opening. Whoever can save a recovery key may have done so, and would get in with it after he was shut out: so from then on the program
// asks for a new one.

export function accountHandlers(main: Main, state: ProcessState) {
  /** Making a key out of a password takes a moment, in which nothing else may touch the users. */
  async function alone<T>(work: (session: Session) => Promise<T>): Promise<T> {
    if (state.authBusy) throw refusal('Another credential operation is running.')
    state.authBusy = true
    try {
      return await work(state.session!)
    } finally {
      state.authBusy = false
    }
  }

  return {
    async 'local-user-save'(input) {
      main.requireWrite()
      return alone(async ({ key }) => {
        const copy = main.copy()
        const changed = await saveUser(copy, fields(input) as unknown as UserInput, main.user, key)
        const { id } = changed
        main.requireWrite()
        const before = users.user(main.records, id)
        const isShutOut = !users.isOwnerOrAdmin(changed) || (id !== main.user.id && before?.slot?.wrapped !== changed.slot?.wrapped)
        const mayHaveKey = users.isOwnerOrAdmin(before) && isShutOut
        if (mayHaveKey) remindOfRecoveryKey(state)
        append(copy, 'Updated local account', { entityType: 'user', entityId: id })
        const answer = main.commit(copy)
        if (mayHaveKey) {
          const T = translator(main.language)
          const message = T('{name} may have saved the recovery key, and could still get in with it. Save a new one and keep only that.', {
            name: changed.name,
          })
          // The vault key stays the same until then.
          const files = T(
            'Someone with a copy of your files can read new records, too, until you lock the program, choose “Forgot password? Use recovery key” and set a new password.',
          )
          const backups = T('Backups made until now still open with the passwords of that time. Keep them where only you can get at them.')
          void main.ask({ type: 'info', title: 'ZRN Pane', message, detail: `${files}\n\n${backups}`, buttons: ['Close'] })
        }
        return answer
      })
    },

    async 'password-change'(input) {
      requireOpenHere(state)
      const { oldPassword, newPassword } = fields(input)
      return alone(async ({ key }) => {
        const { id, name } = main.user
        await reauthenticate(main.records, main.user, oldPassword, key).catch(() => {
          throw refusal('Wrong password.')
        })
        const copy = main.copy()
        const changed = await slot(id, name, newPassword, key, copy.installationId)
        requireOpenHere(state)
        users.user(copy, id)!.slot = changed
        append(copy, 'Changed local user credential')
        main.commit(copy)
        return { recoveryPending: false }
      })
    },
  } satisfies Partial<Handlers>
}
