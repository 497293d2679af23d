// Somebody looks at a list of old invoices. Nothing of it is kept: each row is checked and saved by itself.
import { basename, extname } from 'node:path'
import type { Main } from '../contract.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { LIST_FAILURES, type ListFailure } from '../shared/old-invoices.ts'
import { refusal } from '../shared/refusal.ts'
import { inThread } from '../thread.ts'
import { addSuggestions } from './customer-match.ts'
import { READING, readWhole, whileUnchanged } from './file.ts'
import type { readList } from './list.ts'

const codeOf = (error: unknown): ListFailure => LIST_FAILURES.find(code => code === (error as { code?: string }).code) ?? 'UNREADABLE'

export function listHandlers(main: Main) {
  let isOpen = false

  async function open(unchanged: () => void) {
    const { canceled, filePaths } = await main.openFile({ filters: [{ name: 'CSV / XLSX', extensions: ['csv', 'xlsx'] }] })
    unchanged()
    const [path] = filePaths
    if (canceled || !path) return null
    const format = extname(path).slice(1).toLowerCase()
    if (format !== 'csv' && format !== 'xlsx') return { error: 'UNREADABLE' as const }
    try {
      const bytes = await readWhole(path)
      const list = await whileUnchanged(unchanged, signal =>
        inThread<typeof readList>(new URL('./list.ts', import.meta.url), 'readList', [bytes, format], { ...READING, signal }),
      ).finally(() => bytes.fill(0))
      unchanged()
      addSuggestions(list, main.records.clients)
      return { ...list, filename: basename(path) }
    } catch (error) {
      unchanged()
      return { error: codeOf(error) }
    }
  }

  return {
    async 'old-invoice-list-preview'() {
      if (isOpen) throw refusal('An invoice preview is already open.')
      main.requireWrite()
      const { records } = main
      const session = main.session('Session changed. Reopen the invoice preview.')
      isOpen = true
      try {
        return await open(() => {
          session()
          // Its suggestions would be about clients as they were.
          if (main.records !== records) throw refusal('Session changed. Reopen the invoice preview.')
        })
      } finally {
        isOpen = false
      }
    },
  } satisfies Partial<Handlers>
}
