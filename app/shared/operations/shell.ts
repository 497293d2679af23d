import type { Language } from '../records.ts'
import type { BackgroundSettings, BootState, PublicState, WindowTheme } from '../state.ts'
import { operation } from './row.ts'

export const shell = {
  'boot-state': operation<() => BootState>({ class: 'immediate', public: true, archived: true }),
  'public-state': operation<() => PublicState>({ class: 'immediate', right: 'login', archived: true }),
  'activity-ping': operation<() => true>({ class: 'immediate', uncounted: true, public: true, erasureSafe: true, archived: true }),
  'locale-set': operation<(language: Language) => Language>({ class: 'queued', public: true, archived: true }),
  'window-theme-set': operation<(theme: WindowTheme) => { supported: boolean; height: number }>({
    class: 'immediate',
    public: true,
    archived: true,
  }),
  /** What its user was writing when the program locked by itself, once, as the page gave it. */
  'unfinished-document': operation<() => object | undefined>({ class: 'immediate', right: 'login', archived: true }),
  'session-lock': operation<() => true>({ class: 'queued', public: true, erasureSafe: true, archived: true }),
  /** The locked page wants to be loaded anew. What it gives comes back with the next `boot-state`. */
  'page-renew': operation<(page: object) => true>({ class: 'immediate', public: true, erasureSafe: true, archived: true }),
  'quit-request': operation<() => true>({ class: 'queued', public: true, erasureSafe: true, archived: true }),
  'background-settings-save': operation<(input: BackgroundSettings) => PublicState>({ class: 'queued', right: 'settings.manage' }),
  'connection-mode-set': operation<(input: { offline: boolean }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
  'support-draft-open': operation<() => boolean>({ class: 'queued', public: true, archived: true }),
  'diagnostics-export': operation<() => boolean>({ class: 'queued', right: 'backup.manage', archived: true }),
} as const
