import type { Main } from '../contract.ts'
import { getDoc, savePdf } from '../documents/pdf.ts'
import type { Host } from '../host/host.ts'
import { openInstructions } from '../online.ts'
import { append } from '../records/activity/audit.ts'
import { assertComplete, candidate } from '../records/documents/readiness.ts'
import { fields } from '../records/helpers.ts'
import { actor } from '../request.ts'
import { assert as assertAddress, valid } from '../shared/email-address.ts'
import { GMAIL_HELP } from '../shared/mail-servers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { PublicState } from '../shared/state.ts'
import { delivery, isReady, type Providers } from './accounts.ts'
import { gone, noAddress, prepare } from './preview.ts'
import { action, add, confirm } from './queue.ts'
import { settings, suppress } from './settings.ts'
import * as smtp from './smtp.ts'
import { isKind, letter, templateInput, trial } from './templates.ts'

interface Service {
  /** Ends what uses the network. */
  stop(): void
}

export function emailHandlers(main: Main, host: Host, { stop }: Service, providers: Providers = {}) {
  const through = (records: BusinessRecords) => delivery(records, providers)

  /** Saves a change that the page asked for. */
  function save(change: (records: BusinessRecords) => void): PublicState {
    main.requireWrite()
    const copy = main.copy()
    change(copy)
    return main.commit(copy)
  }

  const queue = (enqueue: (records: BusinessRecords) => number) =>
    save(copy => {
      if (!isReady(copy, providers)) throw refusal('Connect Gmail or save SMTP settings first.')
      const count = enqueue(copy)
      append(copy, 'Queued email', { entityType: 'email', count })
    })

  return {
    async 'email-draft-open'(id) {
      const document = getDoc(main, id)
      if (document.archived || document.deletedAt || document.purgedAt) throw gone()
      if (document.issued) assertComplete(document)
      const current = candidate(main.records, document)
      const recipient = current.client.email.trim()
      if (!valid(recipient)) throw noAddress()
      const { subject, text } = letter(main.records, current, 'document')
      if (!(await savePdf(main, host, document))) return false
      await host.openAddress(draftAddress(recipient, subject, text))
      return true
    },

    'email-template-save'(input) {
      const { kind } = fields(input)
      if (!isKind(kind)) throw codedRefusal('EMAIL_TEMPLATE_INVALID')
      return save(copy => {
        copy.email.templates = { ...copy.email.templates, [kind]: templateInput(input) }
        append(copy, 'Updated email template', { entityType: 'email', entityId: kind })
      })
    },
    'email-template-preview': input => trial(main.records, input),

    'email-queue-preview'(input) {
      const { through: _, ...preview } = prepare(main.records, input, through(main.records))
      return preview
    },
    'email-queue-confirm': input => queue(copy => confirm(copy, input, through(copy), actor())),
    'email-queue-state'() {
      main.requireOpen({ activity: false })
      const { paused, intervalSeconds, lastAttemptAt, messages } = main.publicState().data.email!
      return { paused, intervalSeconds, lastAttemptAt, messages }
    },
    'email-queue-action'(input) {
      const state = save(copy => action(copy, input, isReady(copy, providers) && through(copy)))
      // Whoever starts the queue watches it.
      main.soon()
      return state
    },
    'document-email-send'(id, options) {
      if (fields(options)['confirm'] !== true) throw refusal('Confirm every recipient before queuing.')
      return queue(copy => add(copy, prepare(copy, { ids: [id] }, through(copy)), actor()).length)
    },

    'email-settings-save': input =>
      save(copy => {
        settings(copy, input)
        append(copy, 'Updated email settings', { entityType: 'email' })
      }),
    'email-suppression-change': input =>
      save(copy => {
        suppress(copy, input)
        append(copy, 'Updated email suppression list', { entityType: 'email' })
      }),

    'smtp-test': smtpTest(main),
    'smtp-disconnect'(input) {
      if (fields(input)['confirm'] !== true) throw refusal('Confirm SMTP disconnection.')
      const state = save(copy => {
        copy.smtp = { host: '', port: 465, user: '', password: '', from: '', secure: true }
        copy.email.paused = true
        append(copy, 'Disconnected SMTP', { entityType: 'email' })
      })
      stop()
      return state
    },

    async 'mail-help-open'(page) {
      main.requireOpen()
      if (page !== 'gmail' && page !== 'gmail-security') throw refusal('Unknown email provider.')
      return await openInstructions(main, host, GMAIL_HELP[page])
    },
  } satisfies Partial<Handlers>
}

/** Longer addresses are cut off or refused by some mail programs. */
const LONGEST = 1900

function draftAddress(recipient: string, subject: string, text: string): string {
  const address = (body: string) =>
    `mailto:${encodeURIComponent(recipient).replace('%40', '@')}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`
  let lines = text.replaceAll('\n', '\r\n').split('\r\n')
  while (lines.length > 0 && address(lines.join('\r\n')).length >= LONGEST) lines = lines.slice(0, -1)
  return address(lines.join('\r\n'))
}

/** Connects to the saved server and logs in, without sending anything. */
function smtpTest(main: Main) {
  let running: AbortController | undefined
  main.onNetwork(now => now === 'offline' && running?.abort())
  main.onLock(() => running?.abort())

  return async () => {
    main.requireOpen()
    const { preferences, smtp: account } = main.records
    if (preferences.offline) throw refusal('Turn off Offline mode to test SMTP.', 'SMTP_TEST_OFFLINE')
    if (running) throw refusal('SMTP connection test is already in progress.')
    assertAddress(account.from)
    if (!isReady({ smtp: account })) throw refusal('Save complete SMTP settings before testing the connection.')
    const unchanged = main.session('Session or SMTP settings changed. Run the test again.')
    const { signal } = (running = new AbortController())
    try {
      const code = await smtp.verify(account, signal).catch(() => undefined)
      unchanged()
      if (main.records.preferences.offline) throw refusal('SMTP connection test was cancelled because internet was disabled.')
      const isSame = JSON.stringify(main.records.smtp) === JSON.stringify(account)
      if (!code || !isSame) throw refusal('Session or SMTP settings changed. Run the test again.')
      return { ok: code === 'VERIFIED', code, messageSent: false, deliveryConfirmed: false } as const
    } finally {
      running = undefined
    }
  }
}
