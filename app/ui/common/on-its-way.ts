import { B, notice } from '../../shared/builders.ts'
import type { Content } from '../../shared/markup.ts'
import type { UxContext } from '../context.ts'

/** Why no invoice gets its number while the business is on its way to the cloud. `way`: out of it, for whoever has one. */
export function onItsWay({ T, state, allowed }: UxContext, way: Content = allowed('settings.manage') && B('ga-open', T('Google sign-in'))) {
  const stuck =
    'This business is on its way to the cloud, and nobody knows yet whether it has arrived. Until that is clear, it issues no invoices.'
  return state.cloudStatus?.status === 'on-its-way' && notice(T(stuck), { warm: true, buttons: way })
}
