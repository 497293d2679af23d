import type { Client } from '../shared/records.ts'
import { phoneKey } from '../shared/similar-client.ts'
import type { Text } from '../shared/texts/index.ts'
import { addressKey, companyNameLookupKey, emailKey, hasCompletePostalAddress, nameKey } from './customer-keys.ts'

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

/** Finds the clients that a row of a list already stands for. `add` makes one known for the rows that follow. */
export function matcher(clients: readonly Client[]) {
  const byEmail = new Map<string, Set<Client>>()
  const byPhone = new Map<string, Set<Client>>()
  const byName = new Map<string, Set<Client>>()
  const byContact = new Map<string, Set<Client>>()
  const put = (map: Map<string, Set<Client>>, key: string, client: Client) => {
    if (key) map.set(key, (map.get(key) ?? new Set()).add(client))
  }
  /** `known`: whose details these are, where they are newer than the client that is saved. */
  function add(client: Client, known = client) {
    put(byEmail, emailKey(client.email), known)
    put(byPhone, phoneKey(client.phone), known)
    for (const name of namesOf(client)) put(byName, name, known)
    for (const { email, phone } of client.contacts ?? []) {
      put(byContact, emailKey(email), known)
      put(byContact, phoneKey(phone), known)
    }
  }
  for (const client of clients) if (!client.deletedAt) add(client)

  /** `tellsMore`: the row is there to add to what is saved, so the only client of its name fits unless something contradicts. */
  function match(row: Person, tellsMore = false): Match {
    const [email, phone, address] = [emailKey(row.email), phoneKey(row.phone), addressKey(row.address)]
    const named = new Set([...namesOf(row)].flatMap(name => [...(byName.get(name) ?? [])]))
    const isThere = (client: Client) => addressKey(client.address) === address
    const found = new Set([
      ...(byEmail.get(email) ?? []),
      // A family or an office shares one telephone.
      ...[...(byPhone.get(phone) ?? [])].filter(client => named.has(client) || (address !== '' && isThere(client))),
    ])
    if (found.size === 0) for (const client of named) if (isThere(client)) found.add(client)
    const isOther = (own: string, given: string) => own !== '' && given !== '' && own !== given
    const hasOtherContacts = (client: Client) => isOther(emailKey(client.email), email) || isOther(phoneKey(client.phone), phone)
    // A name alone can't be another client than the only one of that name.
    if (found.size === 0 && named.size === 1 && (tellsMore || (!email && !phone && !address))) {
      for (const client of named) if (!hasOtherContacts(client) && !isOther(addressKey(client.address), address)) found.add(client)
    }

    const notes: Text[] = []
    const [client] = found
    if (client && found.size === 1) {
      const isVariant =
        named.has(client) && nameKey(client.name) !== nameKey(row.name) && isThere(client) && hasCompletePostalAddress(address)
      if (isVariant) notes.push('Company name differs only by Ltd or Limited. The full address is the same.')
      if (hasOtherContacts(client)) notes.push('The matching company has other contact details.')
    }
    if (found.size === 0) {
      if (byContact.has(email) || byContact.has(phone)) notes.push('These details match another client’s additional contact.')
      const postcode = postcodeOf(row)
      if (postcode && [...named].some(client => postcodeOf(client) === postcode)) notes.push('Same company name and postcode.')
    }
    return { clients: [...found], notes }
  }
  return { match, add }
}
