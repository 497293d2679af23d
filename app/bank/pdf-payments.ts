import { type End, hasAmount, hasText, joined, type Part } from './pdf-blocks.ts'
import { type Balance, type Found, hasMoved, isNamed, isPayment, isProven, type Title } from './pdf-proof.ts'
import { dayOf, type Row } from './pdf-rows.ts'
import { type PageLines, type Section, sectionsOf, titled, titleOf } from './pdf-sections.ts'
import { type Cells, cellsOf, isMoney, type MoneyColumn, type Role, type Table } from './pdf-table.ts'
import { asBalance, isNoPayment } from './reading.ts'

// From the lines of a statement to its payments: of all that the columns of a table may hold, the balances prove one reading.

// ---- What each line is

const movedOf = ({ amounts }: Pick<Cells, 'amounts'>) => Object.values(amounts).filter(({ pence }) => pence !== 0)

/** Whether a line is about something else: the period of a statement, a footer, a note at the margin. */
function isNote(cells: Cells): boolean {
  if (!cells.day && /^\p{L}/u.test(cells.beside) && movedOf(cells).length === 0) return true
  if (hasAmount(cells) || cells.isCredit || cells.balance) return false
  return cells.day ? /^(?:\p{Ll}|[-–])/u.test(cells.beside) || /\d%$/.test(cells.words.join(' ')) : !hasText(cells)
}

/** What the lines of a table are. */
function partsOf(section: Section): readonly (Part | End)[] {
  const lines: (Part | End)[] = []
  for (const { row, title, isTitle } of titled(section)) {
    const line = isTitle ? { is: 'end' as const } : lineOf(row, section.table, title, lines)
    if (line.is === 'end' || !isNote(line.cells)) lines.push(line)
  }
  // A day that nobody can read has a number: without any, a card tells its interest, or a bank its charges.
  const own = lines.filter(line => line.is === 'end' || line.cells.day || !/^\p{L}\D*$/u.test(line.cells.beside))
  return dated(own.length * 2 > lines.length ? own : lines, section.table.daysStand)
}

/** Gives days that have lines of their own to their payments. */
function dated(lines: readonly (Part | End)[], daysStand: Table['daysStand']): readonly (Part | End)[] {
  if (daysStand === 'beside') return lines
  const given: (Part | End)[] = []
  let below: Cells['day']
  for (const line of lines.toReversed()) {
    const { day, length } = line.is === 'part' && !hasAmount(line.cells) ? dayOf(line.row) : { length: 0 }
    if (line.is === 'end') given.push(line)
    else if (daysStand === 'above') given.push(length > 0 && length === line.row.words.length ? { is: 'end', day } : line)
    else if (hasAmount(line.cells)) {
      // One that nobody can read is not that of another payment.
      given.push({ ...line, cells: { ...line.cells, day: below, beside: below ? '' : '?' } })
      below = undefined
    } else {
      given.push({ ...line, cells: { ...line.cells, words: line.cells.words.slice(length) } })
      below = day ?? below
    }
  }
  return given.toReversed()
}

/** Whether the amounts of a line are the sums of those above. */
const addsUp = ({ amounts }: Cells, before: readonly (Part | End)[]) =>
  (Object.keys(amounts) as (keyof typeof amounts)[]).every(role => {
    const above = before.reduce((sum, line) => sum + (line.is === 'part' ? (line.cells.amounts[role]?.pence ?? 0) : 0), 0)
    return above === amounts[role]!.pence
  })

function lineOf(row: Row, table: Table, title: Title | undefined, before: readonly (Part | End)[]): Part | End {
  const cells = cellsOf(row, table)
  const { day, balance } = cells
  const { text } = row.line
  const said = (cells.words.length > 0 ? cells.words : cells.reference).join(' ')
  const moved = movedOf(cells)
  const above = before.at(-1)
  const isBegun = above?.is === 'part' && !hasAmount(above.cells) && hasText(above.cells)
  const isSum = isNoPayment(said)
  // Somebody may have written "Total fees May" or "Balance of April", beside a payment or below it.
  const isNamedSo = isSum && (day || isBegun) && moved.length === 1 && !addsUp(cells, before)
  const isWritten = !day && !hasAmount(cells) && !balance && cells.beside === ''
  const isOnlyBalance = balance && moved.length === 0 && /\b(?:balance|forward|fwd|[bc]\/f|(?:previous|last) statement)\b/i.test(said)
  if (!isOnlyBalance && (!isSum || isNamedSo || isWritten)) {
    // "Money out 45.00" may be the sum of a table, too.
    const isTotal = isSum || (!day && titleOf(said) !== undefined)
    return { is: 'part', cells, row, title, isTotal: isTotal && !balance && moved.length > 0 }
  }
  // The sum of something else may stand where the balances do.
  const printed = /^(?:sub-?)?totals?\b/i.test(said) ? undefined : balance
  if (!printed) return { is: 'end', day }
  return {
    is: 'end',
    day,
    balance: { balance: asBalance(printed), opening: /open|start|previous|brought|b\/?f/i.test(text), page: row.page },
  }
}

// ---- What each column holds

/** All that the columns of a table may hold: money in and out, or one amount for both, and what was left. */
function readingsOf({ headings, columns }: Table): MoneyColumn[][] {
  const known = headings.flatMap(({ kind }) => (isMoney(kind) ? [kind] : []))
  const single: Role[] = [...known, 'amount', 'balance']
  const pair: Role[] = [...known, 'out', 'in', 'balance']
  const isOpen = isShifted({ headings, columns })
  const readings = (roles: Role[], [column, ...rest]: readonly MoneyColumn[]): MoneyColumn[][] =>
    column
      ? [...roles, 'other' as const].flatMap(role => {
          const read = { ...column, role, isGuessed: isOpen || role !== column.role }
          return readings(
            roles.filter(other => other !== role),
            rest,
          ).map(others => [read, ...others])
        })
      : [[]]
  return [pair, single].flatMap(roles => readings([...new Set(roles)], columns))
}

/** Whether a known heading has no amounts, and some amounts have no known heading: then all may stand below the wrong ones. */
const isShifted = ({ headings, columns }: Pick<Table, 'headings' | 'columns'>) =>
  columns.some(({ role }) => role === 'other') && headings.some(({ kind }) => isMoney(kind) && columns.every(({ role }) => role !== kind))

/** Whether each payment has one amount, and none is left in the text of another. */
const isWhole = (found: readonly (Found | Balance)[]) =>
  found.every(
    item =>
      !isPayment(item) ||
      !hasMoved(item) ||
      movedOf(item).length === 1 ||
      (movedOf(item).length === 0 && !item.words.some(word => /\d\.\d\d$/.test(word))),
  )

/** The lines of a table as its balances prove them. Without these, one column may be the other side of money in or out. */
function provenLines(section: Section): readonly (Part | End)[] {
  const { table, rows } = section
  const { headings, columns } = table
  const lines = partsOf(section)
  const found = joined(lines)
  const isRight = isProven(found)
  if (isWhole(found) && (isRight || columns.every(({ role }) => role !== 'other'))) return lines

  const first = rows.slice(0, 100)
  const foundBy = (columns: MoneyColumn[]) => joined(partsOf({ rows: first, table: { ...table, columns } }))
  const readings = readingsOf(table)
  const proven = readings.find(reading => {
    const found = foundBy(reading)
    return isWhole(found) && isProven(found)
  })
  if (proven) return partsOf({ rows, table: { ...table, columns: proven } })
  if (headings.length === 0) return []
  const isOpen = isShifted(table)
  const guessed = readings.find(reading => {
    const isKept = reading.every(
      ({ role }, i) => role === columns[i]!.role || (role !== 'balance' && (isOpen || columns[i]!.role === 'other')),
    )
    return isKept && isWhole(foundBy(reading))
  })
  if (guessed) return partsOf({ rows, table: { ...table, columns: guessed } })
  // Where most payments have their amount in the text, what stands below the heading may be a fee.
  const payments = found.filter(isPayment)
  const isFee = payments.filter(payment => movedOf(payment).length === 0).length * 2 > payments.length
  return isFee ? partsOf({ rows, table: { ...table, columns: columns.map(column => ({ ...column, isGuessed: true })) } }) : lines
}

/** Whether a table holds only sums without a text: "Date, Paid in, Paid out". A payment would have one amount and its balance. */
function isSummary(lines: readonly (Part | End)[]): boolean {
  const payments = joined(lines).filter(isPayment)
  const isSum = (item: Found) => !isNamed(item) && item.words.length + movedOf(item).length > 1
  return payments.length > 0 && payments.every(isSum)
}

/** The payments of each list of a statement: tables with the same headings are parts of one. */
export function listsOf(pages: readonly PageLines[]): { found: (Found | Balance)[]; isForeign: boolean }[] {
  const tables = sectionsOf(pages).map(section => ({ section, lines: provenLines(section) }))
  const own = tables.filter(({ lines }) => !isSummary(lines))
  const nameOf = ({ section }: (typeof tables)[0]) => section.table.headings.flatMap(({ kind }) => (kind === 'other' ? [] : [kind])).join()
  return [...Map.groupBy(own.length > 0 ? own : tables, nameOf).values()].map(parts => {
    const lines = parts.flatMap(part => part.lines)
    const currencies = new Set(lines.flatMap(line => (line.is === 'part' && hasAmount(line.cells) ? [line.cells.currency] : [])))
    // Where each amount says its currency, some are in pounds all the same.
    const own = lines.filter(line => line.is === 'end' || line.cells.currency !== 'other')
    return { found: joined(own), isForeign: currencies.has('other') && (currencies.has(undefined) || currencies.size === 1) }
  })
}
