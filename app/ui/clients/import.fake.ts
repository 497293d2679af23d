import type { ClientFile, ClientPreviewRow, ImportDetail, ImportSummary } from '../../shared/client-import.ts'
import type { Client } from '../../shared/records.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Answers } from '../desktop.fake.ts'

const rows: ClientPreviewRow[] = [
  {
    row: 14,
    name: 'Gareth Price',
    address: '22 Park Row, Cardiff CF10\u00a01EP',
    email: 'gareth.price@',
    phone: '029 2018 0114',
    status: 'invalid',
    notes: [],
    error: 'Enter one valid plain email address, for example name@example.com, without comments, names or routing syntax.',
  },
  {
    row: 31,
    name: '',
    address: '7 The Green, York YO1\u00a07HH',
    email: 'accounts@greenyard.example',
    phone: '',
    status: 'invalid',
    notes: [],
    error: 'Add the client name.',
  },
  {
    row: 2,
    name: 'Amelia Harper',
    address: '4 Mill Lane, Leeds LS1\u00a04AP',
    email: 'amelia@post.example',
    phone: '0113 496 0101',
    status: 'add',
    notes: [],
  },
  {
    row: 3,
    name: 'Patel Lettings Ltd',
    address: '118 Station Road, Bristol BS1\u00a05TR',
    email: 'office@patel.example',
    phone: '0117 496 0230',
    status: 'skip',
    notes: ['Company name differs only by Ltd or Limited. The full address is the same.'],
  },
]

const file: ClientFile = {
  name: 'Customers 2026.xlsx',
  format: 'XLSX',
  sheet: 'Customers',
  sheets: ['Customers', 'Old ones'],
  delimiter: '',
  encoding: '',
  headerRow: 1,
  headers: ['Customer / firm', 'Street', 'Town', 'Post code', 'E-mail', 'Mobile', 'Ref'],
  samples: [['Amelia Harper'], ['4 Mill Lane'], ['Leeds'], ['LS1 4AP'], ['amelia@post.example'], ['0113 496 0101'], ['A-12', 'A-13']],
  count: 250,
  columns: ['name', 'address', 'address', 'postcode', 'email', 'phone', ''],
  unrecognised: ['Ref'],
  remembered: false,
}

const batch: ImportSummary = {
  id: 'first',
  at: '2026-10-14T09:00:00.000Z',
  fileName: 'Customers 2026.xlsx',
  added: 3,
  updated: 1,
  skipped: 17,
  notImported: 2,
  status: 'active',
}

/** A list of 250 clients that was chosen, what comes of it, and earlier ones. */
export function clientListAnswers(state: () => PublicState): Answers {
  const clients = () => state().data.clients
  const detail = (): ImportDetail => ({
    ...batch,
    clients: clients().map(({ id, name }, i) => ({ clientId: id, name, type: i === 0 ? 'update' : 'add', undone: false })),
  })
  return {
    'client-file-open': () => file,
    'client-file-layout': () => file,
    'client-import-preview': () => ({
      counts: { total: 250, add: 231, update: 0, skip: 17, invalid: 2, none: 0 },
      rows,
      attention: [],
      fingerprint: '',
    }),
    'client-import-clear': () => true,
    'client-import-confirm': () => ({ batchId: batch.id, added: 231, updated: 0, skipped: 17, notImported: 2, state: state() }),
    'client-import-history': ({ id }) => (id ? detail() : [batch, { ...batch, id: 'second', status: 'partial' }]),
    'client-import-undo-preview': ({ id }) => ({
      id,
      eligible: clients().length - 1,
      protected: 1,
      fingerprint: '',
      items: detail().clients.map((client, i) =>
        i === 1 ? { ...client, eligible: false, reason: 'Has linked records' } : { ...client, eligible: true },
      ),
    }),
    'client-import-undo': () => ({ removed: 3, restored: 1, kept: 1, state: state() }),
    'client-example-save': () => true,
    'client-bulk-preview': (ids, action = 'delete') => ({
      action,
      eligible: ids.length - 1,
      protected: 1,
      fingerprint: '',
      items: ids.map((id, i) => ({
        id,
        name: (clients().find(client => client.id === id) as Client).name,
        invoiceCount: i === 0 ? 3 : 0,
        references: i === 0 ? ['Invoices / quotes', 'Bank records'] : [],
      })),
    }),
    'client-bulk-commit': ({ ids }) => ({ changed: ids.length, state: state() }),
    'clients-export': () => 5,
    'setup-export': () => true,
    'setup-open': () => ({
      company: 'Rowan Garden Care',
      businessType: 'sole',
      vatRegistered: false,
      clients: 12,
      services: 4,
      conflicts: 2,
      categories: ['company', 'preferences', 'services', 'clients'],
      historyIncluded: false,
    }),
    'setup-apply': () => ({ clients: 10, services: 4, state: state() }),
  }
}
