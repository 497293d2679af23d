// The session of whoever is logged in with the account service, in releases that work with the test service: deleting the online account
// needs it. It opens no business and moves no records.
import { area, B, card, fold, notice, topic } from '../../shared/builders.ts'
import { message } from '../../shared/error-messages.ts'
import { type GoogleAccountStatus, TOKEN_CHECKS } from '../../shared/google-account.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { isCode } from '../../shared/messages/index.ts'
import { supportAddress } from '../../shared/product.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, UxContext } from '../context.ts'

type Known = Partial<GoogleAccountStatus>

let own: { scope: string; status?: Known; isConfigured?: boolean } | undefined
export const reset = () => void (own = undefined)

const STAGES: Readonly<Record<string, Text>> = {
  prepare: 'Preparing sign-in',
  'secure-storage': 'Preparing secure session storage',
  'callback-listener': 'Preparing the browser return',
  challenge: 'Contacting the account service',
  browser: 'Opening your browser',
  'callback-waiting': 'Waiting for you to finish in the browser',
  'token-exchange': 'Confirming sign-in with Google',
  'account-verification': 'Verifying your account with ZRN',
  'session-save': 'Saving your protected session',
  'session-restore': 'Reading the saved session',
  'session-check': 'Checking your saved session',
}

const STANDS: Readonly<Record<string, Text>> = {
  'signing-in': 'Finish signing in with Google in your browser, then come back here. Cancelling stops only this sign-in.',
  saved: 'Session saved on this computer',
  'signed-in': 'Account connected',
  expired: 'Session expired — sign in again',
}

/** What support may know of a failure. Only what has the form that it must have gets in, whoever wrote it. */
export function supportText(given: object | null | undefined, version: string): string {
  const told = (given ?? {}) as Readonly<Record<string, unknown>>
  const fits = (name: string, form: RegExp) => form.test(String(told[name]))
  const isSound =
    told['version'] === 1 && fits('reference', /^[0-9a-f]{16}$/) && fits('code', /^[A-Z_]{1,60}$/) && fits('stage', /^[a-z-]{1,40}$/)
  if (!isSound) return ''
  const { reference, code, stage, providerCode, httpStatus, providerDescription } = told
  const request = (told['tokenRequest'] ?? {}) as Readonly<Record<string, unknown>>
  const facts = {
    app: 'ZRN Pane',
    version: /^\d{1,3}(\.\d{1,3}){2,3}$/.test(version) ? version : 'unknown',
    reference,
    code,
    stage,
    ...(fits('providerCode', /^[a-z_]{1,40}$/) && told['providerCode'] !== undefined && { providerCode }),
    ...(Number.isInteger(httpStatus) && Number(httpStatus) >= 400 && Number(httpStatus) <= 599 && { httpStatus }),
    oauthBuild: 'OAuth102.1',
    // The main side lets only known phrases through.
    ...(typeof providerDescription === 'string' && { providerDescription }),
    ...(told['providerDescriptionWithheld'] === true && { providerDescriptionWithheld: true }),
    ...(TOKEN_CHECKS.every(name => typeof request[name] === 'boolean') && {
      tokenRequest: Object.fromEntries(TOKEN_CHECKS.map(name => [name, request[name]])),
    }),
  }
  return JSON.stringify(facts, null, 2)
}

function problem({ T, locale }: UxContext, { messageCode, errorCode }: Known): string | undefined {
  if (messageCode === 'signed-out-local') {
    return T('Signed out locally. Server revocation was not confirmed; that session may remain valid until expiry.')
  }
  if (!errorCode) return undefined
  if (isCode(errorCode)) return message({ code: errorCode }, locale())
  return T('That did not work. Your records on this computer have not changed. Try again, or write to {email}.', {
    email: supportAddress,
  })
}

export function sessionPanel(ux: UxContext): Markup {
  const { T, D, state, boot } = ux
  const { status: known, isConfigured } = own?.scope === ux.currentAccessScope() ? own : {}
  const { status = 'signed-out', busy = false, accountId, progressStage, errorCode, diagnostic } = known ?? {}
  const isUsb = state.workspace.mode === 'usb'
  const isCut = isUsb || D().preferences.offline
  const wrong = known && problem(ux, known)
  const details = supportText(diagnostic, boot.version)
  const stage = busy && progressStage && STAGES[progressStage]
  const stands = known ? T(STANDS[status] ?? 'Not connected') : T('Loading account status…')
  return card(
    topic(
      T('Google sign-in · ZRN account'),
      T('Google confirms to the account service who you are. This is optional, and your records stay on this computer.'),
      html`<div class="stack" role="status" data-google-session="${known ? 'known' : 'unknown'}"><p>${stands}</p>${stage && html`<p class="hint">${T(stage)}</p>`}</div>
        ${
          D().preferences.offline &&
          notice(T('Offline mode is on. Switch to Internet allowed to connect. Local records remain available.'), { warm: true })
        }
        ${wrong && notice(wrong, { warm: true, role: 'alert' })}`,
      html`<div class="row">
          ${
            busy
              ? B('ga-session-cancel', T('Cancel sign-in'))
              : B('ga-session-begin', T('Sign in with Google'), {
                  disabled: isCut || !known || (Boolean(accountId) && status !== 'expired'),
                })
          }
          ${B('ga-session-check', T('Check connection'), { disabled: isCut || busy || !accountId })}
          ${B('ga-session-out', T('Sign out on this computer'), { disabled: isUsb || busy || !(accountId || errorCode) })}
        </div>
        ${
          details &&
          fold(
            T('Support details'),
            html`<p>${T('Error codes, stage, a random reference and safe request checks. Known Google error wording only; no codes, tokens, secrets or business records.')}</p>
              ${area(T('Support details'), 'google-support', { value: details, rows: 9, readonly: true })}
              <div class="row">${B('ga-session-copy', T('Copy support details'))}</div>`,
          )
        }
        ${fold(
          T('Choose Desktop client JSON'),
          html`<p>${T('Private test setup (Owner/Admin): choose the downloaded JSON of the existing Google Desktop client. It stays protected on this Windows profile. Do not send the JSON to support.')}</p>
            <div class="row">${B('ga-session-setup', T('Choose Desktop client JSON'), { disabled: isUsb || busy || Boolean(accountId) })}</div>
            ${isConfigured && notice(T('Desktop client configured. Start Google sign-in.'), { role: 'status' })}`,
          { open: isConfigured },
        )}
        ${fold(
          T('Connection details'),
          html`<p>${T('Only your Google identity and email are requested. No Gmail messages or Google Drive files are accessed.')}</p>
            <p>${T('Google never asks you to enter its password inside ZRN Pane. Use the Google page in your browser.')}</p>
            <p>${T('Your local password still protects your business records. Google sign-in does not reset it or upload your invoices.')}</p>`,
        )}`,
    ),
  )
}

const isShown = () => document.querySelector('[data-google-session]') !== null

function take(ux: UxContext, scope: string, status: Known) {
  if (scope !== ux.currentAccessScope()) return
  own = { ...(own?.scope === scope && own), scope, status }
  if (isShown()) ux.paint()
}

type Step = 'google-account-status' | 'google-account-start' | 'google-account-check' | 'google-account-sign-out' | 'google-account-cancel'

async function ask(ux: UxContext, step: Step) {
  const scope = ux.currentAccessScope()
  const before = own?.scope === scope ? own.status : undefined
  const status = await ux.call(step).catch(({ code }: Error & { code: string }) => ({ ...before, errorCode: code }))
  take(ux, scope, status)
}

export function mount(ux: UxContext) {
  const scope = ux.currentAccessScope()
  if (own?.scope === scope || !isShown()) return undefined
  own = { scope }
  return ask(ux, 'google-account-status')
}

export const changed = (ux: UxContext, status: GoogleAccountStatus) => own && take(ux, own.scope, status)

export const actions = {
  'ga-session-begin': { atOnce: true, do: ux => ask(ux, 'google-account-start') },
  'ga-session-cancel': { atOnce: true, always: true, do: ux => ask(ux, 'google-account-cancel') },
  'ga-session-check': ux => ask(ux, 'google-account-check'),
  'ga-session-out': ux => ask(ux, 'google-account-sign-out'),
  async 'ga-session-setup'(ux) {
    const scope = ux.currentAccessScope()
    const reply = await ux.call('google-client-configure')
    if ('cancelled' in reply || own?.scope !== scope) return
    own.isConfigured = reply.configured
    if (!reply.configured) own.status = { ...own.status, errorCode: reply.errorCode, diagnostic: reply.diagnostic }
    ux.paint()
  },
  'ga-session-copy': {
    atOnce: true,
    async do({ T, notify }) {
      const details = document.querySelector<HTMLTextAreaElement>('[name="google-support"]')
      if (!details) return
      try {
        await navigator.clipboard.writeText(details.value)
        notify(T('Details copied. Send them to {email}.', { email: supportAddress }))
      } catch {
        details.select()
        notify(T('Details selected. Press Ctrl+C to copy.'))
      }
    },
  },
} satisfies Actions
