import { valid } from '../shared/email-address.ts'
import type { Client } from '../shared/records.ts'

// When two records mean the same customer. A name alone never says so: people and companies share names.

/** A text without differences of case and blanks. */
export const nameKey = (text: unknown): string =>
  typeof text === 'string' ? text.normalize('NFKC').trim().toLowerCase().replaceAll(/\s+/g, ' ') : ''

/** Acme Ltd and ACME Limited are looked up under one name. */
export const companyNameLookupKey = (key: string): string => key.replace(/ (?:ltd\.?|limited)$/, ' limited')

const POSTCODE_AT_END = /\b([a-z]{1,2}\d[a-z\d]?|gir)\s+(\d[a-z]{2})$/
const COMPACT = /(?:^|\s)(?:[a-z]{1,2}\d[a-z\d]?|gir)\d[a-z]{2}$/

/** An address without commas, its postcode in one piece. */
export const addressKey = (address: unknown): string =>
  nameKey(typeof address === 'string' ? address.replaceAll(',', ' ') : '').replace(POSTCODE_AT_END, '$1$2')

export const addressWithoutPostcode = (key: string): string => key.replace(COMPACT, '').trim()

/** The postcode at the end of an address, in one piece; empty where there is none. */
export const postcodeKey = (address: unknown): string => COMPACT.exec(addressKey(address))?.[0].trim() ?? ''

const PREMISES = /(?:^|\s)\d{1,5}[a-z]?(?:-\d{1,5}[a-z]?)?\s+[a-z]|\b(?:house|cottage|farm|barn|lodge|mill|manor)\b/

/** Whether an address names a house, not just a town. */
const hasStreetOrPremises = (key: string): boolean => PREMISES.test(addressWithoutPostcode(key))

export const hasCompletePostalAddress = (key: string): boolean => COMPACT.test(key) && hasStreetOrPremises(key)

/** What comes before the sign may differ in case by its server's rules, what comes after it never does. */
export function emailKey(address: unknown): string {
  if (!valid(address)) return ''
  const at = address.lastIndexOf('@')
  return address.slice(0, at) + address.slice(at).toLowerCase()
}

export const clientHasEmail = ({ email, contacts = [] }: Pick<Client, 'email' | 'contacts'>, key: string): boolean =>
  key !== '' && [email, ...contacts.map(contact => contact.email)].some(address => emailKey(address) === key)

/** The ceremonial counties of England. */
const COUNTIES = `bedfordshire, berkshire, bristol, buckinghamshire, cambridgeshire, cheshire, cornwall, cumbria, derbyshire, devon, dorset,
durham, east riding of yorkshire, east sussex, essex, gloucestershire, greater london, greater manchester, hampshire, herefordshire,
hertfordshire, isle of wight, kent, lancashire, leicestershire, lincolnshire, merseyside, norfolk, north yorkshire, northamptonshire,
northumberland, nottinghamshire, oxfordshire, rutland, shropshire, somerset, south yorkshire, staffordshire, suffolk, surrey,
tyne and wear, warwickshire, west midlands, west sussex, west yorkshire, wiltshire, worcestershire`.split(/,\s+/)

export interface PostalAddress {
  /** Street and town with the postcode in one piece. */
  key: string
  /** What may stand behind the postcode, or be left out. */
  county?: string
}

const POSTAL = /^(\S+ .+?) ((?:[a-z]{1,2}\d[a-z\d]?|gir)) ?(\d[a-z]{2})(?: (.+))?$/

/** An address whose postcode may be followed by a county; one that the edge of the page cut off still tells which. */
export function postalAddress(address: string): PostalAddress | undefined {
  const [, street, outward, inward, printed] = POSTAL.exec(address) ?? []
  if (!street) return undefined
  const key = `${street} ${outward}${inward}`
  if (!printed) return { key }
  const begun = printed.length < 8 ? [] : COUNTIES.filter(county => county.startsWith(printed))
  const county = COUNTIES.includes(printed) ? printed : begun.length === 1 ? begun[0] : undefined
  return county ? { key, county } : undefined
}

export function completePostalAddress(address: string): PostalAddress | undefined {
  const found = postalAddress(address)
  return found && hasCompletePostalAddress(found.key) ? found : undefined
}

export const samePostalAddress = (one: PostalAddress | undefined, other: PostalAddress | undefined): boolean =>
  one !== undefined && other !== undefined && one.key === other.key && (!one.county || !other.county || one.county === other.county)
