import { actions, area, B, field, fold, folds, icon, notice, pill, select, submit } from '../../../shared/builders.ts'
import type { Icon } from '../../../shared/icons.ts'
import { languageNames } from '../../../shared/languages.ts'
import { type Content, html, type Markup } from '../../../shared/markup.ts'
import { makersNotice, supportAddress } from '../../../shared/product.ts'
import type { BootState } from '../../../shared/state.ts'
import type { Text } from '../../../shared/texts/index.ts'
import { ONLY_IN_OFFICE } from '../../../shared/travel.ts'
import { isFresh } from './business-select.ts'
import { isMini, type Shell } from '../shell.ts'

interface WayIn {
  title: string
  text: string
  content: Content
  /** In place of what is said of passwords, where that doesn't count. */
  hints?: readonly string[]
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
      hints: [],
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
    hints: [],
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

function unlockForm({ T, page }: Shell, { exists, loginUsers }: BootState): Markup {
  const users = loginUsers.map(({ id, name }) => [id, name] as const)
  const autocomplete = exists ? 'current-password' : 'new-password'
  return html`<form data-form="unlock">
    ${users.length > 0 && select(T('Local account'), 'userId', users, page.loginUser)}
    ${field(T('Password'), 'password', { type: 'password', required: true, autocomplete, 'aria-describedby': 'loginError' })}
    ${!exists && field(T('Repeat password'), 'confirm', { type: 'password', required: true, autocomplete })}
    <small id="loginError" class="error" role="alert"></small>
    ${submit(T(exists ? 'Unlock ZRN Pane' : 'Create secure storage'))}
  </form>`
}

const recoveryForm = ({ T }: Shell, label: string): Markup => html`<form data-form="recover">
  ${area(T('Private recovery key'), 'token', { required: true })}
  ${field(T('New password'), 'newPassword', { type: 'password', required: true, autocomplete: 'new-password' })}
  ${field(T('Repeat password'), 'confirm', { type: 'password', required: true, autocomplete: 'new-password' })}
  ${submit(label)}
</form>`

/** Whether records would come out of a copy: none lie here, or none that could be opened. */
export const needsCopy = ({ exists, recoveryRequired, awayFolder }: BootState) => !exists || recoveryRequired || awayFolder !== undefined

/** Whoever has a copy of a business needs one of its passwords, or its recovery key. */
function bringBack(shell: Shell, fromElsewhere = true): Markup {
  const { T, page } = shell
  const withKey = page.recoveryLogin
  return html`${fromElsewhere && html`<p>${T('Choose a saved backup, or the newest “daily” copy in a folder that ends in “.backups” or begins with ZRNPane. Bring that whole folder along: the receipts lie beside the copies.')}</p>`}
    ${
      withKey
        ? recoveryForm(shell, T('Choose backup & restore'))
        : html`<form data-form="bring-back">
          ${field(T('Password used for the backup'), 'backupPassword', { type: 'password', required: true, autocomplete: 'off' })}
          ${submit(T('Choose backup & restore'))}
        </form>`
    }
    <div class="row">${B('login-recovery', T(withKey ? 'Back to password' : 'Forgot password? Use recovery key'), { class: 'small' })}</div>`
}

/** Its records are on a drive that isn't connected. */
function away(shell: Shell, { awayFolder, error }: BootState): WayIn | null {
  const { T } = shell
  if (awayFolder === undefined) return null
  return {
    title: T('Connect the drive with this business'),
    text: T(
      'Your records are in “{folder}”. Connect that drive, then try again. If you have lost the drive, restore a backup to this computer.',
      { folder: awayFolder },
    ),
    content: html`${notice(T(error as Text), { warm: true })}
      <div class="row">${B('storage-retry', T('Try again'), { class: 'primary' })}</div>
      ${fold(T('Restore backup'), bringBack(shell), { open: shell.page.recoveryLogin })}`,
    hints: [],
  }
}

const bringBackFold = (shell: Shell) =>
  fold(shell.T('Bring a business back from a backup'), bringBack(shell), { open: shell.page.recoveryLogin })

function withPassword(shell: Shell, boot: BootState): WayIn {
  const { T, page } = shell
  if (boot.workspace.travel) {
    const elsewhere = T(ONLY_IN_OFFICE)
    return boot.recoveryRequired
      ? { title: T('Bring your records back'), text: elsewhere, content: false, hints: [] }
      : { ...greeting(shell, boot), content: unlockForm(shell, boot), hints: [elsewhere] }
  }
  if (boot.recoveryRequired && !isMini(shell)) {
    return {
      title: T('Bring your records back'),
      text: T('They cannot be opened as they are. Copies of them are kept apart, and the newest is already selected when the list opens.'),
      content: bringBack(shell, false),
    }
  }
  const withRecovery = boot.exists && (boot.authMode !== 'google' || boot.personalGoogleLocal)
  const recovering = withRecovery && page.recoveryLogin
  const recovery = {
    title: T('Restore with recovery key'),
    text: T('Copy the key from the file or paper where you saved it, and choose a new password.'),
  }
  return {
    ...(recovering ? recovery : greeting(shell, boot)),
    content: html`${recovering ? recoveryForm(shell, T('Recover records')) : unlockForm(shell, boot)}
      ${
        !isMini(shell) &&
        html`<div class="row">
        ${withRecovery && B('login-recovery', T(recovering ? 'Back to password' : 'Forgot password? Use recovery key'), { class: 'small' })}
        ${boot.exists && B('storage-recover', T('Recover damaged / missing storage'), { class: 'small' })}
        ${boot.googleWelcome && !isFresh(boot) && backToGoogle(shell, false)}
      </div>
      ${!boot.exists && !isFresh(boot) && bringBackFold(shell)}`
      }`,
  }
}

/** On a new computer the business gets its name first. Whoever has one already brings it back. */
function begin(shell: Shell, boot: BootState): WayIn {
  const { T } = shell
  const { title, text, content } = withPassword(shell, boot)
  return {
    title: T('Create business'),
    text: T('Enter the name and type of your business, then choose a password.'),
    content: html`${B('x-business-create', T('Create business'), { class: 'primary', icon: 'add' })}
      ${folds(bringBackFold(shell), fold(T('Start without a name'), [html`<div><h2>${title}</h2><p>${text}</p></div>`, content]))}
      ${boot.googleWelcome && html`<div class="row">${backToGoogle(shell, false)}</div>`}`,
  }
}

/** For somebody who starts for the first time. */
function firstSteps(shell: Shell, boot: BootState) {
  const { T } = shell
  const step = (sign: Icon, title: string, text: string) =>
    html`<li>${icon(sign)}<div><strong>${title}</strong><small>${text}</small></div></li>`
  return html`<ul class="first-steps">
    ${isFresh(boot) && !isMini(shell) && step('jobs', T('Business name'), T('To give your business a name, choose “Create business”.'))}
    ${step('lock', T('Password'), T('The key to your records. Without it nobody can read them, not even us.'))}
    ${step('access', T('Recovery key'), T('The spare key, for the day you forget the password. Keep it on paper or on a USB stick, away from this computer.'))}
  </ul>`
}

const besideIntro = (shell: Shell, steps: Content, way: Content): Markup => {
  const { T, page } = shell
  return html`<div class="login">
    <section class="login-intro">
      <div class="brand"><img src="brand-icon.png" alt="" width="37" height="37">${isMini(shell) ? 'ZRN Pane MINI' : 'ZRN Pane.'}</div>
      <div class="stack">
        <h2>${T('Less paperwork.')}<br>${T('More time for your business.')}</h2>
        <p>${T(
          // With companies in the cloud, it stays only where somebody wants that; on a USB drive it goes along.
          page.boot?.googleWelcome || page.boot?.workspace.mode === 'usb'
            ? 'Create an invoice, record payments and keep client details in one place.'
            : 'Create clear invoices, record payments and see who still owes you. Your business data stays on this computer.',
        )}</p>
      </div>
      ${steps}
      <small>${T('Desktop edition')} · ${page.boot?.version} · ${makersNotice}</small>
    </section>
    <main class="login-way">${way}</main>
  </div>`
}

const erased = ({ T }: Shell, { businessLabel, kept }: NonNullable<Shell['page']['erased']>) =>
  html`${T('“{business}” was deleted from this computer.', { business: businessLabel })}
    ${kept.length > 0 && html`<br>${T('These stay on this computer:')} ${kept.join(', ')}`}`

/** What somebody has to hear whichever way he comes in. */
const news = (shell: Shell, { metadataError, metadataErrorText }: BootState) =>
  html`${metadataError && notice(shell.inWords({ message: metadataError, ...metadataErrorText }), { warm: true })}
    ${shell.page.erased && notice(erased(shell, shell.page.erased), { role: 'status' })}`

/** Where people log in with Google, their way in is drawn by its own screen. */
export function googleScreen(shell: Shell, boot: BootState): Markup {
  const { T } = shell
  const text = 'Business records are encrypted on this computer. Cloud sync is optional; Google sign-in alone does not publish a business.'
  const safe = html`<li>${icon('lock')}<div><strong>${T('Encrypted local storage')}</strong><small>${T(text)}</small></div></li>`
  return besideIntro(shell, html`<ul class="first-steps">${safe}</ul>`, html`${news(shell, boot)}<div data-google-welcome></div>`)
}

const hintsFor = ({ T }: Shell) => [
  T('Keep your recovery key private. If you lose both your password and recovery key, encrypted records cannot be recovered.'),
  T('No online account required'),
]

/** What the page shows while nobody is logged in. */
export function lockedScreen(shell: Shell, boot: BootState): Markup {
  const { T, page } = shell
  const {
    title,
    text,
    content,
    hints = hintsFor(shell),
  } = away(shell, boot) ?? withGoogle(shell, boot) ?? (isFresh(boot) && !boot.exists && !isMini(shell) ? begin : withPassword)(shell, boot)
  return besideIntro(
    shell,
    !boot.exists && !boot.recoveryRequired && firstSteps(shell, boot),
    html`<div class="stack">
        <div class="row">
          ${pill(T('Encrypted local storage'), 'green')}
          ${B('login-language', `${languageNames[page.lang]} ↻`, { class: 'small push' })}
        </div>
        ${!isFresh(boot) && !isMini(shell) && shell.businessSelect({ locked: true })}
        ${boot.recoveryRequired && notice(T(boot.error as Text), { warm: true })}
        ${news(shell, boot)}
      </div>
      <div><h1>${title}</h1><p>${text}</p></div>
      ${content}
      ${hints.length > 0 && html`<div class="stack tight">${hints.map(hint => html`<p class="hint">${hint}</p>`)}</div>`}`,
  )
}

const WAITS: Text =
  'A confirmed business deletion is waiting to finish. Close and reopen ZRN Pane. Opening or creating a business is unavailable until recovery finishes.'

/** A confirmed deletion goes on with the next start. Until then nothing else can be done, and nothing else is offered. */
export const unfinishedDeletion = (shell: Shell): Markup =>
  besideIntro(
    shell,
    false,
    html`<div><h1>${shell.T('Deletion is not finished yet')}</h1><p>${shell.T('Your other businesses are kept.')}</p></div>
      ${notice(shell.T(WAITS), { warm: true, role: 'alert' })}
      <div class="row">${B('x-quit', shell.T('Exit'), { class: 'primary', icon: 'exit' })}</div>
      <p class="hint">${supportAddress}</p>`,
  )

/** Asks before records of an older version are updated. */
export const migration = ({ T, page: { migrationPending } }: Shell) => html`
  <p>${T('Your saved records need a safe update for this app version.')}</p>
  <p>${T('A verified encrypted backup is saved before any change. Invoice numbers, payments, workers and recovery protection are retained. Older versions must not open the upgraded file.')}</p>
  <small>Schema ${migrationPending?.fromSchema} → ${migrationPending?.toSchema}</small>
  ${actions(B('x-migration-confirm', T('Back up and update'), { class: 'primary' }), B('close', T('Cancel')))}`
