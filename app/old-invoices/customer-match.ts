// Whose invoice is this? Two people or companies that share a name are never taken for one: the address or the e-mail has to fit too.
import {
  addressKey,
  addressWithoutPostcode,
  clientHasEmail,
  companyNameLookupKey,
  completePostalAddress,
  emailKey,
  hasCompletePostalAddress,
  nameKey,
  postalAddress,
  postcodeKey,
  samePostalAddress,
} from '../clients/customer-keys.ts'
import type { DocumentPreview, PreviewField } from '../shared/document-preview.ts'
import type { ClientMatch } from '../shared/old-invoices.ts'
import type { Client } from '../shared/records.ts'

export type NameIndex = ReadonlyMap<string, readonly Client[]>

/** A row of a list of old invoices, as far as it tells the customer. */
export interface CustomerRow {
  invoice: { customer: string; address: string }
  review: readonly string[]
  clientMatch?: ClientMatch
}

type Named = Pick<Client, 'name' | 'companyName'> & Partial<Pick<Client, 'firstName' | 'lastName'>>

export const isCurrent = ({ deletedAt, active }: Client) => !deletedAt && active
const namesOf = ({ name, companyName }: Pick<Named, 'name' | 'companyName'>) => [nameKey(name), nameKey(companyName)].filter(Boolean)
const contactName = ({ firstName, lastName }: Named) => (firstName && lastName ? nameKey(`${firstName} ${lastName}`) : '')
const lookupKeys = (client: Named) => new Set([...namesOf(client), contactName(client)].filter(Boolean).map(companyNameLookupKey))
export const lookupKey = (name: unknown) => companyNameLookupKey(nameKey(name))
export const addressesOf = ({ address, additionalAddress }: Client) => [addressKey(address), addressKey(additionalAddress)].filter(Boolean)

/** Whom one might mean by a name, deleted clients too: who was deleted isn't a new customer. */
export function indexCustomerNames(clients: readonly Client[]): NameIndex {
  const index = new Map<string, Client[]>()
  for (const client of clients) {
    for (const key of lookupKeys(client)) {
      const known = index.get(key)
      if (known) known.push(client)
      else index.set(key, [client])
    }
  }
  return index
}

/** Whether somebody is called so; Ltd and Limited are the same. */
export const knownCustomerName = (client: Named, name: unknown): boolean => lookupKeys(client).has(lookupKey(name))

const only = <T>(all: readonly T[]): T | undefined => (all.length === 1 ? all[0] : undefined)

/** The one client at exactly that address who is called exactly so. */
function exactCustomerMatch(named: readonly Client[], name: unknown, address: unknown): Client | undefined {
  const key = addressKey(address)
  const found = key ? only(named.filter(client => isCurrent(client) && addressesOf(client).includes(key))) : undefined
  return found && namesOf(found).includes(nameKey(name)) ? found : undefined
}

/** A company whose name was saved with the other of Ltd and Limited. A person who trades under the same words is somebody else. */
function companyNameVariant(named: readonly Client[], name: string, address: string): Client | undefined {
  const key = companyNameLookupKey(name)
  const printed = completePostalAddress(address)
  if (!key.endsWith(' limited') || !printed) return undefined
  const found = only(
    named.filter(
      client =>
        !client.deletedAt &&
        addressesOf(client).some(saved => samePostalAddress(completePostalAddress(saved), printed)) &&
        namesOf(client).some(saved => companyNameLookupKey(saved) === key),
    ),
  )
  const isOther = !found || !found.active || contactName(found) === key.replace(/ limited$/, '') || namesOf(found).includes(name)
  return isOther ? undefined : found
}

/** Letters have no "To:" above the address. Whom one is for is known where the name and the postcode of one client alone stand on it. */
export function withKnownCustomer<P extends DocumentPreview>(preview: P, index: NameIndex): P {
  const { fields, letterhead } = preview
  if (fields.customer.status !== 'missing' || !letterhead || letterhead.hasOtherPlace) return preview
  const postcodes = new Set(letterhead.names.map(postcodeKey).filter(Boolean))
  const named = new Set(letterhead.names.flatMap(name => index.get(lookupKey(name)) ?? []))
  const client = only([...named].filter(client => isCurrent(client) && postcodes.has(postcodeKey(client.address))))
  if (!client) return preview
  const known = (value: string): PreviewField => ({ status: 'suggested', value, evidence: [] })
  return { ...preview, fields: { ...fields, customer: known(client.name), customerAddress: known(client.address) } }
}

type Printed = Pick<DocumentPreview, 'format'> & {
  fields: Pick<DocumentPreview['fields'], 'customer' | 'customerAddress' | 'customerEmail'>
}

/** Whom an address says, where it was saved in other words or without its postcode. */
function byAddress(current: readonly Client[], name: string, address: string, exact: Client | undefined): Client | undefined {
  const street = addressWithoutPostcode(address)
  const called = current.filter(client => namesOf(client).includes(name))
  const isSame = (saved: string) => {
    const savedStreet = addressWithoutPostcode(saved)
    return saved === address || (street.includes(' ') && savedStreet === street && (savedStreet === saved || street === address))
  }
  const matches = called.filter(client => addressesOf(client).some(isSame))
  const postal = matches.length === 0 && !exact ? postalAddress(address) : undefined
  return only(
    postal ? called.filter(client => addressesOf(client).some(saved => samePostalAddress(postalAddress(saved), postal))) : matches,
  )
}

/**
 * The client of a recognised invoice, if there can be no doubt. `named`: those whom its customer's name may mean. `strict` takes no
 * address in other words than saved.
 */
export function invoiceCustomerMatch(
  { format, fields }: Printed,
  named: readonly Client[],
  clients: readonly Client[],
  strict = false,
): Client | undefined {
  const { customer, customerAddress, customerEmail } = fields
  if (customerAddress.status === 'ambiguous' || customerEmail.status === 'ambiguous') return undefined
  const name = nameKey(customer.value)
  const address = addressKey(customerAddress.value)
  const street = addressWithoutPostcode(address)
  const email = emailKey(customerEmail.value)
  const exact = exactCustomerMatch(named, customer.value, customerAddress.value)
  const current = named.filter(isCurrent)

  let candidate = exact
  if (!strict && street && (!exact || street === address)) candidate = byAddress(current, name, address, exact)
  if (!candidate && !strict && format === 'pdf') {
    candidate = companyNameVariant(named, name, address)
    if (candidate && clients.some(client => client !== candidate && isCurrent(client) && clientHasEmail(client, email))) return undefined
  }
  if (!email) return candidate

  const others = (own: Client) => clients.some(client => client !== own && !client.deletedAt && clientHasEmail(client, email))
  const owners = clients.filter(client => isCurrent(client) && emailKey(client.email) === email)
  const isComplete = hasCompletePostalAddress(address)
  if (!strict && owners.length === 0 && exact && exact === candidate && isComplete && clientHasEmail(exact, email) && !others(exact)) {
    return exact
  }
  const owner = only(owners)
  if (!owner || !current.includes(owner) || (address && owner !== candidate)) return undefined
  // An accounts office may write for several companies.
  return (owner !== exact || !isComplete) && others(owner) ? undefined : owner
}

const told = (client: Client | undefined): ClientMatch =>
  client ? { status: 'suggested', id: client.id, name: client.name } : { status: 'review' }

/** Notes in a preview whom it most likely means. Nothing where nobody is called so. */
export function addSuggestions(
  preview: (DocumentPreview & { clientMatch?: ClientMatch }) | { rows: CustomerRow[] },
  clients: readonly Client[],
  index: NameIndex = indexCustomerNames(clients),
): void {
  if ('rows' in preview) {
    for (const row of preview.rows) {
      const { customer, address } = row.invoice
      const named = row.review.includes('row-layout') ? undefined : index.get(lookupKey(customer))
      if (named) row.clientMatch = told(exactCustomerMatch(named, customer, address))
    }
    return
  }
  const named = preview.warnings.includes('check_document_identity') ? undefined : index.get(lookupKey(preview.fields.customer.value))
  if (named) preview.clientMatch = told(invoiceCustomerMatch(preview, named, clients))
}
