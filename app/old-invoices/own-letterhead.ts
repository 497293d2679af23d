// Whether the open business wrote an invoice, by what is printed on it. Suppliers print our name and address, too, and not always with
// a label, so these alone prove nothing.
import { bankNumbers, contactsIn } from '../recognition/letterhead.ts'
import type { Letterhead, PreviewFields } from '../shared/document-preview.ts'
import type { Company } from '../shared/records.ts'
import { knownCustomerName } from './customer-match.ts'

const vatNumberOf = ({ vatNumber }: Company) => /\d{9}/.exec(vatNumber.replaceAll(/\W/g, ''))?.[0]

const accountsOf = ({ bank, paymentMethods = [] }: Company) =>
  [bank, ...paymentMethods.map(({ sortCode, accountNumber, text }) => [sortCode, accountNumber, text].join('\n'))]
    .map(bankNumbers)
    .filter(({ sortCodes, accounts }) => sortCodes.length > 0 && accounts.length > 0)

const hasOwnAccount = (printed: Letterhead, company: Company) =>
  accountsOf(company).some(
    ({ sortCodes, accounts }) =>
      sortCodes.some(code => printed.sortCodes.includes(code)) && accounts.some(account => printed.accounts.includes(account)),
  )

const POSTCODE = /[a-z]{1,2}\d[a-z\d]?\s*\d[a-z]{2}\b/gi
/** One of us, whom a supplier took for the customer. */
const isAtOurs = (address: string | null, company: Company) => {
  const own = company.address.match(POSTCODE)?.at(-1)?.replaceAll(/\s/g, '').toLowerCase()
  return own !== undefined && (address ?? '').replaceAll(/\s/g, '').toLowerCase().includes(own)
}

/**
 * Without a seller's name: it is for somebody else, and the money comes to our account, or the only VAT number on it is ours. Under a logo
 * our name may stand nowhere: then both are.
 */
export function hasOwnLetterhead(
  { supplier, customer, customerAddress, vatPence }: PreviewFields,
  printed: Letterhead | undefined,
  company: Company,
): boolean {
  if (!printed || supplier.status !== 'missing' || customer.value === null || isAtOurs(customerAddress.value, company)) return false
  const [vatNumber, another] = printed.vatNumbers
  const isOurVat = Boolean(vatPence.value) && !another && vatNumber === (vatNumberOf(company) ?? '')
  const isOurAccount = hasOwnAccount(printed, company)
  const isNamed = printed.names.some(name => knownCustomerName({ name: company.name }, name))
  return isNamed ? isOurVat || isOurAccount : isOurVat && isOurAccount
}

/**
 * Under a logo, which has no text, the address that an invoice was sent to looks like the seller's. Then the VAT number is another
 * one, or the account is, and nothing else on it is ours: an old account alone would have our telephone or e-mail beside it.
 */
export function isOthersPaper(printed: Letterhead | undefined, company: Company): boolean {
  if (!printed) return false
  const vatNumber = vatNumberOf(company)
  if (vatNumber && printed.vatNumbers.length > 0) return !printed.vatNumbers.includes(vatNumber)
  const contacts = contactsIn(`${company.email}\n${company.phone}`)
  const isPaidElsewhere =
    accountsOf(company).length > 0 && printed.sortCodes.length > 0 && printed.accounts.length > 0 && !hasOwnAccount(printed, company)
  return isPaidElsewhere && contacts.length > 0 && !contacts.some(contact => printed.contacts.includes(contact))
}
