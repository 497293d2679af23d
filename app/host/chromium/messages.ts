import type { Bridge, ContextMenu, EditingRole, MenuItem } from '../host.ts'

// What the host and its functions in the page (folder `page`) say to each other.

export interface BridgeGiven {
  binding: string
  /** Name of the hidden function through which replies and events arrive. */
  inbox: string
  /** A call that is longer as text comes without its arguments. */
  longest: number
  bridge: Bridge
}

export interface PdfPagesGiven {
  /** As Base64, like the pictures that are made of its pages. */
  file: string
  /** Where the PDF library lies. */
  assets: string
  dotsPerInch: number
}

export type Delivery = { reply: number; value: unknown } | { event: string; values: unknown[] }

export interface GuardGiven {
  binding: string
  /** Name of this context's functions for the main side. */
  name: string
  /** Address of the start page, which tells when it has something to show. */
  startPage: string | null
  /** For a page that has none of its own, or for any. */
  title: string | null
  fixedTitle: boolean
}

export type GuardMessage =
  /** The address, since an error page may end loading first. */
  | { loaded: string }
  | { moved: true }
  | { displays: true }
  | { signal: 'first-screen' | 'first-paint' }
  | { menu: Omit<ContextMenu, 'pageAddress' | 'frameAddress'> }
  | { role: EditingRole }
  | { mail: string }
  /** The user reaches for a page that a dialog covers. */
  | { covered: true }

export interface GuardFunctions {
  menu(items: readonly MenuItem[]): void
  cover(on: boolean): void
  /** The page may go without a question, which would bring its window to the front. */
  leave(): void
}
