// An invoice whose amount may not be owed: it was cancelled or credited, never became one, or somebody else wrote it. Programs print
// that into the title, as a stamp across the page, or in a line at the end.
import type { RecognisedLine } from '../shared/document-preview.ts'
import { itemColumns } from './items.ts'
import { layoutText, onPage } from './labels.ts'
import { isInvoiceAmountLabel } from './money.ts'
import { phrasesOf, type Row, textOf } from './rows.ts'

const STATE =
  '(?:pro[- ]?forma|draft|void(?:ed)?|cancell?ed|credited|superseded|withdrawn|sample|specimen|reminder|overdue|self[- ]?bill(?:ed|ing)?)'
const CREDIT = '(?:credit(?: ?(?:note|memo|memorandum|invoice))?|refund(?: note)?|pro[- ]?forma(?: ?invoice)?)'
const INVOICE = '(?:(?:VAT|tax|sales|purchase|commercial) )?invoice'
const NUMBER = '(?: ?[#:–-]? ?(?:(?:number|no)\\b\\.? ?:? ?)?\\S*\\d\\S*)?'
const JOIN = '[ :()–-]{1,3}'
/** A credit note names the invoice that it takes back. Sentences about invoices in general have no number. */
const OF_INVOICE = `(?:${JOIN}(?:(?:of|for|to|on|against) )?${INVOICE}(?:\\W{0,3}(?:(?:inv|number|no|ref)\\b\\W{0,3})?\\S*\\d.*)?)?`

/** The title of a document, which may follow the name of its seller. */
const TITLES = [
  `(?:^|[ (])${STATE}${JOIN}(?:(?:of|for|to) )?${INVOICE}${NUMBER}$`,
  `(?:^| )${INVOICE}${NUMBER}${JOIN}${STATE}\\)?$`,
  `^${INVOICE}${NUMBER}${JOIN}${CREDIT}\\)?$`,
].map(title => new RegExp(title, 'i'))
/** Alone, as a title or a stamp; also as the answer to "Status". */
const STAMP = new RegExp(
  `^(?:(?:(?:invoice|payment|document) )?status ?:? ?|(?:(?:first|second|third|final|last|\\d[a-z]{2}|payment|overdue) ){1,2})?${STATE}(?: (?:copy|only|version))?(?: (?:on )?\\d\\S*(?: [a-z]+ \\d{4})?)?[.!]?$`,
  'i',
)
/** Higher up on a page these are titles; below they may be about something that was taken off. */
const ON_TOP = new RegExp(
  `^(?:statement|(?:second|final|last|overdue) (?:notice|demand)|(?:\\S+ ){0,3}reminder(?:\\W+(?:\\d|invoice|overdue|payment|unpaid).*)?|overdue\\b.{0,30})$|(?:^(?:(?:sales|VAT|tax) )?${CREDIT}|[\\s(](?:credit (?:note|memo)|pro[- ]?forma(?: invoice)?))${NUMBER}${OF_INVOICE}\\)?$`,
  'i',
)

/** What else a document is titled that was made from an invoice, whose other words may have stayed. */
const OTHERS = `quot(?:e|ation)|estimate|statement(?: of account)?|receipt|remittance advice|price list|(?:order|booking) (?:form|acknowledgement|confirmation)|job sheet|(?:application|request) for payment|deposit request|letter before (?:action|claim)|${CREDIT}`
/** "Due on receipt" and "Call us for a free quote" are none. */
const OTHER_TITLE = new RegExp(`(?:^|(?<!\\b(?:an?|as|for|free|on|our|per|the|upon|your))[\\s–—|·:-])((?:${OTHERS})(?: for .+)?)$`, 'i')
/** It may follow the seller's name. In small letters it ends a sentence, unless that is no longer than a title. */
function isOtherTitle(text: string): boolean {
  const title = OTHER_TITLE.exec(text)?.[1]
  return title !== undefined && (/^\p{Lu}/u.test(title) || text.split(' ').length <= 3)
}
const INVOICE_TITLE = new RegExp(`^${INVOICE}(?: \\S*\\d\\S*| for .+)?$`, 'i')

const THIS = `(?:this |the )?(?:(?:VAT |tax )?(?:invoice|document)${NUMBER} )?`
const TAKEN_BACK = '(?:credited|refunded|cancell?ed|void(?:ed)?|withdrawn|written off)'
const SAYINGS = [
  new RegExp(
    `^${THIS}(?:(?:has been|was|is)(?: now)? )?(?:fully |partly )?${TAKEN_BACK}(?: in (?:full|part))?(?: (?:£|\\d\\d?[/.-]\\d|(?:by|with|on|and|see|as)\\b)|,? ?[:–-] ?|[.!]?$)`,
    'i',
  ),
  /\bthis (?:VAT |tax )?(?:invoice|document) (?:has been|was|is)(?: now)? (?:fully |partly )?(?:credited|cancell?ed|void(?:ed)?|withdrawn|superseded|replaced|written off|a draft)\b/i,
  /\bthis is (?:only )?a (?:draft|pro[- ]?forma)\b|^draft (?:[–-] |for (?:your )?(?:approval|review)\b)/i,
  /^(?:replaced|superseded) by (?:(?:VAT |tax )?invoice\b|(?:no\.? ?)?\S*\d)/i,
  // Among the sums, and as a remark.
  /^(?:less:? )?credit (?:note|memo)s?(?: applied| issued)?:? (?:(?:no\.?|number):? )?\S*[1-9]/i,
  /\bnot an? (?:(?:(?:VAT|tax|valid|sales) )*invoice|demand for payment)\b/i,
  /\b(?:VAT|tax) invoice (?:to follow|will (?:follow|be (?:issued|provided|raised|sent)))\b/i,
  /\b(?:quote|quotation|estimate|offer) (?:is )?valid (?:for|until)\b/i,
  /\bnot for payment\b|\bdo not pay\b(?! (?:by|in|cash)\b)/i,
  // What the tax office wants on the invoices that a customer writes for whoever works for them.
  /\byour output tax due to\b|(?<!\bno )\bself[- ]?bill(?:ed|ing) (?:agreement|arrangement)\b/i,
]
const SELF_BILLED = /\bself[- ]?bill|\byour output tax\b/i
const REMINDER = /\b(?:reminder|notice|demand)\b/i
/** No date such as 03.05.2024. */
const PRICE = /\d\.\d\d(?!\d|\.\d)/
/** In a letter, this is about an invoice that was sent before. */
const UNPAID = /\b(?:unpaid|overdue|outstanding|not (?:yet )?been (?:paid|received|settled))\b/i
const LONGEST = 200

/** Letters that are set wide apart come with spaces between them; a typed stamp has brackets or stars around it. */
const closed = (text: string) => (/^(?:\S ){2,}\S$/.test(text) ? text.replaceAll(' ', '') : text).replace(/^[*([ ]+(.*?)[*)\] ]+$/, '$1')

interface Standing {
  mayNotBeOwed: boolean
  isSelfBilled: boolean
  isReminder: boolean
}

/** What the lines say of it. What was sold may be called so, too: "Draft contract". */
export function standingOf(lines: readonly RecognisedLine[], rows: readonly Row[]): Standing {
  const begin = rows.findIndex(row => itemColumns(row))
  const end = rows.findIndex((row, i) => i > begin && row.some(({ text }) => isInvoiceAmountLabel(text)))
  const isItem = (i: number) => begin >= 0 && i > begin && (end < 0 || i < end)
  const sold = new Set(rows.flatMap((row, i) => (isItem(i) ? [textOf(row), ...row.map(({ text }) => text)] : [])))

  // Where nothing stands over it, what was sold begins with the first price.
  const sales = begin < 0 ? rows.findIndex(row => PRICE.test(textOf(row))) : begin
  const cells = rows.map((row, i) => (isItem(i) ? [] : phrasesOf(row).map(({ text }) => text)))
  const top = [
    ...onPage(lines, 1)
      .slice(0, 12)
      .map(({ text }) => text),
    ...cells.slice(0, Math.max(0, sales)).flat(),
  ]
  const all = [...lines.map(({ text }) => layoutText(text)).filter(text => !sold.has(text)), ...cells.flat()]
  const among = (texts: readonly string[], wordings: readonly RegExp[]) =>
    texts.filter(text => text.length <= LONGEST && wordings.some(wording => wording.test(closed(text))))
  const withoutPrice = (texts: readonly string[]) => texts.filter(text => !PRICE.test(text))
  const isOffer = !top.some(text => INVOICE_TITLE.test(text)) && withoutPrice(top).some(text => isOtherTitle(closed(text)))
  const isLetter = lines.some(({ text }) => /^dear\b/i.test(text))
  const chasing = isLetter ? among(all, [UNPAID]) : []
  const found = [...chasing, ...among(all, SAYINGS), ...among(withoutPrice(all), [...TITLES, STAMP]), ...among(withoutPrice(top), [ON_TOP])]
  const says = (words: RegExp) => found.some(text => words.test(text))
  return { mayNotBeOwed: found.length > 0 || isOffer, isSelfBilled: says(SELF_BILLED), isReminder: chasing.length > 0 || says(REMINDER) }
}
