import { fields, text } from '../records/helpers.ts'
import { sellerName } from '../records/documents/readiness.ts'
import { isText } from '../records/values.ts'
import { M } from '../shared/builders.ts'
import { balance } from '../shared/invoice-status.ts'
import type { BusinessDocument, BusinessRecords, EmailTemplate, EmailTemplates } from '../shared/records.ts'
import { EMAIL_TEMPLATES, PLACEHOLDERS } from '../shared/records/email.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'

export const SUBJECT = 500
export const TEXT = 8000

const ALL_DUE = 'Payment is due by {due}.'

// In English, as the documents that they go with.
const DEFAULTS: EmailTemplates = {
  invoice: {
    subject: 'Invoice {number} from {company}',
    text: `Dear {client},\n\nPlease find invoice {number} for {total} attached. ${ALL_DUE}\n\nKind regards\n{company}`,
  },
  quote: {
    subject: 'Quotation {number} from {company}',
    text: 'Dear {client},\n\nPlease find quotation {number} for {total} attached.\n\nKind regards\n{company}',
  },
  reminder: {
    subject: 'Payment reminder: invoice {number}',
    text: 'Dear {client},\n\nOur records show {balance} still to pay on invoice {number}, due {due}. A copy is attached. If you have already paid, please ignore this message.\n\nKind regards\n{company}',
  },
}

type Kind = keyof EmailTemplates

export const isKind = (value: unknown): value is Kind => (EMAIL_TEMPLATES as readonly unknown[]).includes(value)

/** The templates in force: the user's own, and ours for the others. */
export const resolved = ({ email }: Pick<BusinessRecords, 'email'>): EmailTemplates => ({ ...DEFAULTS, ...email.templates })

const PLACE = /\{(\w+)\}/g
const BREAK = /[\r\n\u2028\u2029]/

export const isSubject = (value: unknown): value is string => isText(value, SUBJECT) && value.trim() !== '' && !BREAK.test(value)

const isTemplate = (value: unknown): value is EmailTemplate => {
  const { subject, text } = fields(value)
  const named = [...`${String(subject)} ${String(text)}`.matchAll(PLACE)].map(([, name]) => name)
  return isSubject(subject) && isText(text, TEXT) && named.every(name => (PLACEHOLDERS as readonly unknown[]).includes(name))
}

const invalid = () => codedRefusal('EMAIL_TEMPLATE_INVALID')

/** A template from a form. */
export function templateInput(input: unknown): EmailTemplate {
  const { subject, text: body } = fields(input)
  const template = { subject: text(subject), text: typeof body === 'string' ? body.replaceAll('\r\n', '\n').trim() : '' }
  if (!isTemplate(template)) throw invalid()
  return template
}

export function validate({ email: { templates = {} } }: BusinessRecords): void {
  // Without a code: a later version may know more letters and places, and what it has saved isn't damaged.
  if (!Object.entries(templates).every(([kind, template]) => isKind(kind) && isTemplate(template))) {
    throw refusal('Invalid email configuration.')
  }
}

type Values = Record<(typeof PLACEHOLDERS)[number], string>

const day = (date: string) => date.split('-').toReversed().join('/')

const valuesOf = (document: BusinessDocument): Values => ({
  number: document.number || 'draft',
  client: document.client.name,
  date: day(document.date),
  due: day(document.due),
  total: M(document.total),
  balance: M(document.creditNote ? 0 : balance(document)),
  company: sellerName(document.company),
})

const EXAMPLE: Values = {
  number: 'INV-00042',
  client: 'Example customer',
  date: '01/10/2026',
  due: '31/10/2026',
  total: '£1,234.56',
  balance: '£234.56',
  company: 'Example company',
}

/** In one pass: a client whose name looks like a placeholder keeps it. */
function fill({ subject, text }: EmailTemplate, values: Values): EmailTemplate {
  const put = (template: string) => template.replace(PLACE, (_, name: keyof Values) => values[name].replace(/\s+/g, ' '))
  const filled = {
    subject: put(subject)
      .trim()
      .slice(0, SUBJECT)
      .replace(/[\ud800-\udbff]$/, ''),
    text: put(text),
  }
  if (filled.text.length > TEXT || !isSubject(filled.subject)) throw invalid()
  return filled
}

/** What asks for money without a word of ours, the plainest first: a letter may also speak of a bank holiday. */
const ASKS = [/\b(?:pay|payable|settle)\b/i, /\b(?:paying|payments?|due|settl\w+|days|bank)\b/i]

/** A sentence with the blanks before it. A dot in an address or a time ends none. */
const SENTENCE = /(?:[^.!?\n]|[.!?]+(?![.!?\s]|$))+[.!?]*/gm

/**
 * Behind the total or the day of payment, whichever comes first, or else where the letter speaks of paying: whoever has paid a deposit, or
 * all of it, would pay the whole sum again.
 */
function tellingTheRest(text: string): string {
  const rest = '({balance} still to pay)'
  if (text.includes('{balance}')) return text
  if (/\{(?:total|due)\}/.test(text)) return text.replace(/\{(?:total|due)\}/, `$& ${rest}`)
  const [asking] = ASKS.flatMap(words => (text.match(SENTENCE) ?? []).filter(sentence => words.test(sentence)))
  return asking ? text.replace(asking, () => asking.replace(/[.!?]*$/, end => ` ${rest}${end}`)) : text
}

/** Somebody may have put all into one sentence. */
const IS_LETTER = /\{client\}|\b(?:attach|enclos)/i

/** Leaves out the sentence about the day of payment. A letter that still asks for money says that nothing is left to pay. */
function askingNothing({ subject, text }: EmailTemplate): EmailTemplate {
  const rest = text.replace(SENTENCE, sentence => (sentence.includes('{due}') && !IS_LETTER.test(sentence) ? '' : sentence))
  const kept = rest.trim() || text
  return { subject, text: ASKS.some(words => words.test(kept)) ? tellingTheRest(kept) : kept }
}

const askingTheRest = ({ subject, text }: EmailTemplate): EmailTemplate => ({
  subject,
  text: tellingTheRest(text.replace(ALL_DUE, '{balance} is still to be paid by {due}.')),
})

/** What a letter with an invoice, or about one, asks for as that stands now. */
function asking(template: EmailTemplate, document: BusinessDocument): EmailTemplate {
  const left = balance(document)
  if (left === 0 || document.creditNote) return askingNothing(template)
  return left < document.total ? askingTheRest(template) : template
}

/** A credit note goes out with the letter for invoices. */
const forCreditNote = ({ subject, text }: EmailTemplate): EmailTemplate => {
  const named = (words: string) => words.replace(/\binvoice\b/gi, word => (word.startsWith('I') ? 'Credit note' : 'credit note'))
  return { subject: named(subject), text: named(text) }
}

const fits = (document: BusinessDocument, kind: Kind) => (kind === 'quote') === (document.kind === 'quote')

/** The letter that goes with a document. */
export function letter(records: BusinessRecords, document: BusinessDocument, kind: 'document' | 'reminder'): EmailTemplate {
  const templates = resolved(records)
  const template = templates[kind === 'reminder' ? 'reminder' : document.kind]
  const fitting = document.kind === 'invoice' ? asking(template, document) : template
  return fill(document.creditNote ? forCreditNote(fitting) : fitting, valuesOf(document))
}

/** A template that somebody is writing, with the values of an issued document or of an example. */
export function trial({ documents }: BusinessRecords, input: unknown): EmailTemplate {
  const { kind, documentId } = fields(input)
  const template = templateInput(input)
  if (documentId === 'example') return fill(template, EXAMPLE)
  const document = documents.find(({ id, issued }) => issued && id === documentId)
  if (!isKind(kind) || !document || !fits(document, kind)) throw invalid()
  return fill(template, valuesOf(document))
}
