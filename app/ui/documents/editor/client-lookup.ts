import { choices } from '../../../shared/builders.ts'
import { html } from '../../../shared/markup.ts'
import { finder } from '../../../shared/search-text.ts'
import { paint } from '../../common/paint.ts'
import type { Shell } from '../../shell/shell.ts'
import { invoiceClientChoices, invoiceClientNameKey } from './client-choice.ts'
import { editorForm } from './fields.ts'
import { jobChoices } from './jobs.ts'
import { invoiceSeriesChoice } from './payment.ts'
import { updateRepeatChoice } from './repeat.ts'
import { clientName } from './workers.ts'

export const clientSearch = () => editorForm()?.querySelector<HTMLInputElement>('#clientLookup') ?? null

/** Takes the client whose name or whose suggestion stands in the search box. Any other text keeps the form from being sent. */
export function lookupInvoiceClient(shell: Shell, box: HTMLInputElement) {
  const { editor } = shell.page
  const list = editorForm()?.querySelector<HTMLSelectElement>('#clientId')
  if (!editor || !list) return
  const active = invoiceClientChoices(shell.D().clients).filter(({ client }) => client.active)
  const suggestion = active.find(({ label }) => label === box.value)
  const key = invoiceClientNameKey(box.value)
  const matches = suggestion ? [suggestion] : active.filter(({ client }) => invoiceClientNameKey(client.name) === key)
  const [match] = matches
  editor._clientLookup = box.value
  box.setCustomValidity(key && matches.length !== 1 ? shell.T('Choose a client') : '')
  if (!match || matches.length > 1) return
  list.value = match.client.id
  clientChosen(shell)
}

/** Enter is enough where the typed letters occur in one client's name only. */
export function completeClient(shell: Shell, box: HTMLInputElement) {
  const isFound = finder(box.value)
  const found = invoiceClientChoices(shell.D().clients).filter(({ client, label }) => client.active && isFound(label))
  if (!box.value.trim() || box.validity.valid || found.length !== 1) return
  box.value = found[0]?.label ?? ''
  lookupInvoiceClient(shell, box)
}

export function clearInvoiceClientLookup({ page: { editor } }: Shell) {
  const box = clientSearch()
  if (!box || !editor) return
  box.value = ''
  box.setCustomValidity('')
  editor._clientLookup = ''
}

/** Another client was chosen: what the form offers for a client is offered for this one. */
export function clientChosen(shell: Shell) {
  shell.readEditor()
  updateRepeatChoice(shell)
  updateInvoiceClient(shell)
}

function updateInvoiceClient(shell: Shell) {
  const { editor } = shell.page
  const form = editorForm()
  if (!editor || !form) return
  paint(form.querySelector('#invoiceSeries'), invoiceSeriesChoice(shell, editor))
  paint(form.querySelector('#privateClient'), html`${clientName(shell, editor)}`)
  const jobs = form.querySelector('select#jobId')
  if (!jobs) return
  paint(jobs, html`${choices(jobChoices(shell, editor), editor.jobId)}`)
  shell.readEditor()
}
