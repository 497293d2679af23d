import { type Tag, tags } from '../tables/markup.ts'
import { dateOf, dayReader, plainDescription, printedAmount, printedDay } from './reading.ts'
import { listedRow, type Statement, type StatementRow } from './statement-row.ts'

type Read = Pick<StatementRow, 'description' | 'reference'> & {
  date: string | undefined
  amount: string
  externalId?: string
  line: number
}

const toRow = ({ date, amount, description, reference, externalId = '', line }: Read): StatementRow =>
  listedRow({
    date,
    amount: printedAmount(amount)?.pence,
    balance: null,
    description: plainDescription(description || reference),
    reference: plainDescription(reference),
    externalId,
    sourceRow: line,
  })

const moved = (rows: StatementRow[]): Statement => ({
  rows: rows.filter(({ valid, amount }) => !valid || amount !== 0),
  warnings: [],
  nonSterling: false,
})

/** What a file of several accounts leaves open. */
interface Accounts {
  account: string
  accounts: string[]
}

/**
 * Reads an OFX or QFX file, whether its tags are closed, as in XML, or not, as in its first version. It may hold the statements of
 * several accounts: one is read, the fullest unless another is chosen.
 */
export function ofxStatement(text: string, chosen?: string): Statement & Accounts {
  const statements: { account: string; currency: string; payments: Record<string, string>[] }[] = []
  let fields: Record<string, string> | undefined
  for (const { name, kind, text: value } of tags(text) as Iterable<Tag>) {
    const tag = name.toUpperCase()
    const isEnd = kind === 'close'
    let statement = statements.at(-1)
    if (!statement || (/^(?:CC)?STMTRS$/.test(tag) && !isEnd)) statements.push((statement = { account: '', currency: 'GBP', payments: [] }))
    if (tag === 'STMTTRN' && !isEnd) statement.payments.push((fields = {}))
    else if (tag === 'STMTTRN' || tag === 'BANKTRANLIST') fields = undefined
    else if (isEnd) continue
    else if (fields) fields[tag] ??= value.trim()
    else if (tag === 'CURDEF') statement.currency = value.trim().toUpperCase()
    else if (tag === 'ACCTID') statement.account = value.trim()
  }
  const sterling = statements.filter(({ currency }) => currency === 'GBP').toSorted((a, b) => b.payments.length - a.payments.length)
  const filled = sterling.filter(({ payments }) => payments.length > 0)
  const accounts = [...new Set(filled.map(({ account }) => account))]
  const account = chosen ?? accounts[0] ?? ''
  const payments = filled.filter(statement => statement.account === account).flatMap(({ payments }) => payments)
  return { ...moved(payments.map(ofxRow)), nonSterling: filled.length === 0 && sterling.length < statements.length, account, accounts }
}

function ofxRow(fields: Readonly<Record<string, string>>, i: number): StatementRow {
  const { DTPOSTED = '', TRNAMT = '', NAME = '', MEMO = '', FITID = '', CHECKNUM = '' } = fields
  const day = printedDay(DTPOSTED.slice(0, 8))
  return toRow({
    date: day && dateOf(day),
    amount: TRNAMT.replace(/,(?=\d{1,2}$)/, '.'),
    description: NAME || MEMO,
    reference: NAME ? MEMO || CHECKNUM : CHECKNUM,
    externalId: FITID,
    line: i + 1,
  })
}

/** Reads a QIF file of a bank account or a card: a letter in front of each value, a sign at the end of each payment. */
export function qifStatement(text: string): Statement {
  const payments: { fields: Record<string, string>; line: number }[] = []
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
    if (isBank && !isOpening(fields['P'])) payments.push({ fields, line: first })
    fields = {}
  })
  const days = payments.map(({ fields: { D = '' } }) => D.replaceAll(/\s/g, ''))
  const dayOf = dayReader(days)
  return moved(
    payments.map(({ fields: { T = '', U = '', P = '', M = '', N = '' }, line }, i) => {
      const day = dayOf(days[i]!)
      const date = day?.year ? dateOf(day) : undefined
      return toRow({ date, amount: T || U, description: P || M, reference: P ? M || N : N, line })
    }),
  )
}

const isOpening = (payee = '') => /^opening balance$/i.test(payee)
