// Looking for a new version, installing it, and going back. Each step that waits is followed by the question whether this is still
// the same session with the same settings: a late answer must neither install anything nor count as seen.
//
// Installing, from a verified description on:
// 1 the release may be installed here, and is remembered as seen, whatever the user says
// 2 the Setup file is the one that was signed
// 3 the user wants it
// 4 Setup file and description are copied to where nobody changes them
// 5 the business is backed up
// 6 the copy is proved once more; nothing that was typed and nothing under way would be lost
// 7 a note says what is being installed from which version, and Setup starts
// 8 the program ends. The new version takes the note up when it is first asked for updates
// What fails from 4 on leaves the backup, and nothing else.

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Leaving } from '../carrier.ts'
import type { Main } from '../contract.ts'
import type { Request } from '../https/call.ts'
import { fields } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { type Refusal, refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { translator } from '../shared/texts/translator.ts'
import type { Phase, RollbackStatus, UpdateCheck, UpdateProgress } from '../shared/updates.ts'
import { isHeld } from '../vault/durable-write.ts'
import * as cache from './cache.ts'
import { fetchBytes, fetchInstaller, pause } from './download.ts'
import { selection } from './feed.ts'
import { requireReader } from './floors.ts'
import { prepareInstaller, replaceVerifiedFile, type Staged, verifyFile } from './installer-files.ts'
import { type AnyRelease, compare, enforce, LARGEST_MANIFEST, type Release, type Trust, verifyManifest } from './release.ts'

export interface Program {
  version: string
  platform: string
  /** The user data folder. */
  folder: string
  /** Runs from a USB drive. */
  portable: boolean
  /** With which every release must be signed in the end; empty in a build without one. */
  rootKey: string
  /** Where the maker tells of new versions; empty where that isn't switched on. */
  publisher: string
  leaving: Leaving
  /** Writes a proven copy of the open business. */
  backup(file: string): unknown
  /** Whether a Setup file is the one of its release, and carries the Windows signature that this names. `isKept`: it may have expired since. */
  verifySignature(file: string, release: AnyRelease, options?: { isKept?: boolean }): Promise<unknown>
  /** Starts Setup by itself; answers once it runs. */
  start?: (file: string) => Promise<unknown>
  request?: Request
}

/** A newer release that was found, with the settings that it was found with. */
interface Found extends UpdateCheck {
  token: string
  unchanged: () => void
}

async function startDetached(file: string): Promise<void> {
  const setup = spawn(file, [], { detached: true, stdio: 'ignore', windowsHide: false })
  await once(setup, 'spawn')
  setup.unref()
}

const MiB = 1_048_576

// The page puts what it is told of a package into the user's language.
const NONE: Text =
  'No previous compatible signed installer is saved. Before the first update, use Install signed update file to save the manifest and Setup for your current version.'
const UNPROVED: Text = 'The saved rollback package could not be verified. Keep your records and use a verified compatible signed installer.'

export function updateHandlers(main: Main, program: Program) {
  const { version, folder, rootKey: key, publisher, leaving, verifySignature, start = startDetached, request } = program
  const root = join(folder, 'updates')
  let found: Found | undefined
  /** How often somebody chose Offline. That counts from the click on, while its save still waits for this work. */
  let partings = 0

  main.onNetwork(network => {
    if (network === 'online') return
    partings++
    found = undefined
    pause()
  })

  const schema = () => main.records.schemaRevision
  const packages = () => ({ root, key, schema: schema() })
  const installed = () => main.metadata.releaseTrust as Trust | undefined
  const observed = () => main.metadata.releaseObserved as cache.Observed | undefined

  const sameSession = () => main.session('Session changed or app is closing. Unlock and check updates again.')
  const readable = (m: AnyRelease) => requireReader(m.version, main.metadata, main.records, folder)
  const trusted = (m: AnyRelease, rollback = false) => enforce(m, cache.trust(installed(), observed()), version, { rollback })
  const read = (token: string): Release => verifyManifest(token, key, schema()) as Release

  /** From now on nothing older or different is taken, whatever becomes of this release. */
  function observe(m: AnyRelease) {
    const seen = cache.observe(m, installed(), observed())
    main.changeMetadata(metadata => void (metadata.releaseObserved = seen))
  }

  /** Confirms the version that runs, if Setup has just installed it. */
  async function reconcile(): Promise<void> {
    const unchanged = sameSession()
    try {
      const m = await cache.reconcile(packages(), version, async (file, m) => {
        readable(m)
        trusted(m, true)
        await verifySignature(file, m, { isKept: true })
        unchanged()
      })
      if (!m) return
      const trust = trusted(m, true)
      main.changeMetadata(metadata => void (metadata.releaseTrust = trust))
      cache.clearPending(root)
      cache.tidy(root)
    } catch (error) {
      if ((error as Refusal).code !== cache.PACKAGE_GONE || !(await forgetPackage())) throw error
      unchanged()
    }
  }

  /** Somebody has cleaned it away, a virus scanner has, or the drive fails. Without this, every look for updates would fail for good. */
  async function forgetPackage(): Promise<boolean> {
    const answer = await main.ask({
      type: 'question',
      title: 'Updates',
      message: 'The saved package of this version is missing or damaged. Continue without it?',
      detail: 'Updates work again afterwards. You cannot go back to the version before this one.',
      buttons: ['Cancel', 'Continue'],
      defaultId: 1,
      cancelId: 0,
    })
    if (answer !== 1) return false
    cache.clearPending(root)
    return true
  }

  function rollbackStatus(): RollbackStatus {
    try {
      const saved = cache.previous(packages())
      if (!saved) {
        return { rollbackAvailable: false, rollbackReason: NONE }
      }
      readable(saved.m)
      trusted(saved.m, true)
      return { rollbackAvailable: true }
    } catch (error) {
      const { code, message: rollbackReason } = error as Refusal
      if (code === 'UPDATE_STORAGE_READER') return { rollbackAvailable: false, rollbackReason }
      if (code === 'HISTORICAL_UPDATE_STORAGE_READER') return { rollbackAvailable: false, rollbackReason, rollbackReasonCode: code }
      return { rollbackAvailable: false, rollbackReason: UNPROVED }
    }
  }

  async function look(fromPublisher: boolean): Promise<Omit<UpdateCheck, keyof RollbackStatus>> {
    found = undefined
    const before = partings
    const unchanged = sameSession()
    await reconcile()
    unchanged()
    const { preferences } = main.records
    const url = fromPublisher ? publisher : preferences.updateUrl
    const source = fromPublisher ? ({ source: 'publisher' } as const) : {}
    const nothing = { current: version, latest: null, ...source }
    if (fromPublisher && !url) return { ...nothing, configured: false, publisherFeedPending: true }
    if (preferences.offline) {
      const message = 'Offline mode: no network check performed. Use a verified local manifest.'
      return { ...nothing, configured: Boolean(url), offline: true, message }
    }
    if (!url) {
      const message = 'No update address is configured. Use a verified signed update file or choose an update address.'
      return { ...nothing, configured: false, publisherFeedPending: !publisher, message }
    }

    const channel = fromPublisher ? 'stable' : preferences.updateChannel || 'stable'
    const chosen = selection(preferences)
    /** Whether what this address tells is still what was asked for. */
    const same = () => {
      unchanged()
      if (partings !== before || main.records.preferences.offline || selection(main.records.preferences) !== chosen) {
        throw refusal('Update settings changed. Check updates again.')
      }
    }
    same()
    const token = (await fetchBytes(url, LARGEST_MANIFEST, request)).toString()
    same()
    const m = read(token)
    if ((m.channel ?? 'stable') !== channel) throw refusal('The signed release does not match the selected update channel.')
    observe(m)
    const skipped = m.version === preferences.skippedUpdateVersion
    const newer = compare(m.version, version) > 0 && !skipped
    if (newer) {
      readable(m)
      trusted(m)
    }
    const result = {
      current: version,
      latest: m.version,
      configured: true,
      ...source,
      channel: m.channel,
      skipped,
      newer,
      notes: m.notes,
      size: m.size,
      digest: m.trust.manifestSHA256,
      signedManifest: true,
      authenticode: true,
    } as const
    if (newer) found = { ...result, rollbackAvailable: false, token, unchanged: same }
    return result
  }

  /** Tells the page how far it is: each phase once, and a download four times a second at the most. */
  function progressOf({ latest, digest, size, unchanged }: Found) {
    let last = { phase: undefined as Phase | undefined, at: 0 }
    return (phase: Phase, received?: number) => {
      const at = now().getTime()
      const isFresh = phase === 'downloading' && (received === size || at - last.at >= 250)
      if (phase === last.phase && !isFresh) return
      unchanged()
      last = { phase, at }
      const progress: UpdateProgress = { version: latest!, digest: digest!, phase }
      main.notify('update-progress', phase === 'downloading' ? { ...progress, received: received ?? 0, total: size! } : progress)
    }
  }

  async function consent(m: Release, rollback: boolean): Promise<boolean> {
    const T = translator(main.language)
    const explanation = T(
      'Download, verify the signed installer, save an encrypted backup, and close ZRN Pane for installation. Your working records and original files remain in their selected folders.',
    )
    const answer = await main.ask({
      type: 'question',
      title: 'Install ZRN Pane',
      message: `${T('Install ZRN Pane')} ${m.version}?`,
      detail: `${rollback ? '↶ ' : ''}${m.notes.slice(0, 1200)}\n\n${(m.size / MiB).toFixed(1)} MiB\n${explanation}`,
      buttons: ['Cancel', 'Back up and install'],
      defaultId: 0,
      cancelId: 0,
      primaryId: 1,
    })
    return answer === 1
  }

  /** Whether the running version can be installed again afterwards, or its user goes on without that. */
  async function keepsWayBack(): Promise<boolean> {
    try {
      cache.current(packages(), version)
      return true
    } catch (error) {
      if (isHeld(error)) throw error
    }
    const answer = await main.ask({
      type: 'question',
      title: 'Updates',
      message: 'The saved package of this version is missing or damaged. Continue without it?',
      detail: 'After the update you cannot go back to this version.',
      buttons: ['Cancel', 'Continue'],
      defaultId: 1,
      cancelId: 0,
    })
    if (answer !== 1) return false
    cache.forgetCurrent(root)
    return true
  }

  interface Installation {
    file: string
    token: string
    rollback?: boolean
    /** The user has agreed to this release already. */
    agreed?: Found
    tell?: (phase: Phase) => void
  }

  async function install({ file, token, rollback = false, agreed, tell = () => {} }: Installation): Promise<boolean> {
    const unchanged = sameSession()
    await reconcile()
    unchanged()
    if (program.portable) {
      throw refusal(
        'For USB updates, close ZRN Pane and replace program files from the new USB package. Keep the entire Workspace folder and make a separate encrypted backup first.',
      )
    }
    if (program.platform !== 'win32') throw refusal('Windows installer updates are available on Windows only.')
    const m = read(token)
    readable(m)
    observe(m)
    trusted(m, rollback)
    tell('verifying')
    verifyFile(file, m)
    await verifySignature(file, m)
    unchanged()
    if (agreed && agreed.digest !== m.trust.manifestSHA256) {
      throw refusal('The selected release changed. Check updates and review its notes again.')
    }
    if (!agreed && !((await consent(m, rollback)) && (await keepsWayBack()))) return false
    unchanged()

    const staged = prepareInstaller(file, token, m, root)
    try {
      if (!rollback) keepLegacy()
      // One that was damaged since stops here: nobody has agreed that there is nothing to go back to.
      cache.current(packages(), version)
      tell('backup')
      await program.backup(join(root, `pre-update-${now().getTime()}.flvault`))
      unchanged()
      // It reads the whole file anew, before and after.
      await verifySignature(staged.file, m)
      unchanged()
      agreed?.unchanged()
      trusted(m, rollback)
      await leaving.requireReady()
      unchanged()
      tell('installing')
      leaving.closing(true)
      cache.pending(root, staged, version)
      await start(staged.file)
    } catch (error) {
      leaving.closing(false)
      cache.clearPending(root, basename(staged.directory))
      discard(staged)
      throw error
    }
    leaving.quit()
    return true
  }

  const discard = ({ directory }: Pick<Staged, 'directory'>) => rmSync(directory, { recursive: true, force: true })

  /** What an older version of the program has kept of itself becomes the package to go back to. */
  function keepLegacy() {
    const [file, manifest] = ['current-installer.exe', 'current.flmanifest'].map(name => join(root, name)) as [string, string]
    if (!existsSync(file) || !existsSync(manifest)) return
    const token = readFileSync(manifest, 'utf8')
    const m = verifyManifest(token, key, schema(), { isKept: true })
    if (m.version !== version) return
    replaceVerifiedFile(file, join(root, 'previous-installer.exe'), m)
    writeFileSync(join(root, 'previous.flmanifest'), token, { mode: 0o600, flush: true })
  }

  /** Keeps the Setup file of the running version, so that somebody can come back to it. */
  async function saveCurrent(file: string, token: string, m: Release): Promise<boolean> {
    const unchanged = sameSession()
    observe(m)
    readable(m)
    trusted(m, true)
    verifyFile(file, m)
    await verifySignature(file, m)
    unchanged()
    const answer = await main.ask({
      type: 'question',
      title: 'Updates',
      message: translator(main.language)('Save the verified installer for current version {version}?', { version: m.version }),
      detail: 'This saves the signed package for rollback after a later update. No program or business records will change.',
      buttons: ['Cancel', 'Save verified package'],
      defaultId: 0,
      cancelId: 0,
    })
    unchanged()
    if (answer !== 1) return false
    const staged = prepareInstaller(file, token, m, root)
    try {
      await verifySignature(staged.file, m)
      unchanged()
    } catch (error) {
      discard(staged)
      throw error
    }
    cache.keepCurrent(root, staged)
    return true
  }

  return {
    async 'update-check'(input) {
      main.requireOpen()
      const fromPublisher = input !== undefined
      if (fromPublisher && JSON.stringify(input) !== '{"source":"publisher"}') {
        throw refusal('Update source must be the publisher selection.')
      }
      const unchanged = sameSession()
      const result = await look(fromPublisher).catch((error: unknown): Omit<UpdateCheck, keyof RollbackStatus> => {
        main.requireOpen()
        return {
          signatureTimedOut: (error as Refusal).code === 'UPDATE_SIGNATURE_TIMEOUT',
          current: version,
          latest: null,
          configured: Boolean(publisher || main.records.preferences.updateUrl),
          ...(fromPublisher && { source: 'publisher' as const }),
          checkFailed: true,
          message: 'The update check failed. No online release was accepted. Saved local update options are checked separately.',
        }
      })
      unchanged()
      return { ...result, publisherFeedUrl: publisher, ...rollbackStatus() }
    },

    async 'update-online'(input) {
      main.requireOpen()
      const chosen = found
      const { version: wanted, digest } = fields(input)
      if (!chosen || chosen.latest !== wanted || chosen.digest !== digest) {
        throw refusal('Check updates and review the selected version again.')
      }
      chosen.unchanged()
      const m = read(chosen.token)
      observe(m)
      trusted(m)
      if (!m.url) throw refusal('Signed manifest has no installer URL.')
      const tell = progressOf(chosen)
      tell('confirming')
      // Before a download that would be in vain.
      if (!((await consent(m, false)) && (await keepsWayBack()))) return false
      chosen.unchanged()
      tell('downloading', 0)
      const downloaded = await fetchInstaller(m.url, m, cache.downloads(root), {
        request,
        validate: chosen.unchanged,
        onProgress: ({ received }) => tell('downloading', received),
      })
      try {
        return await install({ file: downloaded.file, token: chosen.token, agreed: chosen, tell })
      } finally {
        discard(downloaded)
      }
    },

    async 'update-from-file'() {
      main.requireOpen()
      const unchanged = sameSession()
      const { canceled, filePaths } = await main.openFile({
        title: 'Install signed update file',
        filters: [{ name: 'Owner-signed update manifest', extensions: ['flmanifest'] }],
      })
      const [chosen] = filePaths
      if (canceled || !chosen) return false
      unchanged()
      if (statSync(chosen).size > LARGEST_MANIFEST) throw refusal('Invalid update manifest.')
      const token = readFileSync(chosen, 'utf8')
      const m = read(token)
      if ((m.channel ?? 'stable') !== (main.records.preferences.updateChannel || 'stable')) {
        throw refusal('Choose the matching update channel first.')
      }
      const file = join(dirname(chosen), m.file)
      return m.version === version ? saveCurrent(file, token, m) : install({ file, token })
    },

    async 'update-rollback'() {
      main.requireOpen()
      await reconcile()
      const saved = cache.previous(packages())
      if (!saved) throw refusal('No previous verified installer is saved yet. Save the current version signed package before updating.')
      return install({ file: saved.file, token: saved.token, rollback: true })
    },
  } satisfies Partial<Handlers>
}
