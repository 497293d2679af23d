// Taking a business along on a USB drive, and home again.
// Out: the drive has a whole, proved copy before the office copy becomes one that can only be read; the folder gets its name last.
// Home: what comes back was looked at, is still the same, and the office has a backup of itself. Whatever fails before the save leaves
// both copies as they were.

import { randomUUID } from 'node:crypto'
import { lstatSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Carrier, OtherCopy } from '../carrier.ts'
import { awaitsNumber, pendingNumber } from '../cloud/rules.ts'
import { isSaved, type Main } from '../contract.ts'
import { lookFirst } from '../look-first.ts'
import { transfer } from '../records/activity/audit.ts'
import { takeOver, workingCopy } from '../records/copy.ts'
import { requireSettled } from '../records/documents/changes.ts'
import { counters } from '../records/documents/number-marks.ts'
import { fields } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { Metadata } from '../shared/installation.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { isFull, wordsFor } from '../shared/system-errors.ts'
import type { Text } from '../shared/texts/index.ts'
import type { UsbProgress } from '../shared/travel.ts'
import { backupsFolder } from '../vault/own-names.ts'
import { realFolder } from '../vault/originals/plain-path.ts'
import { isInside } from '../vault/storage-folder.ts'
import { open, type Package } from './drive.ts'
import { destination, stage, stagingOf, VAULT } from './package.ts'
import { cancel, guardReturn, planReturn, prepare, type Return, sourceActive } from './trip.ts'
import { workspaceCode } from './workspace-code.ts'

interface Places {
  /** The installed program. */
  program: string
  version: string
  /** The user data folder. */
  userData: string
}

/** A trip's folder that lies before somebody who decides whether its work comes home. */
interface Shown extends Return {
  drive: Package
  copy: OtherCopy
}

export function travelHandlers(main: Main, carrier: Carrier, places: Places) {
  const review = lookFirst<Shown>(main, { minutes: 30, changed: 'Return preview expired. Choose the USB folder again.' })
  let shown: Shown | undefined

  /** The drive is free for others again. */
  function clear() {
    const { drive, copy } = shown ?? {}
    shown = undefined
    review.forget()
    copy?.close()
    drive?.release()
  }
  main.onLock(() => clear())

  function requireIdle() {
    main.requireOpen()
    if (!main.idle()) throw refusal('Another operation is running. Wait for it to finish and try again.')
  }

  const vaultKey = () => carrier.session.key
  const fromUsb = () => main.workspace.mode === 'usb'

  /** What the program on the drive finds as its settings: this business alone, with its highest numbers. */
  function settings(): Partial<Metadata> {
    const { metadata, profile } = main
    const { maxInvoice, maxQuote, seriesCounters } = counters(metadata, profile.id)
    return {
      locale: metadata.locale ?? 'en',
      ...(metadata.legalAcceptance && { legalAcceptance: { ...metadata.legalAcceptance } }),
      profiles: [{ id: 'legacy', label: profile.label || 'Business', vaultCreated: true }],
      activeBusinessId: 'legacy',
      businessCounters: {},
      maxInvoice: maxInvoice || 1,
      maxQuote: maxQuote || 1,
      seriesCounters: { ...seriesCounters },
    }
  }

  /** The folder, unless the business itself or the program lies there: the one would stop its later deletion, the other an update. */
  function checkedRoot(chosen: string): string {
    const root = realFolder(chosen)
    if ([places.userData, places.program, dirname(main.vault.file)].some(folder => isInside(root, realFolder(folder)))) {
      throw refusal('Choose a separate USB drive or travel folder outside the office data and installed program folders.')
    }
    return root
  }

  /** How a trip begins or ends. Where only the page can't show it yet, what has to follow still follows. */
  function save(records: BusinessRecords) {
    try {
      main.commit(records, { trip: true })
    } catch (error) {
      if (!isSaved(error)) throw error
    }
  }

  async function build(root: string) {
    const { records } = main
    const key = vaultKey()
    const unchanged = () => {
      if (main.records !== records || vaultKey() !== key) throw refusal('Records or session changed. USB was not published.')
    }
    const workspaceId = randomUUID()
    const folder = destination(root, randomUUID())
    const originDevice = await carrier.device
    // What comes home is compared with what the office saves now: after an older backup, that has other numbers than what is open.
    const present = main.copy()
    takeOver(records, present)
    const { office, usb, tripId } = prepare(present, key, {
      originDevice,
      workspaceCode: workspaceCode(workspaceId),
      workspaceId,
      destination: folder,
    })
    const started = performance.now()
    const tell = (progress: Omit<UsbProgress, 'elapsedSeconds'>) =>
      main.notify('usb-progress', { ...progress, elapsedSeconds: Math.floor((performance.now() - started) / 1000) })

    carrier.preparesUsb(true)
    tell({ phase: 'planning', copiedBytes: 0, copiedFiles: 0, totalBytes: 0, totalFiles: 0 })
    try {
      const staged = await stage({
        runtime: places.program,
        version: places.version,
        destination: folder,
        tripId,
        workspaceId,
        meta: settings(),
        writeVault: file => withRoom('The drive is full. Make some room on it and try again.', () => carrier.writeCopy(file, usb)),
        onProgress: tell,
      })
      try {
        unchanged()
        tell({ phase: 'finalizing' })
        save(office)
        staged.publish()
      } catch (error) {
        // Once the folder has its name, somebody may work in it: the office waits for it until its user says otherwise.
        if (staged.discard() && takenBack(tripId)) throw error
        // A refusal doesn't tell the page that the business is away.
        main.notify('state-changed')
        throw refusal('USB preparation failed; the office business remains read-only. Open Work on USB and resume office work. {reason}', {
          reason: wordsFor(error),
        })
      }
      return { destination: folder, state: main.publicState() }
    } finally {
      carrier.preparesUsb(false)
      tell({ phase: 'finished' })
    }
  }

  /** The office doesn't wait for a folder that never got its name. */
  function takenBack(tripId: string): boolean {
    if (main.records.travelState?.active?.payload.tripId !== tripId) return true
    try {
      save(cancel(main.records))
      return true
    } catch {
      return false
    }
  }

  /** Says on the drive that its work has come home. The office has it already, whatever becomes of that. */
  function markReturned({ copy, tripId }: Shown): boolean {
    try {
      const records = workingCopy(copy.records)
      records.travelContext = { ...records.travelContext!, status: 'returned' }
      transfer(records, 'USB trip returned to the office', { entityType: 'usb-travel', entityId: tripId, format: 'Encrypted workspace' })
      copy.save(records)
      return true
    } catch {
      return false
    }
  }

  return {
    async 'usb-prepare'() {
      main.requireWrite()
      requireIdle()
      if (fromUsb()) throw refusal('Prepare a trip from the installed office program.')
      const { authMode, offlineConfigured } = main.profile
      if (authMode === 'google' && !offlineConfigured) throw refusal('Open Access and set an offline password before preparing USB work.')
      const { records } = main
      // Nothing could be changed on the drive, where no service confirms it.
      if (awaitsNumber(records)) throw pendingNumber()
      requireSettled(records)
      const key = vaultKey()
      const { canceled, filePaths } = await main.openFile({ title: 'Choose your USB drive or a writable travel folder', folder: true })
      const [chosen] = filePaths
      if (canceled || !chosen) return null
      main.requireWrite()
      requireIdle()
      if (main.records !== records || vaultKey() !== key) throw refusal('Records or session changed. Prepare USB again.')
      return build(checkedRoot(chosen))
    },

    async 'usb-return-open'() {
      requireIdle()
      const { active } = main.records.travelState ?? {}
      if (fromUsb() || !sourceActive(main.records) || !active) throw refusal('Open the office business that prepared this USB trip.')
      clear()
      const unchanged = main.session('Business changed. Choose the USB folder again.')
      const { canceled, filePaths } = await main.openFile({
        title: 'Select the ZRN-Pane-Travel folder on USB',
        defaultPath: active.destination,
        folder: true,
      })
      const [chosen] = filePaths
      if (canceled || !chosen) return null
      requireIdle()
      unchanged()
      const drive = open(chosen)
      if (!drive?.travel) throw refusal('Choose the ZRN-Pane-Travel folder prepared by this business.')
      // The office's records came here out of a backup, and the drive waits for a computer that may be gone.
      if (active.payload.originDevice !== (await carrier.device)) {
        throw refusal(
          'This trip began on another computer. To bring its work here, lock the business, choose “Recover damaged / missing storage” and then the file “{file}”.',
          { file: join(drive.root, VAULT) },
        )
      }
      drive.acquire()
      let copy: OtherCopy | undefined
      try {
        copy = carrier.openCopy(join(drive.root, VAULT))
        await copy.prove()
        unchanged()
        const place = { originDevice: await carrier.device, workspaceCode: drive.code }
        const plan = planReturn(main.records, copy.records, vaultKey(), place)
        shown = { ...plan, drive, copy }
        return { token: review.show(shown), tripId: plan.tripId, changes: plan.changes, destination: drive.root, historyVerified: true }
      } catch (error) {
        copy?.close()
        drive.release()
        throw error
      }
    },

    async 'usb-return-merge'(input) {
      const { token, confirm } = fields(input)
      requireIdle()
      const { what, check } = review.confirmed(token)
      const { drive, copy } = what
      drive.requirePresent()
      if (!copy.isUnchanged()) throw refusal('USB records changed after preview. Choose the USB folder again.')
      if (confirm !== true) throw refusal('Review the changes and confirm return.')
      const place = { originDevice: await carrier.device, workspaceCode: drive.code }
      await copy.prove()
      await withRoom(
        'There is not enough space on this computer for the backup that is saved before your changes are returned. Free up some space, then try again. Both copies were kept.',
        () => carrier.backup(join(backupsFolder(main.vault.file), `before-usb-return-${now().getTime()}.flvault`)),
      )
      check()
      if (copy.originals) await carrier.fetchOriginals(copy.records, copy.originals)
      check()
      drive.requirePresent()
      save(guardReturn(main.records, what.next, copy.records, vaultKey(), place))
      const usbMarked = markReturned(what)
      clear()
      const message = usbMarked
        ? 'USB changes returned. Office work is available.'
        : 'Office changes were saved, but the USB completion marker could not be written. Do not continue work in the old USB copy. Prepare a new trip next time.'
      return { state: main.publicState(), usbMarked, message }
    },

    'usb-return-clear'() {
      clear()
      return true
    },

    'usb-trip-cancel'(input) {
      const { confirm } = fields(input)
      requireIdle()
      if (confirm !== true) throw refusal('Confirm resuming without importing USB changes.')
      clear()
      const next = cancel(main.records)
      const { destination, payload } = main.records.travelState!.active!
      // What was to go out may have gone out from the drive.
      carrier.rules.restored(next, main.user)
      save(next)
      removeUnfinished(stagingOf(destination, payload.tripId))
      return main.publicState()
    },
  } satisfies Partial<Handlers>
}

/** Where a copy finds no room, its own words are for somebody who has chosen a place for a backup. */
async function withRoom(text: Text, copy: () => Promise<void>) {
  try {
    await copy()
  } catch (error) {
    throw isFull(error) || (error as { code?: string }).code === 'LOCAL_OBJECT_BACKUP_SPACE' ? refusal(text) : error
  }
}

/** A power cut may have come between the office's save and the folder's name. That folder is nobody's trip any more. */
function removeUnfinished(staging: string) {
  try {
    if (lstatSync(staging).isDirectory()) rmSync(staging, { recursive: true })
  } catch {
    // The drive is away, or there is none.
  }
}
