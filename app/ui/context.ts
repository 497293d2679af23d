// What the shell and the screens know of each other. Screens never import the shell: they are handed their context.
// Builders, dates and amounts need no context; they come from `shared`.
import type { Language } from '../shared/languages.ts'
import type { Content, Markup } from '../shared/markup.ts'
import type { ActionName, Actions, OperationName, Signatures } from '../shared/operations/index.ts'
import type { MainView } from '../shared/presentation.ts'
import type { Client, DocumentKind, Job } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import type { BootState, PublicState, VisibleDocument, VisibleRecords } from '../shared/state.ts'
import type { Translate } from '../shared/texts/index.ts'
import type { Answer } from './desktop.ts'

/** A page of the workspace. */
export type View =
  | MainView
  | 'travel'
  | 'history'
  | 'settings'
  | 'storage'
  | 'access'
  | 'features'
  | 'appearance'
  | 'users'
  | 'background'
  | 'privacy'
  | 'help'
  | 'about'
  | 'google-account'

/** The open dialog: what it is, which record it is about, and whatever its screen keeps in it. */
export interface Modal {
  type: string
  id?: string | undefined
  [member: string]: unknown
}

/** Asks the main side. A failure is thrown, in the user's language and with its code. */
export type Call = <N extends OperationName>(name: N, ...args: Parameters<Signatures[N]>) => Promise<Answer<N>>

/** Changes the records, shows them as they are then, and answers them. */
export type Mutate = <A extends ActionName>(action: A, input: Actions[A]) => Promise<PublicState>

/**
 * Made anew for every call into a screen. During a wait the business, its records or the user may change: afterwards read the
 * records through `D`, and drop the reply if `currentAccessScope` answers something else than before.
 */
export interface UxContext {
  // As things are at the moment of asking
  D(): VisibleRecords
  allowed(right: Permission): boolean
  /** Business, installation, user and role as one text. */
  currentAccessScope(): string
  locale(): Language
  /** The users of this business; none for somebody who may not manage them. */
  localUsers(): PublicState['localUsers']
  /** The pages that this user can open in this business. */
  visibleViews(): View[]
  /** The clients that the client list shows. */
  filteredClients(): Client[]
  /** The documents ticked in the document list. */
  selectedInvoices(): string[]

  // As things were when this context was made
  readonly state: PublicState
  /** What the lists of jobs, quotes, expenses and repeat invoices are narrowed to. */
  readonly filter: string

  T: Translate
  /** The heading of a page. */
  head(title: Content, text: Content, buttons?: Content): Markup

  call: Call
  mutate: Mutate
  /** Has the user type the login password again and answers it; fails if they don't. */
  verifySensitive(sensitive: boolean, operation?: OperationName): Promise<string>
  /** Takes over a newer state that came with a reply, and shows it. */
  receive(next: PublicState): void
  /** The open business was deleted for good. */
  erased(result: { boot: BootState }): void
  switchBusiness(id: string): Promise<void>

  open(modal: Modal): void
  close(options?: { backToImport?: boolean }): void
  /** Puts changes into the open dialog and draws it again. False if it isn't open any more, or is of another type. */
  refreshModal(changes: Record<string, unknown>, expectedType?: string): boolean
  /** Begins an invoice, or a quotation, for a client or for one still to be chosen. */
  newEditor(kind?: DocumentKind, clientId?: string): void
  /** Opens a draft to be changed. */
  fillEditor(document: VisibleDocument | undefined): void
  editorForJob(kind: DocumentKind, job: Pick<Job, 'id' | 'clientId' | 'title'>): void
  /** Shows a page, and its list narrowed to `filter`. */
  navigate(view: View, filter?: string): void
  setFilter(filter: string): void
  showAllClients(): void
  clearInvoices(): void
  /** Draws the workspace again, if one is open. */
  paint(): void
  /** A short message that goes away by itself. */
  notify(text: string): void
}

/** A sent form: texts as typed, `on` for a ticked box, nothing for one that isn't. */
export type FormValues = Readonly<Record<string, string>>

/**
 * What a screen module may offer the shell. Modules are asked in a fixed order, and the first that answers ends it:
 * with `true` for an action or a form, with markup for a dialog.
 */
export interface ScreenModule {
  /** A button with `data-action` was pressed. It answers once the work is done; a failure is thrown. */
  action?(name: string, id: string | undefined, ux: UxContext, modal: Modal | null): boolean | Promise<boolean>
  /** A form with `data-form` was sent. */
  submit?(name: string, values: FormValues, ux: UxContext, modal: Modal | null): boolean | Promise<boolean>
  /** What stands in the open dialog; null if the dialog isn't the module's. */
  modal?(ux: UxContext, modal: Modal): Markup | null
  /** What is said above every page, whichever is open. */
  notice?(ux: UxContext): Content
  /** A field was changed. */
  change?(event: Event, ux: UxContext, modal: Modal | null): boolean
  /** The page got new content, whose elements can be wired now. */
  mount?(ux: UxContext, modal: Modal | null): void
  /** The same for the open dialog, each time it was drawn. */
  mountModal?(ux: UxContext, modal: Modal): void
  /** The form of its open dialog that holds unsaved work, where comparing it with how it was drawn doesn't tell. */
  draft?(ux: UxContext, modal: Modal): HTMLFormElement | null
  /** Fills the strip of counters, by the settings in the records that it is handed. */
  counters?(ux: UxContext): Promise<void>
  /** A dialog is about to close. */
  closing?(ux: UxContext, modal: Modal): void
  /** Nobody is logged in any more: forget everything of the business. */
  reset?(): void
}
