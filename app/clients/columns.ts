import type { ClientField } from '../shared/client-import.ts'
import { valid as isEmail } from '../shared/email-address.ts'
import { headingWords } from '../tables/headings.ts'

export type Columns = (ClientField | '')[]

// ---- Addresses: a list may hold several, each over many columns

const KINDS: readonly (readonly [kind: string, prefix: RegExp])[] = [
  ['billing', /^(?:billing|bill|mailing|invoice|correspondence|po|postal(?= address)|accounts?(?= (?:address|street|town|city|post)))\b ?/],
  ['main', /^main (?=\D)/],
  ['', /^(?:address 1|default address) (?=\D)/],
  ['other', /^address \d (?=\D)/],
  ['business', /^(?:business|work|office|company|organi[sz]ation|registered)\b ?/],
  ['home', /^home\b ?/],
  ['delivery', /^(?:delivery|shipping|ship|site|sa|property(?= address)|job(?= (?:address|street|town|city|post)))\b ?/],
  ['other', /^(?:other|card)\b ?/],
]
/** The address that an invoice should go to comes first. */
export const PREFERRED = ['billing', 'main', '', 'business', 'home', 'delivery', 'other']

const PARTS: readonly RegExp[] = [
  /^(?:(?:full (?:postal )?|formatted |contact )?address|formatted|office)$/,
  /^(?:house|building|flat|property|premises|address(?= n))(?: (?:name|number|no|or|and))*$/,
  /^(?:(?:street|address|road|line) ?)+(?:name|number|\d|one|two|three|four)?$|^\d$|^house (?:and )?street$|^(?:address )?(?:1st|2nd|3rd|first|second|third) line(?: of address)?$/,
  /^(?:city|town|post town|city or town|city town|town city|locality|district|suburb|village)(?: (?:and )?post ?code)?$/,
  /^(?:county|region|state|province|state province|province state|county state)$/,
  /^country(?: region| code)?$/,
]
export const COUNTRY = PARTS.length - 1
const POSTCODE = /^(?:(?:post ?code|postal(?: code)?|p ?code|pc|zip(?: code)?) ?)+1?$/

/** At the end of an address, or alone. */
export const POSTCODE_AT_END = /\b[a-z]{1,2}\d[a-z\d]?\s*\d[a-z]{2}\s*$/i

/**
 * "Customer e-mail" and "Client contact phone" are e-mail and phone: the whole list is about them. Shops keep names and telephones with the
 * address.
 */
const withoutOwner = (words: string) =>
  words
    .replace(/^(?:(?:client|customer|contact(?! n(?:umber|o)$)) )+(?=\D)/, '')
    .replace(/^(?:billing|default address) (?=(?:first|last) name$|company$|phone$)/, '')

const plainWords = (heading: string) => withoutOwner(headingWords(heading)).replaceAll(/\baddr?\b/g, 'address')

interface Part {
  kind: string
  part: number
}

/** To which address each column belongs, and where in it; `part` -1 is the postcode. */
export function addressParts(headers: readonly string[]): (Part | undefined)[] {
  const all = headers.map(plainWords)
  const numbers = (pattern: RegExp) => new Set(all.flatMap(words => pattern.exec(words)?.[1] ?? []))
  const others = numbers(/^(?:post ?code|postal code|p ?code|zip(?: code)?) ([2-9])$/)
  // "Address 2" is the second line of an address, or the second address if that has a postcode of its own.
  const hasOthers = others.size > 0 && numbers(/^address (?:line )?([2-9])$/).isSubsetOf(others)
  return all.map((words, column) => {
    // "Number, Road": alone it may be anything.
    if (/^n(?:umber|o)$/.test(words) && /^(?:road|street)(?: name)?$/.test(all[column + 1] ?? '')) return { kind: '', part: 1 }
    const [, rest = '', number = ''] = /^(.+) ([2-9])$/.exec(words) ?? []
    const part = hasOthers && others.has(number) ? partOf(rest) : undefined
    return part ? { ...part, kind: 'other' } : partOf(words)
  })
}

function partOf(words: string): Part | undefined {
  if (!words) return undefined
  const [kind, prefix] = KINDS.find(([, prefix]) => prefix.test(words) && !POSTCODE.test(words)) ?? ['', /^/]
  const rest = words.replace(prefix, '').replace(/^address (?=[^\dn])/, '') || 'address'
  if (POSTCODE.test(rest) || (prefix.test(words) && kind !== '' && rest === 'code')) return { kind, part: -1 }
  const part = PARTS.findIndex(pattern => pattern.test(rest))
  return part < 0 ? undefined : { kind, part }
}

// ---- Everything else

/** Headings in plain words, the surest first. */
const NAMES = [
  'client name',
  'customer name',
  'customer full name',
  'client',
  'customer',
  'client or company name',
  'name',
  'account name',
  'clients',
  'customers',
  'name of client',
  'name of customer',
  'names',
]
const INITIALS = ['initials', 'initial']
/** Somebody at the client, or the client where there is no other name. */
const CONTACTS = [
  'contact name',
  'full name',
  'client full name',
  'display name',
  'contact',
  'contact person',
  'primary contact',
  'main contact',
]
const OTHERS: Partial<Record<ClientField, RegExp>> = {
  companyName: /^(?:associated )?(?:company|business|organi[sz]ation|trading|firm)(?: \d)?(?: name)?$|^trading as$/,
  firstName: /^(?:(?:first|given|middle|additional|christian) names?|forenames?|first)$/,
  lastName: /^(?:(?:last|family) name|surname|last)$/,
  email:
    /^(?:(?:main|primary|work|business|billing|invoic(?:e|es|ing)|accounts?|finance) )?e ?mails?(?: \d)?(?: (?:address|value|work|home))?(?: \d)?$/,
  phone:
    /^contact (?:number|no)$|^(?:(?:main|primary|work|business|home|company|daytime|evening|other) )?(?:(?:mobile |cell )?(?:tele)?phones?|tel|ph|mobile|mob|cell|landline)(?: \d)?(?: (?:numbers?|no|s|value|work|home|mobile))?(?: \d)?$/,
  companyNumber: /^company (?:registration )?(?:number|no)$|^(?:companies house|registration|company reg) (?:number|no)$|^crn$/,
  vatNumber: /^(?:vat|tax|sales tax) (?:registration |reg )?(?:number|no|id)$|^vat(?: registration| reg)?$/,
  notes: /^(?:(?:internal|private|additional) )?(?:notes?|comments?|remarks|memo)$/,
}
export const BUSINESS = /^(?:business|company|organi[sz]ation|corporate|limited company|b2b)$/i
/** A rate or a yes is none. */
export const isVatNumber = (text: string) => /(?:\d\D*){7}|(?:GD|HA) ?\d{3}$/i.test(text)
export const PHONE = /^[+(\d][\d\s().-]{8,}$/
const PERSON = /^(?:individual|person|private|consumer|sole trader|b2c|home)$/i

/** Below "Customer", where others are suppliers. */
const YES_OR_NO = /^(?:yes|no|y|n|true|false|x)$/i
/** How customers are numbered, "WR01" or 1042. */
export const isCode = (text: string) => /^[a-z]{1,6}[-/]?\d{2,}$/i.test(text) || !/\p{L}/u.test(text)

/** What each column holds, as its heading says. Columns without a single value hold nothing. */
export function detect(headers: readonly string[], rows: readonly (readonly string[])[]): Columns {
  const cells = headers.map((_, column) => rows.flatMap(row => (row[column]?.trim() ? [row[column].trim()] : [])))
  const words = headers.map(headingWords)
  const parts = addressParts(headers)
  const columns: Columns = headers.map((_, column) => {
    const filled = cells[column] ?? []
    if (filled.length === 0) return ''
    const field = (Object.keys(OTHERS) as ClientField[]).find(field => OTHERS[field]?.test(withoutOwner(words[column] ?? '')))
    if (field) return field === 'vatNumber' && !filled.some(isVatNumber) ? '' : field
    // This heading means many things.
    if (words[column]?.endsWith('type')) return filled.every(cell => BUSINESS.test(cell) || PERSON.test(cell)) ? 'type' : ''
    const part = parts[column]
    // "Home" and "Work" may be telephones, and so may "Home number".
    if ((part || /^(?:home|work|office) n(?:umber|o)$/.test(words[column] ?? '')) && filled.every(cell => PHONE.test(cell))) return 'phone'
    return part ? (part.part < 0 ? 'postcode' : 'address') : ''
  })

  const best = (names: readonly string[]) => {
    const found = names
      .map(name => words.findIndex((heading, column) => heading === name && columns[column] === '' && cells[column]!.length > 0))
      .filter(column => column >= 0 && (names === INITIALS || !cells[column]!.every(cell => YES_OR_NO.test(cell))))
    // A customer may be known by a number, with the name beside it.
    return found.find(column => cells[column]!.some(cell => !isCode(cell))) ?? found[0] ?? -1
  }
  const initials = best(INITIALS)
  if (initials >= 0 && !columns.includes('firstName')) columns[initials] = 'firstName'
  const name = best(NAMES)
  // "Name, Surname": the first is only that, unless it repeats the other.
  const surname = words[name] === 'name' && !columns.includes('firstName') ? columns.indexOf('lastName') : -1
  const isWhole = surname < 0 || rows.some(row => row[surname]?.trim() && row[name]?.includes(row[surname].trim()))
  if (name >= 0) columns[name] = isWhole ? 'name' : 'firstName'
  const contact = best(CONTACTS)
  if (contact >= 0) columns[contact] = name >= 0 || columns.includes('companyName') ? 'contact' : 'name'
  const byContents = (field: ClientField, fits: (cell: string) => boolean) => {
    if (columns.includes(field)) return
    const column = cells.findIndex((filled, column) => columns[column] === '' && filled.length > 0 && filled.every(fits))
    if (column >= 0) columns[column] = field
  }
  // An address with its sign can't be anything else.
  byContents('email', isEmail)
  if (words.every(heading => heading === '')) {
    byContents('phone', cell => PHONE.test(cell))
    byContents('name', cell => /\p{L}{2}/u.test(cell))
    byContents('postcode', cell => cell.search(POSTCODE_AT_END) === 0)
    byContents('address', cell => /\d/.test(cell) && /\p{L}{2}/u.test(cell))
    // Between street and postcode stands the town.
    const [street, postcode] = [columns.indexOf('address'), columns.indexOf('postcode')]
    const isTown = (column: number) => street >= 0 && column > street && column < postcode && cells[column]!.length > 0
    return columns.map((field, column) => (field === '' && isTown(column) ? 'address' : field))
  }
  return columns
}

export const NAMED: readonly (ClientField | '')[] = ['name', 'companyName', 'contact', 'firstName', 'lastName']

/** How many columns a line names; none if it holds somebody's details. */
export function recognised(cells: readonly string[]): number {
  if (cells.some(cell => isEmail(cell.trim()) || /\d{4}/.test(cell))) return 0
  return detect(cells, [cells]).filter(field => field !== '' && field !== 'type').length
}
