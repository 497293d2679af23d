import { parentPort, workerData } from 'node:worker_threads'
import { type ZipOptions, zipSync } from 'fflate'
import type { PackJob, Packed } from './zip.ts'

/** Pictures are packed already: trying again takes a minute for a year of receipts, and twice the memory. */
const isPacked = (name: string) => /\.(?:jpe?g|png|webp)$/i.test(name)

function packed(): Packed {
  const { entries, level } = workerData as PackJob
  const files = Object.entries(entries).map(([name, file]): [string, [Uint8Array, ZipOptions]] => [
    name,
    [file, { level: isPacked(name) ? 0 : (level as NonNullable<ZipOptions['level']>) }],
  ])
  try {
    return { archive: zipSync(Object.fromEntries(files)) }
  } catch (error) {
    return { error: (error as Error).message }
  }
}

const answer = packed()
parentPort?.postMessage(answer, 'archive' in answer ? [answer.archive.buffer as ArrayBuffer] : [])
