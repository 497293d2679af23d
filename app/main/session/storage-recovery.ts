import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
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
import { atomic, type Validate } from '../../vault/durable-write.ts'
import type { VaultEnvelope } from '../../vault/envelope.ts'
import { isRecoveryKey, keeperOf, keyOfCopy, onlyOwner, signIn } from '../../vault/login.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import { inPlaceOf } from '../../vault/recovery-key.ts'
import { openVault } from '../../vault/seal.ts'
import { requireAvailable } from '../../vault/storage-folder.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { read } from '../../vault/vault-copy.ts'
import { countFailure, mustWait, reasonOf } from './attempts.ts'
import { changeMeta, keepMeta, rememberHistoricalReader } from '../saving/metadata.ts'
import { tellMissing } from '../saving/originals.ts'
import { copyOf, openWith } from './door.ts'
import { giveUpTrip, knowsTrip, tellHome } from './give-up-trip.ts'
import { forgetRead } from './lock.ts'
import { newestCopy } from './newest-copy.ts'
import { type Enter, sessionOf } from './opening.ts'
import { type Newest, newerThan, recoveryOf, requireNewestKey } from './older.ts'
import { peopleOf, requireKnown, tellPeople } from './people.ts'
import { lastHere, type Standing, standing } from './standing.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { tellNumbers } from './numbers-since.ts'

export const storageRecoveryHandlers = (main: Main, state: ProcessState, enter: Enter) =>
  ({
    async 'storage-recover'(input) {
      if (state.session) throw refusal('Lock the application before recovering damaged storage.')
      if (mustWait(state.attempts)) throw refusal('Wait before trying again.')
      const before = vault(state)
      const goBack = leaveLostFolder(state)
      try {
        const typed = fields(input)
        // On a new computer there is none, and the user's own folders open.
        const newest = await newestCopy(backupsFolder(vault(state)), typed['password'] ?? typed['token'], {
          isMoved: vault(state) !== before,
          known: counters(state.meta).newest,
        })
        const { canceled, filePaths } = await main.openFile({
          title: 'Recover encrypted storage - select verified previous storage or a backup',
          ...(newest !== undefined && { defaultPath: newest }),
          filters: [{ name: 'Encrypted storage / previous copy', extensions: ['flvault', 'previous', 'tmp'] }],
        })
        return canceled || !filePaths[0] ? undefined : await enter(await recover(main, state, filePaths[0], typed))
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

/**
 * Keeps what is recovered from, and the vault that it replaces or, where that is damaged, its newest copy: somebody may have chosen an
 * older one by mistake, and two saves later nothing else on this computer would hold the newest records. Answers where these are.
 */
function keepSafetyCopies(file: string, source: Buffer, validate: Validate): string | undefined {
  const copies = [source]
  for (const newest of [file, ...copiesIn(backupsFolder(file)), ...candidates(file)]) {
    try {
      const found = read(newest)
      validate(found)
      if (!found.equals(source)) copies.push(found)
      break
    } catch {
      // Damaged, or of another key, whose copies stay as they are.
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

/** Makes a copy of the vault the current one, and opens it. */
export async function recover(main: Main, state: ProcessState, source: string, typed: Typed): Promise<Session> {
  const { token, password = token, newPassword, confirm } = typed
  const file = vault(state)
  const copy = copyOf(state, source)
  let sealed: VaultEnvelope | undefined
  let today: Standing | undefined
  /** Where the vault is lost, or an older one was put there, a copy may be left that is newer than all of that. */
  let newer: Newest | undefined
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
          today = await standing(file, { sealed: found, path: source, opened, typed: password, ...lastHere(state) })
        } catch (error) {
          opened?.key.fill(0)
          throw error
        }
        if (opened) return opened
        if (today?.sealed.salt === found.salt) return { key: Buffer.from(today.key) }
        throw today ? refusal(BEFORE_RESET) : refused
      },
      async signIn(db, { slot, key }) {
        if (confirm !== true) throw refusal('Confirm recovery before replacing current storage.')
        newer = newerThan(state, today ? { db: today.records, key: today.key } : { db, key })
        const user = await whoComes(db, key, slot)
        isRight = true
        // A copy from before the trip, or from the drive of another one, has no place for the work that is still to come home.
        const newest = (newer ?? today)?.records
        const endsTrip = newest !== undefined && !knowsTrip(db, newest)
        trip = db.travelContext
        // Where the office's own computer is lost, a copy from the USB drive is the business, and this its office.
        if (!state.drive) delete db.travelContext
        if (endsTrip) db.travelState = newest.travelState!
        if (endsTrip || (fresh && !today)) await giveUpTrip(main, db)
        rules.restored(db, user)
        return user
      },
      settle(opened) {
        const { db, key } = opened
        tellNumbers(main, counters(state.meta), db)
        const session = goesOn(opened)
        ownKey = session.key
        const marks = counters(state.meta)
        const kept = keepSafetyCopies(file, copy.bytes, copied => {
          // Since a reset, what lies there has another key than the copy.
          openVault(copied, today && !copy.bytes.equals(copied) ? today.key : key, rules)
        })
        const known = (today ?? newer)?.records
        if (isOlder(db, marks) && lacksWork(db, known)) tellOlder(main, [known, db], kept)
        append(db, 'Explicit recovery from encrypted backup', {
          entityType: 'recovery',
          entityId: db.installationId,
          source: 'backup',
          reason: 'Confirmed by local owner',
        })
        // Only somebody who is in can review the settings. The next save of old invoices asks for that.
        if (state.metadataStatus !== 'needs-review') rememberHistoricalReader(state, db)
        // The copy may be older than the recovery key that its owner saved last.
        if (!today?.hasAll) remindOfRecoveryKey(state)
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
    if (fresh) {
      requireNewestKey(newer, db, password)
      return onlyOwner(db, newPassword, fresh)
    }
    const keeper = () => (slot ? keeperOf(db, sealed!, password, slot) : signIn(db, undefined, password, key))
    const me = today?.hasAll ? today.user : await keeper()
    users.assert(me, 'backup.manage')
    if (newer) await requireKnown(me, newer.records, password)
    const known = newer ?? today
    if (known) db.access = peopleOf(own(db), known.records, me, !today || today.hasAll || today.key.equals(key))
    return me
  }

  /** Whose people and keys go on. */
  function own(db: BusinessRecords): BusinessRecords {
    return today?.hasAll ? today.records : db
  }

  /** Under which key the business goes on. */
  function goesOn(opened: Session): Session {
    const { db, currentUserId } = opened
    if (fresh) {
      const session = sessionOf(db, fresh, currentUserId)
      return { ...session, recovery: inPlaceOf(session.recovery, opened, ...(today ? [today.sealed] : [])) }
    }
    const session = today?.hasAll ? sessionOf(db, Buffer.from(today.key), currentUserId, today.sealed) : opened
    return { ...session, recovery: (newer && recoveryOf(newer, own(db))) ?? session.recovery }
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
