// Who works in a company that is kept in the cloud: its Owner lets people in, others ask to join. The service decides.
import {
  B,
  card,
  check,
  dot,
  field,
  fold,
  folds,
  notice,
  pill,
  recordHead,
  submit,
  table,
  tabs,
  type Tone,
  ways,
} from '../../shared/builders.ts'
import type { CloudAccountStatus, CloudCompany, TeamAction, TeamInput, TeamReply } from '../../shared/cloud.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { accountTrouble } from '../common/account-trouble.ts'
import { accountId, accountStatus, cloudOffered } from '../common/cloud-offered.ts'
import { inBrowser } from '../common/in-browser.ts'
import { allowInternet } from '../common/internet.ts'
import { isAdmin } from '../common/is-admin.ts'
import { normaliseCode } from '../common/team-code.ts'
import type { Actions, Forms, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'

const CONSENT: Text = 'I confirm this action for the company shown.'
const REVOKED: Text = 'Company access has been revoked. Downloaded records remain readable. Ask the company Owner for a new invitation.'
const ONLINE: Text = 'You can change records of this company only while you are online: access is checked every minute.'
const ADMINISTRATOR: Text = 'Administrator access includes company financial records and editing. Ownership is not transferred.'

/** Access is given for a minute at a time. By a clock that is wrong, that is over before it comes. */
const WHY: Readonly<Record<string, Text>> = { TEAM_RESPONSE: 'Check that the date and time of this computer are right.' }

// ---- What is shown, of one account in one business

interface Panel {
  scope: string
  busy?: boolean
  notice?: Text | undefined
  /** The code of a failure. */
  error?: string | undefined
  copied?: Text
  request?: string
  invitations?: TeamReply<'invitations'>['invitations']
  joined?: TeamReply<'accept'>['company']
  members?: TeamReply<'members'>
  review?: (TeamReply<'review'> & { code: string }) | undefined
}
let panel: Panel | undefined
let joins = false
/** Who is signed in, and what the service lets him do: that is looked up once by itself. */
let lookUp: { isDone?: true; failure?: string } | undefined
let watching: ReturnType<typeof setTimeout> | undefined

export function reset() {
  panel = undefined
  joins = false
  lookUp = undefined
  clearTimeout(watching)
  watching = undefined
}

const isOwner = ({ state }: UxContext) => state.currentUser.role === 'Owner'
const isOffline = ({ D }: UxContext) => D().preferences.offline

/** The open business is a company whose team is looked after here. */
const manages = ({ state }: UxContext) => state.authMode === 'google' && state.cloudSync && state.workspace.storage.cloudLinked
const kind = (ux: UxContext) => (!manages(ux) || joins ? 'join' : isOwner(ux) ? 'owner' : 'member')

function current(ux: UxContext): Panel {
  const scope = JSON.stringify([kind(ux), accountId(ux.state), ux.currentAccessScope()])
  if (panel?.scope !== scope) panel = { scope }
  return panel
}

// ---- Asking the service

const send = async <A extends TeamAction>(ux: UxContext, action: A, input: TeamInput<A>) =>
  (await ux.call('company-team', { action, input })) as TeamReply<A>

const codeOf = (error: unknown) => {
  const { code } = error as { code?: string }
  return code && /^[A-Z][A-Z\d_]{1,80}$/.test(code) ? code : 'TEAM_ACTION_FAILED'
}

/** One thing at a time. What comes back for somebody else is dropped. */
async function work(ux: UxContext, does: (own: Panel) => Promise<Partial<Panel>>) {
  const own = current(ux)
  if (own.busy) return
  Object.assign(own, { busy: true, notice: undefined, error: undefined })
  ux.paint()
  const next = await does(own).catch((error: unknown) => ({ error: codeOf(error) }))
  if (panel !== own) return
  Object.assign(own, next, { busy: false })
  ux.paint()
}

const members = async (ux: UxContext) => ({ members: await send(ux, 'members', {}), review: undefined })

/** Older services know only the long codes. */
const request = (ux: UxContext) =>
  send(ux, 'request', { confirm: true, format: 'short-v1' }).catch((error: unknown) => {
    if (codeOf(error) !== 'ACCOUNT114_REQUEST') throw error
    return send(ux, 'request', { confirm: true })
  })

const found = (invitations: TeamReply<'invitations'>['invitations']) =>
  ({
    invitations,
    notice: invitations.length > 0 ? 'You have a company invitation. Review the company below, then accept if you agree.' : undefined,
  }) satisfies Partial<Panel>

/** Whoever waits for an invitation sees it come. */
function watch(ux: UxContext, after: number) {
  watching ??= setTimeout(async () => {
    const own = panel
    const isShown = () => document.querySelector('[data-team="join"]') !== null && own !== undefined && panel === own && !own.joined
    if (isShown() && !own?.busy && !isOffline(ux)) {
      const reply = await send(ux, 'invitations', {}).catch(() => undefined)
      const isNews = reply && JSON.stringify(reply.invitations) !== JSON.stringify(own?.invitations)
      if (isNews && own && isShown() && !own.busy) {
        Object.assign(own, found(reply.invitations))
        ux.paint()
      }
    }
    watching = undefined
    if (isShown()) watch(ux, 10_000)
  }, after)
}

async function lookUpAccount(ux: UxContext) {
  const own = (lookUp = {} as NonNullable<typeof lookUp>)
  const scope = ux.currentAccessScope()
  const isCurrent = () => lookUp === own && scope === ux.currentAccessScope()
  const known = await ux.call('google-start-status').catch(({ code, message }: Error & { code?: string }) => {
    own.failure = code ?? message
  })
  if (known?.account && !known.teamAccess && !known.busy && isCurrent()) await ux.call('google-start-resume').catch(() => {})
  const state = isCurrent() && (await ux.call('public-state'))
  if (lookUp !== own) return
  if (state && isCurrent()) {
    own.isDone = true
    ux.receive(state)
  } else {
    // Somebody's rights have changed meanwhile: they are looked up anew.
    lookUp = undefined
  }
  ux.paint()
}

export async function mount(ux: UxContext) {
  const shown = document.querySelector<HTMLElement>('[data-team]')?.dataset['team']
  if (shown === 'account' && !lookUp && !isOffline(ux)) await lookUpAccount(ux)
  if (shown === 'join') watch(ux, 250)
  const own = panel
  if (shown === 'owner' && own && !own.members && !own.error) await work(ux, () => members(ux))
}

// ---- The page

function access(ux: UxContext): Markup {
  const { T, head } = ux
  const status = accountStatus(ux.state)
  const { account: who, teamAccess, needsRefresh, busy } = status ?? {}
  const isReady = who && teamAccess && !needsRefresh && !busy
  const text = T(
    'Invite people to a shared company or join someone else’s company here. Your own Google profile does not need an invitation.',
  )
  return html`${head(T('Access'), text)}
    ${
      manages(ux) &&
      tabs(
        'access-tab',
        [
          ['manage', T('Current company access')],
          ['join', T('Join another company')],
        ],
        joins ? 'join' : 'manage',
      )
    }
    ${isReady ? team(ux) : html`<div data-team="account">${signIn(ux, status)}</div>`}
    ${isOwner(ux) && ux.state.authMode === 'google' && !joins && folds(offlinePassword(ux))}`
}

/** Why there is nobody to ask yet, and the one next step. */
function signIn(ux: UxContext, status: CloudAccountStatus | undefined): Markup {
  const { T } = ux
  if (isOffline(ux)) return notice(T('Allow internet to see who has access to this company.'), { warm: true, buttons: allowInternet(ux) })
  if (!lookUp?.isDone) return card(html`<p role="status">${T('Checking your account…')}</p>`)
  if (status?.busy) return inBrowser(ux, B('access-cancel', T('Cancel sign-in')))
  const { account: who, needsRefresh } = status ?? {}
  const isKnown = who && !needsRefresh
  return card(html`<div class="stack">
      ${who && html`<p><strong>${who.email}</strong></p>`}
      ${accountTrouble(ux, status ?? { errorCode: lookUp.failure })}
      ${isKnown && html`<p>${T('Team access is not available for this account.')}</p>`}
    </div>
    <div class="row">${
      who
        ? B('access-resume', T('Retry connection'), { class: 'primary' })
        : B('access-signin', T('Sign in to manage company access'), { class: 'primary' })
    }</div>`)
}

function team(ux: UxContext): Markup {
  const { T } = ux
  const own = current(ux)
  const shown = kind(ux)
  const content = { join, owner, member }[shown](ux, own)
  return html`<div class="stack" data-team="${shown}"${own.busy && html` aria-busy="true"`}>
    ${own.busy && html`<p role="status">${T('Checking…')}</p>`}
    ${own.notice && html`<p role="status">${dot(T(own.notice), 'green')}</p>`}
    ${
      own.error &&
      notice(
        html`${T(WHY[own.error] ?? 'That did not work. Refresh and check the invitation, then try again. Saved records were not deleted.')}<small><code>${own.error}</code></small>`,
        { warm: true, role: 'alert' },
      )
    }
    ${content}
  </div>`
}

const confirmation = ({ T }: UxContext, text: Text = CONSENT) => check(T(text), 'confirm', { required: true })
const hidden = (id: string) => html`<input type="hidden" name="id" value="${id}">`

// ---- Joining

function join(ux: UxContext, own: Panel): Markup {
  const { T } = ux
  const { joined, request: code, invitations, busy = false, copied } = own
  if (joined) {
    const { id, name } = joined
    return card(html`<p>${T('Invitation accepted. Company access is open. Open the company below to continue.')}</p>
      <div class="row">${id ? B('access-open', `${T('Open company')}: ${name}`, { id, class: 'primary' }) : html`<strong>${name}</strong>`}</div>`)
  }
  const asks = card(
    html`<p>${T('Give this code to the company Owner. It expires in 30 minutes and does not grant access.')}</p>
      ${
        code
          ? html`${field(T('Access request code'), 'team-code', { value: code, readonly: true, 'data-team-code': true })}
            <div class="row">${B('team-copy', T('Copy code'), { icon: 'copy' })}<span role="status" class="hint">${copied && T(copied)}</span></div>`
          : html`<form data-form="team-request">${confirmation(ux, 'I want to request access with this Google account.')}
            <div class="row">${submit(T('Create access request'), { disabled: busy, class: invitations?.length ? '' : 'primary' })}</div></form>`
      }`,
    { title: T('Join another company') },
  )
  const invited = card(
    invitations && invitations.length > 0
      ? invitations.map(invitation => offer(ux, invitation, busy))
      : html`<p>${T('No pending invitations.')}</p>`,
    { title: T('Your invitations'), buttons: B('team-invitations', T('Refresh'), { class: 'small', disabled: busy }) },
  )
  return html`<div class="beside">${asks}${invited}</div>${companies(ux)}${!manages(ux) && isOwner(ux) && invitesLater(ux)}`
}

/** Others can only be let into a company. */
const invitesLater = ({ T }: UxContext) =>
  notice(T('To invite people to your own business, connect it to the cloud first.'), {
    buttons: B('nav', T('Google & Gmail'), { 'data-view': 'google-account', class: 'small' }),
  })

/** Both answers ask for the same tick. */
const offer = (ux: UxContext, { id, company }: TeamReply<'invitations'>['invitations'][number], busy: boolean) =>
  html`<form data-form="team-accept">${hidden(id)}
    ${recordHead(company.name, ux.T('Administrator'))}
    <p>${ux.T(ADMINISTRATOR)} ${ux.T('You can change records only while you are online.')}</p>
    ${confirmation(ux)}
    <div class="row">${submit(ux.T('Accept invitation'), { disabled: busy })}${B('team-decline', ux.T('Decline'), { id, disabled: busy })}</div>
  </form>`

function companies(ux: UxContext): Markup | false {
  const { T, D } = ux
  const others = (accountStatus(ux.state)?.companies ?? []).filter(({ id }) => id !== D().cloud114?.company)
  const role = { owner: 'Owner', admin: 'Administrator' } as const
  const way = ({ id, name, role: own }: CloudCompany) => ({ action: 'access-open', id, main: name, details: T(role[own]) })
  return others.length > 0 && card(ways(others.map(way)), { title: T('Choose your company') })
}

// ---- The company's own people

function member(ux: UxContext, { busy = false }: Panel): Markup {
  const { T, state } = ux
  const { allowed, reason } = state.teamStatus ?? {}
  const stands = allowed
    ? html`<p>${dot(T('Team access verified on this computer.'), 'green')}</p>`
    : reason === 'revoked' && notice(T(REVOKED), { warm: true })
  return card(html`${stands}<p>${T(ONLINE)}</p>
    <div class="row">${B('team-access', T('Check team access'), { disabled: busy })}</div>`)
}

function owner(ux: UxContext, { members: known, review, busy = false }: Panel): Markup {
  const { T } = ux
  const invite = card(
    html`<form data-form="team-review">
        ${field(T('Access request code'), 'code', {
          required: true,
          maxlength: 64,
          autocomplete: 'off',
          value: review?.code,
          hint: T('The person who wants to join creates this code in ZRN Pane, under “{access}”, and sends it to you.', {
            access: T('Access'),
          }),
        })}
        <div class="row">${submit(T('Review request'), { disabled: busy, class: review ? '' : 'primary' })}</div>
      </form>
      ${
        review &&
        html`<form data-form="team-invite">
          ${recordHead(review.email, review.company.name)}
          ${notice(T(ADMINISTRATOR), { warm: true })}
          ${confirmation(ux)}
          <div class="row">${submit(T('Confirm invitation'), { disabled: busy })}</div>
        </form>`
      }`,
    { title: T('Invite somebody') },
  )
  return html`<div class="beside">
    <div class="most">
      ${known && people(ux, known, busy)}
      <div class="row">${B('team-members', T('Refresh'), { class: 'small', disabled: busy })}</div>
      <p class="hint">${T('Revoking blocks new access to the server. Copies that were downloaded before are not erased.')}</p>
    </div>
    <div class="few">${invite}</div>
  </div>`
}

function people(ux: UxContext, { members: all, invitations }: TeamReply<'members'>, busy: boolean): Markup {
  const { T } = ux
  const leaves = (form: string, id: string, label: Text) =>
    fold(
      T(label),
      html`<form data-form="${form}">${hidden(id)}${confirmation(ux)}<div class="row">${submit(T(label), { class: 'small danger', disabled: busy })}</div></form>`,
    )
  const role = (label: Text, tone: Tone) => pill(T(label), tone)
  return table(
    T('Members and reserved places'),
    [{ label: `${T('Members and reserved places')} · ${all.length + invitations.length}` }, { label: '' }, { label: '' }],
    [
      ...all.map(({ accountId, email, role: own }) => [
        email || accountId,
        own === 'owner' ? role('Owner', 'neutral') : role('Administrator', 'blue'),
        own === 'admin' && leaves('team-remove', accountId, 'Revoke company access'),
      ]),
      ...invitations.map(({ id, email }) => [email, role('Invited', 'amber'), leaves('team-cancel', id, 'Cancel invitation')]),
    ],
  )
}

function offlinePassword({ T, state: { offlineConfigured } }: UxContext): Markup {
  const password = { type: 'password', required: true, minlength: 12, maxlength: 256, autocomplete: 'new-password' } as const
  return fold(
    T('Set optional offline password'),
    html`<p>${T('Without internet, use your separate offline password. Configure it while your company is open. Google sign-in does not ask for this password.')}</p>
      <form data-form="offline-password" class="stack">
        ${field(T('Offline password (12 characters minimum)'), 'password', password)}
        ${field(T('Repeat password'), 'repeat', password)}
        <div class="row">${submit(T('Save offline password'))}</div>
      </form>`,
    { value: T(offlineConfigured ? 'Set' : 'Not set') },
  )
}

export const pages = {
  access: { label: 'Access', right: 'settings.manage', only: ({ state }) => cloudOffered(state) && isAdmin(state), draw: access },
} satisfies Pages

/** An Admin whose access can’t be confirmed can only read; `allowed` offers nothing else then. */
const readOnly = (ux: UxContext): Markup | false => {
  const { T, state } = ux
  const { teamStatus } = state
  if (!teamStatus || teamStatus.allowed) return false
  const text = teamStatus.reason === 'revoked' ? REVOKED : ONLINE
  const way = cloudOffered(state) && B('nav', T('Open team access'), { 'data-view': 'access', class: 'small' })
  return notice(T(text), { warm: true, buttons: way })
}

/** The records lie here, and yet nobody gets at them when the service is down. */
const noPassword = ({ T, state }: UxContext): Markup | false =>
  cloudOffered(state) &&
  state.workspace.storage.cloudLinked &&
  !state.offlineConfigured &&
  state.currentUser.role === 'Owner' &&
  notice(T('Without internet nobody can open this company here: it has no offline password yet.'), {
    buttons: B('access-password', T('Set offline password'), { class: 'small' }),
  })

const above = (ux: UxContext) => readOnly(ux) || noPassword(ux)
export { above as notice }

// ---- What is pressed and sent

async function signed(ux: UxContext, does: () => Promise<unknown>) {
  const scope = ux.currentAccessScope()
  await does()
  if (scope === ux.currentAccessScope()) ux.receive(await ux.call('public-state'))
}

export const actions = {
  'access-tab': {
    atOnce: true,
    leaves: 'page',
    do(ux, id) {
      joins = id === 'join'
      panel = undefined
      ux.paint()
    },
  },
  'access-password': {
    atOnce: true,
    do(ux) {
      joins = false
      ux.navigate('access')
      const password = document.querySelector<HTMLInputElement>('[data-form="offline-password"] [name="password"]')
      const section = password?.closest('details')
      if (section) section.open = true
      password?.focus()
    },
  },
  'access-signin': { atOnce: true, do: ux => signed(ux, () => ux.call('google-start-sign-in', { intent: 'join' })) },
  'access-resume': { atOnce: true, do: ux => signed(ux, () => ux.call('google-start-resume')) },
  'access-cancel': { atOnce: true, always: true, do: ux => signed(ux, () => ux.call('google-start-cancel')) },
  'access-open': {
    leaves: 'business',
    async do({ T, call }, company) {
      if (!(await confirm(T('Switch to the selected company? Your saved local records will stay on this computer.')))) return
      // The company comes with an event of its own.
      await call('cloud-company-choose', { company, confirmSwitch: true })
    },
  },
  'team-invitations': {
    atOnce: true,
    do: ux =>
      work(ux, async () => {
        const next = found((await send(ux, 'invitations', {})).invitations)
        return { ...next, notice: next.notice ?? 'No pending invitations.' }
      }),
  },
  'team-members': { atOnce: true, do: ux => work(ux, () => members(ux)) },
  'team-decline': {
    atOnce: true,
    do(ux, id, trigger) {
      const declines = async (own: Panel) => {
        await send(ux, 'decline', { confirm: true, id })
        return { notice: 'Server action confirmed.', invitations: own.invitations?.filter(other => other.id !== id) ?? [] } as const
      }
      return trigger.closest('form')?.reportValidity() && work(ux, declines)
    },
  },
  'team-access': {
    atOnce: true,
    do: ux =>
      work(ux, async () => {
        try {
          await send(ux, 'access', {})
          return { notice: 'Server action confirmed.' }
        } finally {
          // Also a refusal says how things stand.
          const state = await ux.call('public-state').catch(() => undefined)
          if (state) ux.receive(state)
        }
      }),
  },
  'team-copy': {
    atOnce: true,
    async do(ux) {
      const own = current(ux)
      const done = await navigator.clipboard?.writeText(own.request ?? '').then(
        () => true,
        () => false,
      )
      if (panel !== own) return
      own.copied = done ? 'Code copied. Send it to the company Owner.' : 'Code selected. Press Ctrl+C to copy.'
      ux.paint()
      if (!done) document.querySelector<HTMLInputElement>('[data-team-code]')?.select()
    },
  },
} satisfies Actions

/** It is good for one invitation. */
function forgetCode() {
  const code = document.querySelector<HTMLInputElement>('[data-form="team-review"] [name="code"]')
  if (code) code.value = ''
}

/** A confirmation of the Owner, after which the list is read anew. */
const changes = (change: (ux: UxContext, own: Panel, id: string) => Promise<unknown> | undefined) =>
  ({
    draft: false,
    send: (ux, { id = '' }) =>
      work(ux, async own => {
        const done = change(ux, own, id)
        if (!done) return {}
        await done
        return { ...(await members(ux)), notice: 'Server action confirmed.' }
      }),
  }) satisfies Forms[string]

export const forms = {
  'team-request': {
    draft: false,
    send: ux => work(ux, async () => ({ request: (await request(ux)).code, notice: 'Server action confirmed.' })),
  },
  'team-accept': {
    draft: false,
    send: (ux, { id = '' }) => work(ux, async () => ({ joined: (await send(ux, 'accept', { confirm: true, id })).company })),
  },
  'team-review': {
    draft: false,
    send: (ux, { code: typed }) =>
      work(ux, async () => {
        const code = normaliseCode(typed)
        return { review: { ...(await send(ux, 'review', { code })), code } }
      }),
  },
  'team-invite': changes(
    (ux, { review }) => review && send(ux, 'invite', { confirm: true, code: review.code, review: review.review }).then(forgetCode),
  ),
  'team-cancel': changes((ux, { members }, id) => members && send(ux, 'cancel', { confirm: true, id, revision: members.revision })),
  'team-remove': changes(
    (ux, { members }, accountId) => members && send(ux, 'remove', { confirm: true, accountId, revision: members.revision }),
  ),
  async 'offline-password'({ T, call, receive, notify, currentAccessScope }, { password = '', repeat }) {
    if (password !== repeat) throw refusal('Passwords do not match.')
    const scope = currentAccessScope()
    const state = await call('offline-password-set', { password, confirm: true })
    if (scope !== currentAccessScope()) return
    receive(state)
    notify(T('Offline password saved.'))
  },
} satisfies Forms
