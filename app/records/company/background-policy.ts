import type { Preferences } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'

/** What the window's close button does. */
export type CloseAction = NonNullable<Preferences['closeAction']>

/** Without permission to stay in the background, closing the window ends the program and Windows doesn't start it. */
export function normalize(preferences: Preferences): Preferences {
  const background = isTrue(preferences.background)
  preferences.background = background
  preferences.closeAction = action(preferences)
  preferences.startWithWindows = background && isTrue(preferences.startWithWindows)
  return preferences
}

export const action = ({ background, closeAction }: Preferences): CloseAction =>
  !isTrue(background) ? 'exit' : closeAction === 'ask' ? 'ask' : 'tray'

/** The preferences with what was chosen in the settings. */
export function settings(preferences: Preferences, input: Readonly<Record<string, unknown>>): Preferences {
  const { closeAction, background = closeAction !== 'exit', startWithWindows, autoLock, notificationSounds } = input
  if (closeAction !== 'exit' && closeAction !== 'tray' && closeAction !== 'ask') throw refusal('Choose a close action.')
  if (typeof background !== 'boolean') throw refusal('Choose whether background mode is allowed.')
  return normalize({
    ...preferences,
    closeAction,
    background,
    startWithWindows: isTrue(startWithWindows),
    autoLock: autoLock !== false,
    notificationSounds: isTrue(notificationSounds),
  })
}

// Older records may hold something else than a boolean, and a "maybe" is no permission.
const isTrue = (value: unknown) => value === true
