import { parentPort, workerData } from 'node:worker_threads'
import { type DeflateOptions, zipSync } from 'fflate'
import type { PackJob, Packed } from './zip.ts'

function packed(): Packed {
  const { entries, level } = workerData as PackJob
  try {
    return { archive: zipSync(entries, { level: level as NonNullable<DeflateOptions['level']> }) }
  } catch (error) {
    return { error: (error as Error).message }
  }
}

const answer = packed()
parentPort?.postMessage(answer, 'archive' in answer ? [answer.archive.buffer as ArrayBuffer] : [])
