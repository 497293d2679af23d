import { operation } from './row.ts'

export const google = {
  'google-account-status': operation({ class: 'immediate', right: 'login', archived: true }),
  'google-account-start': operation({ class: 'immediate', right: 'login', archived: true }),
  'google-account-check': operation({ class: 'immediate', right: 'login', archived: true }),
  'google-account-sign-out': operation({ class: 'immediate', right: 'login', archived: true }),
  'google-account-cancel': operation({ class: 'immediate', right: 'login', archived: true }),
  'google-client-configure': operation({ class: 'queued', right: 'settings.manage' }),
  'google-start-status': operation({ class: 'immediate', public: true }),
  'google-start-sign-in': operation({ class: 'immediate', public: true }),
  'google-start-cancel': operation({ class: 'immediate', public: true }),
  'google-start-sign-out': operation({ class: 'immediate', public: true }),
  'personal-google-choices': operation({ class: 'immediate', public: true }),
  'personal-google-link': operation({ class: 'queued', public: true }),
  'personal-google-create': operation({ class: 'queued', public: true }),
  'gmail-status': operation({ class: 'immediate', right: 'settings.manage' }),
  'gmail-connect': operation({ class: 'immediate', right: 'settings.manage' }),
  'gmail-connect-cancel': operation({ class: 'immediate', right: 'settings.manage' }),
  'gmail-disconnect': operation({ class: 'queued', right: 'settings.manage' }),
} as const
