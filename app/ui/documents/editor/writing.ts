import type { Shell, Writing } from '../../shell/shell.ts'
import { opening } from './opening.ts'
import { readEditor } from './reading.ts'
import { resumeInvoice115 } from '../completing.ts'
import { renderTotals } from './totals.ts'

/** What the rest of the page asks of the editor. */
export const writing = (shell: Shell): Writing => ({
  ...opening(shell),
  readEditor: changed => readEditor(shell, changed),
  renderTotals: () => renderTotals(shell),
  resumeInvoice115: pending => resumeInvoice115(shell, pending),
  rememberEditor() {
    shell.page.editorBaseline = shell.editorSnapshot()
  },
})
