import { createHash } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { Main } from '../contract.ts'
import { locked } from '../shared/closed-periods.ts'
import { digest } from '../records/digest.ts'
import { fields, id, text } from '../records/helpers.ts'
import { append } from '../records/activity/chain.ts'
import { BANK_FIELDS, type BankFile, type BankFileChoice, type BankPreview, type BankReviewRow } from '../shared/bank-import.ts'
import { now } from '../shared/business-date.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BankSession, BankTransaction, BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { inThread } from '../threads/thread.ts'
import { findSession, isMarked, userId } from './changes.ts'
import { fingerprintOf, keyOf, plan } from './known.ts'
import type { readStatement, ReadFile } from './statement-file.ts'
import type { StatementRow } from './statement-row.ts'
import { invoices, suggest } from './suggest.ts'

const MOST_FILES = 20
const LARGEST = 25_000_000
const SHOWN = 500

interface Open extends ReadFile {
  name: string
  bytes: Buffer
  sha256: string
  choice: Omit<BankFileChoice, 'file'>
}

/** A payment that fits two invoices, or two payments that fit one, need somebody to look at them. */
function onlyClear(rows: readonly BankReviewRow[]): BankReviewRow[] {
  const strong = ({ suggestions }: BankReviewRow) => suggestions.filter(({ strong }) => strong)
  const claims = Map.groupBy(rows.flatMap(strong), ({ id }) => id)
  return rows.map(row => {
    const isOnly = strong(row).every(({ id }, i) => i === 0 && claims.get(id)?.length === 1)
    return isOnly ? row : { ...row, suggestions: row.suggestions.map(suggestion => ({ ...suggestion, strong: false })) }
  })
}

/** The statement files that somebody has open, until they are taken over or put away. */
export function bankImport(main: Main, { automaticBankImport }: { automaticBankImport: boolean }) {
  let files: Open[] = []

  const clear = () => {
    for (const { bytes } of files) bytes.fill(0)
    files = []
  }
  main.onLock(clear)

  async function read(name: string, bytes: Buffer, choice: Open['choice'] = {}): Promise<Open> {
    const module = new URL('./statement-file.ts', import.meta.url)
    const progress = (at: unknown) => main.notify('bank-progress', { file: name, ...(at as object) })
    const found = await inThread<typeof readStatement>(module, 'readStatement', [bytes, name, choice], { progress })
    return { ...found, name, bytes, sha256: createHash('sha256').update(bytes).digest('hex'), choice }
  }

  async function open(path: string, alone: boolean): Promise<Open> {
    const name = basename(path)
    if ((await stat(path)).size > LARGEST) throw refusal('A statement file can have up to 25 MB.')
    try {
      return await read(name, await readFile(path))
    } catch (error) {
      throw alone ? error : refusal('“{name}” can’t be read. Choose it alone to see why.', { name })
    }
  }

  const described = (): { files: BankFile[] } => ({ files: files.map(({ name, file }) => ({ name, ...file })) })

  const requireFiles = () => {
    if (files.length === 0) throw refusal('Choose a bank statement first.')
  }

  /** Makes a payment of a row as it came. */
  const toTransaction = (accountId: string, row: StatementRow): BankTransaction => ({
    id: id(),
    date: row.date,
    accountId,
    amount: row.amount,
    balance: row.balance,
    description: row.description,
    reference: row.reference,
    externalId: row.externalId,
    fingerprint: fingerprintOf(row),
    key: keyOf(row),
    sources: [],
    corrections: [],
  })

  function planned(records: BusinessRecords, accountId: string) {
    requireFiles()
    if (files.some(({ file }) => file.nonSterling)) throw refusal('You can only import statements in pounds.')
    if (files.some(({ file }) => file.questions.length > 0)) throw refusal('Answer the questions about the file first.')
    const read = plan(
      records,
      accountId,
      files.map(({ rows }) => rows),
      row => toTransaction(accountId, row),
    )
    const all = read.flat()
    const fresh = all.filter(({ status }) => status === 'new')
    const days = all.flatMap(({ row }) => (row.valid ? [row.date] : [])).toSorted()
    const sum = (sign: 1 | -1) => fresh.reduce((total, { row }) => total + Math.max(0, row.amount * sign), 0)
    const totals = { in: sum(1), out: sum(-1), count: fresh.length }
    const fingerprint = digest([accountId, all.map(({ row, status }) => [status, row.date, row.amount, row.description])])
    return { read, all, totals, fingerprint, from: days[0] ?? '', to: days.at(-1) ?? '' }
  }

  return {
    async 'bank-file-open'() {
      if (!automaticBankImport) {
        throw refusal('Automatic statement import is paused. Upload the original in Bank statements and enter checked values manually.')
      }
      main.requireWrite()
      const unchanged = main.session()
      const extensions = ['csv', 'xlsx', 'ofx', 'qfx', 'qif', 'pdf', 'txt']
      const { canceled, filePaths } = await main.openFile({ multiple: true, filters: [{ name: 'Bank statements', extensions }] })
      if (canceled || filePaths.length === 0) return null
      if (filePaths.length > MOST_FILES) throw refusal('Choose up to 20 statement files.')
      const opened: Open[] = []
      for (const path of filePaths) {
        opened.push(await open(path, filePaths.length === 1))
        unchanged()
      }
      clear()
      files = opened
      return described()
    },

    async 'bank-layout-set'(input) {
      requireFiles()
      const { file: number, sheet, headerRow, columns, turned, order, account } = fields(input)
      const current = files[Number(number)]
      if (!current) throw refusal('Choose a bank statement first.')
      const dayOrder = current.file.orders.find(known => known.order === order)?.order
      const known = Array.isArray(columns) ? columns.map(column => BANK_FIELDS.find(field => field === column) ?? '') : undefined
      const choice = {
        ...(typeof sheet === 'string' && sheet && { sheet }),
        ...(Number.isInteger(headerRow) && { headerRow: Number(headerRow) }),
        ...(known && { columns: known }),
        ...(typeof turned === 'boolean' && { turned }),
        ...(dayOrder && { order: dayOrder }),
        ...(typeof account === 'string' && account && { account }),
      }
      const unchanged = main.session()
      const next = await read(current.name, current.bytes, choice)
      unchanged()
      if (files[Number(number)] !== current) throw refusal('Choose a bank statement first.')
      files[Number(number)] = next
      return described()
    },

    'bank-import-preview'(input): BankPreview {
      const { all, totals, from, to, fingerprint } = planned(main.records, text(fields(input)['accountId'], 100))
      const count = (status: string) => all.filter(row => row.status === status).length
      const rows = [...all.filter(({ status }) => status === 'invalid'), ...all.filter(({ status }) => status !== 'invalid')]
      return {
        rows: rows.slice(0, SHOWN).map(({ status, row: { date, amount, description, reference, sourceRow, reviewRequired, error } }) => ({
          date,
          amount,
          description,
          reference,
          status,
          reviewRequired,
          sourceRow,
          ...(error && { error }),
        })),
        counts: { new: count('new'), duplicate: count('duplicate'), invalid: count('invalid') },
        from,
        to,
        totals,
        fingerprint,
      }
    },

    'bank-import-confirm'(input) {
      const { accountId, fingerprint, confirm } = fields(input)
      main.requireWrite()
      const records = main.copy()
      const account = records.bankAccounts.find(({ id }) => id === accountId)
      if (!account) throw refusal('Choose the bank account.')
      const { read, totals, from, to, ...plan } = planned(records, account.id)
      if (confirm !== true || plan.fingerprint !== fingerprint)
        throw refusal('The statement or your records changed. Review the preview again.')
      if (totals.count === 0) throw refusal('All payments in this file are already known.')

      const session: BankSession = {
        id: id(),
        rows: [],
        totals,
        accountId: account.id,
        fileName: files
          .map(({ name }) => name)
          .join(', ')
          .slice(0, 255),
        format: [...new Set(files.map(({ file }) => file.format))].join(', '),
        sha256: files.length === 1 ? files[0]!.sha256 : digest(files.map(({ sha256 }) => sha256)),
        importedAt: now().toISOString(),
        userId: userId(),
        from,
        to,
        outgoing: false,
        warnings: files.flatMap(({ file }) => file.warnings),
      }
      for (const { row, status, transaction } of read.flat()) {
        if (!transaction) continue
        const place = { sourceRow: row.sourceRow, ...(row.page !== null && { page: row.page }) }
        session.rows.push({ transactionId: transaction.id, ...place, status })
        transaction.sources.push({ sessionId: session.id, ...place })
        if (status === 'new') records.bankTransactions.push(transaction)
      }
      records.bankSessions.push(session)
      append(records, 'Added a bank statement', { entityType: 'bank', entityId: session.id, count: totals.count })
      const state = main.commit(records)
      clear()
      return { sessionId: session.id, state }
    },

    'bank-import-review'(input) {
      const { records } = main
      const session = findSession(records, fields(input)['sessionId'])
      const wanted = new Set(session.rows.filter(({ status }) => status !== 'duplicate').map(({ transactionId }) => transactionId))
      const done = new Set(records.bankActions.filter(({ state }) => state === 'applied').map(({ transactionId }) => transactionId))
      const open = records.bankTransactions.filter(({ id }) => wanted.has(id) && !done.has(id))
      const targets = invoices(records)
      const rules = records.bankRules.filter(({ active, contains }) => active && contains)
      const sameDay = Map.groupBy(
        records.bankTransactions.filter(({ accountId }) => accountId === session.accountId),
        ({ date, amount }) => `${date} ${amount}`,
      )
      /** The same payment may come in two files, told in other words. Within one file each stands for itself. */
      const similarTo = (one: BankTransaction) =>
        sameDay
          .get(`${one.date} ${one.amount}`)
          ?.find(
            other =>
              other.id !== one.id &&
              !one.separate &&
              !other.separate &&
              !other.sources.some(({ sessionId }) => one.sources.some(source => source.sessionId === sessionId)) &&
              !isMarked(records, other),
          )
      const rows = open.map((transaction): BankReviewRow => {
        const { id, date, amount = 0, description = '', reference = '', rejected = [] } = transaction
        const words = `${description} ${reference}`.toLowerCase()
        const way = amount > 0 ? 'in' : 'out'
        const rule = rules.find(rule => rule.direction === way && words.includes(String(rule.contains).toLowerCase()))
        const similar = similarTo(transaction)
        // Nothing can be recorded in a closed period.
        const reviewRequired = locked(records, date)
        const possible = rejected.length > 0 ? targets.filter(target => !rejected.includes(target.id)) : targets
        return {
          transactionId: id,
          suggestions: amount > 0 ? suggest(possible, { date, amount, description, reference, reviewRequired }) : [],
          ...(rule && { ruleId: rule.id }),
          ...(similar && { similar: similar.id }),
        }
      })
      return onlyClear(rows)
    },

    'bank-import-clear'() {
      clear()
      return true
    },
  } satisfies Partial<Handlers>
}
