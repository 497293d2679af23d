// The start, in an order that counts. A failure ends it and says why.
// 1 the computer is known
// 2 the settings are read, and nothing is written yet: whatever was begun before the last end can still be finished first
// 3 the list of businesses is completed and saved
// 4 the window, and then the clockwork

import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import * as dialogPage from '../dialogs/dialog-protocol.ts'
import { text } from '../dialogs/native-dialog-locales.ts'
import * as textMenu from '../dialogs/text-context-menu.ts'
import { invoiceHTML } from '../documents/customer-document.ts'
import { asset } from '../evidence/pdf-resources.ts'
import { type Host, START_PAGE } from '../host/host.ts'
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
import { createMainSide } from './main-side.ts'
import { createMainWindow } from './window/main-window.ts'
import { maintain } from './maintenance.ts'
import { completeMeta, readMeta } from './saving/metadata.ts'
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
  host.requests(createFrame(state, operations(host, state, side)))
  try {
    await state.writes.run(async () => {
      mkdirSync(state.folder, { recursive: true, mode: 0o700 })
      await state.device
      readMeta(state)
      completeMeta(state)
      host.serve(files(state))
      const window = await openWindow(host, state, background, side.close)
      // What a desktop can do is known once it is there.
      const { tray, loginItem } = host.supports
      Object.assign(state.workspace, { trayAvailable: tray, startupAvailable: loginItem && !folder })
      if (background && host.supports.tray) side.ensureTray()
      else presentOnFirstScreen(window, host.platform)
      window.load(START_PAGE).catch((error: Error) => console.error(error.message))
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
  }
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
