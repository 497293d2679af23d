import { card, grid, select, submit, tabs, topic } from '../../shared/builders.ts'
import { languageNames, languages } from '../../shared/languages.ts'
import { type Content, html } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import * as business from '../company/business.ts'
import { settingsExtras } from '../scripts/modes-counters-documents.ts'
import type { Shell } from '../shell/shell.ts'
import * as rates from '../staff/rates.ts'
import { companyCard } from './company.ts'
import { emailSending } from './email.ts'
import { numberingCard } from './numbering.ts'
import { paymentOptionsCard } from './payment-options.ts'
import { security } from './security.ts'

const TABS: Readonly<Record<string, { label: Text; draw: (shell: Shell) => Content }>> = {
  company: {
    label: 'My business',
    draw: shell => [
      paymentOptionsCard(shell),
      companyCard(shell),
      numberingCard(shell),
      business.settings(shell.ux()),
      rates.settings(shell.ux()),
      settingsExtras.settings(shell.ux()),
    ],
  },
  language: { label: 'Interface language', draw: language },
  security: { label: 'Password & backup', draw: security },
  email: { label: 'Email sending', draw: emailSending },
}

/** What is set once and rarely touched again. A mail account is of use once there is something that sends. */
export function settings(shell: Shell) {
  const { T, page, head } = shell
  const shown = Object.entries(TABS).filter(([tab]) => tab !== 'email' || shell.registry.exists('email'))
  const open = shown.some(([tab]) => tab === page.settingTab) ? page.settingTab : 'company'
  return html`${head(
    T('Settings'),
    open === 'company' && T('Company details are copied into each new draft. Issued documents keep their original details.'),
  )}
    ${tabs(
      'setting-tab',
      shown.map(([tab, { label }]) => [tab, T(label)]),
      open,
    )}
    ${TABS[open]?.draw(shell)}`
}

function language({ T, page }: Shell) {
  const names = languages.map(code => [code, languageNames[code]] as const)
  return card(
    topic(
      T('Interface language'),
      null,
      html`<form data-form="interface-language">
        ${grid(select(T('Interface language'), 'language', names, page.lang))}
        ${submit(T('Save language'))}
      </form>`,
    ),
  )
}
