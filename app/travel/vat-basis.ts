// The VAT basis decides when tax falls due, so it may change only while no period is closed. Whoever changed it on a trip has to have
// reopened every closed period first, with a reason: the log of the trip is gone through again, command by command.
import { can } from '../records/users/users.ts'
import type { AuditEntry, BusinessRecords, PeriodLock } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Permission } from '../shared/rights.ts'
import { stable } from './content.ts'

const UNPROVED =
  'USB VAT basis change cannot be verified against the office closed periods. Both copies were kept. Keep the USB work: in the USB program, reopen current closed periods with reasons, restore the office VAT basis, and return the work. Then reopen the office periods with reasons before changing the VAT basis again.'

const basisOf = (records: { tax?: { vatBasis?: string } } | undefined) => records?.tax?.vatBasis ?? 'standard'

const COMMANDS: Readonly<Record<string, Permission>> = { 'Saved tax-settings': 'settings.manage', 'Saved sole-settings': 'tax.manage' }

/** `entries`: what was done on the trip, oldest first. */
export function proveVATBasis(office: BusinessRecords, usb: BusinessRecords, entries: readonly AuditEntry[]): void {
  const [before, after] = [basisOf(office), basisOf(usb)]
  if (before === after || office.periodLocks.length === 0) return
  const require: (holds: unknown) => asserts holds = holds => {
    if (!holds) throw refusal(UNPROVED, 'USB_VAT_REOPEN_HISTORY_REQUIRED')
  }

  /** Done on this trip, by somebody whom the office knows and lets do it. */
  const isEntitled = ({ source, actor, ...entry }: AuditEntry, right: Permission) => {
    const user = office.access.users.find(({ id, role }) => id === actor.userId && role === actor.role)
    return source === 'usb-travel' && entry['originalHash'] === undefined && can(user, right)
  }
  const closed = new Map(office.periodLocks.map(period => [period.id, period]))
  let basis = before
  let hasChanged = false
  let command: AuditEntry | undefined

  /** The command that stands right before its outcome, by the same person. */
  const isCommanded = (entry: AuditEntry, action: string, right: Permission) =>
    command?.action === action && isEntitled(command, right) && isEntitled(entry, right) && command.actor.userId === entry.actor.userId

  for (const entry of entries) {
    const { entityType, entityId } = entry
    const [was, is] = [entry['before'], entry['after']]
    if (entityType === 'period-lock') {
      const period = (is ?? was) as PeriodLock
      const action = is ? 'Saved period-lock' : 'Saved period-unlock'
      require(isCommanded(entry, action, 'accountant.export') && command?.entityType === 'workflow' && command.reason.trim())
      if (is) {
        require(!was && entry.action === 'Created period-lock' && period.id === entityId && !closed.has(entityId))
        require(command.reason === period.reason)
        closed.set(entityId, period)
      } else {
        require(entry.action === 'Deleted period-lock' && command.entityId === entityId)
        require(closed.has(entityId) && stable(closed.get(entityId)) === stable(was))
        closed.delete(entityId)
      }
    } else if (entityType === 'tax' && entityId === 'tax-settings') {
      const [from, to] = [basisOf(was as BusinessRecords), basisOf(is as BusinessRecords)]
      require(from === basis)
      if (from !== to) {
        const right = COMMANDS[command?.action ?? '']
        require(right && closed.size === 0 && isCommanded(entry, command!.action, right))
        basis = to
        hasChanged = true
      }
    }
    command = entry
  }
  const sorted = (periods: Iterable<PeriodLock>) => stable([...periods].toSorted((a, b) => (a.id < b.id ? -1 : 1)))
  require(hasChanged && basis === after && sorted(closed.values()) === sorted(usb.periodLocks))
}
