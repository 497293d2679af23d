import type { Preferences } from '../shared/records.ts'

/** Without permission to stay in the background, closing the window ends the program and Windows doesn't start it. */
export function normalize(preferences: Preferences): Preferences {
  const background = isTrue(preferences.background)
  preferences.background = background
  preferences.closeAction = !background ? 'exit' : preferences.closeAction === 'ask' ? 'ask' : 'tray'
  preferences.startWithWindows = background && isTrue(preferences.startWithWindows)
  return preferences
}

// Older records may hold something else than a boolean, and a "maybe" is no permission.
const isTrue = (value: unknown) => value === true
