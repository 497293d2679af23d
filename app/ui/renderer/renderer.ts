import { contextPopover, listenToPopover } from './context-popover.ts'
import { navigationActions } from './navigation-actions.ts'
import { clientActions, clientForms } from './clients/actions.ts'
import { clientChanges, clientInputs, clientListActions } from './clients/page.ts'
import { documentActions, documentForms } from './documents/actions.ts'
import { listActions, listChanges, listInputs } from './documents/page.ts'
import { drafts } from './drafts.ts'
import { editorActions, editorForms } from './editor/actions.ts'
import { captureEditorFocus } from './editor/returning.ts'
import { editorChanges } from './editor/typing.ts'
import { writing } from './editor/writing.ts'
import { listen } from './events.ts'
import { exitGuard } from './exit.ts'
import { listenToKeys } from './keys.ts'
import { lockedActions, lockedChanges, lockedForms, login } from './login.ts'
import { messages } from './messages.ts'
import { modals } from './modals.ts'
import { questions } from './questions.ts'
import { readers } from './readers.ts'
import { requests } from './requests.ts'
import { route } from './routing.ts'
import { screens } from './screens.ts'
import type { Parts, Shell } from './shell.ts'
import { settingsActions, settingsChanges, settingsForms } from './settings-actions.ts'
import { applyStartupTheme, showScreen } from './start-up.ts'
import { createState } from './state.ts'
import { listenToValidity } from './validity.ts'
import { workspace } from './workspace.ts'

export function createShell(): Shell {
  const shell = { page: createState(), screens } as Shell
  const parts: Parts = {
    ...readers(shell),
    ...requests(shell),
    ...messages(shell),
    ...workspace(shell),
    ...modals(shell),
    ...contextPopover(shell),
    ...login(shell),
    ...questions(shell),
    ...writing(shell),
    ...drafts(shell),
  }
  return Object.assign(shell, parts)
}

export function start() {
  applyStartupTheme()
  const shell = createShell()
  globalThis.ZRNExit = exitGuard(shell)
  route(shell, {
    actions: {
      ...lockedActions(shell),
      ...navigationActions(shell),
      ...settingsActions(shell),
      ...documentActions(shell),
      ...listActions(shell),
      ...clientActions(shell),
      ...clientListActions(shell),
      ...editorActions(shell),
    },
    forms: { ...lockedForms(shell), ...settingsForms(shell), ...documentForms(shell), ...editorForms(shell), ...clientForms(shell) },
    inputs: { ...listInputs(shell), ...clientInputs(shell) },
    changes: {
      ...lockedChanges(shell),
      ...settingsChanges(shell),
      ...editorChanges(shell),
      ...listChanges(shell),
      ...clientChanges(shell),
    },
  })
  for (const type of ['focusin', 'focusout']) document.addEventListener(type, event => captureEditorFocus(shell, event))
  listenToKeys(shell)
  listenToPopover(shell)
  listenToValidity(shell)
  listen(shell)
  setInterval(shell.updateClock, 1000)
  void showScreen(shell)
}
