import type { UxContext } from '../context.ts'

/** Whether this user can begin an invoice or a quotation: for that a client is chosen. Repeating and converting need no choice. */
export const mayBegin = ({ allowed }: Pick<UxContext, 'allowed'>) => allowed('invoices.create') && allowed('clients.view')
