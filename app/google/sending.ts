// Letters through the Gmail of whoever is signed in: the provider that the e-mail queue asks before the mail server of the records.

import type { Provider } from '../email/accounts.ts'
import { whenStopped } from '../email/submission.ts'
import type { ProviderError } from '../shared/records.ts'
import type { Gmail } from './gmail.ts'

/** Told in the words that the catalogue has for the code. */
const TOLD = new Set([
  'GMAIL_RATE_LIMIT',
  'GMAIL_API_DISABLED',
  'GMAIL_ADMIN_POLICY',
  'GMAIL_PERMISSION_REQUIRED',
  'GMAIL_RECONNECT_REQUIRED',
  'GMAIL_MESSAGE_INVALID',
  'GOOGLE_LOGIN_CONFIGURATION',
  'GOOGLE_SESSION_CORRUPT',
  'ACCOUNT_OS_PROTECTION_UNAVAILABLE',
])

interface Refusal {
  code?: string
  httpStatus?: number
  isUncertain?: boolean
}

/** Why a letter hasn't left, as the records keep it: without a word of Google's. */
function problem({ code = '', httpStatus }: Refusal, hasLeft: boolean): ProviderError {
  if (TOLD.has(code)) return { code, command: httpStatus ? 'RCPT TO' : 'AUTH', responseCode: code === 'GMAIL_RATE_LIMIT' ? 450 : 535 }
  // Gmail itself has said no, and not what stands before it.
  return hasLeft && httpStatus
    ? { code: 'REJECTED', command: 'DATA', responseCode: 550 }
    : { code: 'CONNECTION', command: 'CONN', responseCode: 421 }
}

/** `key`: whose Gmail counts now; none for those who may not connect one. */
export const gmailProvider = (gmail: Gmail, key: () => string | undefined): Provider => ({
  through() {
    const binding = key()
    const account = binding && gmail.known(binding)
    return account && account.connected ? { provider: 'gmail', sender: account.email, binding } : undefined
  },
  waits: through => through.provider === 'gmail' && (!gmail.isRead() || gmail.known(through.binding)?.email === through.sender),

  async submit(letter, through, signal, mayLeave) {
    const stop = new AbortController()
    let isLeaving = false
    whenStopped(
      signal,
      () => stop.abort(),
      () => isLeaving,
    )
    const leaves = () => {
      try {
        return (isLeaving = !stop.signal.aborted && mayLeave())
      } catch {
        return false
      }
    }
    try {
      if (through.provider !== 'gmail') return { status: 'stopped' }
      const id = await gmail.send(through.binding, letter, stop.signal, leaves)
      return id ? { status: 'accepted', providerMessageId: id } : { status: 'stopped' }
    } catch (thrown) {
      const error = thrown as Refusal
      if (isLeaving && error.isUncertain) return { status: 'uncertain', error: null }
      // Somebody has connected anew meanwhile: the letter goes with the next round.
      const isStopped = stop.signal.aborted || error.code === 'GOOGLE_SESSION_CHANGED'
      return isStopped ? { status: 'stopped' } : { status: 'failed', error: problem(error, isLeaving) }
    }
  },
})
