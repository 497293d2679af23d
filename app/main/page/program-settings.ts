import type { Main } from '../../contract.ts'
import { settings } from '../../records/company/background-policy.ts'
import { append } from '../../records/activity/audit.ts'
import { fields } from '../../records/helpers.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'

/** Settings of a business that the program itself obeys while it is open. */
export const programSettingsHandlers = (main: Main) =>
  ({
    'background-settings-save'(sent) {
      main.requireWrite()
      const input = fields(sent)
      const copy = main.copy()
      copy.preferences = settings(copy.preferences, input)
      const minutes = Number(input['lockMinutes'])
      if (!Number.isInteger(minutes) || minutes < 1 || minutes > 240) throw refusal('Lock delay: 1–240 minutes.')
      copy.lockMinutes = minutes
      append(copy, 'Updated background and lock preferences')
      return main.commit(copy)
    },

    'connection-mode-set'(sent) {
      main.requireOpen()
      const { offline, ...others } = fields(sent)
      if (typeof offline !== 'boolean' || Object.keys(others).length) throw refusal('Choose Online or Offline.')
      const copy = main.copy()
      copy.preferences.offline = offline
      return main.commit(copy)
    },
  }) satisfies Partial<Handlers>
