import { extname } from 'node:path'
import type { BankFile, BankFileChoice } from '../shared/bank-import.ts'
import { refusal } from '../shared/refusal.ts'
import { csvRecords, delimiterOf } from '../tables/csv.ts'
import { decode } from '../tables/decode.ts'
import type { TableRecord } from '../tables/records.ts'
import { findSheet, xlsxRecords } from '../tables/xlsx.ts'
import { ofxStatement, qifStatement } from './other-formats.ts'
import { readPDF } from './pdf-statement.ts'
import type { Statement, StatementRow } from './statement-row.ts'
import { tableStatement, type TableStatement } from './table-statement.ts'

export interface ReadFile {
  file: Omit<BankFile, 'name'>
  rows: StatementRow[]
}

type Progress = (at: { page: number; pages: number }) => void

/** Reads a statement of any kind. Its first bytes say what it is, whatever its name ends in. */
export async function readStatement(
  bytes: Uint8Array,
  name: string,
  choice: Omit<BankFileChoice, 'file'>,
  progress: Progress,
): Promise<ReadFile> {
  const start = Buffer.from(bytes.subarray(0, 1024)).toString('latin1')
  if (start.includes('%PDF-')) return described('PDF', await readPDF(bytes, {}, progress))
  if (start.startsWith('PK') || start.startsWith('\xD0\xCF\x11\xE0')) {
    const hasPayments = (records: TableRecord[]) => tableStatement(records).rows.length > 0
    const { records, ...named } = choice.sheet === undefined ? findSheet(bytes, hasPayments) : xlsxRecords(bytes, choice.sheet)
    return described('XLSX', tableStatement(records, choice), named)
  }
  const isPage = /^\W*(?:<!doctype )?<?html\b|<table\b/i.test(start)
  if (isPage || (start.includes('\0') && !/^(?:\xFF\xFE|\xFE\xFF)/.test(start))) {
    throw refusal('Choose a bank statement as CSV, XLSX, OFX, QFX, QIF or PDF.')
  }
  const { text } = decode(bytes)
  if (/<OFX>|OFXHEADER/i.test(start)) {
    const { account, accounts, ...read } = ofxStatement(text, choice.account)
    const questions = accounts.length > 1 && choice.account === undefined ? ['account' as const] : []
    return described('OFX', { ...read, questions, layout: { ...NO_TABLE, account, accounts } })
  }
  if (/^\s*!(?:type|account|option)/i.test(text) || extname(name).toLowerCase() === '.qif') return described('QIF', qifStatement(text))
  return described('CSV', tableStatement(csvRecords(text, delimiterOf(text)), choice))
}

const NO_TABLE: TableStatement['layout'] = { headerRow: 0, headers: [], columns: [], turned: false, accounts: [], account: '', orders: [] }

function described(
  format: BankFile['format'],
  read: Statement & Partial<TableStatement>,
  { sheet = '', sheets = [] as string[] } = {},
): ReadFile {
  const { rows, warnings, nonSterling, currency, layout = NO_TABLE, samples = [], questions = [], ignored = 0 } = read
  const column = layout.columns.indexOf('account')
  const account = column < 0 ? '' : (samples[0]?.[column] ?? '')
  const invalid = rows.filter(({ valid }) => !valid).length
  return {
    rows,
    file: {
      format,
      sheet,
      sheets,
      ...layout,
      samples,
      last4: (layout.account || account).replaceAll(/\D/g, '').slice(-4),
      questions,
      rows: rows.length - invalid,
      invalid,
      ignored,
      warnings,
      nonSterling,
      ...(currency && { currency }),
    },
  }
}
