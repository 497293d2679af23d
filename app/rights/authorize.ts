import { fields, oneOf } from '../records/helpers.ts'
import { assert, isOwner, isOwnerOrAdmin } from '../records/users/users.ts'
import { CHART_RIGHTS, CHARTS } from '../shared/charts.ts'
import { isOperation, rule } from '../shared/operations/index.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { authorizeChange } from './authorize-change.ts'
import { authorizeSource } from './source-access.ts'

/**
 * Throws unless the user may run the operation with these arguments. It runs before every operation, and again after each
 * wait for a person or the network: in between the user may have lost the right.
 *
 * The right that an operation takes stands in its row. Here is what also depends on the role, the input or the records.
 */
export function authorize(records: BusinessRecords | undefined, user: User | undefined, name: string, args: readonly unknown[]): void {
  if (name.startsWith('source-')) {
    authorizeSource(records, signedIn(user), name, args[0])
    return
  }
  if (!isOperation(name)) throw refusal('Permission denied: unknown operation.')
  const input = fields(args[0])

  switch (name) {
    case 'record-change':
      authorizeChange(records, user, args[0], args[1])
      break

    case 'history-clear-view':
      if (!isOwner(user))
        throw codedRefusal('HISTORY_VIEW_OWNER_REQUIRED', 'Only the active business Owner can clear the displayed history.')
      break

    case 'business-transition-preview':
    case 'business-transition-confirm':
    case 'business-status-set':
      only(isOwner(user), 'Only the business Owner can change business structure or archive history.')
      break

    case 'local-deletion-preview':
    case 'local-deletion-confirm':
      only(isOwner(signedIn(user)), 'Only the business Owner can delete the local business.')
      break

    case 'client-import-undo-preview':
    case 'client-import-undo':
      assertClientImportRead(user, true)
      break

    case 'client-import-preview':
      // Updating shows what is stored of the clients in the file.
      if (fields(input['options'] ?? input)['duplicates'] === 'update') assertClientImportRead(user)
      break

    case 'client-bulk-commit':
      if (input['action'] === 'archive') break
      assert(user, 'clients.delete')
      only(isOwnerOrAdmin(user), 'Only Owner/Admin may delete clients.')
      break

    case 'history-page':
    case 'history-export':
    case 'usb-prepare':
    case 'usb-return-open':
    case 'usb-return-merge':
    case 'usb-return-clear':
    case 'usb-trip-cancel':
      only(isOwnerOrAdmin(user), 'Permission denied: only Owner/Admin may view activity history or manage USB trips.')
      break

    case 'clients-export':
      only(isOwnerOrAdmin(user), 'Permission denied: only Owner/Admin may export client contacts.')
      break

    case 'backup-restore':
    case 'local-user-save':
    case 'ownership-transfer':
      only(!records?.cloud114, 'Cloud company roles are managed by the server. Local account changes are unavailable for this company.')
      only(isOwnerOrAdmin(user), SENSITIVE)
      break

    // With it anybody can make himself the Owner.
    case 'recovery-key-export':
    case 'accountant-pack-export':
    case 'setup-export':
    case 'setup-open':
    case 'setup-apply':
    case 'google-client-configure':
      only(isOwnerOrAdmin(user), SENSITIVE)
      break

    case 'chart-data':
    case 'chart-export': {
      const chart = oneOf(CHARTS, input['type'])
      const own = chart && CHART_RIGHTS[chart]
      if (own) assert(user, own)
    }
  }

  const { right } = rule(name)
  if (right === 'login') signedIn(user)
  else if (right) assert(user, ...[right].flat())
}

const SENSITIVE = 'Permission denied: only Owner/Admin may perform this sensitive operation.'

function only(allowed: boolean, otherwise: Text): void {
  if (!allowed) throw refusal(otherwise)
}

function signedIn(user: User | undefined): User {
  if (!user?.active) throw refusal('Log in first.')
  return user
}

/** What past client imports did shows clients; undoing one changes many of them at once. */
export function assertClientImportRead(user: User | undefined, undo = false): void {
  assert(user, 'clients.import', 'clients.view')
  if (undo) only(isOwnerOrAdmin(user), 'Only Owner/Admin may undo imports.')
}
