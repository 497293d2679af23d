import { B, card, field, grid, notice, select, submit, topic } from '../../shared/builders.ts'
import { GMAIL_HOST, MAIL_PORTS, YAHOO_HOST } from '../../shared/mail-servers.ts'
import { attributes, type Content, html } from '../../shared/markup.ts'
import { gmailInstead } from '../common/gmail-offered.ts'
import type { Shell } from '../shell/shell.ts'

/** Providers whose server is known. The choice only fills in the form. */
const HOSTS: Readonly<Record<string, string>> = { gmail: GMAIL_HOST, yahoo: YAHOO_HOST }

/** The account that invoices are sent from. */
export function emailSending({ T, D, page }: Shell): Content {
  const { host, port, user, from, hasPassword } = D().smtp
  const gmail = page.mailProvider === 'gmail'
  return card([
    topic(
      [html`<small class="eyebrow">${T('EMAIL CONNECTION')}</small>`, T('Your invoices. Your email.')],
      '',
      provider(T('Encrypted connection'), page.mailProvider, T('Other provider')),
      gmail && gmailSteps(T, page.state && gmailInstead(T, page.state)),
    ),
    topic(
      T('Send PDF invoices directly'),
      T(
        'Use the SMTP details supplied by your email provider. Port 465 uses TLS; port 587 requires STARTTLS. Use an app password if your provider supports it.',
      ),
      html`<form data-form="smtp" id="smtp">
        ${grid(
          field(T('SMTP host'), 'host', { value: HOSTS[page.mailProvider] ?? host, required: true, wide: true }),
          select(T('Port'), 'port', MAIL_PORTS, port || 465),
          field(T('Username'), 'user', { value: user, required: true, wide: true, autocomplete: 'off' }),
          field(T('Sender email'), 'from', { type: 'email', value: from, required: true, wide: true }),
          field(T(gmail ? 'Google app password · not your Google password' : 'SMTP password'), 'password', {
            type: 'password',
            required: !hasPassword,
            wide: true,
            autocomplete: 'new-password',
            hint: T(hasPassword ? 'A password is saved. Leave blank to keep it.' : 'Stored only inside your encrypted data file.'),
          }),
        )}
      </form>
      <div class="row">${submit(T('Save email settings'), { form: 'smtp' })}${B('x5-test', T('Test saved connection'))}</div>`,
      html`<div id="smtpTestResult" role="status"></div>`,
      notice(
        T(
          'Not every provider supports password-based SMTP. Delivery needs a working account and internet. Alternatively use “Save PDF & open email” and attach the saved PDF manually.',
        ),
        { warm: true },
      ),
    ),
  ])
}

const provider = (caption: string, chosen: string, other: string) =>
  html`<div class="providers">${(
    [
      ['gmail', 'G', 'Gmail'],
      ['yahoo', 'Y', 'Yahoo'],
      ['custom', '@', other],
    ] as const
  ).map(
    ([id, mark, name]) =>
      html`<button type="button" class="btn"${attributes({ 'data-action': 'x-mail-provider', 'data-id': id, 'aria-pressed': String(id === chosen) })}><b aria-hidden="true">${mark}</b><span>${name}<small>${caption}</small></span></button>`,
  )}</div>`

const gmailSteps = (T: Shell['T'], instead: Content) =>
  html`<div class="stack tight">
    <h3>${T('Gmail sending · separate from ZRN sign-in')}</h3>
    ${
      instead ||
      html`<p>${T('This version connects Gmail using a Google app password. Signing in to your ZRN account does not connect your mailbox.')}</p>`
    }
    <ol>
      <li>${T('Enable 2-Step Verification in your Google account.')}</li>
      <li>${T('Create a Google app password, if your account allows it. Use it below; never enter your main Google password.')}</li>
      <li>${T('Enter your Gmail address in Username and Sender email, then save.')}</li>
    </ol>
    <div class="row">${B('x-mail-help', T('Open Google app passwords'), { class: 'small', id: 'gmail' })}${B('x-mail-help', T('Set up 2-Step Verification'), { class: 'small', id: 'gmail-security' })}</div>
    ${
      !instead &&
      html`<small>${T(
        'Gmail one-click connection is not available in this release. If Google does not offer app passwords (for example, with Advanced Protection or an organisation policy), use another SMTP provider or “Save PDF & open email”. Never enter your normal Google password.',
      )}</small>`
    }
  </div>`
