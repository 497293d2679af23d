// The shell is made of small files over one state object. Each exports a function that takes the shell and gives its share;
// `renderer` joins them. They reach each other only through the shell, so none imports its neighbour in a circle.
import type { OperationName } from '../../shared/operations/index.ts'
import type { Permission } from '../../shared/rights.ts'
import type { BootState, PublicState, VisibleRecords } from '../../shared/state.ts'
import type { Translate } from '../../shared/texts/index.ts'
import type { Call, Modal, Mutate, UxContext, View } from '../context.ts'
import type { PageState } from './state.ts'

/** Asking the main side, and the one piece of user-started work that may run at a time. */
export interface Requests {
  call: Call
  mutate: Mutate
  /** Work that a user started. A second one is dropped while the first runs; its failure is shown, never thrown. */
  run(work: () => unknown): Promise<void>
  /** Goes offline without waiting for the running work. */
  offlineDuringWork(): Promise<void>
}

/** Reading the state. */
export interface Readers {
  T: Translate
  D(): VisibleRecords
  allowed(right: Permission): boolean
  currentAccessScope(): string
  storageAccess(): boolean
  ux(): UxContext
}

export interface Messages {
  toast(text: string): void
  /** Shows a failure as `run` does. */
  showFailure(error: unknown): void
  sound(kind?: 'success' | 'error'): void
}

export interface Workspace {
  /** Draws the workspace, or the locked screen while no business is open. `preserveDrafts` keeps what was typed into settings. */
  render(options?: { preserveDrafts?: boolean }): void
  navigate(view: View, filter?: string): void
  updateClock(): void
}

export interface Modals {
  open(modal: Modal): void
  close(options?: { backToImport?: boolean }): void
  /** Draws the open dialog again. */
  renderModal(): void
  closeContextPopover(options?: { restore?: boolean; repaint?: boolean }): void
}

export interface LockedScreen {
  /** Draws the locked screen. */
  login(): void
  finishUnlock(opened: PublicState): void
  changeBusiness(
    operation: Extract<OperationName, 'business-switch' | 'business-create'>,
    input: string | { label: string; businessType: 'limited' | 'sole' },
  ): Promise<void>
  /** Empties the page and its memory when a session ends. It draws nothing. */
  clearLockedWorkspace(): void
}

/** What was typed and not saved. */
export interface Drafts {
  /** Asks before unsaved work is dropped; true to go on. `includePage` counts the forms of the page, not only the dialog's. */
  canLeaveEditor(options?: { includePage?: boolean }): Promise<boolean>
}

export interface Shell extends Requests, Readers, Messages, Workspace, Modals, LockedScreen, Drafts {
  readonly page: PageState
  /** Takes a boot state and the language that comes with it. */
  boot(next: BootState): void
}
