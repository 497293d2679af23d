import assert from 'node:assert/strict'
import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { ANN, backendSession, CLIENT, pretendedBrowser, pretendedService, signedIn } from '../cloud/account.fake.ts'
import type { AccountService } from '../cloud/entry.ts'
import * as cloud from '../cloud/join.ts'
import type { PersonalBinding } from '../google/bindings.ts'
import * as google from '../google/join.ts'
import { strings } from '../google/strings.fake.ts'
import type { CloudAccountStatus } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { createMainSide } from './main-side.ts'
import { vault } from './process.ts'
import { PASSWORD, program } from './program.fake.ts'
import { carrierOf } from './session/carrier.ts'
import { opening } from './session/opening.ts'
import type { Handed } from './subjects.ts'

const SERVICE: AccountService = { environment: 'live', cloudWorkspaces: true, host: 'account.example' }
const PERSONAL = { intent: 'personal' }

/** The program on real files, in a release with accounts, and Ann, who agrees to everything in her browser. */
async function office(t: TestContext) {
  const protectedStrings = strings()
  const made = await program(t, { platform: 'win32', protectedStrings })
  const { state, host } = made
  const side = createMainSide(host, state)
  const { main } = side
  // The program has joined its subjects already, in a release without accounts.
  state.identities.length = 0
  const carrier = carrierOf(state, side, opening(main, state, side))
  const service = pretendedService({
    refresh: () => ({ ...signedIn(), session: backendSession(ANN, { installationKey: key() }) }),
    challenge: {},
    login: () => ({ ...signedIn(), session: backendSession(ANN, { installationKey: key() }) }),
    context: () => ({ accountId: ANN, companies: [], canCreate: true }),
    capabilities: {},
    logout: {},
  })
  const key = () => keyOfStore
  let keyOfStore = ''
  const handed = { carrier, service: () => SERVICE } as Handed
  const handlers = {
    ...google.join(main, host, handed),
    ...cloud.join(main, host, handed, {
      createTransport: installationKey => {
        keyOfStore = installationKey
        return service.createTransport()
      },
      newFlow: pretendedBrowser().newFlow,
      ...CLIENT,
    }),
  } as Handlers
  t.after(() => carrier.lock())
  const section = async () => ((await handed.accountStore!.load())?.['cloud114'] ?? {}) as { personalProfiles?: PersonalBinding[] }
  return {
    ...made,
    main,
    carrier,
    handlers,
    protectedStrings,
    links: async () => (await section()).personalProfiles ?? [],
    keepLinks: async (personalProfiles: PersonalBinding[]) => {
      const cloud114 = { ...(await section()), personalProfiles }
      await handed.accountStore!.update(record => ({ ...record, cloud114 }))
    },
    async signIn(): Promise<CloudAccountStatus> {
      await handlers['google-start-sign-in'](PERSONAL)
      for (;;) {
        const status = await handlers['google-start-status']()
        if (!status.busy) return status
        await wait(5)
      }
    },
    resume: () => handlers['google-start-resume'](PERSONAL),
    link: (more: object = {}) =>
      main.transaction(async () => {
        const { profiles } = await handlers['personal-google-choices']()
        const [{ id, users } = { id: '', users: [] }] = profiles
        return handlers['personal-google-link']({ profileId: id, userId: users[0]?.id, password: PASSWORD, confirm: true, ...more })
      }),
  }
}

test('on a new computer a Google account gets a business of its own, which it opens without a password', async t => {
  const { state, main, carrier, handlers, signIn, resume, links, ask, lock, unlock } = await office(t)
  const { errorCode, nextAction } = await signIn()
  assert.deepEqual([errorCode, nextAction], [null, 'workspace'])
  const { company, preferences, access, installationId } = main.records
  assert.deepEqual([company.name, preferences.offline], ['Ann Example', false])
  assert.deepEqual(
    access.users.map(({ name, role }) => [name, role]),
    [['Ann Example', 'Owner']],
  )
  const { authMode, recoveryPending, sensitiveActionUsesGoogle } = main.publicState()
  assert.deepEqual([authMode, recoveryPending, sensitiveActionUsesGoogle], ['google', true, true])

  // A lock as after a while away, in the middle of its way to the cloud, and one click.
  await main.transaction(() => {
    const copy = main.copy()
    copy.cloudPublish116 = { version: 1 }
    main.commit(copy)
  })
  await carrier.lock()
  await assert.rejects(unlock(), /This company uses Google sign-in/)
  assert.equal((await resume()).opened, true)
  assert.equal(main.records.installationId, installationId)

  const password = 'a password for trains'
  const { version, hash } = await ask('legal-texts')
  await ask('legal-accept', { version, hash, confirm: true })
  await main.transaction(() => handlers['offline-password-set']({ password, confirm: true }))
  await assert.rejects(
    main.transaction(() => handlers['offline-password-set']({ password: 'eleven char', confirm: true })),
    /12–256/,
  )
  await lock()
  assert.equal((await unlock(password)).offlineConfigured, true)
  await lock()

  // Whoever has used the recovery key has a password, and the old key is worth nothing.
  const [link] = await links()
  assert.equal(link?.ready, true)
  await ask('recovery-login-reset', { token: link.pendingRecovery, newPassword: PASSWORD, confirmResetUsers: true })
  for (let i = 0; i < 200 && (await links()).length; i++) await wait(5)
  assert.deepEqual(await links(), [])
  assert.deepEqual([state.meta.profiles[0]?.googleLocal, main.publicState().authMode], [undefined, 'local'])
  await lock()
  assert.equal((await signIn()).nextAction, 'local-choice')
  const [own] = (await handlers['personal-google-choices']()).profiles
  assert.equal(own?.canLink, true)
})

test('records that are there are linked with their own password, and go on opening with it', async t => {
  const { main, state, open, save, lock, unlock, signIn, resume, link, links, handlers, carrier } = await office(t)
  await open()
  await save(records => void (records.company.name = 'Hill Plumbing'))
  await lock()
  const { errorCode, nextAction } = await signIn()
  assert.deepEqual([errorCode, nextAction], ['GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED', 'local-choice'])
  const choices = await handlers['personal-google-choices']()
  assert.deepEqual([choices.canCreateSeparate, choices.staleLink, choices.profiles[0]?.canLink], [true, undefined, true])

  const vaultBefore = readFileSync(vault(state))
  await assert.rejects(link({ userId: 'somebody' }), /cannot be linked/)
  await assert.rejects(link({ password: 'wrong' }), { code: 'GOOGLE_LOCAL_PASSWORD_REQUIRED' })
  await assert.rejects(link(), /Too many attempts/)
  assert.deepEqual([state.session, await links(), readFileSync(vault(state)).equals(vaultBefore)], [undefined, [], true])

  state.attempts.waitUntil = 0
  const linked = await link()
  assert.ok(linked.linked)
  assert.deepEqual(
    [linked.state.data.company.name, linked.state.authMode, linked.state.offlineConfigured],
    ['Hill Plumbing', 'google', true],
  )
  await carrier.lock()
  assert.equal((await resume()).opened, true)
  assert.equal(main.records.company.name, 'Hill Plumbing')
  await lock()
  assert.equal((await unlock()).data.company.name, 'Hill Plumbing')
})

test('a link whose key is another one asks which records are meant, and damaged records are told as damaged', async t => {
  const { state, open, lock, signIn, link, resume, links, keepLinks, handlers, carrier } = await office(t)
  await open()
  await lock()
  await signIn()
  await link()
  await carrier.lock()
  const linked = await links()

  const store = new DatabaseSync(vault(state))
  for (const { id, envelope } of store.prepare('SELECT id, envelope FROM vault_records').all()) {
    const spoilt = String(envelope).replace(/"data":"(.)/, (_, first) => `"data":"${first === 'A' ? 'B' : 'A'}`)
    store.prepare('UPDATE vault_records SET envelope = ? WHERE id = ?').run(spoilt, Number(id))
  }
  store.close()
  assert.equal((await resume()).errorCode, 'LOCAL_OBJECT_RECORDS')

  await keepLinks(linked.map(binding => ({ ...binding, key: Buffer.alloc(32, 9).toString('base64') })))
  assert.equal((await resume()).errorCode, 'GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED')
  assert.equal((await handlers['personal-google-choices']()).staleLink, true)
})

test('a business that opens with Google comes back from its copies, though nobody has saved its recovery key', async t => {
  const { state, host, main, carrier, ask, signIn, resume } = await office(t)
  await signIn()
  const { version, hash } = await ask('legal-texts')
  await ask('legal-accept', { version, hash, confirm: true })
  const { installationId } = main.records
  const file = vault(state)
  for (const strike of [() => rmSync(file), () => writeFileSync(file, readFileSync(file).fill(7))]) {
    await carrier.lock()
    strike()
    // The newest copy may be older than what was last used here.
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    assert.equal((await resume()).opened, true)
    assert.equal(main.records.installationId, installationId)
  }
})

test('an account whose link no longer fits gets the records back, also where they stay offline', async t => {
  const { main, open, lock, signIn, link, resume, links, keepLinks, carrier } = await office(t)
  await open()
  await lock()
  await signIn()
  await link()
  await carrier.lock()
  const linked = await links()
  await keepLinks(linked.map(binding => ({ ...binding, key: Buffer.alloc(32, 9).toString('base64') })))
  await resume()
  await assert.rejects(link(), { code: 'GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED' })
  await link({ confirmRelink: true })
  assert.equal(main.records.preferences.offline, true)
  assert.deepEqual(await links(), linked)
  await carrier.lock()
  assert.equal((await resume()).opened, true)
})

test('a link that fails at any step leaves everything as it was', async t => {
  const { main, state, open, lock, signIn, link, links, keepLinks, protectedStrings } = await office(t)
  await open()
  const { installationId } = main.records
  /** An attempt that the end of the program has cut off, before the business got another key. */
  const cutOff: PersonalBinding = {
    version: 1,
    accountId: ANN,
    profileId: 'legacy',
    installationId,
    ownerId: main.user.id,
    key: Buffer.alloc(32, 9).toString('base64'),
    ready: false,
  }
  await lock()
  await signIn()
  // Once the business is open, whatever is kept can fail: the link, the settings, the link once more.
  let left = Number.POSITIVE_INFINITY
  let failAt = 0
  const step = () => {
    if (--left === 0) throw new Error('The disk is full.')
  }
  const { encrypt } = protectedStrings
  protectedStrings.encrypt = text => {
    step()
    return encrypt(text)
  }
  const { changeMetadata } = main
  main.changeMetadata = change => {
    step()
    changeMetadata(change)
  }
  main.onOpen(() => void (left = failAt))
  const before = structuredClone(state.meta)
  for (const known of [[cutOff], []]) {
    await keepLinks(known)
    for (failAt = 1; failAt < 4; failAt++) {
      await assert.rejects(link(), /disk is full|OS_PROTECTION/)
      left = Number.POSITIVE_INFINITY
      assert.deepEqual([state.session, state.originals, await links()], [undefined, undefined, known], `step ${failAt}`)
      assert.deepEqual(state.meta, before, `step ${failAt}`)
    }
  }
  await keepLinks([cutOff])
  await link()
  const [{ ready, key } = cutOff, ...others] = await links()
  assert.deepEqual([ready, key === cutOff.key, others], [true, false, []])
})

test('beside other records the account gets a separate business, and nothing is left of one that failed', async t => {
  const { main, state, open, lock, signIn, handlers, links, carrier, resume } = await office(t)
  await open()
  main.changeMetadata(({ profiles }) => void Object.assign(profiles[0] ?? {}, { label: 'ann example' }))
  await lock()
  await signIn()
  const create = () => main.transaction(() => handlers['personal-google-create']({ confirm: true }))
  const { newRecords } = carrier
  carrier.newRecords = () => {
    throw new Error('No room.')
  }
  const before = structuredClone(state.meta)
  await assert.rejects(create(), /No room/)
  assert.deepEqual([state.meta, await links()], [before, []])
  carrier.newRecords = newRecords
  const { business } = (await create()).state
  assert.equal(business.label, 'Ann Example (2)')
  await carrier.lock()
  main.changeMetadata(metadata => void (metadata.activeBusinessId = 'legacy'))
  await resume()
  assert.equal(main.profile.id, business.id)
})

test('while its drive is away, a business that opens with Google asks for it', async t => {
  const { state, open, lock, signIn, link, resume, ask, choose, carrier } = await office(t)
  const drive = temporaryFolder(t)
  await open()
  choose('open', drive)
  const plan = await ask('storage-folder-choose')
  assert.ok(!plan.cancelled)
  await ask('storage-folder-move', { confirm: true, token: plan.token })
  await lock()
  await signIn()
  await link()
  await carrier.lock()
  renameSync(drive, `${drive}-away`)
  assert.equal((await resume()).errorCode, 'GOOGLE_LOCAL_PROFILE_MISSING_RECOVERY_REQUIRED')
  renameSync(`${drive}-away`, drive)
  await resume()
  assert.ok(state.session)
})
