import { findExistingClient } from '../../../shared/similar-client.ts'
import type { FormValues } from '../../context.ts'
import { type Actions, type Forms, opens } from '../action.ts'
import type { Shell } from '../shell.ts'

export function clientActions(shell: Shell): Actions {
  return {
    'new-client': { ...opens(shell, 'client'), leaves: 'dialog' },
    'edit-client': { ...opens(shell, 'client'), leaves: 'dialog' },
    'suggest-client': {
      leaves: 'dialog',
      atOnce: true,
      do(id) {
        shell.page.entitySearch = ''
        shell.render()
        shell.open({ type: 'client', id })
      },
    },
    'client-active': {
      async do(id) {
        const { active = false, inactiveReason = '' } = shell.D().clients.find(client => client.id === id) ?? {}
        // A note that stands there already stays.
        await (active ? shell.mutate('client-inactive', { id, reason: inactiveReason }) : shell.mutate('client-active', { id }))
        shell.toast(shell.T(active ? 'Client marked inactive. Use the Inactive filter to find them.' : 'Client is active again'))
      },
    },

    'new-service': opens(shell, 'service'),
    'edit-service': opens(shell, 'service'),
    'x-service-delete': {
      async do(id) {
        if (await shell.confirm(shell.T('Delete this saved service? Existing invoices keep their descriptions and prices.')))
          await shell.mutate('service-delete', { id, confirm: true })
      },
    },
  }
}

export function clientForms(shell: Shell): Forms {
  const { page } = shell

  /** A client who is entered twice has two half histories. True to go on. */
  async function isMeant(values: FormValues) {
    const similar = !values['id'] && shell.allowed('clients.view') && findExistingClient(shell.D().clients, values)
    if (!similar) return true
    const { modal } = page
    const scope = shell.currentAccessScope()
    const question = `${shell.T('A similar client already exists. Create a separate client?')}\n${similar.name}`
    return (await shell.confirm(question)) && page.modal === modal && shell.currentAccessScope() === scope
  }

  return {
    async client(values) {
      const { pendingEditor: waiting, pendingInvoice115: pending } = page
      if (!(await isMeant(values))) return
      const known = new Set(shell.D().clients.map(({ id }) => id))
      const { clients } = (await shell.mutate('client', { ...values, active: waiting !== null || 'active' in values })).data
      shell.close({ backToImport: true })
      shell.toast(shell.T('Client saved'))
      if (waiting) shell.newEditor(waiting, clients.find(({ id }) => !known.has(id))?.id)
      else if (pending?.target === 'client') await shell.resumeInvoice115(pending)
    },
    async service({ id = '', description = '', price = '', vat = '' }) {
      await shell.mutate('service', { id, description, price, vat })
      shell.close()
    },
  }
}
