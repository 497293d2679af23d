import { date } from '../records/helpers.ts'
import { isDigest, isList, isMissing, isNew, isText, isWhole, type Unchecked } from '../records/values.ts'
import type { Check } from '../records/rules.ts'
import type {
  BankAccount,
  BankAction,
  BankClassification,
  BankCredit,
  BankIncome,
  BankRule,
  BankSession,
  BankTransaction,
  BusinessRecords,
} from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'

const MOST_ROWS = 50_000

const isPence = (value: unknown) => isWhole(value, -Number.MAX_SAFE_INTEGER)
const isHash = (value: unknown) => isMissing(value) || isDigest(value)
const optional = (fits: (value: unknown) => boolean, value: unknown) => isMissing(value) || fits(value)
/** The bank row that something was made from. */
const hasTransaction = (row: Unchecked<BankCredit | BankClassification>) =>
  isText(row?.transactionId, 100) || isText((row?.bankOrigin as Unchecked<{ transactionId: string }>)?.transactionId, 100)

const isAccount = (account: Unchecked<BankAccount>) => account?.currency === 'GBP'

const isTransaction = (row: Unchecked<BankTransaction>) =>
  date(row?.date) &&
  isText(row.accountId, 100) &&
  isList(row.sources) &&
  row.sources.every(source => isText((source as Unchecked<{ sessionId: string }>)?.sessionId, 100)) &&
  optional(isPence, row.amount) &&
  optional(isPence, row.balance) &&
  isHash(row.fingerprint) &&
  isHash(row.key)

const isSession = (session: Unchecked<BankSession>) =>
  isList(session?.rows, MOST_ROWS) &&
  session.rows.every(row => isText((row as Unchecked<{ transactionId: string }>)?.transactionId, 100)) &&
  typeof session.totals === 'object' &&
  session.totals !== null

const isAction = (action: Unchecked<BankAction>) =>
  isText(action?.kind, 100) &&
  isText(action.transactionId, 100) &&
  isText(action.state, 100) &&
  (action.kind !== 'invoice' || isText(action.invoiceId, 100))

const isIncome = (income: Unchecked<BankIncome>) =>
  date(income?.date) &&
  isPence(income.amount) &&
  isPence(income.vat) &&
  income.net === income.amount - income.vat &&
  (income.state === 'posted' || income.state === 'reversed')

/** Checks what others read of the bank's records, and leaves the rest as it came: other versions may keep more. */
export const validate: Check = records => {
  const check = <R>(list: readonly R[], fits: (row: R) => boolean, message: Text) => {
    const ids = new Set<unknown>()
    if (!isList(list)) throw refusal(message)
    for (const row of list) {
      const id = (row as Unchecked<{ id: string }>)?.id
      if (!isText(id, 100) || !isNew(id, ids)) throw refusal('Duplicate bank record ID.')
      if (!fits(row)) throw refusal(message)
    }
  }
  const bank: BusinessRecords = records
  check(bank.bankAccounts, isAccount, 'Invalid bank account.')
  check(bank.bankTransactions, isTransaction, 'Invalid bank transaction.')
  check(bank.bankSessions, isSession, 'Invalid bank session.')
  check(bank.bankActions, isAction, 'Invalid bank action.')
  check<BankRule>(bank.bankRules, () => true, 'Invalid bank rule.')
  check(bank.bankIncome, isIncome, 'Invalid bank income.')
  check(bank.bankCredits, hasTransaction, 'Invalid bank credit.')
  check(bank.bankClassifications, hasTransaction, 'Invalid bank classification.')
}
