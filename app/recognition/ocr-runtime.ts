// Whether scanned pages can be read on this computer. The engine is large and not part of every installation; before it sees a
// document, each of its files must be the one that was packed.
import { createHash } from 'node:crypto'
import { createReadStream, existsSync, readFileSync } from 'node:fs'
import { readdir, realpath } from 'node:fs/promises'
import { join, relative, resolve, sep } from 'node:path'
import { isPackaged } from '../program-folder.ts'
import { type OcrConnection, type OcrKind, type OcrReply, open } from './ocr.ts'

export const FOLDER = 'invoice-ocr-runtime'
export const INTERPRETER = 'runtime/node.exe'
/** A packaged program has it outside the files that a copy on a stick takes along. */
const RESOURCES = resolve(import.meta.dirname, isPackaged ? '../../..' : '../../build')
export const INVENTORY = join(RESOURCES, `${FOLDER}.json`)

export interface Inventory {
  version: 1
  /** SHA-256 by path. */
  files: Record<string, string>
  /** `paddle` reads a document again, and straightens its pages, where a page gave no text. */
  backend?: 'paddle' | 'onnx'
}

export interface OcrReader {
  /** Never fails: without an answer there is a reason. */
  read(bytes: Uint8Array, kind: OcrKind): Promise<OcrReply | { error: 'OCR_UNAVAILABLE' | 'TIME_LIMIT' }>
  close(): Promise<void>
}

interface Place {
  resources?: string
  inventory?: string
  platform?: NodeJS.Platform
}

/** Opens readers, where the engine is installed. */
export function ocrRuntime({
  resources = RESOURCES,
  inventory = INVENTORY,
  platform = process.platform,
}: Place = {}): ((signal: AbortSignal) => OcrReader) | null {
  if (platform !== 'win32' || !resources || !existsSync(inventory)) return null
  const { version, files, backend = 'paddle' } = (JSON.parse(readFileSync(inventory, 'utf8')) ?? {}) as Partial<Inventory>
  if (version !== 1 || !['paddle', 'onnx'].includes(backend) || !files || !Object.hasOwn(files, INTERPRETER)) {
    throw new Error('Invalid OCR runtime inventory.')
  }
  const root = resolve(resources, FOLDER)
  return signal => createReader(root, { files, backend }, signal)
}

function createReader(root: string, { files, backend }: Required<Pick<Inventory, 'files' | 'backend'>>, signal: AbortSignal): OcrReader {
  let verified: Promise<void> | undefined
  let closed = false
  const connections = new Map<boolean, OcrConnection>()

  async function send(bytes: Uint8Array, kind: OcrKind, rectify: boolean) {
    if (closed || signal.aborted) throw new Error('OCR stopped.')
    const options = { interpreter: join(root, INTERPRETER), models: join(root, 'models'), backend, rectify, signal }
    const connection = connections.get(rectify) ?? open(options)
    connections.set(rectify, connection)
    try {
      return await connection.read(bytes, kind)
    } catch (error) {
      // The next document gets a new process.
      if (connections.get(rectify) === connection) connections.delete(rectify)
      await connection.close()
      throw error
    }
  }

  return {
    async read(bytes, kind) {
      try {
        await (verified ??= verify(root, files))
        const reply = await send(bytes, kind, false)
        const isComplete = backend === 'onnx' || reply.error !== undefined || reply.pagesWithoutText.length === 0
        return isComplete ? reply : await send(bytes, kind, true)
      } catch (error) {
        return { error: (error as Error).message === 'TIME_LIMIT' ? 'TIME_LIMIT' : 'OCR_UNAVAILABLE' }
      }
    },
    async close() {
      closed = true
      await Promise.all([...connections.values()].map(connection => connection.close()))
    },
  }
}

/** All files that were packed are there, unchanged, and no others. */
async function verify(root: string, files: Inventory['files']): Promise<void> {
  const entries = await readdir(root, { recursive: true, withFileTypes: true })
  let found = 0
  for (const entry of entries) {
    if (entry.isDirectory()) continue
    const path = join(entry.parentPath, entry.name)
    const name = relative(root, path).replaceAll(sep, '/')
    if (!entry.isFile() || !Object.hasOwn(files, name) || (await realpath(path)) !== path) throw new Error('Unexpected OCR runtime file.')
    if ((await hashOf(path)) !== files[name]) throw new Error('OCR runtime integrity check failed.')
    found++
  }
  if (found !== Object.keys(files).length) throw new Error('OCR runtime is incomplete.')
}

export async function hashOf(path: string): Promise<string> {
  const hash = createHash('sha256')
  for await (const chunk of createReadStream(path)) hash.update(chunk as Buffer)
  return hash.digest('hex')
}
