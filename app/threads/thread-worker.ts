import { parentPort, workerData } from 'node:worker_threads'
import type { Refusal } from '../shared/refusal.ts'
import type { Message } from './thread.ts'

const { module, name, given } = workerData as { module: string; name: string; given: unknown[] }
const tell = (message: Message, moves: readonly ArrayBuffer[] = []) => parentPort?.postMessage(message, [...moves])

/** A whole file as the answer moves back: it may be too large to be there twice. */
const movable = (value: unknown) =>
  value instanceof Uint8Array && value.buffer instanceof ArrayBuffer && value.byteLength === value.buffer.byteLength ? [value.buffer] : []

try {
  const exported = (await import(module)) as Record<string, (...given: unknown[]) => unknown>
  const value = await exported[name]?.(...given, (progress: unknown) => tell({ progress }))
  tell({ value }, movable(value))
} catch (error) {
  // A copied error loses all but its message.
  const { message, code, template, values } = error as Refusal
  tell({ error: { message, ...(code && { code }), ...(template && { template }), ...(values && { values }) } })
} finally {
  for (const bytes of given) if (bytes instanceof Uint8Array) bytes.fill(0)
}
