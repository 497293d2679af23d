import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { digest } from '../records/digest.ts'
import { now } from '../shared/business-date.ts'
import type { Metadata } from '../shared/installation.ts'
import type { User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { LegalBundle } from '../shared/state.ts'

/** Goes up with every change of the texts; their first lines name it. */
export const VERSION = '2027-01-02-1'

const FILES = ['LICENSE-AGREEMENT.txt', 'PRIVACY.txt']

let texts: LegalBundle | undefined

/** The texts of this version of the program. Any change of them, however small, has to be accepted again. */
export function bundle(): LegalBundle {
  const read = (file: string) => ({ file, text: readFileSync(join(import.meta.dirname, file), 'utf8') })
  if (!texts) {
    const documents = FILES.map(read)
    texts = { version: VERSION, date: VERSION.slice(0, 10), reviewRequired: false, hash: digest(documents), documents }
  }
  return texts
}

/** Whether somebody has accepted exactly these texts, for all businesses of the installation. */
export function accepted({ legalAcceptance }: Pick<Metadata, 'legalAcceptance'>): boolean {
  const { version, hash } = bundle()
  return legalAcceptance?.version === version && legalAcceptance.hash === hash
}

export function accept(metadata: Metadata, input: { version?: unknown; hash?: unknown; confirm?: unknown }, { id, role }: User) {
  const { version, hash } = bundle()
  if (input.confirm !== true || input.version !== version || input.hash !== hash) {
    throw refusal('Read the current terms and explicitly accept.')
  }
  metadata.legalAcceptance = { version, hash, acceptedAt: now().toISOString(), userId: id, role }
  return metadata.legalAcceptance
}
