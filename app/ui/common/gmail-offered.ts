import { B, notice } from '../../shared/builders.ts'
import type { Markup } from '../../shared/markup.ts'
import type { Translate } from '../../shared/texts/index.ts'
import type { PublicState } from '../../shared/state.ts'
import { isAdmin } from './is-admin.ts'

/**
 * Whether Gmail can be connected with a click. Only those who answer for the business let it send in their name; without protected
 * strings of the computer, or where Google doesn't know this copy, there is nothing of it.
 */
export const gmailOffered = (state: PublicState | null): boolean =>
  state?.workspace.accountsAvailable === true && isAdmin(state) && state.permissions.includes('settings.manage')

/**
 * Where somebody sets up a mail server: whoever has Gmail needs none. Nothing where Gmail isn't offered. `inDialog`: Gmail takes its
 * place, and from there the way leads back as from the server.
 */
export function gmailInstead(T: Translate, state: PublicState, { inDialog = false } = {}): Markup | false {
  if (!gmailOffered(state)) return false
  if (state.gmailConnected) return notice(T('Emails go out through your Gmail: {email}', { email: state.emailDelivery?.sender ?? '' }))
  return notice(T('If you use Gmail, sign in with Google. Then you do not need a password here.'), {
    buttons: inDialog
      ? B('gs-gmail-first', T('Connect Gmail'), { class: 'primary' })
      : B('ga-open', T('Connect Gmail'), { class: 'primary', id: 'connect' }),
  })
}
