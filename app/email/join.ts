import type { Join } from '../contract.ts'

export const join: Join = main => {
  main.share('emailDelivery', () => ({ provider: 'smtp' as const, sender: main.records.smtp.from }))
  return {}
}
