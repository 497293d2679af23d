import { AsyncLocalStorage } from 'node:async_hooks'
import type { Actor, User } from './shared/records.ts'

/** Who asks, in which session, and for what. Work in the background has no `request`. */
interface RequestContext {
  readonly user: User | undefined
  readonly epoch: number
  readonly request: { readonly channel: string; readonly args: readonly unknown[] } | undefined
}

const running = new AsyncLocalStorage<RequestContext>()

/** Runs `work` as a request: whatever it starts, through all its waits, finds this user and session in `context`. */
export function run<T>(user: User | undefined, epoch: number, work: () => T, request?: { channel: string; args: readonly unknown[] }): T {
  return running.run(Object.freeze({ user, epoch, request: request && withHiddenArguments(request.channel, request.args) }), work)
}

/** The running request, or nothing outside of one. */
export const context = () => running.getStore()

/** Who acts, as records and the activity log name them. */
export function actor(): Actor {
  const user = context()?.user
  return user ? { userId: user.id, role: user.role, name: user.name } : { userId: 'system', role: 'System' }
}

// Arguments may hold passwords: printing or storing the context must not spill them.
const withHiddenArguments = (channel: string, args: readonly unknown[]) =>
  Object.freeze(Object.defineProperty({ channel, args }, 'args', { enumerable: false }))
