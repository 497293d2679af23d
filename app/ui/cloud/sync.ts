// How the open business stands with the cloud: on the page of accounts, in the top bar and in the footer the same words. And what its people
// decide there: putting it online, and what counts after two computers have changed it.
import { kindOf as recordKind } from '../../shared/activity-words.ts'
import {
  actions as buttons,
  B,
  card,
  check,
  dot,
  fold,
  notice,
  portions,
  recordHead,
  submit,
  sums,
  table,
  type Tone,
  topic,
} from '../../shared/builders.ts'
import type {
  BusinessCounts,
  CloudAccountStatus,
  ConflictReview,
  PublicationEnd,
  PublicationReview,
  SyncStatus,
} from '../../shared/cloud.ts'
import { message } from '../../shared/error-messages.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { isCode } from '../../shared/messages/index.ts'
import type { Text } from '../../shared/texts/index.ts'
import { accountStatus, cloudOffered } from '../common/cloud-offered.ts'
import { allowInternet } from '../common/internet.ts'
import { isAdmin } from '../common/is-admin.ts'
import { onItsWay } from '../common/on-its-way.ts'
import { sizeText } from '../common/size-text.ts'
import type { Actions, Dialogs, Forms, Modal, ScreenModule, UxContext } from '../context.ts'

/** What the main side has told since the page got its state, for this business. */
let told: { scope: string; status: SyncStatus } | undefined
/** Somebody wants to put this business online and has to sign in first. */
let waits: string | undefined
/** The first upload of this business. Its receipts may take hours, and nobody waits for them; what it has failed with stays. */
let upload: { failure?: string } | undefined
/** A sync that somebody has asked for. */
let asked: 'running' | 'done' | undefined
/** Records of this computer have just given way: what is said about their copy stands open. */
let gaveWay = false

export function reset() {
  told = undefined
  waits = undefined
  upload = undefined
  asked = undefined
  gaveWay = false
}

/** On which `syncCard` stands. */
const PAGE = 'google-account'

const isOffline = ({ D }: UxContext) => D().preferences.offline
const isLinked = ({ state }: UxContext) => state.workspace.storage.cloudLinked

const STANDS = {
  'local-only': ['Saved on this computer · cloud sync is off', 'neutral'],
  local: ['Local records · Cloud connection is optional', 'neutral'],
  unfinished: ['Saved on this computer · not in the cloud yet', 'neutral'],
  'on-its-way': ['On its way to the cloud', 'amber'],
  offline: ['Saved locally · offline', 'amber'],
  synced: ['Cloud records up to date', 'green'],
  syncing: ['Synchronising…', 'blue'],
  pending: ['Saved locally · changes waiting to sync', 'blue'],
  conflict: ['Sync conflict · local changes kept', 'red'],
  paused: ['Sync paused', 'amber'],
  connected: ['Cloud connected · checking changes', 'blue'],
} as const satisfies Record<string, readonly [Text, Tone]>

const statusOf = (ux: UxContext): SyncStatus | null => (told?.scope === ux.currentAccessScope() ? told.status : ux.state.cloudStatus)

function kindOf(ux: UxContext): keyof typeof STANDS {
  const status = statusOf(ux)
  if (!isLinked(ux)) return status?.status === 'unfinished' || status?.status === 'on-its-way' ? status.status : 'local'
  if (status?.status === 'local-only') return 'local-only'
  if (isOffline(ux)) return 'offline'
  const kind = status?.status ?? 'connected'
  return kind in STANDS ? (kind as keyof typeof STANDS) : 'paused'
}

function stands(ux: UxContext): Markup {
  const [text, tone] = STANDS[kindOf(ux)]
  return dot(ux.T(text), tone)
}

/** Nothing goes to the cloud or comes from it, until somebody does something or it can be reached again. */
export const isHeldUp = (ux: UxContext): boolean => isLinked(ux) && ['conflict', 'paused'].includes(kindOf(ux))

/** Also where this version offers no cloud any more: whoever has begun to put the business there has to get out of that. */
const hasCard = (ux: UxContext) => isAdmin(ux.state) && (cloudOffered(ux.state) || (!isLinked(ux) && kindOf(ux) !== 'local'))

/** On a long page nobody sees the footer. Whoever can do something about it gets there from here. */
export function topBar(ux: UxContext): { start?: Content } {
  const shown = hasCard(ux) ? B('nav', stands(ux), { 'data-view': PAGE, class: 'small' }) : stands(ux)
  return isHeldUp(ux) || kindOf(ux) === 'on-its-way' ? { start: html`<span role="status">${shown}</span>` } : {}
}

export const footer = (ux: UxContext): Content => (isLinked(ux) || cloudOffered(ux.state)) && html` · ${stands(ux)}`

export const events = {
  'cloud-sync-changed'(ux, status) {
    const before = kindOf(ux)
    // It looks every few seconds; only what comes of that is news.
    if (status.busy && status.status === 'syncing') return
    told = { scope: ux.currentAccessScope(), status }
    if (kindOf(ux) !== before || status.error) ux.paint()
  },
  'state-changed': () => void (told = undefined),
  'google-start-changed': (ux, status) => 'version' in status && !status.busy && goOn(ux, status),
} satisfies ScreenModule['events']

// ---- On the page of accounts

export function syncCard(ux: UxContext): Markup | false {
  return hasCard(ux) && card(isLinked(ux) ? company(ux) : local(ux))
}

function company(ux: UxContext): Markup {
  const { T, dayAndTime } = ux
  const status = statusOf(ux)
  const kind = kindOf(ux)
  const last = status?.lastSync && dayAndTime(status.lastSync)
  const isSynced = kind !== 'local-only' && kind !== 'offline'
  // It may be called otherwise there: after an attempt that was given up, its outdated copy has this name.
  const { companies = [], selectedCompany } = accountStatus(ux.state) ?? {}
  const name = companies.find(({ id }) => id === selectedCompany)?.name
  return topic(
    T('Cloud sync'),
    T(
      kind === 'local-only'
        ? 'Cloud sync is off on this computer. Change it in Storage in the side menu.'
        : 'Connected business records sync automatically in the background while internet access is enabled.',
    ),
    html`<div class="stack" role="status">
      <p><strong>${stands(ux)}</strong>${last && html` <small>· ${T('Last synchronised')}: ${last}</small>`}</p>
      ${trouble(ux, kind, status?.error)}
      ${asked && html`<p>${T(asked === 'running' ? 'Checking cloud changes…' : 'Cloud check completed. See the current status above.')}</p>`}
      ${kind === 'synced' && name && html`<p class="hint">${T('On another computer, sign in with the same Google account and open “{company}”.', { company: name })}</p>`}
    </div>`,
    isSynced &&
      fold(
        T('Connection help'),
        html`<div class="row">${B('gs-sync', T('Synchronise now'), { disabled: asked === 'running' })}</div>
          <p class="hint">${keptCopy(ux)}</p>`,
        { open: gaveWay },
      ),
  )
}

/** Where somebody finds again what he has written here, after a conflict. */
const keptCopy = ({ T, state }: UxContext) =>
  T(
    'The records that the cloud copy replaced are still on this computer. To see them, lock the program, choose “{local}”, enter the password and press “{recover}”. Then choose the newest file whose name begins with “pre-cloud”, in the folder whose name ends in “.backups”.',
    {
      // As the locked screen has it for this account.
      local: T(accountStatus(state)?.personalWorkspaceReady ? 'Local account / offline' : 'Open records on this computer'),
      recover: T('Recover damaged / missing storage'),
    },
  )

/** What is in the way, with the button that leads on. */
function trouble(ux: UxContext, kind: keyof typeof STANDS, error: string | null | undefined): Markup | false {
  const { T, locale } = ux
  const text =
    error &&
    (isCode(error)
      ? message({ code: error }, locale())
      : html`${T('The cloud could not be reached. Your records are saved here.')}<small><code>${error}</code></small>`)
  const warm = (content: Content, way: Content) => notice(content, { warm: true, buttons: way })
  if (kind === 'offline') {
    const stays = T(
      'There is no internet connection. Your records and drafts remain on this computer. Reconnect to issue cloud invoices or synchronise.',
    )
    return warm(stays, allowInternet(ux))
  }
  if (kind === 'local-only') return false
  // There is nothing to choose: the service has lost what this computer has.
  const isBack = error === 'SYNC_SERVER_ROLLBACK'
  if (!isBack && (kind === 'conflict' || error === 'SYNC_REVIEW_CHANGED')) {
    const what = html`${error === 'SYNC_REVIEW_CHANGED' ? text : T('Both computers have changes. Nothing was overwritten.')}<small>${T('Until the cloud copy is loaded, this computer sends and receives nothing.')}</small>`
    return warm(what, B('gs-conflict', T('Review cloud conflict'), { class: 'primary' }))
  }
  return Boolean(text) && warm(text, /SESSION|REFRESH|FORBIDDEN/.test(error ?? '') && B('ga-resume', T('Retry connection')))
}

async function publish(ux: UxContext, reviewHash: string) {
  const own: typeof upload = {}
  upload = own
  ux.paint()
  try {
    const { state } = await ux.call('cloud-publish', { confirm: true, reviewHash })
    if (upload !== own) return
    upload = undefined
    ux.receive(state)
  } catch (error) {
    if (upload !== own) return
    own.failure = (error as Error).message
    ux.notify(own.failure)
    ux.paint()
  }
}

/** The service has said that this account can't have a company. Until it was asked, nobody knows. */
function isRefused({ state }: UxContext): boolean {
  const now = accountStatus(state)
  return Boolean(now?.account && now.cloudSync && !now.canCreate)
}

/** Whether a business that is only on this computer can be put online by who is there. */
export const mayGoOnline = (ux: UxContext): boolean => {
  const { currentUser, businessLifecycle, workspace } = ux.state
  const isOwn = currentUser.role === 'Owner' && !businessLifecycle.archived && workspace.mode !== 'usb'
  return isOwn && cloudOffered(ux.state) && kindOf(ux) === 'local' && !upload && !isRefused(ux)
}

function local(ux: UxContext): Markup {
  const { T, state } = ux
  const { failure } = upload ?? {}
  if (upload && !failure) {
    const goesOn = T('This business is being sent to the cloud. You can go on working; leave the program open and unlocked.')
    return topic(T('Cloud sync'), null, html`<p role="status">${dot(goesOn, 'blue')}</p>`)
  }
  const now = accountStatus(state)
  const connect = isOffline(ux)
    ? allowInternet(ux)
    : B('gs-publish', T('Connect this business to Cloud'), { class: now?.account ? 'primary' : '' })
  const refused = T('This Google account cannot create a cloud business under the server access rules. Local records remain usable.')
  const kind = kindOf(ux)
  const own = html`${isRefused(ux) && notice(refused, { warm: true })}
    <div class="row">
      ${!isRefused(ux) && cloudOffered(state) && connect}${kind !== 'local' && B('gs-publish-end', T('Keep on this computer'))}
    </div>`
  const saved =
    'This business is saved on this computer. Connect it to make its supported records and embedded documents available on your other computers.'
  return topic(
    T(kind === 'local' ? 'This computer only' : 'Cloud sync'),
    null,
    failure && notice(failure, { warm: true }),
    onItsWay(ux, false) || html`<p>${T(kind === 'unfinished' ? 'This business has not reached the cloud yet.' : saved)}</p>`,
    state.currentUser.role === 'Owner' ? own : html`<p>${T('Only the local Owner can connect this business.')}</p>`,
    Boolean(now?.companies.length) &&
      html`<p class="hint">${T('An existing cloud company may be a different copy of this business. Opening it does not upload local records. Avoid publishing the same business twice.')}</p>`,
  )
}

// ---- What is looked at before it is confirmed

const COUNTS = {
  clients: 'Clients',
  invoices: 'Invoices',
  quotes: 'Quotes',
  expenses: 'Expenses',
  originalDocuments: 'Original documents',
  historicalReceivables: 'Old invoices',
  historicalPayments: 'Payments on old invoices',
} as const satisfies Record<keyof BusinessCounts, Text>
const names = Object.keys(COUNTS) as (keyof BusinessCounts)[]

function publication(ux: UxContext, modal: Modal): Markup {
  const { T, locale } = ux
  const { name, counts, bytes, maxBytes, embeddedFiles, retry } = modal['review'] as PublicationReview
  const rows = names.filter(key => counts[key] !== undefined).map(key => [T(COUNTS[key]), counts[key]] as const)
  return html`<form data-form="cloud-publish">
    ${recordHead(name, html`→ ${accountStatus(ux.state)?.account?.email}`)}
    <p>${T('Goes to the ZRN Pane cloud service, not into your Google Drive: company details and logo, clients, jobs, invoices, payments, expenses, staff, bank and tax records, with their documents.')}</p>
    <p>${T('Stays on this computer: your passwords, recovery keys, Google and email sign-in details, device history, notes and tasks.')}</p>
    ${sums([...rows, [T('Embedded files'), embeddedFiles]], { many: true })}
    <div class="stack tight"><strong>${sizeText(bytes, locale())} / ${sizeText(maxBytes, locale())}</strong>${portions(maxBytes, [[bytes, 'blue']])}</div>
    ${retry && notice(T('A previous publication is pending. Retrying resumes the same business and original snapshot; newer local edits are queued afterwards.'))}
    ${check(T('I am the owner and agree to upload this business to this Google account.'), 'confirm', { required: true })}
    ${buttons(submit(T('Verify backup and connect')), B('close', T('Cancel / keep local records')))}
  </form>`
}

function publicationEnd({ T }: UxContext, modal: Modal): Markup {
  const { mayHaveArrived, next: number } = modal['review'] as PublicationEnd
  const inCloud = mayHaveArrived
    ? 'A copy of your records may have reached the cloud. It stays there and is not kept up to date. Do not continue with it on another computer.'
    : 'Your records have not reached the cloud. Receipts and documents that were sent ahead may stay there.'
  return html`<form data-form="cloud-publish-end">
    <p>${T('All your records stay on this computer, and you issue invoices here. You can connect the business to the cloud again later.')}</p>
    <p>${T(inCloud)}</p>
    ${mayHaveArrived && notice(T('So that no number is given twice, invoices and quotes go on with higher numbers here. Next invoice: {number}', { number }))}
    ${buttons(submit(T('Keep on this computer')), B('close', T('Cancel')))}
  </form>`
}

/** More of them than somebody reads before he decides. */
const MOST_DIFFERENCES = 12

function conflict({ T, state, day }: UxContext, modal: Modal): Markup {
  const { local: here, server, differences, historicalConflict } = modal['review'] as ConflictReview
  const cancel = B('close', T('Cancel / keep local records'))
  const rows = names
    .filter(key => here[key] !== undefined || server[key] !== undefined)
    .map(key => {
      const values = [T(COUNTS[key]), here[key] ?? 0, server[key] ?? 0]
      return here[key] === server[key] ? values : values.map(value => html`<strong>${value}</strong>`)
    })
  const compared = table(
    T('Review cloud conflict'),
    [{ label: T('Records') }, { label: T('Local'), kind: 'number' }, { label: T('Cloud'), kind: 'number' }],
    rows,
  )
  const where = { here: 'This computer only', both: 'Different', cloud: 'Cloud only' } as const
  const shown = differences
    .slice(0, MOST_DIFFERENCES)
    .map(({ kind, name, date, where: at }) => [[recordKind(T, kind), name, date && day(date)].filter(Boolean).join(' · '), T(where[at])])
  const rest = differences.length - shown.length
  return html`<form data-form="cloud-conflict">
    <p>${T('Both computers have changes. Nothing was overwritten. Review the cloud copy; keeping the local copy cancels this action.')}</p>
    ${
      historicalConflict &&
      notice(
        T(
          'The old invoices or payments differ between this computer and the cloud. Both copies were kept. Review the payment history before making changes.',
        ),
        { warm: true },
      )
    }
    ${compared}
    ${shown.length > 0 && table(T('What differs'), [{ label: T('What differs') }, { label: '' }], shown)}
    ${rest > 0 && html`<p class="hint">${T('More differences: {count}', { count: rest })}</p>`}
    <p class="hint">${T('First save PDFs of what you wrote on this computer: afterwards it is only in the backup.')}</p>
    ${
      !state.offlineConfigured &&
      notice(T('That backup opens with an offline password, and none is set yet.'), {
        warm: true,
        buttons: state.currentUser.role === 'Owner' && B('access-password', T('Set offline password'), { class: 'small' }),
      })
    }
    ${check(T('I understand that this loads the reviewed cloud records. Local changes are kept in an encrypted backup and are not merged automatically.'), 'confirm', { required: true })}
    ${buttons(submit(T('Keep a verified local backup and load this cloud copy'), { class: 'danger primary' }), cancel)}
  </form>`
}

export const dialogs = {
  'cloud-publish': { title: 'Review first cloud publication', first: '[name="confirm"]', draw: publication },
  'cloud-publish-end': { title: 'Keep on this computer', draw: publicationEnd },
  'cloud-conflict': { title: 'Review cloud conflict', first: '[name="confirm"], .actions .btn', draw: conflict },
} satisfies Dialogs

/** Looks first, and shows it if it is still the same business. */
async function look(ux: UxContext, type: keyof typeof dialogs) {
  const scope = ux.currentAccessScope()
  const review = await ux.call(`${type}-preview`)
  if (scope === ux.currentAccessScope()) ux.open({ type, review })
}

/** Somebody has signed in to put this business online. */
async function goOn(ux: UxContext, { account: who, errorCode }: CloudAccountStatus) {
  if (!waits) return
  const isSame = waits === ux.currentAccessScope()
  waits = undefined
  if (isSame && who && !errorCode && !isOffline(ux)) await look(ux, 'cloud-publish')
}

export async function goOnline(ux: UxContext, now: CloudAccountStatus | undefined): Promise<void> {
  if (now?.account && now.cloudSync && !now.busy) {
    await look(ux, 'cloud-publish')
    return
  }
  waits = ux.currentAccessScope()
  if (now?.busy) return
  await ux.call(now?.account ? 'google-start-resume' : 'google-start-sign-in').catch((error: { code?: string }) => {
    // The page of accounts has begun it just before, and that leads on as well.
    if (error.code !== 'GOOGLE_LOGIN_BUSY') throw error
  })
}

export const actions = {
  'gs-conflict': ux => look(ux, 'cloud-conflict'),
  'gs-publish-end': ux => look(ux, 'cloud-publish-end'),
  'gs-publish': ux => goOnline(ux, accountStatus(ux.state)),
  'gs-sync': {
    atOnce: true,
    async do(ux) {
      if (asked === 'running') return
      const scope = ux.currentAccessScope()
      asked = 'running'
      ux.paint()
      try {
        told = { scope, status: await ux.call('cloud-sync-now') }
        asked = 'done'
      } catch (error) {
        asked = undefined
        throw error
      } finally {
        if (scope === ux.currentAccessScope()) ux.paint()
      }
    },
  },
} satisfies Actions

export const forms = {
  'cloud-publish': {
    draft: false,
    send(ux) {
      if (!ux.modal) return
      const { reviewHash } = ux.modal['review'] as PublicationReview
      ux.close()
      void publish(ux, reviewHash)
    },
  },
  'cloud-publish-end': {
    draft: false,
    async send(ux) {
      if (!ux.modal) return
      const { token } = ux.modal['review'] as PublicationEnd
      const scope = ux.currentAccessScope()
      const state = await ux.call('cloud-publish-end', { token })
      if (scope !== ux.currentAccessScope()) return
      upload = undefined
      ux.close()
      ux.receive(state)
    },
  },
  'cloud-conflict': {
    draft: false,
    async send(ux) {
      if (!ux.modal) return
      const { localDigest, revision, digest } = ux.modal['review'] as ConflictReview
      const scope = ux.currentAccessScope()
      const status = await ux.call('cloud-conflict-resolve', { confirm: true, review: { localDigest, revision, digest } })
      if (scope !== ux.currentAccessScope()) return
      ux.close()
      ux.receive(await ux.call('public-state'))
      told = { scope, status }
      gaveWay = status.status === 'synced'
      ux.paint()
    },
  },
} satisfies Forms
