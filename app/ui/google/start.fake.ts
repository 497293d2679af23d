// The account service for trying the way in with Google: Ann signs in, and may have companies or a business of her own.
import type { CloudAccountStatus } from '../../shared/cloud.ts'
import type { Answers, FakeDesktop } from '../desktop.fake.ts'

export const signedOut: CloudAccountStatus = {
  version: 2,
  busy: false,
  onboardingIntent: null,
  localOnly: false,
  status: 'signed-out',
  account: null,
  companies: [],
  canCreate: false,
  enrolmentPending: false,
  needsRefresh: false,
  nextAction: 'sign-in',
  errorCode: null,
  errorDiagnostic: null,
  selectedCompany: null,
  cloudSync: false,
  companyDiscovery: false,
  teamAccess: false,
}

export const ann = (more: Partial<CloudAccountStatus> = {}): CloudAccountStatus => ({
  ...signedOut,
  status: 'signed-in',
  onboardingIntent: 'personal',
  account: { id: `google_${'a'.repeat(64)}`, email: 'maria.rowan@post.example', displayName: 'Maria Rowan' },
  ...more,
})

export const asksWhich = ann({ nextAction: 'local-choice', errorCode: 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED' })

/** `next`: how it stands once she has agreed in her browser. */
export function googleAnswers(fake: FakeDesktop, next: CloudAccountStatus, first = signedOut): Answers {
  let now = first
  const open = () => {
    fake.boot = { ...fake.boot, sessionOpen: true }
    return { opened: true, state: fake.state } as const
  }
  return {
    'google-start-status': () => now,
    'google-start-sign-in': () => {
      now = { ...signedOut, busy: true, nextAction: 'checking' }
      setTimeout(() => {
        if (now.busy) fake.push('google-start-changed', (now = next))
      }, 1500)
      return now
    },
    'google-start-resume': () => (now = next),
    'google-start-cancel': () => (now = signedOut),
    'google-start-sign-out': () => (now = signedOut),
    'personal-google-choices': () => ({
      profiles: [
        { id: 'legacy', label: 'Rowan Garden Care', canLink: true, users: [{ id: 'owner', name: 'Maria Rowan' }] },
        { id: 'other', label: 'Harper & Daughters Ltd', canLink: true, users: [{ id: 'harper', name: 'Jo Harper' }] },
        { id: 'archived', label: 'Old Ltd', canLink: false, users: [{ id: 'owner', name: 'Maria Rowan' }] },
      ],
      canCreateSeparate: true,
    }),
    'personal-google-link': ({ password }) => {
      if (password === 'wrong') throw Object.assign(new Error('wrong'), { code: 'GOOGLE_LOCAL_PASSWORD_REQUIRED' })
      return { linked: true, ...open() }
    },
    'personal-google-create': () => ({ created: true, ...open() }),
    'cloud-company-choose': () => {
      open()
      return next
    },
    'cloud-company-create': () => ({ ...next, ...open() }),
    'company-access-request': () => ({ code: 'ABCD-1234' }),
  }
}
