// Who may open a business and what each may do in it. Files in this folder import the single files.
export { assert, can, initialize, permissions, user, validate } from '../records/users.ts'
export { PERMISSIONS, ROLES } from '../shared/rights.ts'
export { actor, context, run } from '../request.ts'
export { assertClientImportRead, authorize } from './authorize.ts'
export { slot, unwrap } from './key-slots.ts'
export { accept, owner, reauthenticate } from './login.ts'
export { saveUser, transfer } from './user-changes.ts'
