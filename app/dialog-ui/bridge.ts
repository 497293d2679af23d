import type { Bridge } from '../shared/dialog.ts'

export const bridge = (globalThis as unknown as { zrnDialog: Bridge }).zrnDialog
