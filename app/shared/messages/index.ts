import type { Language } from '../languages.ts'
import type { Row } from '../texts/row.ts'
import account from './account.ts'
import businesses from './businesses.ts'
import cloudStorage from './cloud-storage.ts'
import erasure from './erasure.ts'
import general from './general.ts'
import google from './google.ts'
import oldInvoices from './old-invoices.ts'
import originals from './originals.ts'
import pdfPreview from './pdf-preview.ts'
import sync from './sync.ts'
import type { Messages } from './row.ts'

/** The texts of all failures, a file a family. */
export const messages = {
  ...account,
  ...businesses,
  ...cloudStorage,
  ...erasure,
  ...general,
  ...google,
  ...oldInvoices,
  ...originals,
  ...pdfPreview,
  ...sync,
}

/** The error codes that have a text. */
export type Code = (typeof messages)[keyof typeof messages]['codes'][number]

/** A text in all interface languages. */
export type Label = Readonly<Record<Language, string>>

export const label = (en: string, { ru, uk, pl, de, cy }: Row): Label => ({ en, ru, uk, pl, de, cy })

/** From error code to text. Codes of one text share one label. */
export const labels = Object.fromEntries(
  Object.entries<Messages[string]>(messages).flatMap(([en, row]) => {
    const shared = label(en, row)
    return row.codes.map(code => [code, shared])
  }),
) as Readonly<Record<Code, Label>>

export const isCode = (value: unknown): value is Code => typeof value === 'string' && Object.hasOwn(labels, value)
