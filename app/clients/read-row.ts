import type { ClientField } from '../shared/client-import.ts'
import { valid as isEmail } from '../shared/email-address.ts'
import type { Client } from '../shared/records.ts'
import { phoneKey } from '../shared/similar-client.ts'
import type { Text } from '../shared/texts/index.ts'
import { addressParts, BUSINESS, type Columns, COUNTRY, isCode, isVatNumber, POSTCODE_AT_END, PREFERRED } from './columns.ts'
import { headingWords } from '../tables/headings.ts'

/** What a row says of a client. What it doesn't give is empty. */
export type ReadClient = Required<
  Pick<
    Client,
    | 'name'
    | 'address'
    | 'email'
    | 'phone'
    | 'type'
    | 'companyName'
    | 'firstName'
    | 'lastName'
    | 'postcode'
    | 'companyNumber'
    | 'vatNumber'
    | 'notes'
  >
>

interface ReadRow {
  client: ReadClient
  error?: Text
  notes: Text[]
}

/** Without the apostrophe that keeps a spreadsheet from calculating, and the breaks within a cell. */
const plain = (cell: string | undefined, breaks = ' ') =>
  (cell ?? '')
    .replace(/^\s*'/, '')
    .split(/[\r\n]+/)
    .map(line => line.replaceAll(/\s+/g, ' ').trim())
    .filter(Boolean)
    .join(breaks)

const isForInvoices = (heading = '') => /\b(?:billing|invoic(?:e|es|ing)|accounts?|finance)\b/.test(headingWords(heading))

const NOTHING = /^(?:none|null|n\/?a|nil|-+|unknown)$/i
const UNITED_KINGDOM =
  /^(?:united kingdom(?: of great britain and northern ireland)?|u\.?k\.?|gbr?|great britain|england|scotland|wales|northern ireland)$/i

const SURNAME_FIRST = /^(\p{L}[\p{L}\p{M}'’ -]*), (\p{L}[\p{L}\p{M}'’. -]*)$/u
/** Letters repeat the name above the street. */
const withoutName = (address: string, name: string) =>
  name && address.toLowerCase().startsWith(`${name.toLowerCase()}, `) ? address.slice(name.length + 2) : address

const compact = (text: string) => text.toLowerCase().replaceAll(/[^\p{L}\p{N}]/gu, '')
/** Whether an address has this part already. "12 Lewes Road" doesn't say that it is in Lewes. */
const holds = (address: string, part: string) =>
  compact(address).includes(compact(part)) &&
  (/[\d,]/.test(part) || POSTCODE_AT_END.test(address) || address.split(',').some(line => compact(line).endsWith(compact(part))))

/** Reads rows of a list by what its columns hold. */
export function rowReader(headers: readonly string[], columns: Columns, rows: readonly (readonly string[])[]) {
  const at = (field: ClientField) => columns.flatMap((other, column) => (other === field ? [column] : []))
  const names = rows.flatMap(row => plain(row[columns.indexOf('name')]) || [])
  const isTurned = names.length > 1 && names.every(name => SURNAME_FIRST.test(name))
  const isCoded = names.every(isCode)
  const found = addressParts(headers)
  const parts = [...at('address'), ...at('postcode')].map(column => ({
    column,
    ...(found[column] ?? { kind: '', part: 2 }),
    ...(columns[column] === 'postcode' && { part: -1 }),
  }))
  // "Home address, Town, Postcode" is one address.
  const streets = parts.filter(({ part }) => part >= 0 && part <= 2)
  const isOne = new Set(streets.map(({ kind }) => kind)).size === 1 && parts.every(part => streets.includes(part) === (part.kind !== ''))
  const kinds = isOne ? [parts] : PREFERRED.map(kind => parts.filter(part => part.kind === kind))

  /** One whole address: the parts of two are never mixed. */
  function addressOf(cells: readonly string[]): { address: string; postcode: string } {
    let only: { address: string; postcode: string } | undefined
    for (const kind of kinds) {
      const pieces = kind
        .map(({ column, part }) => ({ part, text: plain(cells[column], ', ') }))
        .filter(({ text }) => text && !NOTHING.test(text))
      const postcode = pieces.find(({ part }) => part < 0)?.text ?? ''
      const lines = pieces.filter(({ part, text }) => part >= 0 && !(part === COUNTRY && UNITED_KINGDOM.test(text)))
      if (lines.every(({ part }) => part === COUNTRY)) {
        // A postcode alone gives way to an address.
        if (postcode) only ??= { address: [...lines.map(({ text }) => text), postcode].join(', '), postcode }
        continue
      }
      // A column with the whole address may stand beside its parts.
      const address = [...lines.toSorted((a, b) => a.part - b.part), ...(postcode ? [{ text: postcode }] : [])].reduce(
        (whole, { text }) => (holds(whole, text) ? whole : `${whole}${whole && (/(?:^|, )\d+[a-z]?$/i.test(whole) ? ' ' : ', ')}${text}`),
        '',
      )
      return { address, postcode }
    }
    return only ?? { address: '', postcode: '' }
  }

  // Who pays reads the invoices.
  const emails = at('email').toSorted((a, b) => Number(isForInvoices(headers[b])) - Number(isForInvoices(headers[a])))

  /** Some keep the name above its address in one cell, as on an envelope. */
  function envelope(cells: readonly string[]): { cells: readonly string[]; below?: string } {
    const column = columns.indexOf('name')
    const [name = '', ...address] = plain(cells[column], '\n').split('\n')
    if (columns.includes('address') || !POSTCODE_AT_END.test(address.at(-1) ?? '')) return { cells }
    return { cells: cells.with(column, name), below: address.join(', ') }
  }

  return (row: readonly string[], correction?: string): ReadRow => {
    const { cells, below } = envelope(row)
    const notes: Text[] = []
    const text = (field: ClientField) =>
      at(field)
        .map(column => plain(cells[column]))
        .filter(cell => cell && !NOTHING.test(cell))
        .join(' ')
    const companyName = text('companyName')
    const contact = text('contact')
    const [first = '', ...last] = contact.split(' ')
    const named = text('firstName') || text('lastName')
    const firstName = named ? text('firstName') : first
    const lastName = named ? text('lastName') : last.join(' ')
    const person = `${firstName} ${lastName}`.trim()
    const isPerson = text('name') === `${lastName}, ${firstName}`
    const called = isTurned || isPerson ? text('name').replace(SURNAME_FIRST, '$2 $1') : text('name')
    // Beside somebody's name, a number is their code.
    const own = (isCoded || !/\p{L}/u.test(called)) && (companyName || person) ? '' : called
    // An address book names the person, and the firm beside them.
    const name = (companyName && own === person ? '' : own) || companyName || person
    const isFirm = /\b(?:ltd|limited|llp|plc|cic)\.?$/i.test(name) || (own !== '' && person !== '' && !own.endsWith(person))
    const type = text('type') ? BUSINESS.test(text('type')) : companyName !== '' || isFirm

    const { address, postcode } = below === undefined ? addressOf(cells) : { address: below, postcode: '' }
    const { email, error } = emailOf(
      emails.map(column => plain(cells[column])),
      correction,
      notes,
    )
    return {
      client: {
        name: name.slice(0, 150),
        address: withoutName(address, name),
        postcode,
        email,
        phone: phoneOf(
          at('phone').map(column => plain(cells[column])),
          notes,
        ),
        type: type ? 'business' : 'individual',
        companyName: companyName.slice(0, 150),
        // Somebody without a firm is told by their name.
        firstName: person === name && !named ? '' : firstName.slice(0, 150),
        lastName: person === name && !named ? '' : lastName.slice(0, 150),
        companyNumber: text('companyNumber').slice(0, 30),
        vatNumber: isVatNumber(text('vatNumber')) ? text('vatNumber').slice(0, 30) : '',
        // Our own lists guard what a spreadsheet would take for a formula.
        notes: at('notes')
          .map(column => (cells[column] ?? '').replace(/^\s*'(?=\s*[=+@-])/, '').trim())
          .filter(Boolean)
          .join('\n')
          .slice(0, 3000),
      },
      notes,
      ...(error && { error }),
    }
  }
}

/** The first address given. A wrong one is never put right by guess. */
function emailOf(cells: readonly string[], correction: string | undefined, notes: Text[]): { email: string; error?: Text } {
  const given = cells.filter(Boolean)
  if (given.some(cell => NOTHING.test(cell))) notes.push('Empty email placeholder ignored.')
  const all =
    correction === undefined
      ? given.filter(cell => !NOTHING.test(cell)).flatMap(cell => cell.split(/\s*(?::::|[;,])\s*/))
      : [correction.trim()]
  const first = all.find(Boolean) ?? ''
  const email = /<([^<>]*)>$/.exec(first)?.[1]?.trim() ?? first
  if (!email || isEmail(email)) return { email }
  return { email, error: 'Enter one valid plain email address, for example name@example.com, without comments, names or routing syntax.' }
}

const NUMBER = /\+?\(?\d[\d\s().-]{5,}\d/

/** The first number given: cells may hold several, with words between them. */
function phoneOf(cells: readonly string[], notes: Text[]): string {
  for (const [i, cell] of cells.entries()) {
    if (/^\d(?:\.\d+)?E\+\d+$/i.test(cell)) {
      notes.push('The phone number was cut off by a spreadsheet.')
      continue
    }
    const number = (NUMBER.exec(cell)?.[0] ?? cell).trim()
    if (!/\d/.test(number)) continue
    const others = [cell.replace(number, ''), ...cells.slice(i + 1)]
    if (others.some(other => NUMBER.test(other) && phoneKey(other) !== phoneKey(number)))
      notes.push('Only the first phone number is imported.')
    // A spreadsheet takes the first 0 for nothing.
    if (/^[1-37]\d{9}$/.test(number)) {
      notes.push('The 0 in front of the phone number was put back.')
      return `0${number}`
    }
    return number.slice(0, 50)
  }
  return ''
}
