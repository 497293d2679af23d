import { refusal } from '../../shared/refusal.ts'
import type { Questions } from './shell.ts'

export const questions = (): Questions => ({
  confirm: async question => globalThis.confirm(question),
  exportPassword: async () => Promise.reject(refusal('Cancelled @action')),
})
