import { parentPort, workerData } from 'node:worker_threads'
import type { Refusal } from './shared/refusal.ts'
import type { Message } from './thread.ts'

const { module, name, given } = workerData as { module: string; name: string; given: unknown[] }
const tell = (message: Message) => parentPort?.postMessage(message, [])

try {
  const exported = (await import(module)) as Record<string, (...given: unknown[]) => unknown>
  tell({ value: await exported[name]?.(...given, (progress: unknown) => tell({ progress })) })
} catch (error) {
  // A copied error loses all but its message.
  const { message, code, template, values } = error as Refusal
  tell({ error: { message, ...(code && { code }), ...(template && { template }), ...(values && { values }) } })
} finally {
  for (const bytes of given) if (bytes instanceof Uint8Array) bytes.fill(0)
}
