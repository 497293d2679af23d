// What invoices call their parts, once for all who read them. Every label stands at the start of its line.
import { valid } from '../shared/email-address.ts'
import type { RecognisedLine } from '../shared/document-preview.ts'
import { date, type LabelRule, ukDate } from './readings.ts'

/** A text on one line, with single spaces. */
export const layoutText = (text: string): string => text.trim().replaceAll(/\s+/g, ' ')

// ---- Values

const NUMBER = /^[a-z\d][a-z\d/-]{0,47}$/i
/** What stands beside the number of an invoice and is none: a date, a telephone, a VAT number. A number has a digit. */
const NO_NUMBER =
  /^(?:\D*|\d{1,2}([-/])\d{1,2}\1(?:\d\d|\d{4})|\d{4}-\d\d-\d\d|\d{1,2}-[a-z]{3,9}-\d{2,4}|0[1-37-9]\d{8,9}|GB\d{9}(?:\d{3})?|[a-z]{1,2}\d[a-z\d]?\d[a-z]{2})$/i
export const invoiceNumber = (text: string): string | null => (NUMBER.test(text) && !NO_NUMBER.test(text) ? text : null)

export const contactText = (text: string): string | null => (text.length > 0 && text.length <= 240 && !text.includes(':') ? text : null)

/** "Total Fitness Ltd" is a name, whatever it begins with. "Deliver to Wren Ltd" isn't only one. */
export const isCompany = (text: string): boolean => /^(?!.* to ).*\p{L} (?:ltd|limited|llp|plc|cic|inc|llc)\.?$/iu.test(text)

/** The number by which the seller knows a customer is not the customer's name. */
const CUSTOMER_CODE = /^(?:\S*\d\S*\d\S*|\d{3,}\b.*)$/
/** Neither is what stands in the next column, nor the second line of a label such as "Customer details". */
const NEXT_COLUMN =
  /^(?:(?:(?:tax |VAT )?invoice|date|due|ship(?:ped)? to|deliver(?:y|ed)?|order|account|page|total|description)\b|(?:details|name|address)$)/i
/** A name that goes on with an address, a telephone, a code or a date isn't only a name. */
const MORE_THAN_NAME = /@|,\s.*\d|\d{5}|\([a-z]*\d+\)$|\d[-/.]\d{1,2}[-/.]\d{2,4}$|\d(?:st|nd|rd|th)? [a-z]{3,9} \d{4}$/i
/** A person or a department beside the company's name: which of them is the customer? */
export const isContact = (text: string): boolean => /^(?:attn|attention|fao|for the attention of|c\/o)\b/i.test(text)
const companyName = (text: string) => (text.length <= 240 && !MORE_THAN_NAME.test(text) ? contactText(text) : null)
const customerName = (text: string) =>
  text.length > 120 || CUSTOMER_CODE.test(text) || isContact(text) || (NEXT_COLUMN.test(text) && !isCompany(text))
    ? null
    : companyName(text)

const NO_ADDRESS = /^(?:same as\b.*|not (?:listed|given|provided)|unknown|none|n\/a|na|[-–—]+|\+?[\d ().-]+)$/i
export const buyerAddress = (text: string): string | null => (/@|,$/.test(text) || NO_ADDRESS.test(text) ? null : contactText(text))

const mailbox = (text: string) => (valid(text) ? text : null)

// ---- Labels with their values

const COLON = '\\s*:\\s*'
const SPACE = `(?:${COLON}|\\s+)`
const BILL_TO = 'bill(?:ed)?[ -]to'
const BUYER = `(?:(?:buyer|customer|client)(?:['’]s)?|${BILL_TO})`

const REFERENCE = `invoice(?:\\s+(?:number|no\\.?)${SPACE}|\\s*#\\s*:?\\s*)`
const ISSUED = `(?:invoice\\s+date|date\\s+of\\s+issue|issued\\s+on)${SPACE}`
/** "Payment due within 14 days" names no day, and neither does "Pay by bank transfer". */
const TERMS =
  '\\s*(?:strictly\\s+)?(?:(?:with)?in\\b|\\d+\\s+(?:working\\s+|calendar\\s+)?days\\b|immediately\\b|on\\s+completion\\b|net\\b|end\\s+of\\b|(?:(?:credit|debit)\\s+)?card\\b|bank\\b|bacs\\b|cash\\b|cheque\\b|direct\\b|standing\\b|transfer\\b|phone\\b|post\\b)'
const DUE = `(?:due\\s+date|payment\\s+due(?:\\s+(?:date|by|on))?|pay\\s+by)${SPACE}(?!${TERMS})`
const CUSTOMER = `(?:${BILL_TO}|customer|buyer|client)(?:\\s+name)?${COLON}`
const ADDRESS = `${BUYER}\\s+(?:(?:billing|postal)\\s+)?address${COLON}`
const EMAIL = `${BUYER}\\s+e[- ]?mail(?:\\s+address)?${COLON}`
const OTHER_DATE = `(?:payment\\s+date|date\\s+paid|paid\\s+on|supply\\s+date|date\\s+of\\s+supply|service\\s+date|date\\s+of\\s+service|work\\s+date|tax\\s+point)${SPACE}`

export const rule = <V extends string | number>(label: string, read: (value: string) => V | null): LabelRule<V> => [
  new RegExp(`^(?:${label})(.*)$`, 'i'),
  read,
]

export const RULES = {
  reference: rule(REFERENCE, invoiceNumber),
  issuedOn: rule(ISSUED, text => date(text)),
  // It may end a sentence.
  dueOn: rule(DUE, text => date(text.replace(/\.$/, ''))),
  customer: rule(CUSTOMER, customerName),
  customerAddress: rule(ADDRESS, buyerAddress),
  customerEmail: rule(EMAIL, mailbox),
  customerFirstName: rule(`${BUYER}\\s+(?:(?:first|given)\\s+name|given\\s+names|forename)${COLON}`, contactText),
  customerLastName: rule(`${BUYER}\\s+(?:(?:last|family)\\s+name|surname)${COLON}`, contactText),
  supplier: rule(`(?:(?:supplier|seller|vendor|merchant)(?:\\s+name)?|sold\\s+by)${COLON}`, companyName),
} as const

// ---- Two fields that ended up on one line

type Header = readonly [label: string, read: (value: string) => string | null]
const BILLING: readonly Header[] = [
  [CUSTOMER, customerName],
  [ADDRESS, buyerAddress],
  [EMAIL, mailbox],
]
const INVOICE: readonly Header[] = [
  [REFERENCE, invoiceNumber],
  [ISSUED, ukDate],
  [DUE, ukDate],
  [OTHER_DATE, ukDate],
]
const reader = (headers: readonly Header[]) => {
  const rules = headers.map(([label, read]) => rule(label, read))
  return (text: string) =>
    rules.some(([label, read]) => {
      const value = label.exec(text.trim())?.[1]?.trim()
      return Boolean(value) && read(value!) !== null
    })
}
/** A label of the customer's name or address, with its value. */
export const isBillingHeader = reader(BILLING)
const isInvoiceHeader = reader(INVOICE)

const areSeparateFields = (left: string, right: string): boolean =>
  (isBillingHeader(left) && isInvoiceHeader(right)) || (isInvoiceHeader(left) && isBillingHeader(right))

/** The label alone is searched for, so that a long line is gone through once for each of them. */
const WITHIN = [...BILLING, ...INVOICE].map(([label]) => new RegExp(`\\s(?=${label})`, 'i'))

export const isJoinedHeader = (text: string): boolean =>
  WITHIN.some(label => {
    const at = text.search(label)
    return at > 0 && areSeparateFields(text.slice(0, at), text.slice(at + 1))
  })

// ---- Names and addresses

const INVOICE_HEADING = /^(?:(?:VAT|tax|commercial|sales|purchase|self[- ]billing) )?invoice\s*:?$/i
const POSTCODE = '\\b(?:[a-z]{1,2}\\d[a-z\\d]?\\s+\\d[a-z]{2}|GIR 0AA)'
const POSTCODE_LAST = new RegExp(`${POSTCODE}$`, 'i')
const POSTCODE_AND_TOWN = new RegExp(`${POSTCODE}(?:(?:\\s*,)?\\s+[a-z][a-z .'-]{1,35})?$`, 'i')
const STREET = /\d|\b(?:road|street|lane|avenue|drive|close|way|court|place|unit|flat|house|park|estate)\b/i
const NAME = /^\p{L}[\p{L}\p{M} &.,'’()-]{0,119}$/u
const BUYER_HEADING = new RegExp(`^${BUYER}\\s*:?$`, 'i')
const OTHER_BUYER_HEADING =
  /^(?:(?:invoiced?|sold|charged?) to|to|(?:billing|invoice) (?:address|details)|(?:customer|client) details|invoice for)\s*:?$/i
const BILL_TO_HEADING = new RegExp(`^${BILL_TO}\\s*:?$`, 'i')

export const isInvoiceHeading = (text: string): boolean => INVOICE_HEADING.test(text)
export const endsWithPostcode = (text: string): boolean => POSTCODE_LAST.test(text)
export const endsWithBillingPostcode = (text: string): boolean => POSTCODE_AND_TOWN.test(text)
export const isStreet = (text: string): boolean => STREET.test(text)
export const isNameText = (text: string): boolean => NAME.test(text)
export const isBuyerName = (text: string): boolean => isNameText(text) && !isStreet(text)
export const isBuyerHeading = (text: string): boolean => BUYER_HEADING.test(text)
/** Whether a text says that the customer follows, in these words or in others. */
export const isAddressed = (text: string): boolean => isBuyerHeading(text) || OTHER_BUYER_HEADING.test(text)
export const isBillToHeading = (text: string): boolean => BILL_TO_HEADING.test(text)

const ANCHOR = /^INV-[a-z\d][a-z\d/-]{0,43}$/i
export const isNumberCell = (text: string): boolean => /^invoice(?: (?:number|no\.?)| *#) *:?$/i.test(text)
/** Whether a text holds the number of the invoice, or says where it stands. */
export const isReferenceAnchor = (text: string): boolean => isNumberCell(text) || RULES.reference[0].test(text) || ANCHOR.test(text)

const BOUNDARY =
  /^(?:order|purchase order|po|delivery|despatch|dispatch|work|job|site|service|payment|paid|due|bill(?:ed)? to|ship(?:ped)? to|supplier|seller|vendor|customer|buyer)\b/i
/** Whether a date that follows may belong to something else than the invoice. */
export const isBoundary = (text: string): boolean => BOUNDARY.test(text)
const EVENT = /^(?:event|function|wedding|party|ceremony|venue|booking|shoot|course|lesson|tour)\b/i
export const hasOwnDate = (text: string): boolean => isBoundary(text) || EVENT.test(text)

/** Whether a line stands over what was sold, whatever its columns are called. */
export const isItemsHeading = (text: string): boolean =>
  /^(?:date|description|details|items?|qty|quantity|services?)\b\D*\b(?:amount|charge|cost|price|total)\b\D*$/i.test(text)
export const isItemHeading = (text: string): boolean => /^(?:items?|(?:item |work |service )?description|services?)$/i.test(text)

export const onPage = <L extends RecognisedLine>(lines: readonly L[], page: number): L[] => lines.filter(line => line.page === page)
