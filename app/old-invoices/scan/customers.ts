// Whose invoice is it, where the review can't tell by itself: new customers, and those that somebody has to choose.
import type { CustomerDetail, NewCustomer } from '../../shared/folder-import.ts'
import {
  addressKey,
  completePostalAddress,
  emailKey,
  nameKey,
  type PostalAddress,
  postcodeKey,
  samePostalAddress,
} from '../../clients/customer-keys.ts'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import { isOffice } from '../../shared/office.ts'
import type { Client } from '../../shared/records.ts'
import {
  addressesOf,
  indexCustomerNames,
  invoiceCustomerMatch,
  isCurrent,
  knownCustomerName,
  lookupKey,
  type NameIndex,
} from '../customer-match.ts'

/** What the record of a client holds. */
export const LONGEST = { name: 150, address: 1000, email: 254 } as const

type Printed = Pick<DocumentPreview, 'format' | 'fields'>

/** Finds the clients that use an address, themselves or by a contact, without asking each of them for every invoice. */
export function indexEmails(clients: readonly Client[]): (address: unknown) => readonly Client[] {
  const index = new Map<string, Set<Client>>()
  for (const client of clients) {
    for (const address of [client.email, ...(client.contacts ?? []).map(({ email }) => email)]) {
      const key = emailKey(address)
      if (key) index.set(key, (index.get(key) ?? new Set()).add(client))
    }
  }
  return address => [...(index.get(emailKey(address)) ?? [])]
}

/** The clients as a review of many invoices asks for them. */
interface ClientIndex {
  byName: NameIndex
  byEmail: (address: unknown) => readonly Client[]
}

export const indexClients = (clients: readonly Client[]): ClientIndex => ({
  byName: indexCustomerNames(clients),
  byEmail: indexEmails(clients),
})

/**
 * The customer of an invoice, where nobody is known by that name or address. With an `index` many invoices are saved without a look
 * at each, so their customers must be told by more than a name.
 */
export function newCustomer(preview: DocumentPreview, clients: readonly Client[], index?: ClientIndex): NewCustomer | null {
  const { documentType, warnings, fields } = preview
  if (documentType !== 'invoice' || warnings.includes('check_document_identity')) return null
  const name = fields.customer.value ?? ''
  const address = fields.customerAddress.value ?? ''
  const email = fields.customerEmail.value ?? ''
  if (!name || isOffice(name) || name.length > LONGEST.name || address.length > LONGEST.address) return null
  if (index) {
    const isUnclear = fields.customerAddress.status === 'ambiguous' || fields.customerEmail.status === 'ambiguous'
    if (isUnclear || (!address && !email) || index.byName.has(lookupKey(name)) || index.byEmail(email).length > 0) return null
  } else {
    const key = emailKey(email)
    if (clients.some(client => knownCustomerName(client, name) || (key && emailKey(client.email) === key))) return null
  }
  return { name, address, ...(email && { email }) }
}

/** Whether a printed e-mail speaks against a client: they have another one, or somebody else uses it. */
function emailDiffers(client: Client | undefined, key: string, byEmail: ClientIndex['byEmail']): boolean {
  const own = emailKey(client?.email)
  return key !== '' && ((own !== '' && own !== key) || byEmail(key).some(other => other !== client && isCurrent(other)))
}

const addressDiffers = (client: Client, key: string) => {
  const own = addressesOf(client)
  return key !== '' && own.length > 0 && !own.includes(key)
}

/** The clients of that name, among whom somebody may choose. */
export function customerOptions(preview: Printed, named: readonly Client[], { byEmail }: ClientIndex): readonly Client[] {
  const matching = named.filter(client => invoiceCustomerMatch(preview, [client], [client]))
  const [single, ...others] = named
  if (matching.length > 0 || !single || others.length > 0) return matching
  const { customerAddress, customerEmail } = preview.fields
  const isOther = emailDiffers(single, emailKey(customerEmail.value), byEmail) || addressDiffers(single, addressKey(customerAddress.value))
  return isOther ? [] : [single]
}

/** What to ask about the customer. `named`: the active clients of that name. */
export function customerReviewDetail({ fields }: Printed, named: readonly Client[], { byEmail }: ClientIndex): CustomerDetail {
  const { customerAddress, customerEmail } = fields
  if (customerAddress.status === 'ambiguous') return 'customerReviewAddressUnclear'
  if (customerEmail.status === 'ambiguous') return 'customerReviewEmailUnclear'
  if (named.length > 1) return 'customerReviewMultipleCards'
  if (!customerAddress.value && !customerEmail.value) return 'customerReviewMissingDetails'
  const [client] = named
  if (emailDiffers(client, emailKey(customerEmail.value), byEmail)) return 'customerReviewEmailDiffers'
  if (client && addressDiffers(client, addressKey(customerAddress.value))) return 'customerReviewAddressDiffers'
  return 'customerReviewChooseCard'
}

interface Remembered {
  customer: NewCustomer
  name: string
  address: string
  email: string
  postal: PostalAddress | undefined
}

function remember(customer: NewCustomer): Remembered {
  const address = addressKey(customer.address)
  return { customer, name: nameKey(customer.name), address, email: emailKey(customer.email), postal: completePostalAddress(address) }
}

/** Whether two invoices may be for one new customer. Without a number in the street, the whole address has to be the same. */
function agree(one: Remembered, other: Remembered): boolean {
  const isSameAddress = one.address === other.address && one.name === other.name
  if (one.email === other.email && isSameAddress) return true
  const isOpen = one.email === other.email || !one.email || !other.email
  return isOpen && (samePostalAddress(one.postal, other.postal) || (isSameAddress && postcodeKey(one.address) !== ''))
}

/** Takes over what only the other invoice says. */
function complete(first: Remembered, next: Remembered): void {
  if (next.postal?.county && !first.postal?.county) first.postal = next.postal
  if (first.email || !next.email) return
  first.email = next.email
  first.customer = { ...first.customer, email: next.customer.email ?? '' }
}

/**
 * The rows whose new customers don't contradict each other. All invoices of one customer get the same details, so that they find the
 * client that the first of them makes.
 */
export function withoutConflicts<R extends { values: { clientId: string; customer: NewCustomer | null } }>(rows: readonly R[]): R[] {
  const customers = new Map<string, Remembered>()
  const byEmail = new Map<string, string>()
  const conflicting = new Set<string>()
  for (const { values } of rows) {
    if (values.clientId || !values.customer) continue
    const key = lookupKey(values.customer.name)
    const next = remember(values.customer)
    const first = customers.get(key)
    if (!first) customers.set(key, next)
    else if (agree(first, next)) complete(first, next)
    else conflicting.add(key)
    if (next.email) {
      if ((byEmail.get(next.email) ?? key) !== key) conflicting.add(next.email)
      byEmail.set(next.email, key)
    }
  }
  return rows.flatMap(row => {
    const { clientId, customer } = row.values
    if (clientId || !customer) return [row]
    const key = lookupKey(customer.name)
    const first = customers.get(key)
    if (!first || conflicting.has(key) || conflicting.has(first.email)) return []
    return [{ ...row, values: { ...row.values, customer: first.customer } }]
  })
}

/** Whether a client lives at that very address. */
export const isAt = (client: Client, postal: PostalAddress): boolean =>
  addressesOf(client).some(address => samePostalAddress(completePostalAddress(address), postal))
