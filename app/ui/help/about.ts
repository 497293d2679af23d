import { actions, B, card } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { Pages, UxContext } from '../context.ts'

const about = ({ head, T, state }: UxContext) =>
  html`${head(T('About ZRN Pane'), `${T('Desktop edition')} ${state.appVersion}`)}${card(
    html`
    <p>${T('Invoices, payments, clients, workers, expenses and reports. Choose Simple, Full or Custom to organise your workspace.')}</p>
    <p>${T('Your records are encrypted on this computer. Cloud sync and email connections are optional.')}</p>
    <p>${T('UK tax and payroll tools are planning estimates, not HMRC submissions or certified payroll.')}</p>
    ${actions(B('nav', T('Help'), { class: 'primary', 'data-view': 'help' }), B('x-support', T('Report a problem')))}`,
    { title: T('Simple business records, on your computer') },
  )}`

export const pages = { about: { label: 'About ZRN Pane', draw: about } } satisfies Pages
