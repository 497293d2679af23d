// All that the program knows of the desktop. Nobody outside this folder knows which browser draws the windows.

export interface Rectangle {
  x: number
  y: number
  width: number
  height: number
}

// ---- Windows

/**
 * - `main`: the program's window, with the page bridge.
 * - `dialog`: a small modal window over its parent, with a bridge of its own.
 * - `preview`: shows one document; no bridge, no scripts, no network.
 * - `hidden`: the same, never seen: for printing and for looking at pictures.
 */
type WindowKind = 'main' | 'dialog' | 'preview' | 'hidden'

/** The page of the main window. */
export const START_PAGE = 'fernlight://app/index.html'

/** What a window shows: an address of the program's own scheme, or a whole page as text (of any length). */
export type Page = string | { html: string }

/** What a page finds before its first script runs: one global object with functions, and no other way out. */
export interface Bridge {
  /** The global's name in the page. */
  global: string
  /** Function name in the page -> name of the call that the main side receives. */
  calls: Readonly<Record<string, string>>
  /** Function name in the page -> the pushed event that it subscribes to. */
  events: Readonly<Record<string, string>>
  /** Events whose subscription answers a function that ends it. */
  undoable?: readonly string[]
}

/** One call of a page function. A page can't choose or hide any of this. */
export interface PageCall {
  window: AppWindow
  /** False for a frame inside the page. */
  topFrame: boolean
  /** The frame's address at the time of the call. */
  address: string
  name: string
  args: unknown[]
}

/** Answers a call with plain data. It never throws: refusals are answers too. */
export type Answer = (call: PageCall) => Promise<unknown>

/** What the page keeps in its storage. The browser forgets it, so the program keeps it and hands it back. */
export interface PageStorage {
  /** Asked when the page is loaded for the first time. */
  values(): Readonly<Record<string, string>>
  /** No value: the page has removed the key. */
  changed(key: string, value: string | undefined): void
}

interface Overlay {
  color: string
  symbolColor: string
  height: number
}

export interface WindowOptions {
  kind: WindowKind
  title?: string
  /** Keep the title whatever the page calls itself. */
  fixedTitle?: boolean
  bounds?: Partial<Rectangle>
  minimum?: { width: number; height: number }
  background?: string
  /** Nobody may see it before `show`. Otherwise it may open at once, empty, and fill when its page is there. */
  outOfSight?: boolean
  /** Colours of the title bar, where the frame lets the program draw there. */
  overlay?: Overlay
  /** Of a dialog: the window that takes no input meanwhile. */
  parent?: AppWindow
  bridge?: Bridge
  /** Answers the calls of this window's bridge. Without it they go to the handler of `Host.requests`. */
  answer?: Answer
  storage?: PageStorage
}

export type EditingRole = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'delete' | 'selectAll'

export interface ContextMenu {
  x: number
  y: number
  editable: boolean
  selectedText: string
  /** Type of the form control under the pointer, such as `password`; empty for none. */
  control: string
  can: Readonly<Record<EditingRole, boolean>>
  pageAddress: string
  frameAddress: string
}

export interface MenuItem {
  role: EditingRole
  label: string
  enabled: boolean
}

export interface WindowNotices {
  /** The page is loaded and the window may be shown. */
  'ready-to-show': []
  shown: []
  /** Somebody closes the window. Unless refused, it goes. `destroy` doesn't ask. */
  close: [request: Refusable]
  closed: []
  /** The page has died. The host loads it again by itself. */
  crashed: []
  /** The start page has its first real screen; the same once painted. Once a load, only from the start page's top frame. */
  'first-screen': []
  'first-paint': []
  'context-menu': [menu: ContextMenu]
}

export interface Refusable {
  refuse(): void
}

/** Runs until the returned function is called. */
export type Listen<Notices extends Record<keyof Notices, unknown[]>> = <N extends keyof Notices>(
  notice: N,
  listener: (...details: Notices[N]) => void,
) => () => void

export interface PdfOptions {
  /** The page's own CSS page size goes before A4. */
  ownPageSize?: boolean
}

/** A window exists from its creation on; what is asked of it meanwhile happens in order, as soon as it can. */
export interface AppWindow {
  readonly kind: WindowKind
  /** False once it is closed. */
  readonly alive: boolean
  readonly visible: boolean
  readonly minimised: boolean
  readonly maximised: boolean
  readonly fullScreen: boolean
  /** In device-independent pixels. */
  readonly bounds: Rectangle
  on: Listen<WindowNotices>

  /** Ends when the page is loaded; fails when it can't be. Whatever the page itself wants to open or go to is refused. */
  load(page: Page): Promise<void>
  /** Loads the page anew, in a process of its own: what the old one had read can't be found in memory any more. */
  renew(): Promise<void>
  show(): void
  /** The page and what is typed into it live on. */
  hide(): void
  minimise(): void
  /** Back from minimised or maximised. */
  restore(): void
  maximise(): void
  focus(): void
  setBounds(bounds: Rectangle): void
  setMinimum(size: { width: number; height: number }): void
  /** Goes at once, without asking. */
  destroy(): void

  /**
   * Runs a script in the page and waits for its value, promises included, as long as the page lives.
   * Replies and events sent before have arrived by then. An error thrown in the page keeps its message.
   */
  evaluate(script: string, options?: { limit?: number }): Promise<unknown>
  /** Pushes an event to the page, in order with replies. False when there is no live page; nothing is kept for later. */
  push(event: string, ...value: [] | [unknown]): boolean

  /** Draws a menu of editing commands at the place of the last `context-menu` notice. */
  popupMenu(items: readonly MenuItem[]): void

  /** The loaded page on A4 with its backgrounds. Only hidden windows. */
  pdf(options?: PdfOptions): Promise<Uint8Array>
  /** Gives the loaded page to a printer that the user chooses. Only hidden windows. */
  print(): Promise<PrintResult>

  /** Only where the window's frame can do it. */
  setOpacity?(opacity: number): void
  setOverlay?(overlay: Overlay): void
  /** Windows with the same id are a group in the task bar. */
  setTaskbarDetails?(details: { id: string; icon: string; iconIndex: number }): void
}

/** Not accepted: the printing system's reason, empty when it gives none (the user has cancelled). */
export type PrintResult = { accepted: true } | { accepted: false; reason: string }

// ---- Addresses of the program's own scheme

export interface SchemeRequest {
  /** As the browser sent it: `fernlight://app/index.html`. */
  address: string
  method: string
}

export interface SchemeResponse {
  status: number
  headers?: Readonly<Record<string, string>>
  body: string | Uint8Array
}

export type Responder = (request: SchemeRequest) => SchemeResponse | Promise<SchemeResponse>

// ---- File choosers and message boxes

export interface FileFilter {
  name: string
  extensions: readonly string[]
}

interface FileDialogOptions {
  title?: string
  buttonLabel?: string
  /** A folder to start in, a proposed name, or both. */
  defaultPath?: string
  filters?: readonly FileFilter[]
  /** The user may make new folders. */
  createDirectory?: boolean
  dontAddToRecent?: boolean
}

export interface OpenDialogOptions extends FileDialogOptions {
  /** Choose a folder in place of a file. */
  directory?: boolean
  /** Several files may be chosen. */
  multiple?: boolean
}

export interface SaveDialogOptions extends FileDialogOptions {
  /** Is called when the user can choose. */
  shown?: () => void
}

export interface MessageBoxOptions {
  type?: 'none' | 'info' | 'error' | 'question' | 'warning'
  title?: string
  message: string
  detail?: string
  buttons?: readonly string[]
  /** Has the focus. */
  defaultId?: number
  cancelId?: number
  /** Stands out as the next step; otherwise the one with the focus. */
  primaryId?: number
  checkboxLabel?: string
  checkboxChecked?: boolean
}

/** The members may be replaced once, so that texts are translated first; the options are the last argument. */
export interface Dialogs {
  showOpenDialog(parent: AppWindow | undefined, options: OpenDialogOptions): Promise<{ canceled: boolean; filePaths: string[] }>
  /** A name without an ending gets that of the chosen kind, before the question whether a file may be replaced. */
  showSaveDialog(parent: AppWindow | undefined, options: SaveDialogOptions): Promise<{ canceled: boolean; filePath?: string }>
  showMessageBox(parent: AppWindow | undefined, options: MessageBoxOptions): Promise<{ response: number; checkboxChecked: boolean }>
}

// ---- What the computer may or may not have

export interface TrayOptions {
  icon: string
  tooltip: string
  menu: readonly { label: string; click(): void }[]
  doubleClick(): void
}

export interface Notice {
  title: string
  text: string
  silent: boolean
  click(): void
}

/** Texts that only this user of this computer can read again. Altered bytes fail, they never give a wrong text. */
export interface ProtectedStrings {
  available(): boolean
  encrypt(text: string): Uint8Array
  decrypt(bytes: Uint8Array): string
}

export interface Displays {
  /** Work area of the display nearest the mouse pointer; fails when there is none to be found. */
  nearestPointer(): Promise<Rectangle>
  /** Work area of the display that holds most of the bounds. */
  matching(bounds: Rectangle): Promise<Rectangle>
  /** One has another size or place now, has come, or has gone. */
  on: Listen<{ changed: [] }>
}

interface Folders {
  /** Parent of every program's user data. */
  readonly appData: string
  /** Set it before anything reads or writes data. */
  userData: string
}

export interface HostNotices {
  /** The program was started once more. Nothing is kept for a later listener. */
  'second-launch': []
  'all-windows-closed': []
  /** Each time the program is about to quit. */
  quit: [request: Refusable]
}

// ---- The desktop

export interface Host {
  /** As Node.js names it: `linux`, `win32`. */
  readonly platform: string
  readonly versions: {
    /** Of the browser that draws the windows; empty until `start` has ended. */
    readonly host: string
    readonly runtime: string
    readonly system: string
  }
  /** How the program was started. */
  readonly launch: { readonly args: readonly string[]; readonly executable: string; readonly packaged: boolean }
  readonly folders: Folders
  /** Switches of the browser (`disable-features` and the like), for changes before `start`. */
  readonly switches: Map<string, string>
  /** What there is on this computer. Asking for the rest does nothing. */
  readonly supports: { readonly tray: boolean; readonly notices: boolean; readonly loginItem: boolean }
  on: Listen<HostNotices>

  /**
   * True when this process is the only one for this folder. Otherwise the other one was told to show itself, and this
   * process has to end with status 0. Writes no file.
   */
  singleInstance(folder: string): Promise<boolean>
  /**
   * Windows may be made at once; the promise tells whether there is a desktop to show them on. The first window may open
   * before it is asked for, empty in the given colour.
   */
  start(look?: { background: string }): Promise<void>
  /** Asks the `quit` listeners; unless one refuses, all windows go and the process ends. */
  quit(): void

  window(options: WindowOptions): AppWindow
  /** Answers every request for an address of the program's own scheme. */
  serve(responder: Responder): void
  /** Answers the calls of the page bridge. */
  requests(answer: Answer): void

  readonly dialogs: Dialogs
  /** Plain box without the program's style or translation; works before any window exists. Ends when it was read. */
  errorBox(title: string, text: string): Promise<void>

  /** Gives an https or mailto address to the system; any other is refused. Ends when the system has taken it. */
  openAddress(address: string): Promise<void>
  /** Answers the system's error text, empty for success. */
  openFolder(path: string): Promise<string>

  /** The system's look at this moment. */
  prefersDark(): Promise<boolean>
  readonly displays: Displays
  readonly protectedStrings: ProtectedStrings

  tray(options: TrayOptions): { destroy(): void }
  notify(notice: Notice): void
  setLoginItem(item: { openAtLogin: boolean; args: readonly string[] }): void
}

/** A window that nobody sees. Whoever opens it destroys it. */
export const hiddenWindow = (host: Host): AppWindow => host.window({ kind: 'hidden', bounds: { width: 850, height: 1100 } })

/** Works on a page in such a window, which never outlives the work. */
export async function inHiddenWindow<T>(host: Host, page: Page, work: (window: AppWindow) => Promise<T>): Promise<T> {
  const window = hiddenWindow(host)
  try {
    await window.load(page)
    return await work(window)
  } finally {
    window.destroy()
  }
}

/** Makes a PDF of one page. */
export const pdfOf = (host: Host, page: Page, options?: PdfOptions): Promise<Uint8Array> =>
  inHiddenWindow(host, page, window => window.pdf(options))
