import { type Tag, tags } from '../tables/markup.ts'
import { dateOf, plainDescription, printedAmount, printedDay } from './reading.ts'
import type { Statement, StatementRow } from './statement-row.ts'

type Read = Pick<StatementRow, 'description' | 'reference'> & {
  date: string | undefined
  amount: string
  externalId?: string
  line: number
}

function toRow({ date, amount, description, reference, externalId = '', line }: Read): StatementRow {
  const pence = printedAmount(amount)?.pence
  const error =
    date === undefined ? 'The date is missing or unclear.' : pence === undefined ? 'The amount is missing or unclear.' : undefined
  return {
    valid: error === undefined,
    date: date ?? '',
    amount: pence ?? 0,
    balance: null,
    description: plainDescription(description || reference).slice(0, 2000),
    reference: plainDescription(reference).slice(0, 200),
    externalId: externalId.slice(0, 200),
    sourceRow: line,
    page: null,
    source: 'table',
    reviewRequired: false,
    confidence: error ? 0 : 1,
    warnings: [],
    ...(error && { error }),
  }
}

const moved = (rows: StatementRow[]): Statement => ({
  rows: rows.filter(({ valid, amount }) => !valid || amount !== 0),
  warnings: [],
  nonSterling: false,
})

/**
 * Reads an OFX or QFX file, whether its tags are closed, as in XML, or not, as in its first version. Its last number is the one
 * by which the bank knows the payment.
 */
export function ofxStatement(text: string): Statement {
  const currencies = new Set<string>()
  const rows: StatementRow[] = []
  let fields: Record<string, string> | undefined
  const finish = () => {
    if (!fields) return
    const { DTPOSTED = '', TRNAMT = '', NAME = '', MEMO = '', FITID = '', CHECKNUM = '' } = fields
    const day = printedDay(DTPOSTED.slice(0, 8))
    rows.push(
      toRow({
        date: day && dateOf(day),
        amount: TRNAMT.replace(/,(?=\d{1,2}$)/, '.'),
        description: NAME || MEMO,
        reference: NAME ? MEMO || CHECKNUM : CHECKNUM,
        externalId: FITID,
        line: rows.length + 1,
      }),
    )
    fields = undefined
  }
  for (const { name, kind, text: value } of tags(text) as Iterable<Tag>) {
    const tag = name.toUpperCase()
    if (tag === 'CURDEF' && kind === 'open') currencies.add(value.trim().toUpperCase())
    if (tag === 'STMTTRN' || tag === 'BANKTRANLIST') {
      finish()
      if (tag === 'STMTTRN' && kind === 'open') fields = {}
    } else if (fields && kind === 'open') fields[tag] ??= value.trim()
  }
  finish()
  if ([...currencies].some(currency => currency !== 'GBP')) return { rows: [], warnings: [], nonSterling: true }
  return moved(rows)
}

/** Reads a QIF file of a bank account or a card: a letter in front of each value, a sign at the end of each payment. */
export function qifStatement(text: string): Statement {
  const rows: StatementRow[] = []
  let fields: Record<string, string> = {}
  let isBank = true
  let first = 0
  text.split(/\r\n|\r|\n/).forEach((line, i) => {
    const [letter = '', value] = [line[0], line.slice(1).trim()]
    if (letter === '!') {
      if (/^type:/i.test(value)) isBank = /^type:\s*(?:bank|ccard|cash|oth [al])/i.test(value)
      return
    }
    if (letter !== '^') {
      if (letter && Object.keys(fields).length === 0) first = i + 1
      fields[letter] ??= value
      return
    }
    const { D = '', T = '', U = '', P = '', M = '', N = '' } = fields
    fields = {}
    if (!isBank || isOpening(P)) return
    const day = printedDay(D.replaceAll(/\s/g, ''))
    rows.push(
      toRow({ date: day?.year ? dateOf(day) : undefined, amount: T || U, description: P || M, reference: P ? M || N : N, line: first }),
    )
  })
  return moved(rows)
}

const isOpening = (payee: string) => /^opening balance$/i.test(payee)
