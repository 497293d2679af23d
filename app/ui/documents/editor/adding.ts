import { pounds } from '../../../shared/builders.ts'
import type { Shell } from '../../shell/shell.ts'
import { type EditorLine, isUntouched, removeLine } from './editor.ts'
import { editorForm, focusInvoiceLine } from './fields.ts'
import { defaultInvoiceLine, usualVat } from './lines.ts'

const MOST = 10_000

export function addLine(shell: Shell) {
  shell.readEditor()
  const { editor } = shell.page
  if (!editor) return
  if (editor.lines.length >= MOST) {
    shell.toast(shell.T('Maximum 10,000 items'))
    return
  }
  editor.lines.push(defaultInvoiceLine(shell, editor.clientId, editor.lines.at(-1)?.unit))
  shell.renderModal()
  focusInvoiceLine(editor.lines.length - 1)
}

export function dropLine(shell: Shell, index: number) {
  shell.readEditor()
  const { editor } = shell.page
  if (!editor) return
  editorForm()?.querySelector(`[data-row="${index}"]`)?.remove()
  removeLine(editor, index)
  shell.renderModal()
  focusInvoiceLine(Math.min(index, editor.lines.length - 1))
}

/** Puts a ready description into the form. A last line that still lacks one takes it, and keeps what was typed beside it. */
function insert(shell: Shell, given: Partial<EditorLine> & Pick<EditorLine, 'description'>) {
  shell.readEditor()
  const lines = shell.page.editor?.lines ?? []
  const last = lines.at(-1)
  const waiting = last?.description.trim() === '' ? last : undefined
  if (!waiting && lines.length >= MOST) {
    shell.toast(shell.T('Maximum 10,000 rows'))
    return
  }
  if (waiting) lines.pop()
  if (!waiting || isUntouched(waiting)) {
    lines.push({ workDate: '', quantity: '1', price: '0.00', vat: usualVat(shell), unit: 'service', ...given })
  } else {
    const { _automaticUnit, _automaticRate, ...typed } = waiting
    lines.push({ ...typed, ...given })
  }
  shell.renderModal()
  focusInvoiceLine(lines.length - 1, 'quantity')
}

/** A description of the work library. It says nothing of prices. */
export const addWork = (shell: Shell, description: string) => insert(shell, { description })

export function addService(shell: Shell, id: string) {
  const service = shell.D().services.find(service => service.id === id)
  if (!service) return
  const { description, pricePence, vat } = service
  insert(shell, { description, price: pounds(pricePence), vat: String(vat), unit: 'service' })
}
