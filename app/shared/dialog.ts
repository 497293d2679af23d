import type { Language } from './languages.ts'
import type fileChooser from './texts/file-chooser.ts'

// What the main side and the page of a dialog window say to each other.

/** Text size and spacing of the window below, as attributes of its body. */
export type Look = Readonly<Record<string, string>>

interface Shown {
  /** Names this dialog in its answer. */
  id: string
  locale: Language
  title: string
  look?: Look
}

export interface Message extends Shown {
  message: string
  detail: string
  buttons: readonly string[]
  defaultId: number
  cancelId: number
  primaryId: number
  checkboxLabel: string
  checkboxChecked: boolean
}

interface MessageAnswer {
  id: string
  response: number
  checkboxChecked: boolean
}

// ---- Choosing files

interface FileKind {
  name: string
  /** Without dots; `*` for all. */
  extensions: readonly string[]
}

/** Whether a file's name has one of the endings. */
export const isKind = (name: string, endings: readonly string[]) =>
  !endings.length || endings.some(ending => ending === '*' || name.toLowerCase().endsWith(`.${ending.toLowerCase()}`))

export interface FileChooser extends Shown {
  /** `folder` chooses a folder in place of files. */
  choose: 'open' | 'save' | 'folder'
  several: boolean
  buttonLabel: string
  kinds: readonly FileKind[]
  /** Where it starts. */
  folder: string
  /** The proposed file. */
  name: string
  newFolders: boolean
}

interface FileChoice {
  id: string
  folder: string
  /** Files in that folder; none for the folder itself. */
  names: readonly string[]
}

interface NoChoice {
  id: string
  cancelled: true
}

/** The only object through which the page of a dialog window reaches the main side. */
export interface Bridge extends FileSystem {
  onPayload(show: (shown: Message | FileChooser) => void): void
  choose(answer: MessageAnswer | FileChoice | NoChoice): Promise<void>
}

export interface Place {
  kind: 'home' | 'desktop' | 'documents' | 'downloads' | 'computer' | 'drive' | 'last' | 'folder'
  /** The folder's own name. */
  name: string
  path: string
}

export interface Entry {
  name: string
  folder: boolean
  size: number
  /** When it was last changed, in milliseconds. */
  time: number
}

/** Why something can't be, in words. */
export interface Problem {
  problem: keyof typeof fileChooser
  name?: string
}

export interface Folder extends Partial<Problem> {
  path: string
  /** The way to it, from the place that it belongs to. */
  trail: readonly Place[]
  entries: readonly Entry[]
}

/** What somebody means by what they typed: a folder, or a file in it. */
export interface Meant {
  folder: string
  name?: string
  exists?: boolean
}

/** What the page can ask for while it chooses files. */
export interface FileSystem {
  places(): Promise<Place[]>
  read(path: string): Promise<Folder>
  makeFolder(parent: string, name: string): Promise<{ folder: string } | Problem>
  /** `endings`: of the files that may be meant; the first for a name without one. */
  find(folder: string, typed: string, endings: readonly string[]): Promise<Meant | Problem>
}
