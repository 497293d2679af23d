import type { BusinessRecords } from '../shared/records.ts'
import { PLAIN_COLOR } from './documents/color.ts'

/** The records of a new business as they begin. `migrate` gives them everything else, so nobody uses them before it. */
export const initial = (): BusinessRecords =>
  ({
    version: 1,
    company: {
      name: '',
      address: '',
      email: '',
      phone: '',
      companyNumber: '',
      vatRegistered: false,
      vatNumber: '',
      bank: '',
      logo: '',
      color: PLAIN_COLOR,
      terms: 'Payment by bank transfer. Thank you for your business.',
      nextInvoice: 1,
      nextQuote: 1,
    },
    clients: [],
    services: [],
    documents: [],
    recurring: [],
    expenses: [],
    activity: [],
    mode: 'easy',
    language: 'en',
    lockMinutes: 15,
    smtp: { host: '', port: 465, user: '', password: '', from: '', secure: true },
  }) satisfies Partial<BusinessRecords> as unknown as BusinessRecords
