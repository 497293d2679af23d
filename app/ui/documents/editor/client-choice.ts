import { type Choice, choices, field, inOneLine } from '../../../shared/builders.ts'
import { html, type Markup } from '../../../shared/markup.ts'
import type { Client } from '../../../shared/records.ts'
import { finder } from '../../../shared/search-text.ts'
import { keptClient } from '../../common/known-client.ts'
import type { Suggestion } from '../../context.ts'
import type { Shell } from '../../shell/shell.ts'
import { suggests } from '../../shell/suggestions.ts'
import type { Editor } from './editor.ts'

/** Two names that differ only in case, width or outer blanks are one name. */
export const invoiceClientNameKey = (name: string) => name.normalize('NFKC').trim().toLowerCase()

const counted = (texts: readonly string[]) => {
  const counts = new Map<string, number>()
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1)
  return counts
}

/** The clients with labels that tell them apart: by address where two have one name, by id where that isn't enough. */
export function invoiceClientChoices(clients: readonly Client[]): { client: Client; label: string }[] {
  const names = counted(clients.map(({ name }) => invoiceClientNameKey(name)))
  const labels = clients.map(({ id, name, address }) =>
    names.get(invoiceClientNameKey(name)) === 1 ? name : `${name} · ${address.replaceAll(/\s+/g, ' ').trim() || id}`,
  )
  const shared = counted(labels)
  const unique = labels.map((label, i) => (shared.get(label) === 1 ? label : `${label} · ${clients[i]?.id}`))
  return clients.map((client, i) => ({ client, label: unique[i] ?? '' }))
}

/** The clients whose name holds what is typed, those that begin with it first. Where there is none, the way to add one. */
export function suggestClients({ T, D, allowed }: Shell, typed: string): Suggestion[] {
  const key = invoiceClientNameKey(typed)
  const isFound = finder(typed)
  const names = invoiceClientChoices(D().clients)
    .filter(({ client, label }) => client.active && isFound(label))
    .map(({ client, label }) => ({ value: label, details: inOneLine(client.address) }))
  if (names.length === 0 && key && allowed('clients.edit'))
    return [{ value: T('Add client'), details: T('No client with this name yet'), action: 'editor-client-new' }]
  return names.toSorted(
    (a, b) => Number(invoiceClientNameKey(b.value).startsWith(key)) - Number(invoiceClientNameKey(a.value).startsWith(key)),
  )
}

/** Finds the client by typing, or in the list. */
export function invoiceClientPicker(shell: Shell, { clientId, _clientLookup = '' }: Editor): Markup {
  const { T, D } = shell
  const listed = invoiceClientChoices(D().clients)
    .filter(({ client }) => client.active || client.id === clientId)
    .toSorted((a, b) => a.label.localeCompare(b.label))
    .map(({ client, label }): Choice => [client.id, label])
  return html`${field(T('Search clients'), 'clientLookup', {
    value: _clientLookup,
    placeholder: T('Type a name…'),
    ...suggests('invoice-client'),
  })}
    <div class="field"><label for="clientId">${T('Who is this for?')}</label><select id="clientId" name="clientId" required>
      ${!clientId && html`<option value="" selected disabled>${T('Choose a client')}</option>`}
      ${choices([...listed, ...keptClient(shell, clientId)], clientId)}
    </select></div>`
}
