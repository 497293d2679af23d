// The start, in an order that counts. A failure ends it and says why.
// 1 the USB drive, if the program runs from one, is taken; otherwise the computer is known. A drive that goes locks and ends the program
// 2 the settings are read
// 3 confirmed deletions are finished, or wait for the next start
// 4 what transfers have left is removed
// 5 the list of businesses is completed and saved, without those that are being deleted
// 6 the window, and then the clockwork
// Between 2 and 5 nothing else is written: a business that is half deleted would come back as a new one.

import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { removeTransfers } from '../cloud/leftovers.ts'
import * as dialogPage from '../dialogs/dialog-protocol.ts'
import { text } from '../dialogs/native-dialog-locales.ts'
import * as textMenu from '../dialogs/text-context-menu.ts'
import { invoiceHTML } from '../documents/customer-document.ts'
import { asset } from '../pdf/resources.ts'
import { accountsAvailable } from '../google/available.ts'
import { osProtection } from '../google/protection.ts'
import { type AppWindow, type Host, START_PAGE } from '../host/host.ts'
import type { Journal } from '../privacy/erasure.ts'
import { finishDeletions, type Waiting } from '../privacy/unfinished.ts'
import { finishCopies } from '../privacy/windows-deletion.ts'
import { isPackaged } from '../program-folder.ts'
import { can } from '../records/users/users.ts'
import { message } from '../shared/error-messages.ts'
import type { Language } from '../shared/records.ts'
import type { Refusal } from '../shared/refusal.ts'
import { wordsFor } from '../shared/system-errors.ts'
import { fill } from '../shared/texts/fill.ts'
import { translator } from '../shared/texts/translator.ts'
import { servedFiles } from '../ui/scripts.ts'
import { languageIn } from '../vault/metadata-file.ts'
import { createFrame } from './page/frame.ts'
import { presentOnFirstScreen, showWindow } from './window/lifecycle.ts'
import { createMainSide, type MainSide } from './main-side.ts'
import { waiting } from './window/waiting.ts'
import { createMainWindow } from './window/main-window.ts'
import { maintain } from './maintenance.ts'
import { changeOnlyMeta, completeMeta, readMeta } from './saving/metadata.ts'
import { operations } from './operations.ts'
import { respond } from './page/files.ts'
import { currentUser, metaFile, type ProcessState } from './process.ts'

interface Start {
  /** With the icon in the tray, and no window until somebody wants one. */
  background: boolean
  /** Where the user wants the program's data. Windows would start it without that. */
  folder?: string | undefined
}

/**
 * Opens the installation's storage and the window on it, before anything else can happen. Answers whether that went well;
 * otherwise the user knows why, and the program ends.
 */
export async function startUp(host: Host, state: ProcessState, { background, folder }: Start): Promise<boolean> {
  const side = createMainSide(host, state)
  host.requests(createFrame(state, operations(host, state, side), { confirm: side.confirm, leaving: () => side.networkChanged('leaving') }))
  let endWaiting = () => {}
  const takesLong = () => {
    const T = translator(languageIn(metaFile(state), state.protection?.decrypt))
    endWaiting = waiting(host, T('ZRN Pane is finishing the deletion of a business. This can take a few minutes.'))
  }
  try {
    await state.writes.run(async () => {
      mkdirSync(state.folder, { recursive: true, mode: 0o700 })
      state.drive?.take(() => {
        void side.lock()
        state.quitting = true
        host.quit()
      })
      await state.device
      readMeta(state)
      const waiting = await finishDeletions(state.folder, {
        forget: side.forgetDeleted,
        changeSettings: change => changeOnlyMeta(state, change),
        leaveCopies: copiesOf(state, takesLong),
      })
      removeTransfers(state.folder)
      completeMeta(state, new Set(waiting.map(({ profileId }) => profileId)))
      if (waiting.length) tellWaiting(side, state, waiting)
      host.serve(files(state))
      const window = await openWindow(host, state, background, side.close)
      // What a desktop can do is known once it is there.
      const { tray, loginItem } = host.supports
      Object.assign(state.workspace, {
        trayAvailable: tray,
        startupAvailable: loginItem && !folder && !state.drive,
        isInstalled: isPackaged && host.platform === 'win32' && !state.drive,
        accountsAvailable: !state.mini && state.workspace.mode === 'installed' && accountsAvailable(host),
      })
      if (background && host.supports.tray) side.ensureTray()
      else presentOnFirstScreen(window, host.platform)
      loadPage(window, state.meta.locale).catch((error: Error) => console.error(error.message))
      maintain(state, side)
      host.on('second-launch', () => showWindow(state.window))
    })
    return true
  } catch (error) {
    // The settings may not have been read yet.
    const { locale = languageIn(metaFile(state), state.protection?.decrypt) } = state.meta
    await host.errorBox(translator(locale)('ZRN Pane could not start'), reason(error as Refusal, state.folder, locale))
    state.quitting = true
    host.quit()
    return false
  } finally {
    endWaiting()
  }
}

/** Where one of the page's scripts fails, the last one never runs, and nothing is drawn but what stands there from the start. */
async function loadPage(window: AppWindow, language: Language = 'en') {
  await window.load(START_PAGE)
  const words = translator(language)(
    'This window could not be drawn. Update your browser, or install ZRN Pane again. Your records are unchanged.',
  )
  await window.evaluate(`void (globalThis.ZRNExit ?? document.querySelector('.startup-shell p').append(${JSON.stringify(words)}))`)
}

/** Only for the installed program on Windows, of which Setup keeps copies. */
function copiesOf({ platform, protection, folder }: ProcessState, begins: () => void) {
  if (!isPackaged || platform !== 'win32' || !protection) return undefined
  return (journal: Journal) => {
    begins()
    return finishCopies(folder, journal, { protection: osProtection(protection) })
  }
}

/** Whoever opens a business first hears what is left of a deleted one, and can do something about it. */
function tellWaiting({ main }: MainSide, { folder }: ProcessState, waiting: Waiting[]): void {
  main.onOpen(() => {
    const { language } = main
    const left = waiting.splice(0).flatMap(({ left, error }) => [...left, ...(error ? [reason(error as Refusal, folder, language)] : [])])
    if (!left.length) return
    const T = translator(language)
    void main.ask({
      type: 'warning',
      title: 'ZRN Pane',
      message: T('Some files of a deleted business could not be removed yet.'),
      detail: [
        T('Connect the drive they are on, or close the programs that use them. ZRN Pane removes them when it next starts.'),
        left.slice(0, 10).join('\n'),
      ].join('\n\n'),
      buttons: [T('Close')],
    })
  })
}

/** Some failures have an explanation that helps more than their own text. */
const EXPLAINED = /^INSTALLER_(PROFILE_)?ERASURE_|^INSTALLER_PRIVACY_|^(PRIVACY_ERASURE_BLOCKED|ACCOUNT_OS_PROTECTION_UNAVAILABLE)$/

function reason(error: Refusal, folder: string, language: Language): string {
  if (EXPLAINED.test(error.code ?? '')) return message({ code: error.code! }, language)
  const words = wordsFor(error)
  const { template, values = {} } = error
  const own = template ? fill(text(language, template), values) : text(language, words)
  if (words === error.message) return own
  return translator(language)('ZRN Pane keeps its files in “{folder}”, but cannot use this folder. {reason}', { folder, reason: own })
}

async function openWindow(host: Host, state: ProcessState, outOfSight: boolean, close: ReturnType<typeof createMainSide>['close']) {
  const window = await createMainWindow(host, state, { outOfSight })
  state.window = window
  textMenu.install(window, () => state.meta.locale ?? 'en')
  window.on('close', request => close(window, request))
  window.on('closed', () => {
    state.window = undefined
  })
  return window
}

const build = join(import.meta.dirname, '../../build')

const files = (state: ProcessState) =>
  respond({
    folder: join(build, 'page'),
    names: servedFiles,
    asset,
    dialog: dialogPage.respond(join(build, 'dialog')),
    locked: () => !can(currentUser(state), 'invoices.view'),
    document(id) {
      const document = state.session?.db.documents.find(document => document.id === id)
      return document && invoiceHTML(document)
    },
  })
