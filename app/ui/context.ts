// What the shell and the screens know of each other. Screens never import the shell: they are handed their context.
// Builders, dates and amounts need no context; they come from `shared`.
import type { Moment } from '../shared/business-date.ts'
import type { Marks } from '../shared/builders.ts'
import type { Language } from '../shared/languages.ts'
import type { Content, Markup } from '../shared/markup.ts'
import type { ActionName, Actions as RecordChanges, EventName, Events, OperationName, Signatures } from '../shared/operations/index.ts'
import type { MainView } from '../shared/presentation.ts'
import type { Client, DocumentKind, Job } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import type { BootState, PublicState, VisibleDocument, VisibleRecords } from '../shared/state.ts'
import type { Text, Translate } from '../shared/texts/index.ts'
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
  /** What its fields begin with, by their names, where something is known already of a new record. */
  given?: Readonly<Record<string, string>> | undefined
  [member: string]: unknown
}

/** Asks the main side. A failure is thrown, in the user's language and with its code. */
export type Call = <N extends OperationName>(name: N, ...args: Parameters<Signatures[N]>) => Promise<Answer<N>>

/** Changes the records, shows them as they are then, and answers them. */
export type Mutate = <A extends ActionName>(action: A, input: RecordChanges[A]) => Promise<PublicState>

/**
 * Made anew for every call into a screen. On the locked screen there are no records and no `state`: asking for them throws.
 * During a wait the business, its records or the user may change: afterwards read the records through `D`, and drop the reply
 * if `currentAccessScope` answers something else than before.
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
  /** The pages in the menu of this user, with their names. */
  openViews(): { view: View; name: string }[]
  /** Whether the program has such a page. What a screen says or offers of another one, it says once that is there. */
  exists(view: View): boolean
  /** The clients that the client list shows. */
  filteredClients(): Client[]
  /** The documents ticked in the document list. */
  selectedInvoices(): string[]
  /** The ticked rows of a list. */
  ticked(list: string): string[]
  /** Whom the lists of clients and of workers show. */
  readonly contactFilter: 'active' | 'inactive' | 'all'

  // As things were when this context was made
  readonly state: PublicState
  /** How the program stands, also while nobody is logged in. */
  readonly boot: BootState
  /** The open dialog. */
  readonly modal: Modal | null
  /** The page that was open before this one. */
  readonly before: View
  /** What the lists of jobs, quotes, expenses and repeat invoices are narrowed to. */
  readonly filter: string

  T: Translate
  /** A day as lists and sentences show it: 26 Oct 2026. What is no day stands as it is. */
  day(date: string | null | undefined): string
  /** A moment by London's clocks, in the same form. */
  dayAndTime(at: Moment): string
  /** The heading of a page. */
  head(title: Content, text: Content, buttons?: Content): Markup
  /** A list of the screen's `lists`, with what turns its pages. */
  list(name: string): Markup
  /** Options for the field in which that list is searched. */
  search(list: string): { type: 'search'; value: string; autocomplete: 'off' } & Marks
  /** Marks of a text field that offers the screen's `suggestions` of that name. */
  suggests(name: string): Marks & { autocomplete: 'off'; role: 'combobox' }
  /** Where suggestions for the typed search appear. */
  suggestions(list: string): Markup
  /** Draws a list again, from its first page, after a choice that only concerns it. */
  renewList(list: string): void

  call: Call
  mutate: Mutate
  /** Has the user type the login password again and answers it; fails if they don't. */
  verifySensitive(sensitive: boolean, operation?: OperationName): Promise<string>
  /** Takes over a newer state that came with a reply, and shows it. */
  receive(next: PublicState): void
  /** Shows the business that has been opened by other means than the login form. */
  entered(): Promise<void>
  /** The open business was deleted for good: the locked screen of another one says so, and what has stayed of it. */
  erased(result: { boot: BootState; businessLabel: string; kept: readonly string[] }): void
  switchBusiness(id: string): Promise<void>

  /** Opens a dialog in place of the open one, or `over` it: that one then comes back with all that was typed, once this one closes. */
  open(modal: Modal, options?: { over?: boolean }): void
  /** The dialog is done with. What it was opened over comes back. */
  close(): void
  /** Puts changes into the open dialog and draws it again. False if it isn't open any more, or is of another type. */
  refreshModal(changes: Record<string, unknown>, expectedType?: string): boolean
  /** Begins an invoice, or a quotation, for a client or for one still to be chosen. */
  newEditor(kind?: DocumentKind, clientId?: string): void
  /** Opens a draft to be changed, one that was made just now, or an issued invoice whose amounts are to be corrected for a reason. */
  fillEditor(document: VisibleDocument | undefined, options?: { reason?: string }): void
  editorForJob(kind: DocumentKind, job: Pick<Job, 'id' | 'clientId' | 'title'>): void
  /** Whether what is typed on the page and not saved may go: asks the user, if there is any. */
  mayDrop(): Promise<boolean>
  /** Shows a page, and its list narrowed to `filter`. */
  navigate(view: View, filter?: string): void
  setFilter(filter: string): void
  showAllClients(): void
  /** Ticks these rows of a list and no others, also on its other pages. */
  tick(list: string, ids: readonly string[]): void
  untick(list: string): void
  /** Draws the workspace again, if one is open. */
  paint(): void
  /** Tells those who can't see it what the screen shows by itself, such as what was found. */
  say(text: string): void
  /** A short message that goes away by itself. */
  notify(text: string): void
}

/** A sent form: texts as typed, `on` for a ticked box, nothing for one that isn't. */
export type FormValues = Readonly<Record<string, string>>

export type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

type Handle<C> = (ux: C, field: Field) => unknown

/** What fields do at once: by their names, or one answer for all of a form. */
export type Fields<C = UxContext> = Handle<C> | { readonly [name: string]: Handle<C> }

/**
 * A name belongs to one screen; the start refuses a second one. Where the overlap is meant, each but one says when it is its turn,
 * and is asked before that one.
 */
interface Shared<C> {
  only?(ux: C, id: string): boolean
}

/** What a button with `data-action` starts. `id` is its `data-id`. A failure is thrown, in words for the user. */
export interface Action<C = UxContext> extends Shared<C> {
  do(ux: C, id: string, trigger: HTMLElement): unknown
  /**
   * It drops unsaved work, so the user is asked first: about the open dialog, about the forms of the page too, or about all that is lost
   * when the business closes.
   */
  leaves?: 'dialog' | 'page' | 'business'
  /** It only draws, or shows by itself that it is at work: no sign "Working…", and the window stays usable. */
  atOnce?: true
  /** Its `id` is the next step, as of pages or a zoom. So it is another one each time, and quick clicks all count. */
  steps?: true
  /** It can be pressed while other work is under way, as what cancels that. */
  always?: true
}
export type Actions<C = UxContext> = { readonly [name: string]: Action<C> | Action<C>['do'] }

/** A form with `data-form`. */
export interface Form<C = UxContext> extends Shared<C> {
  /** Answers false where nothing was saved after all: what is typed is still asked about before it goes. */
  send(ux: C, values: FormValues, form: HTMLFormElement): unknown
  /** Says in the form itself why it was refused, and answers whether it did. Otherwise a message comes. */
  refused?(ux: C, failure: Error & { code: string }, form: HTMLFormElement): boolean
  /** Filters, searches and confirmations: nothing is lost by leaving them. All others are unsaved work once they are changed. */
  draft?: false
  /** After each typed letter. */
  input?: Fields<C>
  /** After a choice, or once a changed text is left. */
  change?: Fields<C>
}
export type Forms<C = UxContext> = { readonly [name: string]: Form<C> | Form<C>['send'] }

/** A dialog, by the type of its `Modal`. */
export interface Dialog<C = UxContext> extends Shared<C> {
  /** A function answers it in the user's language. */
  title: Text | ((ux: C, modal: Modal) => string)
  width?: 'wide' | 'compact' | 'update' | 'palette' | 'import'
  /** It opens as a small panel beside the pressed button, and the page stays in use. Help goes away by itself. */
  popover?: 'help' | 'settings'
  /** Selects what gets the focus first, where that isn't the first element. */
  first?: string
  /** What each opening has of its own, such as the number by which the main side knows a form that is sent twice. */
  begins?(): Record<string, unknown>
  draw(ux: C, modal: Modal): Markup
  /** It stands in the page, each time it was drawn: its elements can be wired. */
  drawn?(ux: C, modal: Modal): unknown
  closing?(ux: C, modal: Modal): void
  /**
   * Whether it holds unsaved work, where comparing its forms with how they were drawn doesn't tell; of several forms, the name of the
   * one that holds it. Such a dialog draws what is typed.
   */
  draft?(ux: C, modal: Modal): boolean | string
}
export type Dialogs<C = UxContext> = { readonly [type: string]: Dialog<C> }

/**
 * A list of records of any kind, by its name: `ux.list(name)` draws it. While somebody searches, ticks or turns its pages, only it is
 * drawn again. In the table `lists`, name the type of the rows in `draw`.
 */
export interface List<R, C = UxContext> extends Shared<C> {
  /** What its filters let through, in its order. `found` tells whether a text holds what is typed into the search. */
  rows(ux: C, found: (text: string) => boolean): readonly R[]
  /** The newest rows stand last, so it begins at its last page. */
  newestLast?: true
  draw(ux: C, rows: readonly R[], boxes: TickBoxes): Markup
  /** The id of a row that can be ticked. */
  tick?(ux: C, row: R): string | false
  /** What can be done with the ticked rows, above the list. */
  batch?(ux: C, ticked: readonly string[]): Content
  /** What stands where `ux.suggestions(name)` was drawn, for what is typed into the search. */
  suggest?(ux: C, typed: string): Content
}
export type Lists<C = UxContext> = { readonly [name: string]: List<unknown, C> }

export interface TickBoxes {
  /** Ticks every row of the shown page. */
  all(label: string): Markup
  one(id: string, label: string): Markup
}

/** What a text field could hold. */
export interface Suggestion {
  value: string
  details?: Content
  /** Nothing to take but a way on: the action that it starts. */
  action?: string
}

/** A page of the workspace. The menu has it as soon as some screen offers it. */
export interface Page<C = UxContext> extends Shared<C> {
  label: Text
  /** In the lower list of the sidebar, where there is less room. */
  short?: Text
  /** It can be opened, but stands in no list. */
  unlisted?: true
  right?: Permission
  draw(ux: C): Markup
}
export type Pages<C = UxContext> = { readonly [V in View]?: Page<C> }

/** What a subject has to say of one document, where that is shown. */
export interface InDocument {
  /** Over the whole width. */
  above?: Content
  /** Beside the preview, below the amounts. */
  beside?: Content
  /** The step that the document waits for stands first. */
  next?: Content
  /** Among the main buttons, and among those that are needed more rarely. */
  buttons?: Content
  others?: Content
}

/**
 * What a screen offers the shell: tables of what it has, and answers to what happens. All that is known of a thing stands with it.
 * Modules are asked in the order of `shell/screens.ts`.
 */
export interface ScreenModule<C = UxContext> {
  pages?: Pages<C>
  actions?: Actions<C>
  dialogs?: Dialogs<C>
  forms?: Forms<C>
  lists?: Lists<C>
  /** Fields that stand in no form, such as the search above a list. */
  input?: Fields<C>
  change?: Fields<C>

  /** What is offered below the fields that carry the marks of `suggests(name)`, for what is typed there. */
  suggestions?: { readonly [name: string]: (ux: C, typed: string) => readonly Suggestion[] }
  /** The action that a key starts, as `F1` or `Ctrl+k`, wherever the focus is. */
  keys?: { readonly [key: string]: string }
  /** What the main side tells by itself, also while nobody is logged in. */
  events?: { readonly [E in EventName]?: (ux: C, value: Events[E]) => unknown }

  /** What stands in the top bar of every page: beside the business, and beside the modes. */
  topBar?(ux: C): { start?: Content; end?: Content }
  /** What stands first in the menu of settings and help, a line each. */
  menu?(ux: C): Content
  /** What stands in the line below every page, after the time. */
  footer?(ux: C): Content
  /** What is said above every page, whichever is open. */
  notice?(ux: C): Content
  inDocument?(ux: C, document: VisibleDocument): InDocument
  /** Work that waits in no form and outlives its dialog: only when the business closes it is lost. */
  waiting?: {
    exists(ux: C): boolean
    /** Asked before it is dropped. */
    question: Text
    /** True once all of it is saved. Otherwise it shows what is left to do. */
    save(ux: C): Promise<boolean>
  }
  /** The page got new content, whose elements can be wired now. */
  mount?(ux: C): void
  /** The workspace was drawn again, also where nothing on the page has changed. */
  painted?(ux: C): void
  /** Nobody is logged in any more: forget everything of the business. */
  reset?(): void
}
