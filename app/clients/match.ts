import type { Client } from '../shared/records.ts'
import { phoneKey } from '../shared/similar-client.ts'
import type { Text } from '../shared/texts/index.ts'
import { addressKey, addressWithoutPostcode, companyNameLookupKey, emailKey, hasCompletePostalAddress, nameKey } from './customer-keys.ts'

type Person = Pick<Client, 'name' | 'address' | 'email' | 'phone'> & Partial<Pick<Client, 'companyName' | 'postcode'>>

export interface Match {
  /** More than one client fits: only a person can tell. */
  clients: Client[]
  notes: Text[]
}

const lookup = (text: string | undefined) => companyNameLookupKey(nameKey(text))
const namesOf = ({ name, companyName }: Person) => new Set([lookup(name), lookup(companyName)].filter(Boolean))
const postcodeOf = ({ postcode, address }: Person) =>
  (postcode || /[a-z]{1,2}\d[a-z\d]?\s*\d[a-z]{2}\s*$/i.exec(address)?.[0] || '').replaceAll(/\s/g, '').toLowerCase()

const isOther = (own: string, given: string) => own !== '' && given !== '' && own !== given

/** No address or name has a line break by now. */
const NOWHERE = '\n'

/** Nobody has two mailboxes that differ in capitals only. */
const mailKey = (email: string) => emailKey(email).toLowerCase()
const detailsOf = (person: Person) =>
  [mailKey(person.email), phoneKey(person.phone), addressKey(person.address), postcodeOf(person)] as const

/** Finds the clients that a row of a list already stands for. `add` makes one known for the rows that follow. */
export function matcher(clients: readonly Client[]) {
  const byName = new Map<string, Set<Client>>()
  // A landlord's list may name thousands "The Occupier": whoever looks through all of one name never comes to an end. So two
  // details that count together are looked up together.
  const byDetails = new Map<string, Set<Client>>()
  const put = (map: Map<string, Set<Client>>, key: string, client: Client) => {
    const known = map.get(key)
    if (known) known.add(client)
    else map.set(key, new Set([client]))
  }
  const keyed = (kind: 'email' | 'contact' | 'phone' | 'address' | 'street' | 'nothing' | 'postcode', detail: string, beside = '') =>
    `${kind}\n${detail}\n${beside}`

  /** `known`: whose details these are, where they are newer than the client that is saved. */
  function add(client: Client, known = client) {
    const note = (...details: Parameters<typeof keyed>) => put(byDetails, keyed(...details), known)
    const [email, phone, address, postcode] = detailsOf(client)
    if (email) for (const beside of ['', address || NOWHERE, ...namesOf(client)]) note('email', email, beside)
    if (phone && address) note('phone', phone, address)
    for (const name of namesOf(client)) {
      put(byName, name, known)
      note('address', address, name)
      if (address) note('street', addressWithoutPostcode(address), name)
      if (!email && !phone && !address) note('nothing', '', name)
      if (phone) note('phone', phone, name)
      if (postcode) note('postcode', postcode, name)
    }
    for (const contact of client.contacts ?? []) {
      for (const detail of [mailKey(contact.email), phoneKey(contact.phone)]) if (detail) note('contact', detail)
    }
  }
  for (const client of clients) if (!client.deletedAt) add(client)
  const saved = new Set(clients)

  /** What rows have told of clients who were saved with less: the next John Smith may be another one. */
  const told = new Map<Client, Pick<Person, 'email' | 'phone' | 'address'>>()
  function isOtherThan(client: Client, row: Person): boolean {
    const known = detailsOf({ ...client, ...told.get(client) })
    return detailsOf(row).some((given, i) => isOther(known[i]!, given))
  }
  function tell(client: Client, { email, phone, address }: Person) {
    const known = told.get(client) ?? client
    told.set(client, { email: known.email || email, phone: known.phone || phone, address: known.address || address })
  }

  /** `tellsMore`: the row is there to add to what is saved, so the only client of its name fits unless something contradicts. */
  function match(row: Person, tellsMore = false): Match {
    const [email, phone, address, postcode] = detailsOf(row)
    const names = [...namesOf(row)]
    const all = (...details: Parameters<typeof keyed>) => [...(byDetails.get(keyed(...details)) ?? [])]
    const found = new Set([
      // An agent has one e-mail address for all the flats that they look after.
      ...(address ? [address, NOWHERE, ...names] : ['']).flatMap(beside => all('email', email, beside)),
      // A family or an office shares one telephone.
      ...[...names, address].flatMap(beside => all('phone', phone, beside)),
    ])
    if (found.size === 0) for (const name of names) for (const client of all('address', address, name)) found.add(client)
    // One of two lists may lack the postcode.
    if (found.size === 0 && addressWithoutPostcode(address)) {
      const there = names.flatMap(name => all('street', addressWithoutPostcode(address), name))
      for (const client of there) if (!postcode || !postcodeOf(client) || postcodeOf(client) === postcode) found.add(client)
    }
    const isThere = (client: Client) => addressKey(client.address) === address
    const hasOtherContacts = (client: Client) => isOther(mailKey(client.email), email) || isOther(phoneKey(client.phone), phone)
    // A name alone can't be another client than the only one of that name, whichever side has nothing more. Neither is a saved client
    // whom nothing contradicts: one side may have the e-mail address, and the other the street. But a firm has more than one contact.
    const isBare = names.some(name => byDetails.has(keyed('nothing', '', name)))
    if (found.size === 0) {
      const [only, another] = new Set(names.flatMap(name => [...(byName.get(name)?.values().take(2) ?? [])]))
      const isNamesake = (client: Client) => namesOf(client).has(lookup(row.name)) || names.includes(lookup(client.name))
      const isMeant = tellsMore || isBare || (!email && !phone && !address) || (only && saved.has(only) && isNamesake(only))
      if (only && !another && isMeant && !isOtherThan(only, row)) found.add(only)
    }

    const notes: Text[] = []
    const [client] = found
    if (client && found.size === 1) {
      tell(client, row)
      const isNamed = names.some(name => byName.get(name)?.has(client))
      const isVariant = isNamed && nameKey(client.name) !== nameKey(row.name) && isThere(client) && hasCompletePostalAddress(address)
      if (isVariant) notes.push('Company name differs only by Ltd or Limited. The full address is the same.')
      if (hasOtherContacts(client)) notes.push('The matching company has other contact details.')
    }
    if (found.size === 0) {
      if (all('contact', email).length > 0 || all('contact', phone).length > 0)
        notes.push('These details match another client’s additional contact.')
      if (names.some(name => byDetails.has(keyed('postcode', postcode, name)))) notes.push('Same company name and postcode.')
    }
    return { clients: [...found], notes }
  }
  return { match, add }
}
