import type { Client } from './records.ts'

type Entered = Partial<Pick<Client, 'id' | 'name' | 'email' | 'phone'>>
type Known = Entered & Partial<Pick<Client, 'companyName' | 'deletedAt'>> & { contacts?: readonly Pick<Client, 'email' | 'phone'>[] }

const plain = (text = '') => text.normalize('NFKC').trim().toLowerCase()

/** The digits of a phone number as they are dialled from abroad: 07700 900123, +44 7700 900123 and +44 (0)7700 900123 are one number. */
export function phoneKey(phone = ''): string {
  const digits = phone.replaceAll(/\D/g, '').replace(/^00/, '')
  const international = digits.replace(/^(?:44)?0(?=\d{10}$)/, '44')
  return international.length >= 7 ? international : ''
}

const nameKey = (name = '') =>
  plain(name)
    .replaceAll(/\s+/g, ' ')
    .replace(/ (?:ltd\.?|limited)$/, ' ltd')

/** A client that is probably the same as a new one: reached in the same way, or else called the same. */
export function findExistingClient<C extends Known>(clients: readonly C[], { id, name, email, phone }: Entered): C | undefined {
  const others = clients.filter(client => client.id !== id && !client.deletedAt)
  const [mail, number, called] = [plain(email), phoneKey(phone), nameKey(name)]
  const reached = ({ contacts = [], ...client }: Known) =>
    [client, ...contacts].some(({ email, phone }) => (mail && plain(email) === mail) || (number && phoneKey(phone) === number))
  return (
    others.find(reached) ??
    (called ? others.find(({ name, companyName }) => nameKey(name) === called || nameKey(companyName) === called) : undefined)
  )
}
