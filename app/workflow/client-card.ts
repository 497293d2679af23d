import { id, put, text } from '../records/helpers.ts'
import * as emailAddress from '../shared/email-address.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, ClientContact, ClientSite } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { findClient } from './jobs.ts'

export const [MOST_CONTACTS, MOST_SITES] = [50, 100]

const find = (records: BusinessRecords, id: unknown) => {
  const client = findClient(records, id)
  if (!client) throw refusal('Client not found.')
  return client
}

/** Notes about a client, and the people who work there. */
export function saveDetails(records: BusinessRecords, { id: clientId, notes, contact }: Fields<'id' | 'notes' | 'contact'>) {
  const client = find(records, clientId)
  if (notes !== undefined) client.notes = text(notes)
  if (!contact) return
  const input = contact as Fields<keyof ClientContact | 'remove'>
  const contacts = client.contacts ?? []
  if (input.remove === true) {
    client.contacts = contacts.filter(({ id }) => id !== input.id)
    return
  }
  const saved: ClientContact = {
    id: text(input.id, 80) || id(),
    name: text(input.name, 150),
    role: text(input.role, 100),
    email: emailAddress.input(input.email, 'Enter a valid client email.'),
    phone: text(input.phone, 50),
  }
  if (!saved.name) throw refusal('Add a contact name.')
  put(contacts, saved)
  if (contacts.length > MOST_CONTACTS) throw refusal('Maximum 50 contacts.')
  client.contacts = contacts
}

/** Where work is done for a client. A job keeps its address when the site goes. */
export function saveSite(records: BusinessRecords, { id: clientId, site }: Fields<'id' | 'site'>) {
  const client = find(records, clientId)
  const input = (site ?? {}) as Fields<keyof ClientSite | 'remove'>
  const sites = client.sites ?? []
  if (input.remove === true) {
    client.sites = sites.filter(({ id }) => id !== input.id)
    return
  }
  const saved: ClientSite = {
    id: text(input.id, 80) || id(),
    name: text(input.name, 150),
    address: text(input.address, 1000),
    notes: text(input.notes, 1000),
  }
  if (!saved.name) throw refusal('Add a site name.')
  put(sites, saved)
  if (sites.length > MOST_SITES) throw refusal('Maximum 100 sites.')
  client.sites = sites
}
