// The way in with Google, beside that with a password. What is shown follows from what the main side tells of the account; only the choice
// among the records of this computer is made here.
import { B, field, fold, grid, notice, pill, select, submit, ways, icon } from '../../shared/builders.ts'
import type { CloudAccountStatus, PersonalChoices, PersonalLinkReply } from '../../shared/cloud.ts'
import { languageNames } from '../../shared/languages.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Events } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import { accountTrouble } from '../common/account-trouble.ts'
import { inBrowser } from '../common/in-browser.ts'
import { repaint } from '../common/paint.ts'
import type { Actions, Forms, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'

const PERSONAL = { intent: 'personal' } as const

let status: CloudAccountStatus | undefined
let choices: (PersonalChoices & { accountId: string }) | undefined
/** The business to be linked. */
let chosen: string | undefined
/** Why the last thing failed that somebody did here. */
let problem = ''
/** A later answer is the true one. */
let turn = 0
/** The page has just started: whoever was signed in goes on by itself. After a lock they say so. */
let isStart = true
/** In the test release: the company that is being made, under one name however often that is tried, and what support asks for. */
let creation: { name: string; requestId: string } | undefined
let accessCode: string | undefined
/** A password is being checked: what is told of the account meanwhile is seen afterwards. */
let isSending = false

export function reset() {
  turn++
  status = undefined
  choices = undefined
  chosen = undefined
  creation = undefined
  accessCode = undefined
  problem = ''
}

const place = () => document.querySelector('[data-google-welcome]')

const asksWhichRecords = ({ account, busy, nextAction, errorCode }: CloudAccountStatus) =>
  account !== null && !busy && (nextAction === 'local-choice' || errorCode === 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED')

const whoIs = ({ T }: UxContext, { account, localOnly }: CloudAccountStatus): Content =>
  account && (localOnly ? pill(T('Saved local access')) : pill(T('Signed in with Google'), 'green'))

export const person = ({ account }: CloudAccountStatus): Content =>
  account && html`<p>${account.displayName && html`<strong>${account.displayName}</strong> · `}${account.email}</p>`

export const waiting = (ux: UxContext, { nextAction, account }: CloudAccountStatus, cancel: Markup): Markup =>
  nextAction === 'checking'
    ? inBrowser(ux, cancel)
    : notice(ux.T(account ? 'Preparing your workspace…' : 'Checking your account…'), { role: 'status', buttons: cancel })

interface Step {
  title: string
  text?: string
  content: Content
  /** It offers the local records itself. */
  withoutLocal?: boolean
}

function linkForm({ T }: UxContext, { profiles }: PersonalChoices): Markup {
  const linkable = profiles.filter(({ canLink }) => canLink)
  const { id, users } = linkable.find(other => other.id === chosen) ?? linkable[0] ?? { id: '', users: [] }
  return html`<p>${T('There are business records on this computer. Link them to Google once with their existing local Owner password. Your invoices, users and password stay the same; future Google sign-in opens this profile.')}</p>
    <form data-form="google-link">
      ${grid(
        select(
          T('Existing business'),
          'profileId',
          linkable.map(other => [other.id, other.label]),
          id,
        ),
        select(
          T('Local account'),
          'userId',
          users.map(user => [user.id, user.name]),
        ),
      )}
      ${field(T('Existing ZRN Pane password'), 'password', {
        type: 'password',
        required: true,
        maxlength: 256,
        autocomplete: 'current-password',
        hint: T('Use this business’s local Owner password, not your Google password. No records are uploaded or merged.'),
      })}
      ${submit(T('Open and link to Google'))}
    </form>`
}

/** Whose records? Those that are there come first: nobody shall land in an empty program by the blue button. */
function recordsChoice(ux: UxContext): Step {
  const { T } = ux
  const title = T('Choose how to start')
  if (!choices) {
    const retry = B('gs-choices', T('Retry connection'), { class: 'primary' })
    return { title, content: problem ? retry : notice(T('Checking saved profiles…'), { role: 'status' }) }
  }
  const { canCreateSeparate, staleLink, profiles } = choices
  const canLink = profiles.some(other => other.canLink)
  // Of records whose drive is away, or that are damaged, nobody can tell whose they are.
  const isOutOfReach = !canLink && profiles.some(({ users }) => !users.length)
  const areFirst = canLink || isOutOfReach
  const local = B('gs-offline', T('Open local records without linking'), { class: isOutOfReach ? 'primary' : 'plain' })
  const separate = canCreateSeparate
    ? html`<p>${T('Choose this for a new business. Existing records remain separate on this computer.')}</p>
      ${B('gs-personal-new', T('Start a separate empty profile'), { class: areFirst ? '' : 'primary' })}`
    : html`<p>${T('There is no room for another profile on this computer. Existing records remain available.')}</p>`
  return {
    title,
    text: staleLink
      ? T('The saved Google link belongs to an earlier local profile. Choose the records to use. No files are changed.')
      : T('This computer has existing local records. Open them or start a new, separate profile.'),
    content: html`${fold(
      T('Open existing records'),
      html`${
        canLink
          ? linkForm(ux, choices)
          : html`<p>${T('Open your local records or recovery options below. A profile already linked to another account cannot be linked here.')}</p>`
      }<div class="row">${local}</div>`,
      { open: areFirst },
    )}
      ${fold(T('Start a separate empty profile'), separate, { open: !areFirst })}`,
    withoutLocal: true,
  }
}

/** In the test release companies are made here, and the service says who may. */
const mayCreate = ({ boot }: UxContext, { canCreate, enrolmentPending, needsRefresh }: CloudAccountStatus) =>
  boot.releaseEnvironment === 'test' && canCreate && !enrolmentPending && !needsRefresh

const companyForm = ({ T }: UxContext) => html`<form data-form="google-company">
  ${field(T('Company name'), 'companyName', { required: true, maxlength: 80, value: creation?.name })}${submit(T('Create my company'))}
</form>`

/** In the test release nobody works without a company. */
function firstCompany(ux: UxContext, now: CloudAccountStatus): Step {
  const { T } = ux
  const { enrolmentPending } = now
  if (mayCreate(ux, now)) {
    const text = T('Start a new company as its owner. You do not need an invitation.')
    return { title: T('Create my company'), text, content: companyForm(ux) }
  }
  const retry = T('Retry connection')
  const isAsked = enrolmentPending || accessCode !== undefined
  return {
    title: T('Welcome to ZRN Pane'),
    text: T(
      enrolmentPending
        ? 'Google sign-in succeeded. The company owner needs to confirm access. No new company was created; your local records are kept.'
        : 'Google sign-in succeeded. Cloud access for this account needs approval. You can continue locally while access is reviewed.',
    ),
    content: html`${
      accessCode !== undefined &&
      notice(
        html`${T('Give support this one-time code (valid for 30 minutes):')} <strong>${accessCode}</strong><br>${T('After approval, choose “{retry}”.', { retry })}`,
        { role: 'status' },
      )
    }
      <div class="row">
        ${!isAsked && B('gs-access', T('Request cloud access'), { class: 'primary' })}
        ${B('gs-resume', retry, { class: isAsked ? 'primary' : '' })}
      </div>`,
  }
}

function step(ux: UxContext, now: CloudAccountStatus): Step {
  const { T } = ux
  const welcome = { title: T('Welcome to ZRN Pane') }
  const { account, busy, companies, needsRefresh, nextAction, localOnly } = now
  if (busy) return { ...welcome, content: waiting(ux, now, B('gs-cancel', T('Cancel sign-in'))), withoutLocal: true }
  if (!account) {
    const text = T('Sign in with Google or create a local profile to start your business records.')
    return { ...welcome, text, content: B('gs-begin', T('Continue with Google'), { class: 'primary' }) }
  }
  if (asksWhichRecords(now)) return recordsChoice(ux)
  if (companies.length) {
    const all = companies.map(({ id, name }) => ({
      action: 'gs-choose',
      id,
      start: icon('google-account'),
      main: `${T('Open company')}: ${name}`,
    }))
    const another = mayCreate(ux, now) && fold(T('Create a separate new company'), companyForm(ux))
    return {
      title: T('Choose your company'),
      text: T('Company access is open'),
      content: html`<div class="card">${ways(all)}</div>${another}`,
    }
  }
  const hasNone = nextAction === 'create-company' || nextAction === 'enrolment-pending'
  if (hasNone && !needsRefresh && ux.boot.releaseEnvironment === 'test') return firstCompany(ux, now)
  const isCut = !localOnly && (needsRefresh || nextAction === 'resume' || nextAction === 'service-unavailable')
  return { ...welcome, content: B('gs-resume', T(isCut ? 'Retry connection' : 'Continue to my workspace'), { class: 'primary' }) }
}

function localRecords({ T }: UxContext, { account, personalWorkspaceReady }: CloudAccountStatus): Markup {
  if (personalWorkspaceReady) return html`<div class="row">${B('gs-offline', T('Local account / offline'))}</div>`
  const hint = account
    ? 'Already have a local business? Open it with its existing password. Google sign-in does not move those records into a new company.'
    : 'No online account required'
  return html`<div class="stack tight">
    <div class="row">${B('gs-offline', T(account ? 'Open records on this computer' : 'Local account / offline'))}</div>
    <p class="hint">${T(hint)}</p>
  </div>`
}

function draw(ux: UxContext): Markup {
  const { T, locale } = ux
  const language = B('login-language', `${languageNames[locale()]} ↻`, { class: 'small push' })
  if (!status) {
    return html`<div class="row">${language}</div>
      <div role="status"><h1>${T('Welcome to ZRN Pane')}</h1><p>${T('Checking your account…')}</p></div>
      ${problem && notice(problem, { warm: true, role: 'alert' })}
      <div class="row">${B('gs-offline', T('Local account / offline'))}</div>`
  }
  const { title, text, content, withoutLocal } = step(ux, status)
  const isChoice = asksWhichRecords(status)
  return html`<div class="stack tight"><div class="row">${whoIs(ux, status)}${language}</div>${person(status)}</div>
    <div><h1>${title}</h1>${text && html`<p>${text}</p>`}</div>
    ${problem ? notice(problem, { warm: true, role: 'alert' }) : !isChoice && !status.busy && accountTrouble(ux, status, { inBusiness: false })}
    ${content}
    ${!withoutLocal && localRecords(ux, status)}
    ${status.account && !status.busy && html`<div class="row">${B('gs-signout', T('Sign out / switch Google account'), { class: 'small' })}</div>`}`
}

function show(ux: UxContext) {
  const root = place()
  if (!root) return
  repaint(root, draw(ux))
  // What was pressed has gone with the last step.
  if (document.activeElement === document.body) root.querySelector<HTMLElement>('[type="password"], .btn.primary')?.focus()
}

const words = (error: unknown) => (error as Error).message

async function loadChoices(ux: UxContext) {
  const { id } = status?.account ?? {}
  if (!status || !id || !asksWhichRecords(status) || choices?.accountId === id) return
  const own = turn
  problem = ''
  show(ux)
  try {
    const found = await ux.call('personal-google-choices')
    if (own !== turn) return
    choices = { ...found, accountId: id }
  } catch (error) {
    if (own !== turn) return
    problem = words(error)
  }
  show(ux)
}

/** What the main side tells now is what holds. */
async function take(ux: UxContext, next: CloudAccountStatus) {
  if (next.account?.id !== status?.account?.id) choices = creation = accessCode = undefined
  status = next
  if (next.opened && place()) {
    await ux.entered()
    return
  }
  show(ux)
  await loadChoices(ux)
}

/** Asks the main side for a step, whose answer counts unless something newer has happened. */
async function go(ux: UxContext, ask: () => Promise<CloudAccountStatus>) {
  const own = ++turn
  problem = ''
  try {
    const next = await ask()
    // A business that is open by now is shown, whatever was told meanwhile.
    if (own === turn || next.opened) await take(ux, next)
  } catch (error) {
    if (own !== turn) return
    problem = words(error)
    show(ux)
  }
}

/** Going on with a saved sign-in may take as long as the line does, so it can be cancelled. */
const resume = (ux: UxContext) =>
  go(ux, () => {
    if (status) status = { ...status, busy: true }
    show(ux)
    return ux.call('google-start-resume', PERSONAL)
  })

/** The locked screen shows the way in with Google. */
export async function welcome(ux: UxContext) {
  const goesOn = isStart && !ux.boot.page
  isStart = false
  show(ux)
  await go(ux, () => ux.call('google-start-status'))
  if (goesOn && status?.account && !status.busy && status.nextAction === 'resume') await resume(ux)
}

/** A business was opened, so nobody goes on by himself after it is locked. */
export const mount = () => {
  isStart = false
}

export async function changed(ux: UxContext, next: Events['google-start-changed']) {
  // One that is open is shown by the shell.
  if (!place() || isSending || !('version' in next) || next.opened) return
  turn++
  await take(ux, next)
}

async function opened(ux: UxContext, reply: PersonalLinkReply | { opened: true }) {
  if ('opened' in reply) await ux.entered()
  else if ('message' in reply) throw refusal(reply.message as 'Checking your account…')
}

async function sending(ux: UxContext, work: () => Promise<void>) {
  isSending = true
  problem = ''
  try {
    await work()
  } catch (error) {
    problem = words(error)
  } finally {
    isSending = false
  }
  const password = place()?.querySelector<HTMLInputElement>('[type="password"]')
  if (password) password.value = ''
  show(ux)
  password?.focus()
}

const reconnects = ({ T }: UxContext) =>
  T('Reconnect this Google account? The previous link will be kept privately for recovery. Existing records will not be moved or deleted.')

export const actions = {
  'gs-begin': { atOnce: true, do: ux => go(ux, () => ux.call('google-start-sign-in', PERSONAL)) },
  'gs-resume': { atOnce: true, do: resume },
  'gs-choices': { atOnce: true, do: loadChoices },
  'gs-access': ux =>
    sending(ux, async () => {
      accessCode = (await ux.call('company-access-request')).code
    }),
  'gs-cancel': { atOnce: true, always: true, do: ux => go(ux, () => ux.call('google-start-cancel')) },
  'gs-signout': ux => go(ux, () => ux.call('google-start-sign-out')),
  'gs-choose': (ux, company) => go(ux, async () => ({ ...(await ux.call('cloud-company-choose', { company })), opened: true })),
  async 'gs-personal-new'(ux) {
    const { staleLink } = choices ?? {}
    const question = ux.T(
      'Create a new empty profile for this Google account? Existing business records will stay separate and will not be moved or deleted.',
    )
    if (!(await confirm(staleLink ? `${question}\n\n${reconnects(ux)}` : question))) return
    await sending(ux, async () =>
      opened(ux, await ux.call('personal-google-create', { confirm: true, ...(staleLink && { confirmRelink: true }) })),
    )
  },
} satisfies Actions

export const forms = {
  'google-company': {
    draft: false,
    async send(ux, { companyName = '' }) {
      const name = companyName.trim()
      if (creation?.name !== name) creation = { name, requestId: crypto.randomUUID() }
      const company = creation
      await sending(ux, async () => take(ux, await ux.call('cloud-company-create', company)))
    },
  },
  'google-link': {
    draft: false,
    async send(ux, { profileId = '', userId = '', password = '' }) {
      const { staleLink } = choices ?? {}
      if (staleLink && !(await confirm(reconnects(ux)))) return
      const input = { profileId, userId, password, confirm: true, ...(staleLink ? ({ confirmRelink: true } as const) : {}) } as const
      await sending(ux, async () => opened(ux, await ux.call('personal-google-link', input)))
    },
    change: {
      profileId(ux, { value }) {
        chosen = value
        show(ux)
      },
    },
  },
} satisfies Forms
