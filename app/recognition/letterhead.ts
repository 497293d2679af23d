// Most small traders print their name on top and nowhere say that they are the seller. Nobody can tell from the paper alone whose
// letterhead that is, but a business knows its own name and numbers.
import type { Letterhead, RecognisedLine } from '../shared/document-preview.ts'
import { layoutText } from './labels.ts'
import { aboveItems, OTHER_PLACE, SELLER } from './layout.ts'
import { phrasesOf, type Row, textOf } from './rows.ts'

const MOST_NAMES = 30

const VAT_NUMBER = /\bVAT\b[^\d]{0,30}(\d{3} ?\d{4} ?\d{2})(?!\d)/gi
const OTHERS = /\b(?:customer|client|buyer|your)\b/i
const SORT_CODE = /(?<![\d-])\d\d([ -]?)\d\d\1\d\d(?![\d-])/g
const ACCOUNT = /(?<!\d)\d{4} ?\d{4}(?!\d)/g

const TELEPHONE = /\d[\d ()]{8,14}\d/g
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w.-]+\w/g

const digits = (text: string) => text.replaceAll(/\D/g, '')

/** Sort codes and account numbers, as digits alone. */
export const bankNumbers = (text: string) => ({
  sortCodes: [...text.matchAll(SORT_CODE)].map(([found]) => digits(found)),
  accounts: [...text.matchAll(ACCOUNT)].map(([found]) => digits(found)),
})

/** E-mail addresses, and telephone numbers without their prefix, which may be that of the country. */
export const contactsIn = (text: string): string[] => [
  ...[...text.matchAll(EMAIL)].map(([found]) => found.toLowerCase()),
  ...[...text.matchAll(TELEPHONE)].map(([found]) => digits(found).slice(-9)),
]

export function readLetterhead(lines: readonly RecognisedLine[], rows: readonly Row[], customer: string | null): Letterhead {
  const texts = lines.map(({ text }) => text)
  const header = aboveItems(rows)
  // A company below may be the one that the customer works for.
  const end = customer === null ? -1 : header.findIndex(row => textOf(row).includes(customer))
  const names = header
    .slice(0, end < 0 ? undefined : end)
    .flatMap(phrasesOf)
    .flatMap(({ text }) => text.split(/ ?[,(|·•]| (?:t\/a|trading as) /i))
    .map(layoutText)
    .filter(text => SELLER.test(text))
  const hasOtherPlace = header.flat().some(({ text }) => OTHER_PLACE.test(text))
  // Who has collected the money prints the customer's account.
  const isCollected = texts.some(text => /\bdirect debit\b|\b(?:paid|taken|collected|debited) from\b/i.test(text))
  return {
    ...(hasOtherPlace && { hasOtherPlace: true as const }),
    names: [...new Set(names)].slice(0, MOST_NAMES),
    vatNumbers: [
      ...new Set(
        texts.filter(text => !OTHERS.test(text)).flatMap(text => [...text.matchAll(VAT_NUMBER)].map(([, found = '']) => digits(found))),
      ),
    ],
    contacts: contactsIn(texts.join('\n')),
    ...(isCollected ? { sortCodes: [], accounts: [] } : bankNumbers(texts.join('\n'))),
  }
}
