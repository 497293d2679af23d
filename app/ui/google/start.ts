// What the program shows of Google. Without protected strings of the computer, or where Google doesn't know this copy, it is nothing.
import { icon, notice } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { goOnline, syncCard } from '../cloud/sync.ts'
import { cloudOffered } from '../common/cloud-offered.ts'
import { gmailOffered } from '../common/gmail-offered.ts'
import type { Actions, Pages, ScreenModule, UxContext } from '../context.ts'
import * as account from './account-card.ts'
import * as gmail from './gmail.ts'
import * as session from './session-panel.ts'
import * as welcome from './welcome.ts'

export { welcome } from './welcome.ts'
export const { forms } = welcome
export const { dialogs } = gmail

export function mount(ux: UxContext) {
  welcome.mount()
  return Promise.all([account.mount(ux), gmail.mount(ux), session.mount(ux)])
}
export function reset() {
  welcome.reset()
  account.reset()
  session.reset()
  gmail.reset()
}
export const events = {
  ...gmail.events,
  'google-account-changed': session.changed,
  'google-start-changed'(ux, next) {
    account.changed(ux, next)
    return welcome.changed(ux, next)
  },
} satisfies ScreenModule['events']

const isOffered = ({ state }: UxContext) => gmailOffered(state)

function page(ux: UxContext): Markup {
  const { T, head } = ux
  return html`${head(T('Google & Gmail'), '')}
    ${
      cloudOffered(ux.state)
        ? account.accountCard(ux)
        : notice(
            T(
              'Google company access and sync are not available in this Live connection yet. Your local records remain on this computer. Gmail settings below are separate from company access.',
            ),
          )
    }
    ${syncCard(ux)}
    ${gmail.gmailCard(ux)}
    ${ux.state.releaseEnvironment === 'test' && session.sessionPanel(ux)}`
}

export const menu = (ux: UxContext) =>
  isOffered(ux) && html`<button type="button" class="nav" data-action="ga-open">${icon('google-account')}${ux.T('Google sign-in')}</button>`

export const pages = {
  'google-account': { label: 'Google & Gmail', right: 'settings.manage', only: isOffered, draw: page },
} satisfies Pages

export const actions = {
  ...gmail.actions,
  ...welcome.actions,
  ...account.actions,
  ...session.actions,
  /** `connect`: the way there was a button that promises Gmail. */
  'ga-open': {
    atOnce: true,
    leaves: 'page',
    do(ux, id) {
      ux.navigate('google-account')
      return id === 'connect' && gmail.connect(ux)
    },
  },
  /** From any page: on the one of accounts somebody sees how it goes on. */
  'cloud-company-connect': {
    leaves: 'page',
    async do(ux) {
      ux.navigate('google-account')
      const mayGo = await gmail.mayUseInternet(ux, 'Turn on internet access to connect this business?')
      if (mayGo) await goOnline(ux, await ux.call('google-start-status'))
    },
  },
} satisfies Actions
