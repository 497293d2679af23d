import { operation } from './row.ts'

export const workflow = {
  'workflow-search': operation({ class: 'queued', right: 'login', archived: true }),
} as const
