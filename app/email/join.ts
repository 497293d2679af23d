import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { delivery, type Providers } from './accounts.ts'
import { createDelivery } from './delivery.ts'
import { emailHandlers } from './operations.ts'

export const join = (main: Main, host: Host, providers: Providers = {}) => {
  main.share('emailDelivery', () => delivery(main.records, providers))
  return emailHandlers(main, host, createDelivery(main, host, undefined, providers), providers)
}
