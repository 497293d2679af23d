// The main side of a computer on which the program has never run: for the way from there to the first invoice.
import type { Answers, FakeDesktop } from './desktop.fake.ts'
import { emptyRecords, sampleBoot, sampleState } from './sample.fake.ts'

const legalText = (title: string) =>
  `${title}\nVersion 2026-11-27-1, 27 November 2026\n\n${Array.from(
    { length: 8 },
    (_, i) =>
      `${i + 1}. What counts here\nThe program keeps your records on your computer. You decide who may read them and what leaves it.\n`,
  ).join('\n')}`

const bundle = {
  version: '2026-11-27-1',
  date: '2026-11-27',
  reviewRequired: false,
  hash: 'a'.repeat(64),
  documents: [
    { file: 'LICENSE-AGREEMENT.txt', text: legalText('ZRN Pane licence agreement') },
    { file: 'PRIVACY.txt', text: legalText('ZRN Pane privacy notice') },
  ],
} as const

const placeholder = { id: 'legacy', label: 'Business 1', status: 'active', vaultCreated: false } as const

export const freshBoot = () => sampleBoot({ exists: false, currentExists: false, businesses: [placeholder], loginUsers: [] })

/** How it answers until a business is open and its user has saved the recovery key and accepted the terms. */
export const firstRun = (fake: FakeDesktop): Answers => ({
  'business-create': input => {
    const { label } = input as { label: string }
    const business = { id: 'new', label, status: 'active', vaultCreated: false } as const
    fake.boot = { ...fake.boot, exists: false, businesses: [business], activeBusinessId: business.id }
    setTimeout(() => fake.push('session-locked'))
    return fake.boot
  },
  'vault-unlock': () => {
    const { boot } = fake
    const business = boot.businesses.find(({ id }) => id === boot.activeBusinessId) ?? placeholder
    const records = emptyRecords()
    fake.state = sampleState({
      data: { ...records, company: { ...records.company, name: '' } },
      business,
      businesses: boot.businesses,
      legal: { version: bundle.version, accepted: false },
      recoveryPending: true,
    })
    fake.boot = { ...boot, exists: true, sessionOpen: true, loginUsers: [{ id: 'owner', name: 'Owner' }] }
    return fake.state
  },
  'recovery-key-export': () => {
    fake.state = { ...fake.state, recoveryPending: false }
    return true
  },
  'legal-texts': () => structuredClone(bundle) as never,
  'legal-accept': () => (fake.state = { ...fake.state, legal: { version: bundle.version, accepted: true } }),
})
