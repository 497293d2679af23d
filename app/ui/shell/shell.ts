// The shell is made of small files over one state object. Each exports a function that takes the shell and gives its share;
// `renderer` joins them. They reach each other through the shell, once they are called, so none imports its neighbour in a circle.
import type { Moment } from '../../shared/business-date.ts'
import type { Content, Markup } from '../../shared/markup.ts'
import type { OperationName } from '../../shared/operations/index.ts'
import type { BusinessType, DocumentKind, Job } from '../../shared/records.ts'
import type { Permission } from '../../shared/rights.ts'
import type { BootState, PublicState, VisibleDocument, VisibleRecords } from '../../shared/state.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import type { Action, Call, Modal, Mutate, UxContext, View } from '../context.ts'
import type * as formDrafts from './form-drafts.ts'
import type { Source } from '../documents/editor/editor.ts'
import type { Registry } from './registry.ts'
import type { InvoiceReturn, PageState } from './state.ts'
import type { Answers } from './system-messages.ts'

/** Reading the state. */
export interface Readers {
  T: Translate
  /** A day as lists and sentences show it: 26 Oct 2026. What is no day stands as it is. */
  day(date: string | null | undefined): string
  /** A moment by London's clocks, in the same form. */
  dayAndTime(at: Moment): string
  /** The records of the open business. */
  D(): VisibleRecords
  /** Everything is allowed as long as nobody is logged in; whatever takes a right is only drawn after that. */
  allowed(right: Permission): boolean
  currentAccessScope(): string
  storageAccess(): boolean
  head(title: Content, text: Content, buttons?: Content): Markup
  /** A fresh context for one call into a screen. Only while a business is open. */
  ux(): UxContext
}

/** Asking the main side. */
export interface Requests {
  call: Call
  mutate: Mutate
  /** Takes over a newer state that came with a reply, and shows it. A reply that comes after the lock is dropped. */
  receive(next: PublicState): void
  /**
   * Waits until the page has all of the business. After the login it begins with what the first screen shows. Answers false where the
   * business was closed meanwhile.
   */
  complete(): Promise<boolean>
  /** Runs what a user has started. A second piece of work is dropped while the first runs; a failure is shown, never thrown. */
  run(work: () => unknown): Promise<void>
}

export interface Messages {
  /** Tells those who can't see it what the screen shows by itself. */
  say(text: string): void
  /** Shows a text for some seconds, in place of the one before. */
  toast(text: string): void
  /** What the user reads of a failure. */
  inWords(error: unknown): string
  showFailure(error: unknown): void
}

export interface Workspace {
  /** Draws the workspace, or the locked screen while no business is open. What was typed into forms stays. */
  render(): void
  /** Goes to a page, at its top. What was typed on the last one is dropped. */
  show(view: View): void
  updateClock(): void
}

/** Lists of records, by their names. */
export interface Listing extends Pick<UxContext, 'list' | 'search' | 'suggestions' | 'ticked' | 'tick' | 'untick' | 'renewList'> {
  turnList(name: string, by: 1 | -1): void
  searchList(name: string, text: string): void
  /** Tells those who hear the page how many rows a search or filter has left. */
  sayFound(name: string): void
  tickRow(name: string, box: HTMLInputElement): void
  /** Some boxes of all rows are ticked in part, which markup can't say. */
  listsDrawn(): void
}

/** Dialogs and small panels over the workspace. */
export interface Modals {
  open: UxContext['open']
  close(): void
  /** Closes the open dialog and all that wait below it. */
  closeAll(): void
  /** Draws the open dialog again. */
  renderModal(): void
  /** Shows a small panel beside the button that was pressed; the same button closes it. */
  openContextPopover(modal: Modal): void
  /** `restore` gives the focus back to the button. */
  closeContextPopover(options?: { restore?: boolean }): void
  /** Keeps the open panel beside its button, or closes it once that is out of sight or somebody else works here. */
  positionContextPopover(): void
}

export interface LockedScreen {
  /** Draws the locked screen. */
  login(): void
  /** The selector of the business, for the locked screen and for the workspace. */
  businessSelect(options?: { locked?: boolean }): Markup
  changeBusiness(
    operation: Extract<OperationName, 'business-switch' | 'business-create'>,
    input: string | { label: string; businessType: BusinessType },
  ): Promise<void>
  /** Empties the page and its memory when a session ends. It draws nothing. */
  clearLockedWorkspace(): void
}

/** Questions to the user. */
export interface Questions {
  confirm(question: string, answers?: Answers): Promise<boolean>
  /** Says something that only wants to be read. */
  tell(title: string, message: string): Promise<void>
  /** Has the user type the login password again and answers it; fails if they don't. */
  exportPassword(sensitive: boolean, operation?: OperationName): Promise<string>
}

/** Writing an invoice or a quotation. */
export interface Writing {
  /** Begins a new one. Where there is no client yet, the form for the first one comes before it. */
  newEditor(kind?: DocumentKind, clientId?: string): void
  /** Opens a draft, a copy that isn't saved yet, or an issued invoice whose amounts are to change. In a new draft nobody has chosen a day yet. */
  fillEditor(document: Source | undefined, options?: { reason?: string }): void
  /** Opens a copy of an invoice or a quotation, dated today. */
  repeatIntoEditor(document: VisibleDocument | undefined): void
  /** Opens what somebody was writing when the program locked. */
  resumeEditor(unfinished: object | undefined): void
  editorForJob(kind: DocumentKind, job: Pick<Job, 'id' | 'clientId' | 'title'>): void
  /** Takes over what stands in the form; `changed` is the field that was just typed into. */
  readEditor(changed?: EventTarget | null): void
  renderTotals(): void
  /** From now on, leaving asks only if something else is typed. */
  rememberEditor(): void
  /** Back to the issue review, once the details are saved that it had missed. */
  resumeInvoice115(pending: InvoiceReturn): Promise<void>
}

/** What was typed and not saved. */
export interface Drafts {
  readonly formDrafts: typeof formDrafts
  /** The form that was sent holds nothing unsaved any more. Filters and other choices go on as they are typed. */
  formSaved(): void
  /** The form with unsaved work that the user would lose by leaving the program. */
  exitDraft(): HTMLFormElement | null
  /** What waits in no form: what to ask before it is dropped, and how to save it. */
  waitingWork(): { question: Text; save(): Promise<boolean> } | undefined
  /** Something was typed into the invoice editor. */
  editorChanged(): boolean
  /** The invoice editor's document as text, as it is typed. */
  editorSnapshot(): string
  /** Nothing was typed into the editor yet but for whom it is. */
  onlyClientChosen(): boolean
  /**
   * Asks before unsaved work is dropped; true to go on. `includePage` counts the forms of the page too, not only the dialog's, and
   * `closesBusiness` what waits in no form as well.
   */
  canLeaveEditor(options?: { includePage?: boolean; closesBusiness?: boolean }): Promise<boolean>
}

export interface Parts extends Readers, Requests, Messages, Workspace, Listing, Modals, LockedScreen, Questions, Writing, Drafts {}

export interface Shell extends Parts {
  readonly page: PageState
  readonly registry: Registry
}

/** Whether this is the small edition. */
export const isMini = ({ page }: Pick<Shell, 'page'>) => page.boot?.edition === 'mini'

/** Opens a dialog, about the record that the button names, if it names one. */
export const opens = (type: string): Action<Shell> => ({ atOnce: true, do: ({ open }, id) => open({ type, ...(id && { id }) }) })

/** The boot state brings the language of the page. */
export function takeBoot(page: PageState, boot: BootState) {
  page.boot = boot
  page.lang = boot.locale
}

/** Takes the newest state of the business. If it is another business or user, nothing of the one before may stay on the page. */
export function takeState(shell: Shell, next: PublicState) {
  const { state } = shell.page
  if (state && (state.business.id !== next.business.id || state.currentUser.id !== next.currentUser.id)) shell.clearLockedWorkspace()
  shell.page.state = next
  shell.page.hasRead = true
}
