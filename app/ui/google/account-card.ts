// Who is signed in with Google, on the page of an open business.
import { B, card, topic } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { CloudAccountStatus } from '../../shared/cloud.ts'
import type { Events } from '../../shared/operations/index.ts'
import { accountTrouble } from '../common/account-trouble.ts'
import type { Actions, UxContext } from '../context.ts'
import { mayUseInternet } from './gmail.ts'
import { person, waiting } from './welcome.ts'

/** As the main side told it last. It knows the account only since somebody has asked. */
let known: CloudAccountStatus | undefined
/** Why it could not tell. */
let failure: string | undefined
let isAsked = false

export function reset() {
  known = undefined
  failure = undefined
  isAsked = false
}

const isShown = () => document.querySelector('[data-google-account]') !== null

function take(ux: UxContext, next: CloudAccountStatus) {
  known = next
  if (isShown()) ux.paint()
}

export async function mount(ux: UxContext) {
  if (isAsked || !isShown()) return
  isAsked = true
  const scope = ux.currentAccessScope()
  const found = await ux.call('google-start-status').catch(({ code, message }: Error & { code?: string }) => code ?? message)
  if (scope !== ux.currentAccessScope()) return
  if (typeof found === 'string') {
    failure = found
    ux.paint()
    return
  }
  // Since the start nobody has asked the service: nothing has failed, so it goes on by itself.
  const goesOn = found.account && found.needsRefresh && !found.busy && !found.errorCode && !ux.D().preferences.offline
  take(ux, goesOn ? { ...found, busy: true } : found)
  if (!goesOn) return
  const asked = known
  await ask(ux, 'google-start-resume').catch(() => {
    if (scope === ux.currentAccessScope() && known === asked) take(ux, found)
  })
}

export const changed = (ux: UxContext, next: Events['google-start-changed']) => 'version' in next && take(ux, next)

export function accountCard(ux: UxContext): Markup {
  const { T } = ux
  const now = known
  const isCut = now?.account && (now.needsRefresh || now.nextAction === 'service-unavailable')
  const next = now?.account
    ? html`${isCut && B('ga-resume', T('Retry connection'), { class: 'primary' })}${B('ga-signout', T('Sign out / switch Google account'))}`
    : B('ga-begin', T('Continue with Google'), { class: 'primary' })
  return card(
    topic(
      'Google',
      T('Cloud sync is optional; Google sign-in alone does not publish a business.'),
      html`<div class="stack" role="status" data-google-account>
        ${!now?.busy && accountTrouble(ux, now ?? { errorCode: failure })}
        ${now?.busy ? waiting(ux, now, B('ga-cancel', T('Cancel sign-in'))) : (now && person(now)) || html`<p>${T('Not connected')}</p>`}
      </div>`,
      !now?.busy && html`<div class="row">${next}</div>`,
    ),
  )
}

type Step = 'google-start-sign-in' | 'google-start-resume' | 'google-start-cancel' | 'google-start-sign-out'

/** How it goes on, the main side tells by itself. */
async function ask(ux: UxContext, step: Step) {
  const scope = ux.currentAccessScope()
  const intent = known?.onboardingIntent
  // Whoever came for a business of their own still finds it after a lock.
  const next = await (step === 'google-start-resume' && intent ? ux.call(step, { intent }) : ux.call(step))
  if (scope === ux.currentAccessScope()) take(ux, next)
}
const online = async (ux: UxContext, step: Step) => (await mayUseInternet(ux)) && ask(ux, step)

export const actions = {
  'ga-begin': { atOnce: true, do: ux => online(ux, 'google-start-sign-in') },
  'ga-resume': { atOnce: true, do: ux => online(ux, 'google-start-resume') },
  'ga-cancel': { atOnce: true, always: true, do: ux => ask(ux, 'google-start-cancel') },
  'ga-signout': { leaves: 'business', do: ux => ask(ux, 'google-start-sign-out') },
} satisfies Actions
