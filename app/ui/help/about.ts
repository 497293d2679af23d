import { actions, B, card, topic } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import { updatesOffered } from '../common/updates-offered.ts'
import type { Pages, UxContext } from '../context.ts'

const about = (ux: UxContext) => {
  const { head, T, state } = ux
  return html`${head(T('About ZRN Pane'), `${T('Desktop edition')} ${state.appVersion}`)}${card([
    topic(
      T('Simple business records, on your computer'),
      null,
      html`<p>${T('Invoices, payments, clients, workers, expenses and reports. Choose Simple, Full or Custom to organise your workspace.')}</p>
      <p>${T('Your records are encrypted on this computer. Cloud sync and email connections are optional.')}</p>
      <p>${T('UK tax and payroll tools are planning estimates, not HMRC submissions or certified payroll.')}</p>
      ${actions(B('nav', T('Help'), { class: 'primary', 'data-view': 'help' }), B('x-support', T('Report a problem')))}`,
    ),
    updatesOffered(ux) &&
      topic(T('Updates'), `${T('Current version')} ${state.appVersion}`, B('x5-update', T('Update ZRN Pane'), { icon: 'update' })),
    topic(T('Product terms'), `${T('Terms version')}: ${state.legal.version}`, B('x5-legal', T('Review terms'))),
  ])}`
}

export const pages = { about: { label: 'About ZRN Pane', draw: about } } satisfies Pages
