import { navigation } from '../../shared/presentation.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { View } from '../context.ts'
import { isMini, type Shell } from './shell.ts'

const UTILITIES = ['settings', 'storage', 'access', 'features', 'appearance', 'users', 'background', 'privacy', 'help'] as const
const ARCHIVED_UTILITIES = ['storage', 'access', 'privacy', 'help'] as const

/** Pages that stand in no list but can be opened, whatever the view mode includes. Notes are written in every mode, so they can be read in every mode. */
const ALWAYS: readonly View[] = [...UTILITIES, 'email', 'about', 'google-account', 'notebook']
const ALWAYS_ARCHIVED: readonly View[] = [...ARCHIVED_UTILITIES, 'accountant', 'about', 'google-account']

export const isArchived = ({ page }: Shell) => page.state?.businessLifecycle.archived === true

/** A company in the cloud has its people there: who may open it is said on the page of its access. */
const hasPeopleElsewhere = ({ page }: Shell) => page.state?.workspace.storage.cloudLinked === true

const open = (shell: Shell) => (view: View) => {
  const { entry } = shell.registry.page(view) ?? {}
  return entry !== undefined && (view !== 'storage' || shell.storageAccess()) && (!entry.right || shell.allowed(entry.right))
}

/** The entries of the main navigation: what the edition and the view mode include and this user may see. */
export function mainViews(shell: Shell): View[] {
  if (isMini(shell)) {
    const views = ['documents', 'workers', 'clients'] as const
    return views.filter(view => open(shell)(view) && !(view === 'workers' && isArchived(shell)))
  }
  if (isArchived(shell)) return (['clients', 'documents'] as const).filter(open(shell))
  return [...navigation(shell.D()), ...(isAdmin(shell.page.state) ? (['travel', 'history'] as const) : [])].filter(open(shell))
}

export const utilityViews = (shell: Shell): View[] =>
  (isArchived(shell) ? ARCHIVED_UTILITIES : UTILITIES).filter(
    view => open(shell)(view) && !shell.registry.page(view)?.entry.unlisted && !(view === 'users' && hasPeopleElsewhere(shell)),
  )

/** The page that is shown when `view` was asked for: rights shrink, modes leave pages out, and an archived business has few. */
export function allowedView(shell: Shell): View {
  const { view, settingTab } = shell.page
  const main = mainViews(shell)
  if (isMini(shell)) return main.includes(view) ? view : (main[0] ?? 'documents')
  const asked = view === 'settings' && settingTab === 'storage' ? 'storage' : view
  const wanted = asked === 'users' && hasPeopleElsewhere(shell) ? 'access' : asked
  const archived = isArchived(shell)
  const isOffered = main.includes(wanted) || (archived ? ALWAYS_ARCHIVED : ALWAYS).includes(wanted)
  if (open(shell)(wanted) && isOffered) return wanted
  return archived ? (main[0] ?? 'help') : 'dashboard'
}
