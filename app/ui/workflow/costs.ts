// Costs that may have been entered twice: as wages among the expenses, and as a worker payment.
import { B, card, items, M } from '../../shared/builders.ts'
import { find } from '../../shared/cost-review.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Actions, UxContext } from '../context.ts'
import { ask } from '../shell/text-prompt.ts'

const review = ({ D }: Pick<UxContext, 'D'>) => find(D())

/** Stands below the expenses as long as there is something to look at. */
export function costNotice(ux: UxContext): Markup | false {
  const { T, day, D, allowed } = ux
  if (!allowed('workers.view') || !allowed('expenses.view')) return false
  const { pairs, total } = review(ux)
  if (total === 0) return false
  const names = new Map(D().workers.map(({ id, name }) => [id, name]))
  return card(
    html`<p>${T('A payroll expense and a worker payment share the same date and company total. Both are included until reviewed. Correct a duplicate expense, or confirm a separate cost.')}</p>
      ${items(
        pairs.slice(0, 20).map(({ key, expenseId, workerId, date, amount, description }) => ({
          main: `${day(date)} · ${M(amount)}`,
          details: [description, names.get(workerId)].filter(Boolean).join(' · '),
          end: [
            B('wf-expense', T('Review expense'), { class: 'small', id: expenseId }),
            allowed('expenses.manage') && B('x5-cost-separate', T('Confirm separate cost'), { class: 'small', id: key }),
          ],
        })),
      )}`,
    { title: [T('Possible duplicate payroll costs'), total > 20 && ` (${total})`] },
  )
}

export const actions = {
  'x5-cost-separate': {
    atOnce: true,
    async do(ux, key) {
      const scope = ux.currentAccessScope()
      const reason = await ask(ux.T('Explain why these are separate costs. Both will remain included.'))
      if (reason === null) return
      if (ux.currentAccessScope() !== scope || !review(ux).pairs.some(pair => pair.key === key)) {
        ux.notify(ux.T('Cost records changed. Review again.'))
        return
      }
      await ux.mutate('payroll-cost-separate', { key, confirm: true, reason })
    },
  },
} satisfies Actions
