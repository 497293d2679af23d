import { clientInput } from '../records/clients/client-input.ts'
import { digest } from '../records/digest.ts'
import type { ClientImportOptions, ClientPreviewRow } from '../shared/client-import.ts'
import type { Client } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { phoneKey } from '../shared/similar-client.ts'
import type { Text } from '../shared/texts/index.ts'
import type { Table } from '../tables/records.ts'
import { headingWords, saidBy } from '../tables/headings.ts'
import { type Columns, NAMED, POSTCODE_AT_END } from './columns.ts'
import { matcher } from './match.ts'
import { type ReadClient, rowReader } from './read-row.ts'

/** The made-up client in our own example file. */
export const EXAMPLE = 'Example Client (delete this row)'

export interface PlannedClient extends ClientPreviewRow {
  /** The client as it will be. */
  after?: Client
  before?: Client
}

/** What a list that somebody exported says below or between its rows. */
const NO_CLIENT =
  /^(?:\p{L}$|(?:grand |sub-?)?totals?:?(?: (?:for|of|rows?|records?|customers?|clients?|\d).*)?:?$|(?:mon|tues|wednes|thurs|fri|satur|sun)day(?:$|\b.*\d)|\d{1,2}[/. -]\d{1,2}[/. -]\d{2,4}\b|\d+ (?:rows?|records?|customers?|clients?)$)/iu

/** Such rows are mostly remarks, and could be the name of a firm. */
const REMARK =
  /^(?:\S+ ){5,}(?!(?:ltd|co|inc)\.)\S+[.!]$|^(?:(?:list|report) )?(?:exported|printed|generated|created)\b.*(?:\d[-/.:]\d|\b20\d\d\b)|^(?:mon|tues|wednes|thurs|fri|satur|sun)days$/i

const isAmount = (cell: string) => /^-?£?[\d,]+(?:\.\d+)?$/.test(cell)

/** The day on which a program wrote its list, whose commas may spread it over several cells. */
const WRITTEN = /^(?:mon|tues|wednes|thurs|fri|satur|sun)day,? \d{1,2} [a-z]{3,9} \d{4}\b/i

/** What the list itself says of somebody who may not belong among the clients. */
export const DOUBTS: readonly Text[] = ['The list calls this a supplier.', 'The list calls this client closed or inactive.']
const SUPPLIER = /^(?:suppliers?|vendors?|creditors?)$/i
const CUSTOMER = /^(?:customers?|clients?)$/i
const CLOSED = /^(?:closed|inactive|archived|dormant|ceased(?: trading)?|former|(?:ex-?|former )(?:client|customer)|deceased|dissolved)$/i
const NO = /^(?:no|n|false|0)$/i

function doubtsOf(headers: readonly string[], cells: readonly string[], columns: Columns): Text[] {
  const others = cells.map((cell, column) =>
    columns[column] === '' || columns[column] === 'notes' ? saidBy(headers[column] ?? '', cell) : '',
  )
  const isClosed = others.some(
    (cell, column) => CLOSED.test(cell) || (NO.test(cell) && /^(?:is )?active$/.test(headingWords(headers[column] ?? ''))),
  )
  // Many are both.
  const isSupplier = others.some(cell => SUPPLIER.test(cell)) && !others.some(cell => CUSTOMER.test(cell))
  const isSaid = [isSupplier, isClosed]
  return DOUBTS.filter((_, i) => isSaid[i])
}

/** Rows whose address goes on in the lines below them, where nothing else stands; those lines are empty then. */
function withWholeAddresses({ rows, recordNumbers }: Table, columns: Columns): string[][] {
  const isAddress = (_: string, column: number) => columns[column] === 'address' || columns[column] === 'postcode'
  const whole = rows.map(row => [...row])
  let owner = -1
  whole.forEach((cells, i) => {
    const isNext = owner >= 0 && recordNumbers[i] === (recordNumbers[i - 1] ?? 0) + 1
    const isOnlyAddress = cells.some(cell => cell.trim()) && cells.every((cell, column) => !cell.trim() || isAddress(cell, column))
    const above = whole[owner]
    if (!isNext || !isOnlyAddress || !above || above.filter(isAddress).some(cell => POSTCODE_AT_END.test(cell))) {
      owner = isOnlyAddress ? -1 : i
      return
    }
    for (const [column, cell] of cells.entries()) if (cell.trim()) above[column] = [above[column], cell].filter(Boolean).join('\n')
    cells.fill('')
  })
  return whole
}

/** Works out what becomes of each row. Nothing changes yet. */
export function planClients(
  clients: readonly Client[],
  table: Table,
  { columns, options: { duplicates }, corrections }: ClientImportOptions,
): { rows: PlannedClient[]; fingerprint: string } {
  if (!columns.some(field => NAMED.includes(field))) throw refusal('Choose the column with client names.')
  const { headers, recordNumbers, rowErrors, formulas = [] } = table
  const read = rowReader(headers, columns, table.rows)
  const known = matcher(clients)
  /** Clients for whom an earlier row of the list stands. */
  const taken = new Set<Client>()

  const planned = withWholeAddresses(table, columns).flatMap((cells, i): PlannedClient | [] => {
    if (cells.every(cell => cell === '')) return []
    const row = recordNumbers[i] ?? i + 1
    const { client, notes, error } = read(cells, corrections[row])
    const { name, address, email, phone } = client
    const shown = { row, name, address, email, phone, notes: [...doubtsOf(headers, cells, columns), ...notes] }
    const filled = cells.map(cell => cell.trim()).filter(Boolean)
    const isAlone = filled.length === 1 || (!email && !phoneKey(phone) && filled.every(cell => cell === name || isAmount(cell)))
    const isSaid = isAlone && NO_CLIENT.test(name || address)
    // Lists made for paper repeat their headings on each page.
    const isHeading = cells.every((cell, column) => cell.trim() === '' || cell.trim() === headers[column])
    const isNone = isHeading || name === EXAMPLE || (!name && !address) || isSaid || WRITTEN.test(filled.join(' '))
    if (isNone) return { ...shown, status: 'none' }
    // What each client owes is often calculated, and no part of what is imported.
    const isOnlyBeside = formulas[i]?.length && cells.length <= headers.length && formulas[i].every(column => !columns[column])
    const asked = isAlone && REMARK.test(name) ? 'This may be a remark. If it is a client, add them yourself.' : error
    const wrong: Text | undefined = (isOnlyBeside ? null : rowErrors[i]) ?? (name ? asked : 'Add the client name.')
    if (wrong) return { ...shown, status: 'invalid', error: wrong }

    const match = known.match(client, duplicates === 'update')
    shown.notes.push(...match.notes)
    const [before] = match.clients
    const isRepeated = duplicates === 'update' && match.clients.some(client => taken.has(client))
    const tellsMore =
      before && !taken.has(before) && (['address', 'email', 'phone'] as const).some(field => client[field] && !before[field])
    if (tellsMore && duplicates === 'skip') {
      shown.notes.push('The list has details that are not saved yet. To add them, choose “Update existing clients”.')
    }
    if (isRepeated || (before && duplicates === 'skip')) return { ...shown, status: 'skip' }
    if (before && duplicates === 'update') {
      if (match.clients.length > 1) return { ...shown, status: 'invalid', error: 'Several saved clients match this row.' }
      const hasType = Boolean(cells[columns.indexOf('type')]?.trim())
      const after = updated(before, client, hasType, shown.notes)
      if (digest(after) === digest(before)) return { ...shown, status: 'skip' }
      taken.add(before)
      known.add(after, before)
      return { ...shown, status: 'update', before, after }
    }
    const after = newClient(client)
    taken.add(after)
    known.add(after)
    return { ...shown, status: 'add', after }
  })
  // Ids of new clients are new each time.
  const meant = planned.map(({ before, ...row }) => [{ ...row, after: undefined }, before && digest(before)])
  return { rows: planned, fingerprint: digest([duplicates, meant]) }
}

const EXTRAS = ['companyName', 'firstName', 'lastName', 'postcode', 'companyNumber', 'vatNumber', 'notes'] as const

function newClient({ name, address, email, phone, type, ...more }: ReadClient): Client {
  const given = EXTRAS.flatMap(field => (more[field] ? [[field, more[field].slice(0, field === 'postcode' ? 10 : undefined)]] : []))
  return { ...clientInput({ name, address, email, phone, type }), ...Object.fromEntries(given) }
}

/** Only what the list gives is written; a blank cell takes nothing away. */
function updated(client: Client, row: ReadClient, hasType: boolean, notes: Text[]): Client {
  const after = { ...client }
  const fields = ['name', 'address', 'email', 'phone', ...EXTRAS] as const
  for (const field of fields) if (row[field]) after[field] = row[field]
  if (hasType) after.type = row.type
  if (row.postcode && row.address === row.postcode) {
    // It would replace the whole address.
    notes.push('A saved postcode cannot be updated on its own. Include the full address.')
    after.address = client.address
    if (client.postcode === undefined) delete after.postcode
    else after.postcode = client.postcode
  }
  return after
}
