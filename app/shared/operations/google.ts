import type { CloudAccountStatus, Journey, PersonalChoices, PersonalLink, PersonalLinkReply } from '../cloud.ts'
import type { ClientImported, GoogleAccountStatus } from '../google-account.ts'
import type { GmailStatus } from '../gmail.ts'
import type { PublicState } from '../state.ts'
import { operation } from './row.ts'

export const google = {
  'google-account-status': operation<() => GoogleAccountStatus>({ class: 'immediate', right: 'login', archived: true }),
  'google-account-start': operation<() => GoogleAccountStatus>({ class: 'immediate', right: 'login', archived: true }),
  'google-account-check': operation<() => GoogleAccountStatus>({ class: 'immediate', right: 'login', archived: true }),
  'google-account-sign-out': operation<() => GoogleAccountStatus>({ class: 'immediate', right: 'login', archived: true }),
  'google-account-cancel': operation<() => GoogleAccountStatus>({ class: 'immediate', right: 'login', archived: true }),
  'google-client-configure': operation<() => ClientImported>({ class: 'queued', right: 'settings.manage' }),
  'google-start-status': operation<() => CloudAccountStatus>({ class: 'immediate', public: true, archived: true }),
  /** Answers at once; how it goes comes with `google-start-changed`. */
  'google-start-sign-in': operation<(choice?: { intent: Journey }) => CloudAccountStatus>({
    class: 'immediate',
    public: true,
    archived: true,
  }),
  'google-start-cancel': operation<() => CloudAccountStatus>({ class: 'immediate', public: true, archived: true }),
  'google-start-sign-out': operation<() => CloudAccountStatus>({ class: 'immediate', public: true, archived: true }),
  'personal-google-choices': operation<() => PersonalChoices>({ class: 'immediate', public: true }),
  'personal-google-link': operation<(input: PersonalLink) => PersonalLinkReply>({ class: 'queued', public: true }),
  'personal-google-create': operation<
    (input: { confirm: true; confirmRelink?: true }) => { created: true; opened: true; state: PublicState }
  >({ class: 'queued', public: true }),
  'gmail-status': operation<() => GmailStatus>({ class: 'immediate', right: 'settings.manage' }),
  'gmail-connect': operation<() => GmailStatus>({ class: 'immediate', right: 'settings.manage' }),
  'gmail-connect-cancel': operation<() => GmailStatus>({ class: 'immediate', right: 'settings.manage' }),
  'gmail-disconnect': operation<(input: { confirm: boolean }) => GmailStatus>({ class: 'queued', right: 'settings.manage' }),
} as const
