import type { Language } from '../records.ts'
import type { BootState, PublicState, WindowTheme } from '../state.ts'
import { operation } from './row.ts'

export const shell = {
  'boot-state': operation<() => BootState>({ class: 'immediate', public: true }),
  'public-state': operation<() => PublicState>({ class: 'immediate', right: 'login' }),
  'activity-ping': operation<() => true>({ class: 'immediate', public: true, erasureSafe: true }),
  'locale-set': operation<(language: Language) => Language>({ class: 'queued', public: true }),
  'window-theme-set': operation<(theme: WindowTheme) => { supported: boolean; height: number }>({ class: 'immediate', public: true }),
  'session-lock': operation<() => true>({ class: 'queued', public: true, erasureSafe: true }),
  'quit-request': operation<() => true>({ class: 'queued', public: true, erasureSafe: true }),
  'background-settings-save': operation({ class: 'queued', right: 'settings.manage' }),
  'connection-mode-set': operation({ class: 'queued', right: 'settings.manage' }),
  'support-draft-open': operation({ class: 'queued', public: true }),
  'diagnostics-export': operation({ class: 'queued', right: 'backup.manage' }),
} as const
