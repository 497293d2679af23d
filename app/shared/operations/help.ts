import { operation } from './row.ts'

export const help = {
  'product-site-open': operation<() => boolean>({ class: 'queued', right: 'login', archived: true }),
} as const
