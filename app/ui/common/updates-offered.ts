import type { UxContext } from '../context.ts'

/** New versions can be installed over this copy of the program, and this user may do that. */
export const updatesOffered = ({ state, allowed }: UxContext) => state.workspace.isInstalled && allowed('settings.manage')
