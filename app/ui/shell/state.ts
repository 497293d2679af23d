import type { Language } from '../../shared/languages.ts'
import type { DocumentKind, Job } from '../../shared/records.ts'
import type { BootState, PublicState } from '../../shared/state.ts'
import type { ListsSent } from '../../shared/state-changes.ts'
import type { Modal, View } from '../context.ts'
import type { Editor } from '../documents/editor/editor.ts'

/** The invoice to come back to once a client's or the company's missing details are saved. */
export interface InvoiceReturn {
  documentId: string
  clientId: string
  businessId: string
  userId: string
  target: 'client' | 'company'
}

/** An unlock that waits for the consent to update the records, with the typed password. */
interface PendingMigration {
  password: string
  userId?: string
  fromSchema: number
  toSchema: number
}

/** A new document that can't begin before there is a client, and the job that it is for. */
interface WaitingDocument {
  kind: DocumentKind
  job?: Pick<Job, 'id' | 'title'>
}

/** A dialog that another one was opened over, as it stood there. */
export interface Waiting {
  modal: Modal
  layer: Element
  /** How far it was scrolled, which an element forgets once it leaves the page. */
  scrolled: number
  field: { element: HTMLElement; start: number | null; end: number | null } | null
  /** What was pressed to open the other one. */
  trigger: HTMLElement | null
  /** What goes on once it is saved. */
  next: { pendingEditor: WaitingDocument | null; pendingInvoice115: InvoiceReturn | null }
}

/** A small panel beside the button that opened it. */
export interface ContextPopover {
  root: HTMLElement
  panel: HTMLElement
  model: Modal
  trigger: HTMLElement
  /** Where the trigger was at opening. */
  anchor: DOMRect
  scope: string
  isHelp: boolean
  /** Tells when the trigger's surroundings grow. */
  follow: ResizeObserver
  /** Milliseconds that help still stays by itself. */
  remaining: number
  started: number
  helpTimer?: ReturnType<typeof setTimeout> | undefined
  hovered: boolean
}

/** Business data, and whatever tells something about it or points at it. A lock forgets all of it. */
const ofTheBusiness = () => ({
  /** The open business. Replaced as a whole by a newer one, never changed in place. */
  state: null as PublicState | null,
  /** The lists of the last state as they came: what comes next builds on them. */
  lists: null as ListsSent | null,
  view: 'dashboard' as View,
  /** Where the user came from. */
  viewBefore: 'dashboard' as View,
  modal: null as Modal | null,
  /** Dialogs that come back once the open one closes, the last one first. */
  below: [] as Waiting[],
  /** The field of a dialog that was typed into last, and what was selected in it. */
  lastField: null as Waiting['field'],
  contextPopover: null as ContextPopover | null,
  /** Whose workspace was drawn last. */
  draftIdentity: '',
  /** The form whose sending started the running work. */
  activeSubmitForm: null as HTMLFormElement | null,
  /** What that form held when it was sent, and whether somebody has typed on in it since. */
  sent: null as { contents: string; typedOn: boolean } | null,
  /** Somebody wants to send this one, too, while other work is still running. */
  nextForm: null as HTMLFormElement | null,
  /** Somebody has pressed the lock while other work was running, and may have gone away since. */
  locksNext: false,
  /** Gets the focus when the dialog closes. */
  returnFocus: null as HTMLElement | null,
  /** The element whose action was clicked last. */
  actionTrigger: null as HTMLElement | null,

  // The invoice editor
  editor: null as Editor | null,
  /** The editor as it was opened; null means there is nothing to lose, an empty text that leaving always asks. */
  editorBaseline: null as string | null,
  /** The supply date follows the document's date. */
  editorTaxPointAutomatic: false,
  /** So does the day by which it is to be paid. */
  editorDueAutomatic: false,
  /** A new document waits for its first client. */
  pendingEditor: null as WaitingDocument | null,
  pendingInvoice115: null as InvoiceReturn | null,

  /** What is typed into the search of each list, and the ids of its ticked rows. */
  searches: {} as Record<string, string>,
  ticked: {} as Record<string, Set<string>>,
  /** The list of clients shows only those of one import. */
  importedClients: null as ReadonlySet<string> | null,

  // The locked screen
  /** Was deleted for good a moment ago. */
  erased: null as { businessLabel: string; kept: readonly string[] } | null,
  migrationPending: null as PendingMigration | null,
  localLogin: false,
  /** The local account that was chosen to log in. */
  loginUser: '',
  recoveryLogin: false,
})

/** Filters, sort orders, page numbers: they stay as they are until the program ends. */
const choices = () => ({
  settingTab: 'company',
  mailProvider: 'custom',

  contactFilter: 'active' as 'active' | 'inactive' | 'all',
  docFilter: 'all',
  documentSortBy: 'added' as 'added' | 'date' | 'due',
  documentOrder: 'newest' as 'newest' | 'oldest',
  workflowFilter: 'all',
  /** Which page of each list is shown. */
  listPages: {} as Record<string, number>,
})

/** Stays until the page is loaded again. */
const ofThePage = () => ({
  boot: null as BootState | null,
  lang: 'en' as Language,
  /** User-started work is running; `run` alone sets it. */
  busy: false,
  /** It has shown records since it was loaded. */
  hasRead: false,
  /** The business switch or creation under way. Its reply and the lock it causes arrive in either order. */
  businessLoginIntent: null as { locked: boolean; rendered: boolean } | null,
  /** The lock came by itself and made a draft of what this user was writing. */
  draftKeptFor: '',
  /** The same where it couldn't be one yet. The main side has it. */
  unfinishedFor: [] as string[],
  ...choices(),
})

/** All state of the page. There is no other, but for what screen modules keep to themselves. */
export type PageState = ReturnType<typeof ofTheBusiness> & ReturnType<typeof ofThePage>

export const createState = (): PageState => ({ ...ofThePage(), ...ofTheBusiness() })

/** Nobody is logged in any more: nothing of the business may stay in memory. */
export const forgetBusiness = (page: PageState) => void Object.assign(page, ofTheBusiness())

/** What a locked page still shows, or shall have again, when it is loaded anew. */
export function kept(page: PageState): object {
  const names = [
    'localLogin',
    'loginUser',
    'recoveryLogin',
    'erased',
    'draftKeptFor',
    'unfinishedFor',
    ...Object.keys(choices()),
  ] as (keyof PageState)[]
  return Object.fromEntries(names.map(name => [name, page[name]]))
}
