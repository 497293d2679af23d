import type { BankFile, Suggestion } from '../../shared/bank-import.ts'
import type { BankTransaction } from '../../shared/records.ts'
import type { PublicState, VisibleRecords } from '../../shared/state.ts'
import type { Answers } from '../desktop.fake.ts'

const line = (id: string, date: string, amount: number, description: string, reference = ''): BankTransaction => ({
  id,
  date,
  accountId: 'business',
  amount,
  description,
  reference,
  sources: [{ sessionId: 'october' }],
})

const transactions = [
  line('harbour', '2026-10-13', 184200, 'HARBOUR & VALE PROPERTY LTD', 'INV-00131'),
  line('tom', '2026-10-12', 18000, 'T RIDLEY', 'Hedge'),
  line('timber', '2026-10-09', -61135, 'NORTHERN TIMBER'),
  line('entered', '2026-08-02', 120000, 'HARBOUR VALE'),
  line('interest', '2026-10-08', 120, 'INTEREST PAID'),
  line('fuel', '2026-10-07', -4210, 'CITY FUEL 4417'),
  line('fuel again', '2026-10-07', -4210, 'CARD PAYMENT TO CITY FUEL'),
  line('ewa', '2026-09-30', 9600, 'E KOWALCZYK-THOMPSON', 'INV-00129'),
]

/** A business account with one statement: payments that match, that need a look, and one that is done. */
export const bankRecords = (): Partial<VisibleRecords> => ({
  bankAccounts: [{ id: 'business', name: 'Current account 4417', last4: '4417', currency: 'GBP', active: true }],
  bankTransactions: transactions,
  bankSessions: [
    {
      id: 'october',
      accountId: 'business',
      fileName: 'Statement.csv',
      from: '2026-08-02',
      to: '2026-10-13',
      totals: { in: 331920, out: 69555, count: 8 },
      rows: transactions.map(({ id }) => ({ transactionId: id, status: 'new' })),
    },
  ],
  bankActions: [
    { id: 'paid', kind: 'invoice', transactionId: 'ewa', sessionId: 'october', invoiceId: 'INV-00129', amount: 9600, state: 'applied' },
  ],
  bankRules: [{ id: 'interest', contains: 'INTEREST', direction: 'in', kind: 'income', active: true }],
})

const card: BankFile = {
  name: 'Card.csv',
  format: 'CSV',
  sheets: [],
  sheet: '',
  headerRow: 1,
  headers: ['When', 'Merchant', 'Paid £'],
  columns: ['date', 'description', 'amount'],
  samples: [
    ['01/10/2026', 'CITY FUEL', '42.10'],
    ['02/10/2026', 'NORTHERN TIMBER', '611.35'],
  ],
  turned: false,
  accounts: [],
  account: '',
  orders: [],
  last4: '',
  questions: ['signs'],
  rows: 2,
  invalid: 0,
  ignored: 1,
  warnings: ['Running balance does not match in row 7.'],
  nonSterling: false,
}

export function bankAnswers(state: () => PublicState): Answers {
  const suggestion = (number: string, score: number, strong: boolean, existing = 0): Suggestion[] => {
    const document = state().data.documents.find(document => document.number === number)
    if (!document) return []
    const { id, clientId, client } = document
    return [{ id, clientId, number, name: client.name, historical: false, score, strong, existing }]
  }
  return {
    'bank-file-open': () => ({ files: [card] }),
    'bank-layout-set': ({ turned = false }) => ({ files: [{ ...card, turned, questions: [] }] }),
    'bank-import-preview': () => ({
      rows: [
        {
          date: '',
          amount: 0,
          description: 'CITY PARKING',
          reference: '',
          status: 'invalid',
          reviewRequired: false,
          error: 'The date is missing or unclear.',
          sourceRow: 9,
        },
        {
          date: '2026-10-02',
          amount: -61135,
          description: 'NORTHERN TIMBER',
          reference: '',
          status: 'new',
          reviewRequired: true,
          sourceRow: 3,
        },
        {
          date: '2026-10-01',
          amount: -4210,
          description: 'CITY FUEL',
          reference: '',
          status: 'duplicate',
          reviewRequired: false,
          sourceRow: 2,
        },
      ],
      counts: { new: 1, duplicate: 1, invalid: 1 },
      from: '2026-10-01',
      to: '2026-10-02',
      totals: { in: 0, out: 61135 },
      fingerprint: '',
    }),
    'bank-import-confirm': () => ({ sessionId: 'october', state: state() }),
    'bank-import-clear': () => true,
    'bank-import-review': () => [
      { transactionId: 'harbour', suggestions: suggestion('INV-00131', 100, true) },
      { transactionId: 'tom', suggestions: suggestion('INV-00127', 20, false) },
      { transactionId: 'entered', suggestions: suggestion('INV-00126', 15, false, 1) },
      { transactionId: 'timber', suggestions: [] },
      { transactionId: 'interest', suggestions: [], ruleId: 'interest' },
      { transactionId: 'fuel', suggestions: [], similar: 'fuel again' },
      { transactionId: 'fuel again', suggestions: [], similar: 'fuel' },
    ],
  }
}
