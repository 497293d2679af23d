import { operation } from './row.ts'

export const workflow = {
  'workflow-search': operation({ class: 'queued', right: 'login' }),
} as const
