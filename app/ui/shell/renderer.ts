import { writing } from '../documents/editor/writing.ts'
import { contextPopover, listenToPopover } from './context-popover.ts'
import { drafts } from './drafts.ts'
import { listen } from './events.ts'
import { exitGuard } from './exit.ts'
import { lists } from './lists.ts'
import { login } from './login/login.ts'
import { messages } from './messages.ts'
import { modals, rememberFields } from './modals.ts'
import { questions } from './questions.ts'
import { readers } from './readers.ts'
import { createRegistry } from './registry.ts'
import { requests } from './requests.ts'
import { route } from './routing.ts'
import { allScreens } from './screens.ts'
import type { Parts, Shell } from './shell.ts'
import { applyStartupTheme, showScreen } from './start-up.ts'
import { createState } from './state.ts'
import { listenToSuggestions } from './suggestions.ts'
import { listenToValidity } from './validity.ts'
import { workspace } from './workspace.ts'

export function createShell(): Shell {
  const shell = { page: createState() } as Shell
  const parts: Parts = {
    ...readers(shell),
    ...requests(shell),
    ...messages(shell),
    ...workspace(shell),
    ...lists(shell),
    ...modals(shell),
    ...contextPopover(shell),
    ...login(shell),
    ...questions(shell),
    ...writing(shell),
    ...drafts(shell),
  }
  Object.assign(shell, parts)
  return Object.assign(shell, { registry: createRegistry(allScreens(shell)) })
}

export function start() {
  applyStartupTheme()
  const shell = createShell()
  route(shell)
  rememberFields(shell)
  listenToPopover(shell)
  listenToSuggestions(shell)
  listenToValidity(shell)
  listen(shell)
  setInterval(shell.updateClock, 1000)
  // Last: the main side takes a page without it for one that has failed.
  globalThis.ZRNExit = exitGuard(shell)
  void showScreen(shell)
}
