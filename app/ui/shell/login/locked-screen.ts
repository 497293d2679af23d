import { actions, area, B, field, fold, icon, notice, pill, select, submit } from '../../../shared/builders.ts'
import type { Icon } from '../../../shared/icons.ts'
import { languageNames } from '../../../shared/languages.ts'
import { type Content, html, type Markup } from '../../../shared/markup.ts'
import { makersNotice, supportAddress } from '../../../shared/product.ts'
import type { BootState } from '../../../shared/state.ts'
import type { Text } from '../../../shared/texts/index.ts'
import { isFresh } from './business-select.ts'
import { isMini, type Shell } from '../shell.ts'

interface WayIn {
  title: string
  text: string
  content: Content
  /** What is said of passwords doesn't count here. */
  withoutHints?: true
}

const backToGoogle = ({ T }: Shell, main = true) => B('gs-welcome', T('Back to Google sign-in'), { class: main ? 'primary' : undefined })

/** A business that is opened with Google and has no password of its own. */
function withGoogle(shell: Shell, boot: BootState): WayIn | null {
  const { T, page } = shell
  if (boot.offlineConfigured) return null
  if (boot.personalGoogleLocal) {
    if (page.recoveryLogin) return null
    return {
      title: T('Signed in with Google'),
      text: T(
        'Open these records with Google. For offline access, set an optional password in Settings → Access while signed in. A saved recovery key can restore local access if Google is unavailable.',
      ),
      content: html`<div class="row">${backToGoogle(shell)}${boot.recoveryAvailable && B('login-recovery', T('Restore with recovery key'))}</div>`,
    }
  }
  if (boot.authMode !== 'google') return null
  if (boot.releaseEnvironment !== 'live') {
    const text =
      'Reconnect with Google. To use this company offline, set an offline password while it is open. You can select another local business above.'
    return { ...greeting(shell, boot), content: [notice(T(text)), backToGoogle(shell)] }
  }
  if (boot.googleWelcome) {
    return {
      title: T('Saved Google company'),
      text: T(
        'Without internet, use your separate offline password. Configure it while your company is open. Google sign-in does not ask for this password.',
      ),
      content: backToGoogle(shell),
      withoutHints: true,
    }
  }
  const help = T(
    'This saved Google company cannot be opened in the Live version yet. Its local records remain on this computer. Select another local business above, or contact {email} for help accessing these records.',
    { email: supportAddress },
  )
  return {
    title: T('Saved Google company'),
    text: T('This company needs assistance to open in this version.'),
    content: notice(help, { warm: true, role: 'alert' }),
    withoutHints: true,
  }
}

const greeting = ({ T }: Shell, { exists }: BootState) => ({
  title: T(exists ? 'Welcome back' : 'Protect your business'),
  text: T(
    exists
      ? 'Enter your password to open your records.'
      : 'Choose a password with at least 4 characters. You will need it every time you open the app.',
  ),
})

function unlockForm({ T }: Shell, { exists, loginUsers }: BootState): Markup {
  const users = loginUsers.map(({ id, name }) => [id, name] as const)
  const autocomplete = exists ? 'current-password' : 'new-password'
  return html`<form data-form="unlock">
    ${users.length > 0 && select(T('Local account'), 'userId', users)}
    ${field(T('Password'), 'password', { type: 'password', required: true, autocomplete, 'aria-describedby': 'loginError' })}
    ${!exists && field(T('Repeat password'), 'confirm', { type: 'password', required: true, autocomplete })}
    <small id="loginError" class="error" role="alert"></small>
    ${submit(T(exists ? 'Unlock ZRN Pane' : 'Create secure storage'))}
  </form>`
}

const recoveryForm = ({ T }: Shell): Markup => html`<form data-form="recover">
  ${area(T('Private recovery key'), 'token', { required: true })}
  ${field(T('New password'), 'newPassword', { type: 'password', required: true, autocomplete: 'new-password' })}
  ${field(T('Repeat password'), 'confirm', { type: 'password', required: true, autocomplete: 'new-password' })}
  ${submit(T('Recover records'))}
</form>`

/** Its records are on a drive that isn't connected. */
function away({ T }: Shell, { awayFolder, error }: BootState): WayIn | null {
  if (awayFolder === undefined) return null
  return {
    title: T('Connect the drive with this business'),
    text: T(
      'It is stored in “{folder}”. Connect its drive, then try again. If the drive is lost, restore a backup: the business then lives on this computer again.',
      { folder: awayFolder },
    ),
    content: html`${notice(T(error as Text), { warm: true })}
      <div class="row">${B('storage-retry', T('Try again'), { class: 'primary' })}</div>
      ${fold(
        T('Restore backup'),
        html`<form data-form="storage-away">
          ${field(T('Password used for the backup'), 'password', { type: 'password', required: true, autocomplete: 'off' })}
          ${submit(T('Choose backup & restore'), { class: '' })}
        </form>`,
      )}`,
    withoutHints: true,
  }
}

function withPassword(shell: Shell, boot: BootState): WayIn {
  const { T, page } = shell
  const withRecovery = boot.exists && (boot.authMode !== 'google' || boot.personalGoogleLocal)
  const recovering = withRecovery && page.recoveryLogin
  const recovery = {
    title: T('Restore with recovery key'),
    text: T('Copy the key from the file or paper where you saved it, and choose a new password.'),
  }
  return {
    ...(recovering ? recovery : greeting(shell, boot)),
    content: html`${recovering ? recoveryForm(shell) : unlockForm(shell, boot)}
      ${
        !isMini(shell) &&
        html`<div class="row">
        ${withRecovery && B('login-recovery', T(recovering ? 'Back to password' : 'Forgot password? Use recovery key'), { class: 'small' })}
        ${B('storage-recover', T('Recover damaged / missing storage'), { class: 'small' })}
        ${boot.googleWelcome && backToGoogle(shell, false)}
      </div>`
      }`,
  }
}

/** On a new computer the business gets its name first. Whoever doesn't care begins without one, or brings records back. */
function begin(shell: Shell, boot: BootState): WayIn {
  const { T } = shell
  const { title, text, content } = withPassword(shell, boot)
  return {
    title: T('Create business'),
    text: T('Give it its name and legal type, then choose a password.'),
    content: html`${B('x-business-create', T('Create business'), { class: 'primary', icon: 'add' })}
      ${fold(T('Begin without a name, or bring records back'), [html`<div><h2>${title}</h2><p>${text}</p></div>`, content])}`,
  }
}

/** For somebody who starts for the first time. */
function firstSteps(shell: Shell, boot: BootState) {
  const { T } = shell
  const step = (sign: Icon, title: string, text: string) =>
    html`<li>${icon(sign)}<div><strong>${title}</strong><small>${text}</small></div></li>`
  return html`<ul class="first-steps">
    ${isFresh(boot) && !isMini(shell) && step('jobs', T('Business name'), T('Choose “Create business” to begin under your own name.'))}
    ${step('lock', T('Password'), T('The key to your records. Without it nobody can read them, not even us.'))}
    ${step('access', T('Recovery key'), T('The spare key, for the day you forget the password. Keep it on paper or on a USB stick, away from this computer.'))}
  </ul>`
}

/** What the page shows while nobody is logged in. */
export function lockedScreen(shell: Shell, boot: BootState): Markup {
  const { T, page } = shell
  const { title, text, content, withoutHints } =
    away(shell, boot) ??
    withGoogle(shell, boot) ??
    (isFresh(boot) && !boot.recoveryRequired && !isMini(shell) ? begin : withPassword)(shell, boot)
  const hints = [
    T('Keep your recovery key private. If you lose both your password and recovery key, encrypted records cannot be recovered.'),
    T('No online account required'),
  ]
  return html`<div class="login">
    <section class="login-intro">
      <div class="brand"><img src="brand-icon.png" alt="" width="37" height="37">${isMini(shell) ? 'ZRN Pane MINI' : 'ZRN Pane.'}</div>
      <div class="stack">
        <h2>${T('Less paperwork.')}<br>${T('More time for your business.')}</h2>
        <p>${T('Create clear invoices, record payments and see who still owes you. Your business data stays on this computer.')}</p>
      </div>
      ${!boot.exists && !boot.recoveryRequired && firstSteps(shell, boot)}
      <small>${T('Desktop edition')} · ${boot.version} · ${makersNotice}</small>
    </section>
    <main class="login-way">
      <div class="stack">
        <div class="row">
          ${pill(T('Encrypted local storage'), 'green')}
          ${B('login-language', `${languageNames[page.lang]} ↻`, { class: 'small push' })}
        </div>
        ${!isFresh(boot) && !isMini(shell) && shell.businessSelect({ locked: true })}
        ${boot.metadataError && notice(shell.inWords({ message: boot.metadataError, ...boot.metadataErrorText }), { warm: true })}
        ${boot.recoveryRequired && notice(T(boot.error as Text), { warm: true })}
      </div>
      <div><h1>${title}</h1><p>${text}</p></div>
      ${content}
      ${!withoutHints && html`<div class="stack tight">${hints.map(hint => html`<p class="hint">${hint}</p>`)}</div>`}
    </main>
  </div>`
}

/** Asks before records of an older version are updated. */
export const migration = ({ T, page: { migrationPending } }: Shell) => html`
  <p>${T('Your saved records need a safe update for this app version.')}</p>
  <p>${T('A verified encrypted backup is saved before any change. Invoice numbers, payments, workers and recovery protection are retained. Older versions must not open the upgraded file.')}</p>
  <small>Schema ${migrationPending?.fromSchema} → ${migrationPending?.toSchema}</small>
  ${actions(B('x-migration-confirm', T('Back up and update'), { class: 'primary' }), B('close', T('Cancel')))}`
