export * as users from '../users/users.ts'
export * as notebook from '../notebook/notebook.ts'
export * as background from '../company/background.ts'
