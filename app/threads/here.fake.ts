// Loaded before a program (`node --import`), it has what belongs into a thread done right here, so that the faults of a test reach it.

import { registerHooks } from 'node:module'
import type { inThread as real } from './thread.ts'

const THREAD = new URL('./thread.ts', import.meta.url).href

registerHooks({
  resolve(specifier, context, next) {
    const found = next(specifier, context)
    return found.url === THREAD ? { ...found, url: import.meta.url } : found
  },
})

/** Memory that is given belongs to the thread, which wipes it. */
const ownOf = (value: unknown) => (value instanceof Uint8Array ? Buffer.from(value) : value)

export const inThread = (async (module: URL, name: string, given: unknown[], { progress = () => {} } = {}) => {
  const exported = (await import(module.href)) as Record<string, (...given: unknown[]) => unknown>
  return exported[name]?.(...given.map(ownOf), progress)
}) as typeof real
