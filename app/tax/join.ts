import type { Join } from '../contract.ts'
import { fields } from '../records/helpers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { chart } from './chart-data.ts'
import { taxEstimate } from './estimate.ts'
import { exportHandlers } from './exports.ts'

export const join: Join = (main, host) =>
  ({
    ...exportHandlers(main, host),
    'tax-estimate'(input) {
      main.requireOpen()
      return taxEstimate(main.records, fields(input))
    },
    'chart-data'(input) {
      main.requireOpen({ activity: false })
      return chart(main.records, fields(input))
    },
  }) satisfies Partial<Handlers>
