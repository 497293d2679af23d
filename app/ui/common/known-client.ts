import type { Choice } from '../../shared/builders.ts'
import type { ClientSnapshot } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'

type Asked = Pick<UxContext, 'T' | 'D' | 'allowed'>

/** A client by id. One who was deleted, or whom this user may not see, is known from their latest document. */
export const knownClient = ({ D }: Pick<Asked, 'D'>, id: string): ClientSnapshot | undefined =>
  D().clients.find(client => client.id === id) ?? D().documents.findLast(({ clientId }) => clientId === id)?.client

/** A choice for one who isn't listed any more: whatever names them keeps them until somebody chooses another client. */
export function keptClient(ux: Asked, id: string): Choice[] {
  const { T, D, allowed } = ux
  if (!id || D().clients.some(client => client.id === id)) return []
  const isDeleted = allowed('clients.view')
  return [[id, [knownClient(ux, id)?.name, isDeleted && T('Client deleted')].filter(Boolean).join(' · ')]]
}
