import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { dirname, extname, join } from 'node:path'
import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { lacksWork } from '../../records/activity/newest.ts'
import { fields } from '../../records/helpers.ts'
import { acceptOlder, counters, isOlder } from '../../records/documents/number-marks.ts'
import * as users from '../../records/users/users.ts'
import { now } from '../../shared/business-date.ts'
import { dayAndTime } from '../../shared/dates.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords, KeySlot, User } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { translator } from '../../shared/texts/translator.ts'
import { withOwn } from '../../travel/content.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { atomic } from '../../vault/durable-write.ts'
import { envelope, type VaultEnvelope } from '../../vault/envelope.ts'
import { isRecoveryKey, keeperOf, keyOfCopy, onlyOwner, signIn } from '../../vault/login.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import { inPlaceOf } from '../../vault/recovery-key.ts'
import { openVault } from '../../vault/seal.ts'
import { requireAvailable } from '../../vault/storage-folder.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { read } from '../../vault/vault-copy.ts'
import { attempt } from '../attempt.ts'
import { countFailure, mustWait, reasonOf } from './attempts.ts'
import { changeMeta, keepMeta, rememberHistoricalReader } from '../saving/metadata.ts'
import { tellMissing } from '../saving/originals.ts'
import { copyOf, openWith } from './door.ts'
import { earlierPasswords, openedBy, openVersions, OTHER_PASSWORDS, recordsOf, requireLastKey, type Today, todaysFor } from './entry.ts'
import { giveUpTrip, knowsTrip, tellHome } from './give-up-trip.ts'
import { forgetRead } from './lock.ts'
import { type Enter, sessionOf } from './opening.ts'
import { peopleOf, requireKnown, tellPeople } from './people.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { tellNumbers } from './numbers-since.ts'
import { tellAside, tellOther } from './put-aside.ts'
import { allVersions, hasAllOf, isLast, newestVersions, type Version, versionOf } from './versions.ts'

export const storageRecoveryHandlers = (main: Main, state: ProcessState, enter: Enter) =>
  ({
    async 'storage-recover'(input) {
      if (state.session) throw refusal('Lock the application before recovering damaged storage.')
      if (mustWait(state.attempts)) throw refusal('Wait before trying again.')
      const goBack = leaveLostFolder(state)
      try {
        const typed = fields(input)
        const newest = await copyToTake(state, typed['password'] ?? typed['token'])
        const { canceled, filePaths } = await main.openFile({
          title: 'Recover encrypted storage - select verified previous storage or a backup',
          ...(newest !== undefined && { defaultPath: newest }),
          filters: [{ name: 'Encrypted storage / previous copy', extensions: ENDINGS }],
        })
        return canceled || !filePaths[0] ? undefined : await enter(await recover(main, state, filePaths[0], typed, true))
      } finally {
        if (!state.session) {
          goBack()
          // Also where nothing was chosen: the newest copy was looked for.
          void forgetRead(state)
        }
      }
    },
  }) satisfies Partial<Handlers>

/**
 * A business whose drive is away for good comes back in the program's own folder. The other one stays listed: should it turn up
 * again, its copy is found there.
 */
function leaveLostFolder(state: ProcessState): () => void {
  const profile = activeProfile(state)
  const { storageLocationId } = profile
  try {
    requireAvailable(profile)
    return () => {}
  } catch {
    // Also while the settings wait for somebody's review: he has to get in first.
    const use = (id: string | undefined) =>
      changeMeta(state, () => {
        const chosen = activeProfile(state)
        if (id === undefined) delete chosen.storageLocationId
        else chosen.storageLocationId = id
      })
    use(undefined)
    mkdirSync(dirname(vault(state)), { recursive: true })
    return () => use(storageLocationId)
  }
}

const ENDINGS = ['flvault', 'previous', 'tmp']

/** Whoever brings records back, and knows nothing of the copies, finds the newest chosen that opens with what he has typed. */
async function copyToTake(state: ProcessState, typed: unknown): Promise<string | undefined> {
  const file = vault(state)
  const [last] = copiesIn(backupsFolder(file))
  // What somebody has given another ending can't be seen in the window for files.
  const copies = (versions: Version[]) => versions.filter(({ path }) => path !== file && ENDINGS.includes(extname(path).slice(1)))
  const newest = () => copies(openVersions(state, typed))
  // Whoever never saved the recovery key that a reset has made has nothing but the one before it.
  const hasNone = isRecoveryKey(typed) && activeProfile(state).recoveryExportRequired
  const others = () =>
    copies(allVersions(state))
      .filter(version => hasNone || version.path === last || isLast(state, version))
      .toSorted((a, b) => (b.log?.length ?? 0) - (a.log?.length ?? 0))
  let opened = await openedBy(state, newest, typed, earlierPasswords(state))
  if (!opened.length) opened = await openedBy(state, others, typed)
  for (const { key } of opened) key.fill(0)
  return (opened[0]?.version ?? newest()[0])?.path ?? last
}

/**
 * Keeps what is recovered from, and the vault that it replaces or, where that is damaged, its newest copy: somebody may have chosen an
 * older one by mistake, and two saves later nothing else on this computer would hold the newest records. Answers where these are.
 */
function keepSafetyCopies(file: string, source: Buffer, keys: ReadonlyMap<string, Buffer>): string | undefined {
  const copies = [source]
  const validate = (copy: Buffer) => {
    const key = keys.get(envelope(copy).salt)
    // What another computer has saved since it reset the passwords opens with nothing that is known here.
    if (key) openVault(copy, key, rules)
  }
  for (const newest of [file, ...copiesIn(backupsFolder(file)), ...candidates(file)]) {
    try {
      const found = read(newest)
      validate(found)
      if (!found.equals(source)) copies.push(found)
      break
    } catch {
      // Damaged.
    }
  }
  const time = now().getTime()
  const names = copies.map((_, i) => join(backupsFolder(file), `before-recovery-${time + i}.flvault`))
  copies.forEach((copy, i) => atomic(names[i]!, copy, { validate }))
  return names[1]
}

/** What somebody has typed to get a copy back: a password, or the recovery key and a new password. */
interface Typed {
  password?: unknown
  token?: unknown
  newPassword?: unknown
  confirm?: unknown
}

/** Makes a copy of the vault the current one, and opens it. `tellsOthers`: nobody has been asked yet which version he wants. */
export async function recover(main: Main, state: ProcessState, source: string, typed: Typed, tellsOthers = false): Promise<Session> {
  const { token, password = token, newPassword, confirm } = typed
  const file = vault(state)
  const copy = copyOf(state, source)
  let sealed: VaultEnvelope | undefined
  /** The version that decides who gets in, where that isn't the copy. */
  let today: Today | undefined
  /** Another newest version, which nobody would miss. */
  let other: Version | undefined
  let trip: BusinessRecords['travelContext']
  /** With the recovery key the business gets a new vault key, as whenever all passwords are lost. */
  const fresh = isRecoveryKey(password) ? randomBytes(32) : undefined
  let ownKey: Buffer | undefined = fresh
  /** What fails from then on is no attempt to guess. */
  let isRight = false
  try {
    return await openWith(state, copy, {
      async key(found) {
        sealed = found
        let refused: unknown
        const opened = await keyOfCopy(found, password).catch(error => {
          refused = error
          return undefined
        })
        try {
          if (opened && fresh) requireLastKey(state, found.recovery!, password, found.salt)
          const own = versionOf(source, found)
          today = await todaysFor(state, own, opened, password)
          const isOther = (version: Version) => version.path !== file && !!version.log?.at && !hasAllOf(state, own, version)
          if (tellsOthers) other = newestVersions(state, own).find(isOther)
        } catch (error) {
          opened?.key.fill(0)
          throw error
        }
        if (opened) return opened
        if (today?.leads && today.version.salt === found.salt) return { key: Buffer.from(today.key) }
        throw today ? refusal(today.version.salt === found.salt ? OTHER_PASSWORDS : BEFORE_RESET) : refused
      },
      async signIn(db, { slot, key }) {
        if (confirm !== true) throw refusal('Confirm recovery before replacing current storage.')
        const user = await whoComes(db, key, slot)
        isRight = true
        // A copy from before the trip, or from the drive of another one, has no place for the work that is still to come home.
        const endsTrip = today !== undefined && !knowsTrip(db, today.records)
        trip = db.travelContext
        // Where the office's own computer is lost, a copy from the USB drive is the business, and this its office.
        if (!state.drive) delete db.travelContext
        if (endsTrip) db.travelState = today!.records.travelState!
        if (endsTrip || fresh) await giveUpTrip(main, db)
        rules.restored(db, user)
        return user
      },
      settle(opened) {
        const { db, key } = opened
        tellNumbers(main, counters(state.meta), db)
        // The new key opens nothing of what was put aside.
        if (fresh) void attempt(() => tellAside(main, state, opened), 'What was put aside could not be told of')
        const session = goesOn(opened)
        ownKey = session.key
        const marks = counters(state.meta)
        const keys = new Map([[sealed!.salt, key]])
        if (today) keys.set(today.version.salt, today.key)
        const kept = keepSafetyCopies(file, copy.bytes, keys)
        // What lies in the vault's place may be as old.
        const known = today && !isOlder(today.records, marks) ? today.records : undefined
        if (isOlder(db, marks) && lacksWork(db, known)) tellOlder(main, [known, db], kept)
        else if (other?.log && db.activity[0]) {
          const records = other.salt === sealed!.salt ? recordsOf(state, other, key) : undefined
          const isMissed = records ? lacksWork(db, records) : other.salt !== sealed!.salt
          if (isMissed) tellOther(main, other.path, { own: db.activity[0].at, other: other.log.at, isOlder: false })
        }
        append(db, 'Explicit recovery from encrypted backup', {
          entityType: 'recovery',
          entityId: db.installationId,
          source: 'backup',
          reason: 'Confirmed by local owner',
        })
        // Only somebody who is in can review the settings. The next save of old invoices asks for that.
        if (state.metadataStatus !== 'needs-review') rememberHistoricalReader(state, db)
        // The copy may be older than the recovery key that its owner saved last.
        if (!today?.leads) remindOfRecoveryKey(state)
        tellMissing(main, copy.takePlace(session))
        tellHome(main, trip)
        if (today) tellPeople(main, today.records.access, session.db.access, session.currentUserId)
        // These are the newest records from now on, though the last ones may have had more.
        acceptOlder(marks, session.db)
        // The key that was typed opens nothing any more, and would be taken for that of damaged records.
        if (fresh) activeProfile(state).recoveryKnown = session.recovery.iv
        keepMeta(state)
        if (session.key !== key) key.fill(0)
        return session
      },
    })
  } catch (error) {
    ownKey?.fill(0)
    if (!isRight) countFailure(state.attempts)
    const reason = reasonOf(error)
    if (fresh && !reason) throw refusal('Recovery failed. Check the recovery key and new password. Current records were kept.')
    throw refusal('Storage recovery failed: {reason} Current records were not reset.', {
      reason: reason || 'That password does not open this backup. Use the password you had when you saved it.',
    })
  } finally {
    copy.close()
    today?.key.fill(0)
  }

  /** Who it is from now on, among whom. */
  async function whoComes(db: BusinessRecords, key: Buffer, slot: KeySlot | undefined): Promise<User> {
    // A copy from before the second drive was chosen would end the copies there without a word.
    if (today) db.preferences = withOwn(db.preferences, today.records.preferences)
    if (fresh) return onlyOwner(db, newPassword, fresh)
    if (today?.leads && today.slot) {
      db.access = today.records.access
      return keeperOf(today.records, today.version, password, today.slot)
    }
    const me = await (slot ? keeperOf(db, sealed!, password, slot) : signIn(db, undefined, password, key))
    users.assert(me, 'backup.manage')
    if (today) {
      await requireKnown(me, today.records, password)
      db.access = peopleOf(db, today.records, me, today.key.equals(key))
    }
    return me
  }

  /** Under which key the business goes on. */
  function goesOn(opened: Session): Session {
    const { db, currentUserId } = opened
    const session = fresh
      ? sessionOf(db, fresh, currentUserId)
      : today?.leads
        ? sessionOf(db, Buffer.from(today.key), currentUserId, today.version)
        : opened
    if (fresh) session.recovery = inPlaceOf(session.recovery, opened, ...(today ? [today.version] : []))
    return session
  }
}

/** Somebody may have chosen the wrong copy, or have a newer one somewhere else. `kept`: where the last records are, if they could be read. */
function tellOlder(main: Main, versions: readonly (BusinessRecords | undefined)[], kept: string | undefined): void {
  const T = translator(main.language)
  const message = T('These records are older than those last used on this computer.')
  const [own, other] = versions.map(records => records?.activity[0]?.at)
  const detail =
    kept && own && other
      ? `${T(
          'The version last used on this computer goes up to {own}, the one that has taken its place up to {other}. Whichever you open, the other one is kept among the backups.',
          { own: dayAndTime(main.language, own), other: dayAndTime(main.language, other) },
        )}\n\n${kept}`
      : T(
          'Later changes are missing from them. If you have a newer backup, choose “Settings → Password & backup → Restore backup” before you go on working.',
        )
  void main.ask({ type: 'warning', title: 'ZRN Pane', message, detail, buttons: [T('Close')] })
}

const BEFORE_RESET: Text =
  'This copy is from before the passwords were reset. Log in first, then restore it under “Password & backup”: there you can type the password that it had.'
