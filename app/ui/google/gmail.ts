// The Gmail account that invoices go out from: connecting it, and letting it go.
import { actions as buttons, B, card, dot, notice, topic } from '../../shared/builders.ts'
import { message } from '../../shared/error-messages.ts'
import type { GmailStatus } from '../../shared/gmail.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { isCode } from '../../shared/messages/index.ts'
import type { Text } from '../../shared/texts/index.ts'
import { inBrowser } from '../common/in-browser.ts'
import type { Actions, Dialogs, ScreenModule, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'

/** As the main side told it last, of whoever is signed in. */
let gmail: Partial<GmailStatus> | undefined
/** A later answer is the true one. */
let asked = 0

export function reset() {
  gmail = undefined
  asked++
}

function show(ux: UxContext) {
  ux.refreshModal({}, 'gs-gmail')
  ux.paint()
}

async function load(ux: UxContext) {
  const turn = ++asked
  const known = await ux.call('gmail-status').catch(({ code, message }: Error & { code?: string }) => ({ errorCode: code ?? message }))
  if (turn !== asked) return
  gmail = known
  show(ux)
}

/** The page was drawn before anybody had asked. */
export const mount = (ux: UxContext) => (document.querySelector('[data-gmail="unknown"]') && !gmail ? load(ux) : undefined)

export const events = {
  'gmail-changed': ux => (document.querySelector('[data-gmail]') ? load(ux) : reset()),
} satisfies ScreenModule['events']

/** What people overlook: the box that Google asks them to tick, and a clock that is a minute wrong, which makes its word look false. */
const HINTS: Readonly<Record<string, Text>> = {
  GMAIL_PERMISSION_REQUIRED: 'In the browser, tick the box that lets ZRN Pane send email.',
  GOOGLE_LOGIN_FAILED: 'Check that the date and time of this computer are right.',
}

/** Why it failed, and what to do about it. */
function trouble({ T, locale }: UxContext, errorCode: string | null | undefined, connected: boolean) {
  if (!errorCode) return false
  const text = isCode(errorCode) ? message({ code: errorCode }, locale()) : errorCode
  const hint = HINTS[errorCode]
  return notice(hint ? html`${text}<small>${T(hint)}</small>` : text, { warm: true, buttons: !connected && connectButton(T) })
}

const connectButton = (T: UxContext['T']) => B('gs-gmail', T('Connect Gmail'), { class: 'primary' })

/** The state, and the one next step, if there is one. */
function standing(ux: UxContext): [state: Markup, next: Markup | false] {
  const { T } = ux
  const { connected = false, busy = false, email, reconnectRequired } = gmail ?? {}
  const errorCode = gmail?.errorCode ?? (reconnectRequired ? 'GMAIL_RECONNECT_REQUIRED' : undefined)
  const state = connected ? dot(html`<strong>${email}</strong>`, 'green') : dot(T('Not connected'), 'neutral')
  return [
    html`<div class="stack" role="status" data-gmail="${gmail ? 'known' : 'unknown'}">
      ${busy ? inBrowser(ux, B('gs-gmail-cancel', T('Cancel sign-in'))) : trouble(ux, errorCode, connected)}
      ${gmail && html`<p>${state}</p>`}
    </div>`,
    gmail !== undefined && !connected && !busy && !errorCode && connectButton(T),
  ]
}

export function gmailCard(ux: UxContext): Markup {
  const { T } = ux
  const [state, next] = standing(ux)
  return card(
    topic(
      'Gmail',
      T('Gmail permission to send invoices is separate from Google sign-in.'),
      state,
      html`<div class="row">${next}${B('gs-email', T('Open Email centre'))}${
        gmail?.connected && !gmail.busy && B('gs-disconnect-gmail', T('Disconnect Gmail'))
      }</div>`,
    ),
  )
}

/** Whoever was about to send a letter connects Gmail here: what they came from lies below. */
export const dialogs = {
  'gs-gmail': {
    title: 'Connect Gmail',
    draw(ux) {
      const [state, next] = standing(ux)
      return html`${state}${buttons(next, B('close', ux.T('Close')))}`
    },
    drawn: ux => void mount(ux),
  },
} satisfies Dialogs

/** A business begins offline, and nobody should learn that from a refusal. */
export async function mayUseInternet(
  ux: UxContext,
  question: Text = 'Allow this company to use internet for Google / Gmail?',
): Promise<boolean> {
  if (!ux.D().preferences.offline) return true
  const scope = ux.currentAccessScope()
  if (!(await confirm(ux.T(question)))) return false
  const next = await ux.call('connection-mode-set', { offline: false })
  if (ux.currentAccessScope() !== scope) return false
  ux.receive(next)
  return true
}

/** Sends whoever asks for it to the browser. */
export async function connect(ux: UxContext): Promise<void> {
  if (gmail?.busy || !(await mayUseInternet(ux))) return
  asked++
  gmail = await ux.call('gmail-connect').catch(({ code, message }: Error & { code?: string }) => ({
    ...gmail,
    errorCode: isCode(code) ? code : message,
  }))
  show(ux)
}

export const actions = {
  'gs-gmail': connect,
  'gs-gmail-first': {
    atOnce: true,
    leaves: 'dialog',
    do(ux) {
      ux.open({ type: 'gs-gmail' })
      return connect(ux)
    },
  },
  'gs-gmail-cancel': {
    always: true,
    atOnce: true,
    async do(ux) {
      asked++
      gmail = await ux.call('gmail-connect-cancel')
      show(ux)
    },
  },
  async 'gs-disconnect-gmail'(ux) {
    const { T } = ux
    const email = gmail?.email ?? ''
    const question = T(
      'If you continue, ZRN Pane stops sending from {email}. To withdraw the permission too, remove ZRN Pane in your Google account.',
      { email },
    )
    if (!(await confirm(question))) return
    await ux.call('gmail-disconnect', { confirm: true })
    await load(ux)
  },
  'gs-email': { atOnce: true, leaves: 'page', do: ux => ux.navigate('email') },
} satisfies Actions
