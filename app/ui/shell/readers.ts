import { B, pageHead } from '../../shared/builders.ts'
import { CHANGING, grants } from '../../shared/rights.ts'
import { dayAndTime, shortDate } from '../../shared/dates.ts'
import { isAdmin } from '../common/is-admin.ts'
import { translator } from '../common/translator.ts'
import { createUx } from './ux.ts'
import { isMini, type Readers, type Shell } from './shell.ts'

/** The short help of the open page. */
const howTo = ({ T, page, registry }: Shell) =>
  page.state &&
  !isMini({ page }) &&
  registry.action('wf-how') &&
  B('wf-how', '', { class: 'small plain', icon: 'help', id: page.view, title: T('How to'), 'aria-label': T('How to') })

export function readers(shell: Shell): Readers {
  const { page } = shell
  return {
    T: translator(() => page.lang),
    day: date => shortDate(page.lang, date),
    dayAndTime: at => dayAndTime(page.lang, at),
    D() {
      if (!page.state) throw new Error('No business is open.')
      return page.state.data
    },
    allowed(right) {
      if (!page.state) return true
      const { permissions, businessLifecycle, travel, teamStatus } = page.state
      // While a business is worked on elsewhere, whatever is typed here would be refused at the end.
      const isElsewhere = travel.status === 'away' || travel.status === 'returned'
      if (isElsewhere && (right === 'invoices.void' || right === 'clients.delete')) return false
      const isLent = teamStatus?.allowed === false
      return !((businessLifecycle.archived || isElsewhere || isLent) && CHANGING.has(right)) && grants(permissions, right)
    },
    currentAccessScope() {
      const { business, data, currentUser } = page.state ?? {}
      return JSON.stringify([business?.id, data?.installationId, currentUser?.id, currentUser?.role])
    },
    storageAccess: () => isAdmin(page.state) && shell.allowed('settings.manage'),
    head: (title, text, buttons) => pageHead(title, text, buttons, howTo(shell)),
    ux: () => createUx(shell),
  }
}
