import { parentPort, workerData } from 'node:worker_threads'
import type { Message } from './thread.ts'

const { module, name, given } = workerData as { module: string; name: string; given: unknown[] }
const tell = (message: Message, moves: readonly ArrayBuffer[] = []) => parentPort?.postMessage(message, [...moves])

/** A whole file as the answer moves back: it may be too large to be there twice. */
const movable = (value: unknown) =>
  value instanceof Uint8Array && value.buffer instanceof ArrayBuffer && value.byteLength === value.buffer.byteLength ? [value.buffer] : []

/** What makes a sentence for the user: that of a refusal, and what the system or a database has against a file. */
const MEMBERS = ['message', 'code', 'template', 'values', 'syscall', 'path', 'errcode'] as const

try {
  const exported = (await import(module)) as Record<string, (...given: unknown[]) => unknown>
  const value = await exported[name]?.(...given, (progress: unknown) => tell({ progress }))
  tell({ value }, movable(value))
} catch (error) {
  // A copied error loses all but its message.
  const members = MEMBERS.map(name => [name, (error as Record<string, unknown>)[name]] as const)
  tell({ error: Object.fromEntries(members.filter(([, value]) => value !== undefined)) })
} finally {
  for (const bytes of given) if (bytes instanceof Uint8Array) bytes.fill(0)
}
