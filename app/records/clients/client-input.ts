import * as emailAddress from '../../shared/email-address.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { Client } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { decimal, id, text, ticked } from '../helpers.ts'
import { website } from '../company/website.ts'

/** The client form as a record. The caller keeps the number counter of a client that exists already. */
export function clientInput(input: Fields<keyof Client>): Client {
  const second = input.additionalAddress
  if (second !== undefined && (typeof second !== 'string' || second.length > 1000)) {
    throw refusal('Enter a second address of up to 1,000 characters.')
  }
  const client: Client = {
    id: text(input.id, 80) || id(),
    name: text(input.name, 150),
    address: text(input.address, 1000),
    ...(second !== undefined && { additionalAddress: text(second, 1000) }),
    email: emailAddress.input(input.email, 'Enter a valid client email.'),
    phone: text(input.phone, 50),
    ...(input.website !== undefined && { website: website(input.website) }),
    hourlyRate: decimal(input.hourlyRate || 0),
    active: ticked(input.active ?? true),
    inactiveReason: text(input.inactiveReason, 1000),
    type: input.type === 'business' ? 'business' : 'individual',
    series: text(input.series, 12)
      .replace(/[^a-z\d]/gi, '')
      .toUpperCase(),
    nextInvoice: 1,
  }
  if (!client.name) throw refusal('Add the client name.')
  return client
}
