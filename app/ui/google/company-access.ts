// Who has what access to the open company, to be read only. The Access page, where all of it can be changed, stands in its place today.
import { actions, B, card, facts, fold, notice, pageHead } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { UxContext } from '../context.ts'

/** `team`: the company's panel of team access. */
export function companyAccess(ux: UxContext, team: Content): Markup {
  const { T, D, state } = ux
  const { cloudAccount, currentUser, business, releaseEnvironment } = state
  const account = cloudAccount?.account
  const none = T('Not available')
  const role = currentUser.role === 'Owner' ? T('Owner') : currentUser.role === 'Admin' ? T('Administrator') : none
  const company = [T('Open company'), D().company.name || business.label || none] as const
  const heading = pageHead(T('Company access'), null)
  if (releaseEnvironment === 'live') {
    return html`${heading}${card([
      facts([company, [T('Your workspace role'), role]]),
      notice(
        T(
          'This company is open on this computer. You cannot switch to another Google company, manage team access or sync here yet. Your records stay on this computer.',
        ),
        { role: 'status' },
      ),
    ])}`
  }
  return html`${heading}${card([
    facts([
      company,
      [T('Signed-in Google account'), account && 'email' in account ? account.email : none],
      [T('Your workspace role'), role],
    ]),
    !account &&
      notice(
        T(
          'No active Google session. Saved company access can still be used offline when configured. Reconnect to check current server permissions.',
        ),
      ),
    html`<p>${T(
      currentUser.role === 'Owner'
        ? 'You are the Owner of this workspace. Google sign-in and company membership are checked separately.'
        : 'Your access follows the company role recorded by the server. Ask the company Owner about changes to membership.',
    )}</p>`,
    !cloudAccount?.teamAccess &&
      html`<p>${T('Cloud invitations, role changes and ownership transfer are not available in this Desktop connection yet. Local user accounts cannot grant access to a cloud company.')}</p>`,
    actions(B('ga-open', T('Google sign-in & account switching'))),
  ])}
    ${team}
    ${fold(
      T('How accounts work'),
      html`<p>${T('To use another Google account on this computer, open Google sign-in, choose “Sign out / switch Google account”, sign in as the other person and select a company that person can access. An email address alone does not give access to a company. Saved companies stay on this computer.')}</p>
      <p>${T('The optional offline password opens the saved company without Google. It is a separate app password. Set it while the company is open in Google & Gmail.')}</p>
      <p>${T('Worker profiles track work and pay. They are not sign-in accounts.')}</p>`,
    )}`
}
