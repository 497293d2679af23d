// The words by which an invoice is known, and the lines that they begin.
import type { PreviewFields } from '../shared/document-preview.ts'
import { valid as isMailbox } from '../shared/email-address.ts'
import { date, digitalInvoiceDate, type LabelRule } from './readings.ts'

// ---- Values

export const invoiceNumber = (text: string) => (/^[a-z\d][a-z\d/-]{0,47}$/i.test(text) ? text : null)

export const contactText = (text: string) => (text !== '' && text.length <= 240 && !text.includes(':') ? text : null)

const NO_ADDRESS = /^(?:same as .*|not (?:listed|given|provided)|unknown|none|n\/a|na|[-–—]+|\+?[\d\s().-]+)$/i

export const buyerAddress = (text: string) => (text.includes('@') || NO_ADDRESS.test(text) ? null : contactText(text))

const mailbox = (text: string) => (isMailbox(text) ? text : null)

// ---- Labels

const COLON = String.raw`\s*:\s*`
const COLON_OR_SPACE = String.raw`(?:\s*:\s*|\s+)`
export const BUYER = String.raw`(?:(?:buyer|customer|client)(?:['’]s)?|bill(?:ed)?[ -]to)`

/** The label at the start of a line; what it captures is all that follows. */
const labelled = (label: string, separator: string) => new RegExp(String.raw`^(?:${label})${separator}(.*)$`, 'i')

const WORDS = {
  reference: String.raw`invoice\s+(?:number|no\.?)${COLON_OR_SPACE}|invoice\s*#\s*:?\s*`,
  issuedOn: 'invoice date|date of issue|issued on',
  dueOn: 'due date|payment due date|payment due|pay by',
  otherDate: 'payment date|date paid|paid on|supply date|date of supply|service date|date of service|work date|tax point',
}

export const rules = {
  reference: [labelled(WORDS.reference, ''), invoiceNumber],
  issuedOn: [labelled(WORDS.issuedOn, COLON_OR_SPACE), text => date(text)],
  dueOn: [labelled(WORDS.dueOn, COLON_OR_SPACE), text => date(text)],
  customer: [
    labelled('(?:bill(?:ed)?[ -]to|customer|buyer|client)(?: name)?', COLON),
    text => (text.length <= 120 ? contactText(text) : null),
  ],
  customerAddress: [labelled(String.raw`${BUYER}\s+(?:billing |postal )?address`, COLON), buyerAddress],
  customerEmail: [labelled(String.raw`${BUYER}\s+e[- ]?mail(?: address)?`, COLON), mailbox],
  customerFirstName: [labelled(String.raw`${BUYER}\s+(?:first name|given names?|forename)`, COLON), contactText],
  customerLastName: [labelled(String.raw`${BUYER}\s+(?:last name|family name|surname)`, COLON), contactText],
  supplier: [labelled('(?:supplier|seller|vendor|merchant)(?: name)?|sold by', COLON), contactText],
} satisfies { [F in keyof PreviewFields]?: LabelRule }

// ---- Two fields on one line

const british = (text: string) => digitalInvoiceDate(text, true)
const BILLING: readonly LabelRule[] = [rules.customer, rules.customerAddress, rules.customerEmail]
const INVOICE: readonly LabelRule[] = [
  rules.reference,
  [rules.issuedOn[0], british],
  [rules.dueOn[0], british],
  [labelled(WORDS.otherDate, COLON_OR_SPACE), british],
]

const parses = (text: string, headers: readonly LabelRule[]) =>
  headers.some(([label, read]) => {
    const value = label.exec(text.trim())?.[1]?.trim()
    return Boolean(value) && read(value ?? '') !== null
  })

/** Whether one of two texts is about the buyer, and the other about the invoice. */
export const separateFields = (left: string, right: string): boolean =>
  (parses(left, BILLING) && parses(right, INVOICE)) || (parses(right, BILLING) && parses(left, INVOICE))

/** Where a label may begin inside a line. One look along the line finds them all, however long it is. */
const INSIDE = [...BILLING, ...INVOICE].map(
  ([label]) => new RegExp(String.raw`\s(?=${label.source.slice(1).replace(/\(\.\*\)\$$/, '')})`, 'i'),
)

/** Whether a line holds two columns that were read as one. */
export const isJoinedHeader = (text: string): boolean =>
  INSIDE.some(label => {
    const at = text.trim().search(label)
    return at > 0 && separateFields(text.trim().slice(0, at), text.trim().slice(at + 1))
  })

// ---- Names and addresses

export const isInvoiceHeading = (text: string) => /^(?:(?:vat|tax|commercial|sales|purchase|self[- ]billing) )?invoice\s*:?$/i.test(text)

const POSTCODE = String.raw`\b(?:[a-z]{1,2}\d[a-z\d]?\s+\d[a-z]{2}|gir 0aa)`
export const endsWithPostcode = (text: string) => new RegExp(`${POSTCODE}$`, 'i').test(text)
/** The same where a town stands after it. */
export const endsWithBillingPostcode = (text: string) => new RegExp(String.raw`${POSTCODE}(?:,?\s+[a-z][a-z .'-]{1,35})?$`, 'i').test(text)

const STREET = /\d|\b(?:road|street|lane|avenue|drive|close|way|court|place|unit|flat|house|park|estate)\b/i
export const isStreetLine = (text: string) => STREET.test(text)

export const isBuyerName = (text: string) => text.length <= 120 && /^\p{L}[\p{L}\p{M} &.,'’()-]*$/u.test(text)
export const isBuyerNameLine = (text: string) => isBuyerName(text) && !isStreetLine(text)
