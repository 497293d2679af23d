import type { Join } from '../contract.ts'
import { delivery } from './accounts.ts'
import { createDelivery } from './delivery.ts'
import { emailHandlers } from './operations.ts'

export const join: Join = (main, host) => {
  main.share('emailDelivery', () => delivery(main.records))
  return emailHandlers(main, host, createDelivery(main, host))
}
