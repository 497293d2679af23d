import { findExistingClient } from '../../shared/similar-client.ts'
import type { Actions, Dialogs, Forms, FormValues } from '../context.ts'
import { opens, type Shell } from '../shell/shell.ts'
import { chooseAdded } from '../documents/editor/typing.ts'
import { clientForm } from './form.ts'
import { serviceForm } from './services.ts'

/** Whoever was found by name opens, and the list behind shows everybody again. */
const opensFound = (list: 'client' | 'worker', type: string): Actions<Shell>[string] => ({
  leaves: 'dialog',
  atOnce: true,
  do(shell, id) {
    shell.page.searches[list] = ''
    shell.render()
    shell.open({ type, id })
  },
})

export const actions = {
  'new-client': { ...opens('client'), leaves: 'dialog' },
  'edit-client': { ...opens('client'), leaves: 'dialog' },
  'suggest-client': opensFound('client', 'client'),
  'suggest-worker': opensFound('worker', 'x-profile'),
  async 'client-active'({ D, T, mutate, toast }, id) {
    const { active = false, inactiveReason = '' } = D().clients.find(client => client.id === id) ?? {}
    // A note that stands there already stays.
    await (active ? mutate('client-inactive', { id, reason: inactiveReason }) : mutate('client-active', { id }))
    toast(T(active ? 'Client marked inactive. Use the Inactive filter to find them.' : 'Client is active again'))
  },
  async 'x-contact-delete'({ T, confirm, mutate, close }, id) {
    const text = 'Permanently delete this unused profile and its attachments? Linked financial records block deletion.'
    if (!(await confirm(T(text), { yes: T('Delete'), danger: true }))) return
    await mutate('contact-delete', { kind: 'workers', id, confirm: true })
    close()
  },

  'new-service': opens('service'),
  'edit-service': opens('service'),
  async 'x-service-delete'({ T, confirm, mutate }, id) {
    if (
      await confirm(T('Delete this saved service? Existing invoices keep their descriptions and prices.'), {
        yes: T('Delete'),
        danger: true,
      })
    )
      await mutate('service-delete', { id, confirm: true })
  },
} satisfies Actions<Shell>

export const dialogs = {
  client: {
    title: ({ T }, { id }) => T(id ? 'Client details' : 'Add client'),
    first: '[data-form="client"] [name="name"]',
    draw: clientForm,
  },
  service: { title: 'Saved service', draw: serviceForm },
} satisfies Dialogs<Shell>

/** A client who is entered twice has two half histories. True to go on. */
async function isMeant(shell: Shell, values: FormValues) {
  const similar = !values['id'] && shell.allowed('clients.view') && findExistingClient(shell.D().clients, values)
  if (!similar) return true
  const { modal } = shell.page
  const scope = shell.currentAccessScope()
  const question = `${shell.T('A similar client already exists. Create a separate client?')}\n${similar.name}`
  return (await shell.confirm(question)) && shell.page.modal === modal && shell.currentAccessScope() === scope
}

async function saveClient(shell: Shell, values: FormValues) {
  const { pendingEditor: waiting, pendingInvoice115: pending } = shell.page
  const known = new Set(shell.D().clients.map(({ id }) => id))
  const { clients } = (await shell.mutate('client', { ...values, active: waiting !== null || 'active' in values })).data
  shell.close()
  shell.toast(shell.T('Client saved'))
  const added = clients.find(({ id }) => !known.has(id))?.id
  if (waiting?.job) shell.editorForJob(waiting.kind, { ...waiting.job, clientId: added ?? '' })
  else if (waiting) shell.newEditor(waiting.kind, added)
  else if (shell.page.modal?.type === 'editor' && added) chooseAdded(shell, added)
  else if (pending?.target === 'client') await shell.resumeInvoice115(pending)
}

export const forms = {
  client: async (shell, values) => (await isMeant(shell, values)) && saveClient(shell, values),
  async service({ mutate, close }, { id = '', description = '', price = '', vat = '' }) {
    await mutate('service', { id, description, price, vat })
    close()
  },
} satisfies Forms<Shell>
