import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { DocumentPreview, PreviewField } from '../shared/document-preview.ts'
import type { ClientMatch } from '../shared/old-invoices.ts'
import type { Client } from '../shared/records.ts'
import { addSuggestions, type CustomerRow } from './customer-match.ts'

const client = (id: string, name: string, address: string, more: Partial<Client> = {}) =>
  ({ id, name, address, email: '', active: true, ...more }) as Client

const field = (value = ''): PreviewField =>
  value ? { status: 'suggested', value, evidence: [] } : { status: 'missing', value: null, evidence: [] }

/** Whom a printed invoice means among these clients; `?` for a person to choose, nothing where nobody is called so. */
function invoice(clients: Client[], customer: string, address = '', email = '') {
  const fields = { customer: field(customer), customerAddress: field(address), customerEmail: field(email) }
  const preview = { format: 'pdf', warnings: [], fields } as unknown as DocumentPreview & { clientMatch?: ClientMatch }
  addSuggestions(preview, clients)
  const { clientMatch: match } = preview
  return match && (match.status === 'suggested' ? match.id : '?')
}

const HIGH_STREET = '1 High Street, Leeds, LS1 1AA'

test('an invoice is given to a client only where name and place leave no doubt', () => {
  const acme = client('acme', 'Acme Limited', '1 High Street Leeds LS1 1AA West Yorkshire')
  const alex = client('alex', 'Alex Green Limited', HIGH_STREET, { firstName: 'Alex', lastName: 'Green' })
  const jane = client('jane', 'Jane Moor', HIGH_STREET, { email: 'jane@Example.com' })
  const office = { contacts: [{ id: 'c', name: 'Accounts', email: 'jane@example.com', phone: '' }] } as unknown as Partial<Client>
  const cases: [why: string, found: string | undefined, ...Parameters<typeof invoice>][] = [
    ['the other of Ltd and Limited', 'acme', [acme], 'Acme Ltd', HIGH_STREET],
    ['a county that was cut off', 'acme', [acme], 'Acme Ltd', `${HIGH_STREET} West Yorks`],
    ['another county', '?', [acme], 'Acme Ltd', `${HIGH_STREET} Devon`],
    ['a person and a company', '?', [alex], 'Alex Green Ltd', HIGH_STREET],
    ['the same name elsewhere', '?', [jane], 'Jane Moor', '9 Mill Lane, York, YO1 7AB'],
    ['no postcode printed', 'jane', [jane], 'Jane Moor', '1 High Street, Leeds'],
    ['two of them there', '?', [jane, { ...jane, id: 'twin' }], 'Jane Moor', HIGH_STREET],
    ['only the e-mail', 'jane', [jane], 'Jane Moor', '', 'jane@example.com'],
    ['an e-mail that others use too', '?', [jane, client('b', 'Other', 'Hull', office)], 'Jane Moor', '', 'jane@example.com'],
    [
      'somebody else’s e-mail',
      '?',
      [jane, client('b', 'Other', 'Hull', { email: 'x@example.com' })],
      'Jane Moor',
      HIGH_STREET,
      'x@example.com',
    ],
    ['deleted', '?', [{ ...jane, deletedAt: 'x' }], 'Jane Moor', HIGH_STREET],
    ['nobody', undefined, [jane], 'John Moor', HIGH_STREET],
  ]
  for (const [why, found, ...given] of cases) assert.equal(invoice(...given), found, why)
})

test('a row of a list needs the very name and address', () => {
  const clients = [client('acme', 'Acme Ltd', '1 High Street Leeds LS11AA'), client('wren', 'Wren Limited', HIGH_STREET)]
  const row = (customer: string, review: string[] = []): CustomerRow => ({ invoice: { customer, address: HIGH_STREET }, review })
  const rows = [row('ACME  ltd'), row('Wren Ltd'), row('Finch'), row('Acme Ltd', ['row-layout'])]
  addSuggestions({ rows }, clients)
  assert.deepEqual(
    rows.map(({ clientMatch }) => clientMatch?.status),
    ['suggested', 'review', undefined, undefined],
  )
})
