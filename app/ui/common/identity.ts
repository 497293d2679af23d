import { field, notice } from '../../shared/builders.ts'
import type { Markup } from '../../shared/markup.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'

interface Asked {
  /** What confirms who is there. */
  content: Markup
  /** Nothing can: then there is nothing to send. */
  missing: boolean
}

/** Asks who is there before something sensitive, in a dialog that sends the typed `password` along. */
export function identity(T: Translate, state: PublicState): Asked {
  const { sensitiveActionUsesGoogle, authMode, offlineConfigured, currentUser, workspace, data } = state
  const says = (text: Text, warm = false) => notice(T(text), { warm })
  if (sensitiveActionUsesGoogle) {
    const text = 'Confirm this action using the current Google account? Access to this company will be checked with the server.'
    return { content: says(text), missing: false }
  }
  if (authMode === 'google' && !offlineConfigured && (currentUser.role === 'Owner' || workspace.storage.cloudLinked)) {
    const text = data.preferences.offline
      ? 'Enable internet to confirm your linked Google account, or use an already configured offline password.'
      : 'Sign in with Google and refresh company access before continuing. Local records are kept.'
    return { content: says(text, true), missing: true }
  }
  const password = { type: 'password', required: true, autocomplete: 'current-password' } as const
  return { content: field(T('Your login password'), 'password', password), missing: false }
}
