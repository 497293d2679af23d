// Reads the text of one document after another, each as it comes.
import { READING_FAILURES } from '../../shared/folder-import.ts'
import { parentPort } from 'node:worker_threads'
import { propose } from '../../recognition/pdf.ts'
import type { Parsed } from './text-reader.ts'

async function read(bytes: Uint8Array): Promise<Parsed> {
  try {
    return { result: await propose(bytes) }
  } catch (error) {
    return { error: READING_FAILURES.find(code => code === (error as Error).message) ?? 'UNREADABLE' }
  } finally {
    bytes.fill(0)
  }
}

parentPort?.on('message', (bytes: Uint8Array) => void read(bytes).then(answer => parentPort?.postMessage(answer, [])))
