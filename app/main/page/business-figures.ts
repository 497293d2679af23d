import type { Main } from '../../contract.ts'
import { fields } from '../../records/helpers.ts'
import { compare } from '../../records/figures/metrics.ts'
import { can } from '../../records/users/users.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { omit } from '../../rights/hide-members.ts'

/** How the business did in a period, beside an earlier one. */
export const figureHandlers = (main: Main) =>
  ({
    'business-figures'(input) {
      // The page reads these by itself after every change, also where nobody is there.
      main.requireOpen({ activity: false })
      const { current, previous, changes } = compare(main.records, fields(input))
      const hidden = [
        ...(can(main.user, 'expenses.view') ? [] : ['expenseVat' as const]),
        ...(can(main.user, 'workers.view') ? [] : ['payroll' as const]),
      ]
      return { current: omit(current, ...hidden), previous: omit(previous, ...hidden), changes }
    },
  }) satisfies Partial<Handlers>
