import { html, type Markup, nothing } from '../../shared/markup.ts'
import type { Fields, FormInput } from '../../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, Company, PaymentOption } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { append as audit } from '../activity/chain.ts'
import { id, put, text, ticked } from '../helpers.ts'
import { applying } from '../rules.ts'

const MOST = 30
const LEGACY = 'legacy-bank'
const TYPES: readonly PaymentOption['type'][] = ['bank', 'cash', 'card', 'other']
const SORT_CODE = /^\d\d[- ]?\d\d[- ]?\d\d$/
const ACCOUNT_NUMBER = /^\d{8}$/

/** Payment details used to be one free text. It becomes the first option, once: who deletes that option is rid of it. */
export function migrate(records: BusinessRecords): BusinessRecords {
  const { company } = records
  const options = (company.paymentMethods ??= [])
  if (company.paymentMethodsMigrated !== true && !options.length && company.bank) {
    const numbers = { accountName: '', accountNumber: '', sortCode: '', bankName: '' }
    options.push({ id: LEGACY, label: 'Bank transfer', type: 'bank', text: company.bank, ...numbers })
    company.defaultPaymentMethodId = LEGACY
  }
  company.defaultPaymentMethodId ??= ''
  company.paymentMethodsMigrated = true
  for (const worker of records.workers) worker.engagement ??= 'permanent'
  return records
}

/** The company form still has the free text: the option that was made of it follows. */
export function followBankText(company: Company, earlier: string) {
  if (company.bank === earlier) return
  const options = company.paymentMethods ?? []
  const legacy = options.find(option => option.id === LEGACY)
  if (company.bank && !options.length) company.paymentMethodsMigrated = false
  else if (legacy) legacy.text = company.bank
}

/** The rules of one option. */
export function paymentInput(input: FormInput, stored?: Pick<PaymentOption, 'id'>): PaymentOption {
  const option: PaymentOption = {
    id: stored?.id ?? id(),
    label: text(input['label'], 100),
    type: TYPES.find(type => type === input['type']) ?? 'other',
    text: text(input['text'], 3000),
    accountName: text(input['accountName'], 150),
    bankName: text(input['bankName'], 150),
    accountNumber: text(input['accountNumber'], 40),
    sortCode: text(input['sortCode'], 20),
  }
  if (!option.label) throw refusal('Name this payment option.')
  if (option.type === 'bank') {
    if (option.sortCode && !SORT_CODE.test(option.sortCode)) {
      throw refusal('Use a 6-digit UK sort code. For international details use Other with instructions.')
    }
    if (option.accountNumber && !ACCOUNT_NUMBER.test(option.accountNumber)) {
      throw refusal('Use an 8-digit UK account number. For international details use Other with instructions.')
    }
  }
  return option
}

/**
 * The copy that a document keeps, so that later changes of an option never reach it: null where the user chose none,
 * undefined where nobody chose and the business has no default. An option that is gone goes on in the document that has it.
 */
export function paymentSnapshot(
  { paymentMethods = [], defaultPaymentMethodId }: Pick<Company, 'paymentMethods' | 'defaultPaymentMethodId'>,
  input: { paymentMethodId?: unknown },
  kept?: PaymentOption | null,
): PaymentOption | null | undefined {
  const chosen = input.paymentMethodId !== undefined
  const wanted = chosen ? text(input.paymentMethodId, 80) : defaultPaymentMethodId
  if (!wanted) return chosen ? null : undefined
  const option = paymentMethods.find(({ id }) => id === wanted) ?? (kept?.id === wanted ? kept : undefined)
  if (!option) throw refusal('Choose an existing payment option.')
  return structuredClone(option)
}

/** How to pay, as customers read it on a document. */
export function paymentHTML({ paymentInstructions: option, company }: Pick<BusinessDocument, 'paymentInstructions' | 'company'>): Markup {
  if (option === null) return nothing
  if (!option) return company.bank ? html`<p>${company.bank}</p>` : nothing
  const numbers = [
    ['Account name', option.accountName],
    ['Bank', option.bankName],
    ['Sort code', option.sortCode],
    ['Account number', option.accountNumber],
  ] as const
  const lines = [
    ...(option.type === 'bank' ? numbers.filter(([, value]) => value).map(([caption, value]) => `${caption}: ${value}`) : []),
    ...(option.text ? [option.text] : []),
  ]
  return html`<p><strong>${option.label}</strong>${lines.map(line => html`<br>${line}`)}</p>`
}

export function validate({ company, documents }: BusinessRecords) {
  const options = company.paymentMethods ?? []
  if (!Array.isArray(options) || options.length > MOST) throw refusal('Invalid saved payment options.')
  const ids = new Set<string>()
  for (const option of options) {
    if (!text(option?.id) || ids.has(option.id)) throw refusal('Invalid payment option identifier.')
    ids.add(option.id)
    paymentInput({ ...option }, option)
  }
  for (const { paymentInstructions } of documents) if (paymentInstructions) paymentInput({ ...paymentInstructions }, paymentInstructions)
}

export const apply = applying({
  'payment-method-save': saveOption,
  'payment-method-default': setDefault,
  'payment-method-delete': deleteOption,
})

function saveOption(records: BusinessRecords, input: FormInput) {
  const { company } = records
  const options = (company.paymentMethods ??= [])
  const stored = options.find(option => option.id === input['id'])
  const option = paymentInput(input, stored)
  if (!stored && options.length >= MOST) throw refusal('Maximum 30 saved payment options.')
  put(options, { ...stored, ...option })
  if (ticked(input['default']) || options.length === 1) company.defaultPaymentMethodId = option.id
  audit(records, 'Saved payment option')
}

function setDefault(records: BusinessRecords, { id }: Fields<'id'>) {
  const { company } = records
  const option = company.paymentMethods?.find(option => option.id === id)
  if (!option) throw refusal('Payment option not found.')
  company.defaultPaymentMethodId = option.id
  audit(records, 'Changed default payment option')
}

function deleteOption(records: BusinessRecords, { id, confirm }: Fields<'id' | 'confirm'>) {
  if (confirm !== true) throw refusal('Confirm removal.')
  const { company } = records
  const removed = company.paymentMethods?.find(option => option.id === id)
  company.paymentMethods = (company.paymentMethods ?? []).filter(option => option !== removed)
  if (removed && removed.id === company.defaultPaymentMethodId) company.defaultPaymentMethodId = company.paymentMethods[0]?.id ?? ''
  audit(records, 'Removed payment option; invoice snapshots retained')
}
