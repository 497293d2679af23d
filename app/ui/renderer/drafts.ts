import type { Drafts } from './shell.ts'

export const drafts = (): Drafts => ({
  formDrafts: { register() {}, capture: () => [], restore() {}, accept() {} },
  canLeaveEditor: async () => true,
})
