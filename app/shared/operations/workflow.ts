import type { SearchResult } from '../summaries.ts'
import { operation } from './row.ts'

export const workflow = {
  'workflow-search': operation<(text: string) => SearchResult[]>({ class: 'immediate', uncounted: true, right: 'login', archived: true }),
} as const
