// Setting up the account that mail is sent with, and trying it.
import { actions as buttons, B, field, grid, notice, select, submit } from '../../shared/builders.ts'
import { SMTP_TEXTS } from '../../shared/email.ts'
import { GMAIL_HOST, MAIL_PORTS } from '../../shared/mail-servers.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Smtp } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import { gmailInstead } from '../common/gmail-offered.ts'
import { allowInternet } from '../common/internet.ts'
import { fillIn } from '../common/numbers.ts'
import { paint } from '../common/paint.ts'
import type { Action, Actions, Dialogs, Forms, UxContext } from '../context.ts'

const STEPS = [
  'Choose Gmail with an app password, or enter SMTP details supplied by your provider.',
  'Save the settings, then test the connection. The test does not send email.',
  'Preview recipients, confirm the queue and resume when ready.',
] as const satisfies Text[]

function setup(ux: UxContext): Markup {
  const { T, D } = ux
  const { host, port, user, from, hasPassword } = D().smtp
  const required = { required: true, wide: true } as const
  // Most people have Gmail, and need nothing of what follows.
  const instead = gmailInstead(T, ux.state, { inDialog: true })
  return html`${instead}<ol>${STEPS.map(step => html`<li>${T(step)}</li>`)}</ol>
    <div class="row">${B('x5-gmail', T('Use Gmail settings'), { class: 'small' })}${B('x5-custom', T('Use provider settings'), { class: 'small' })}
      ${B('x-mail-help', T('Gmail app-password instructions'), { class: 'small plain', id: 'gmail' })}</div>
    <form data-form="x5-smtp">
      ${grid(
        field(T('SMTP server'), 'host', { value: host, placeholder: 'smtp.example.com', ...required }),
        select(T('Secure connection'), 'port', MAIL_PORTS, port || 465),
        field(T('Account username'), 'user', { value: user, autocomplete: 'off', required: true }),
        field(T('Sender email'), 'from', { type: 'email', value: from, ...required }),
        field(T(hasPassword ? 'App password · blank keeps the saved password' : 'App password'), 'password', {
          type: 'password',
          autocomplete: 'new-password',
          ...required,
          required: !hasPassword,
        }),
      )}
      <small>${T('Credentials stay in the encrypted business vault. Changing the server or account requires entering its password again.')}</small>
      ${!instead && html`<small>${T('Gmail app passwords require 2-Step Verification and may be unavailable for some accounts. Google sign-in and Microsoft OAuth are not connected in this desktop version.')}</small>`}
      ${hasPassword && D().preferences.offline && notice(T('Turn off Offline mode to test SMTP.'), { buttons: allowInternet(ux) })}
      <div id="smtpTestResult" role="status"></div>
      ${buttons(submit(T('Save email settings')), hasPassword && B('x5-test', T('Test saved connection')), B('close', T('Close')))}
    </form>`
}

/** Fills in a server. What else is typed stays. */
const fill = (server: (ux: UxContext) => Pick<Smtp, 'host' | 'port'>): Action => ({
  atOnce: true,
  do(ux, _id, trigger) {
    const form = trigger.closest('.modalbody')?.querySelector('form')
    for (const [name, value] of Object.entries(server(ux))) {
      const field = form?.elements.namedItem(name)
      if (field instanceof HTMLInputElement || field instanceof HTMLSelectElement) fillIn(field, String(value))
    }
  },
})

/** Tries the saved account, and says beside the button what came of it. */
const test: Action = {
  async do({ T, call }, _id, trigger) {
    const say = (text: string, warm = false) =>
      paint(trigger.closest('.modalbody, main')?.querySelector('#smtpTestResult') ?? null, notice(text, { warm }))
    say(T('Testing the saved secure connection…'))
    try {
      const { ok, code } = await call('smtp-test')
      say(T(SMTP_TEXTS[code] ?? SMTP_TEXTS.REJECTED), !ok)
    } catch (error) {
      say((error as Error).message, true)
      throw error
    }
  },
}

export const actions = {
  'x5-mail-setup': { atOnce: true, do: ux => ux.open({ type: 'x5-mail-setup' }) },
  'x5-gmail': fill(() => ({ host: GMAIL_HOST, port: 465 })),
  'x5-custom': fill(({ D }) => {
    const { host, port } = D().smtp
    return { host, port: port || 465 }
  }),
  'x5-test': test,
} satisfies Actions

export const dialogs = {
  'x5-mail-setup': { title: 'Set up email', first: '[name="host"]', draw: setup },
} satisfies Dialogs

export const forms = {
  async 'x5-smtp'(ux, { host, port, user, from, password }) {
    await ux.mutate('smtp', { host, port, user, from, password })
    // The test is the next step.
    ux.refreshModal({}, 'x5-mail-setup')
    ux.notify(ux.T('Email settings saved'))
  },
} satisfies Forms
