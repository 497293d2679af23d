import { existsSync } from 'node:fs'
import { join as path } from 'node:path'
import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import type { Providers } from '../email/accounts.ts'
import type { Host } from '../host/host.ts'
import { fields } from '../records/helpers.ts'
import { isOwnerOrAdmin } from '../records/users/users.ts'
import type { SyncStatus } from '../shared/cloud.ts'
import type { GmailStatus } from '../shared/gmail.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { accountHandlers, type Service } from './account-operations.ts'
import { type BoundAccount, createBoundAccount } from './bound-account.ts'
import { openGoogle } from './browser.ts'
import { forgetBusiness } from './forget-business.ts'
import { createGmail } from './gmail.ts'
import { isOffline, openUser, requireConnections } from './gate.ts'
import { grantKey } from './grants.ts'
import { personalIdentity } from './personal-identity.ts'
import { personalHandlers } from './personal-operations.ts'
import { osProtection } from './protection.ts'
import { gmailProvider } from './sending.ts'
import type { PersonalBusinesses, SignedIn } from './signed-in.ts'
import { createStore, type Store, STORES } from './store.ts'

const NONE: GmailStatus = {
  connected: false,
  email: null,
  busy: false,
  progressStage: null,
  errorCode: null,
  diagnostic: null,
  reconnectRequired: false,
}

interface Means {
  carrier: Carrier
  service(): Service
}

export interface Accounts {
  /** Where the live account and the keys of businesses that open with Google are kept. */
  accountStore?: Store
  /** Whose the open business is. */
  boundAccount?: BoundAccount
  /** Answers the account as soon as it knows who is signed in; refuses where the release has none. */
  signedIn?(): Promise<SignedIn>
  /** Its keys were taken out of the store. */
  forgetAccount?(): void
  /** Of a running sync. */
  engineStatus?(): SyncStatus | undefined
  personalBusinesses?: PersonalBusinesses
}

export function join(main: Main, host: Host, handed: Providers & Accounts & Partial<Means> = {}) {
  const mayConnect = () => isOwnerOrAdmin(openUser(main))
  const ownKey = () => grantKey(main.records.installationId, main.profile.id, main.user.id)

  const protection = osProtection(host.protectedStrings, host.platform)
  const store = createStore({ directory: path(host.folders.userData, STORES.gmail), protection })
  const gmail = createGmail({
    store,
    offline: () => isOffline(main),
    openBrowser: openGoogle(host),
    changed,
    language: () => main.language,
    onReturnToApp: () => main.toFront(),
  })

  const { carrier, service } = handed
  let personal: ReturnType<typeof personalHandlers> | undefined
  if (carrier && service) {
    const accountStore = createStore({ directory: path(host.folders.userData, STORES.cloud), protection })
    const boundAccount = createBoundAccount(main, carrier, accountStore)
    Object.assign(handed, { accountStore, boundAccount })
    main.onOpen(() => boundAccount.confirm())
    main.onLock(() => boundAccount.forget())
    const identity = personalIdentity(main, {
      carrier,
      boundAccount,
      accountStore,
      isOffered: () => service().environment === 'live' && service().cloudWorkspaces,
      signedIn: async () => handed.signedIn!(),
    })
    main.identity(identity)
    personal = personalHandlers(main, host.folders.userData, { carrier, boundAccount, confirm: identity.confirm, handed })
  }

  /** As which pages know the sender of letters. */
  let shown: string | undefined
  function changed() {
    if (!mayConnect()) return
    main.notify('gmail-changed')
    const sender = provider.through()?.sender
    if (sender === shown) return
    shown = sender
    main.notify('state-changed')
  }

  async function status(): Promise<GmailStatus> {
    if (main.workspace.mode === 'usb' || !mayConnect()) return NONE
    const unchanged = main.session()
    const key = ownKey()
    const answer = await gmail.status(key)
    try {
      unchanged()
    } catch {
      // Somebody else is signed in by now.
      return NONE
    }
    return answer
  }

  const provider = gmailProvider(gmail, () => (mayConnect() ? ownKey() : undefined))
  main.onDeletion(async ({ installationId, profileId, userIds }) => {
    // Where nothing was ever kept, nothing needs to be made either.
    if (!existsSync(store.file)) return
    // Of what can't be opened any more nobody knows whose permissions it holds.
    await store.renew()
    await store.dropOld()
    await gmail.disconnect(...userIds.map(userId => grantKey(installationId, profileId, userId)))
  })
  main.onDeletion(async business => {
    if (handed.accountStore && (await forgetBusiness(handed.accountStore, business))) handed.forgetAccount?.()
  })
  handed.gmail = {
    ...provider,
    // Letters that came here with the records from another computer would wait for ever.
    waits: through => main.workspace.accountsAvailable && provider.waits(through),
  }
  main.share('gmailConnected', () => Boolean(provider.through()))
  // Before anybody sees the business, or a letter could look for another way.
  main.onOpen(async () => {
    if (main.workspace.accountsAvailable) await gmail.read()
    shown = provider.through()?.sender
  })
  main.onNetwork(now => now === 'offline' && gmail.cancel())
  main.onLock(() => gmail.forget())

  return {
    ...(service && accountHandlers(main, host, protection, service)),
    ...personal,
    'gmail-status': status,
    async 'gmail-connect'() {
      main.requireOpen()
      requireConnections(main)
      gmail.begin(ownKey())
      return status()
    },
    async 'gmail-connect-cancel'() {
      main.requireOpen()
      requireConnections(main)
      gmail.cancel()
      return status()
    },
    async 'gmail-disconnect'(input) {
      main.requireWrite()
      requireConnections(main)
      if (fields(input)['confirm'] !== true) throw refusal('Confirm Gmail disconnection.')
      // First the queue: letters that wait must not look for another way.
      const copy = main.copy()
      copy.email.paused = true
      main.commit(copy)
      await gmail.disconnect(ownKey())
      changed()
      return status()
    },
  } satisfies Partial<Handlers>
}
