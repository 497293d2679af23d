import type { BusinessRecords, EmailDelivery } from '../shared/records.ts'

/** How a message that is confirmed now will go out. */
export const delivery = ({ smtp: { from, host, port, user } }: BusinessRecords): EmailDelivery => ({
  provider: 'smtp',
  sender: from,
  host,
  port,
  user,
})

/** Whether there is an account that can send. */
export const isReady = ({ smtp: { host, user, password, from } }: Pick<BusinessRecords, 'smtp'>): boolean =>
  Boolean(host && user && password && from)
