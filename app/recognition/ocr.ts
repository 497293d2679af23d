// The connection to the process that reads scanned pages. It reads one document at a time.
import { spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { dirname, isAbsolute, join } from 'node:path'
import type { Region } from '../shared/document-preview.ts'

export interface OcrLine {
  /** From 1. */
  page: number
  text: string
  /** How sure the engine is, up to 1. */
  score: number
  region: Region
  /** How a buyer's house number was read before a letter in it was taken for a digit. */
  addressReadings?: Record<'original' | 'crop' | 'deskewed', { text: string; score: number }>
}

export type OcrReply =
  | { pages: number; pagesWithoutText: number[]; lines: OcrLine[]; rectified?: true; error?: never }
  | { error: 'PDF_PAGE_LIMIT' | 'PDF_TEXT_LIMIT' | 'UNREADABLE' }

export type OcrKind = 'pdf' | 'image'

interface OcrOptions {
  /** The program that runs the worker. Its libraries stand beside it. */
  interpreter: string
  /** One folder a model. */
  models: string
  backend?: 'paddle' | 'onnx'
  rectify?: boolean
  signal?: AbortSignal
  onDiagnostic?: (text: string) => void
}

export interface OcrConnection {
  read(bytes: Uint8Array, kind: OcrKind): Promise<OcrReply>
  close(): Promise<void>
}

const MOST_BYTES = 20_000_000
const MOST_TEXT = 1_500_000
const LONGEST = 180_000

/** Files from elsewhere are drawn there: it reads its own libraries, writes nothing, starts nothing and reaches no network. */
const isolated = (interpreter: string, models: string) => [
  '--permission',
  '--allow-worker',
  '--allow-addons',
  `--allow-fs-read=${join(dirname(interpreter), '*')}`,
  `--allow-fs-read=${join(models, '*')}`,
  '--disable-warning=SecurityWarning',
  '--input-type=module-typescript',
]

interface Pending {
  text: string
  timer: NodeJS.Timeout
  done: (reply: OcrReply) => void
  failed: (error: Error) => void
}

export function open({ interpreter, models, backend = 'paddle', rectify = false, signal, onDiagnostic }: OcrOptions): OcrConnection {
  if (!isAbsolute(interpreter) || !isAbsolute(models)) throw new Error('Use a local OCR installation.')
  const program = readFileSync(new URL('./ocr-worker.ts', import.meta.url), 'utf8')
  const options = [models, '--backend', backend, ...(rectify ? ['--rectify'] : [])]
  const child = spawn(interpreter, [...isolated(interpreter, models), '--eval', program, '--', ...options], {
    cwd: dirname(interpreter),
    env: environment(),
    windowsHide: true,
    ...(signal && { signal }),
  })
  const exited = new Promise<void>(done => {
    child.once('exit', () => done())
    // A program that could not be started has no end either.
    child.once('error', () => child.pid === undefined && done())
  })

  let closed = false
  let pending: Pending | undefined
  const settle = (finish: (request: Pending) => void) => {
    const request = pending
    pending = undefined
    if (!request) return
    clearTimeout(request.timer)
    finish(request)
  }
  const fail = (error: Error) => settle(({ failed }) => failed(error))
  const stop = (error: Error) => {
    const isFirst = !closed
    closed = true
    if (isFirst) {
      child.stdin.end()
      child.kill()
    }
    fail(error)
  }

  child.stdout.setEncoding('utf8').on('data', (text: string) => {
    if (!pending) return
    pending.text += text
    if (pending.text.length > MOST_TEXT) {
      stop(new Error('OCR result is too large.'))
      return
    }
    if (!text.includes('\n')) return
    const end = pending.text.indexOf('\n')
    try {
      const reply = JSON.parse(pending.text.slice(0, end)) as OcrReply
      settle(({ done }) => done(reply))
    } catch {
      stop(new Error('Local OCR returned an invalid result.'))
    }
  })
  child.stderr.setEncoding('utf8').on('data', (text: string) => onDiagnostic?.(text))
  child.stdin.on('error', stop)
  child.on('error', stop)
  child.on('exit', () => {
    closed = true
    fail(new Error('Local OCR could not finish.'))
  })

  return {
    async read(bytes, kind) {
      if (closed || pending || signal?.aborted) throw new Error('Local OCR is unavailable.')
      const isRequest = bytes instanceof Uint8Array && bytes.length > 0 && bytes.length <= MOST_BYTES && ['pdf', 'image'].includes(kind)
      if (!isRequest) throw new Error('FILE_SIZE')
      const header = Buffer.alloc(5)
      header.writeUInt8(kind === 'pdf' ? 0 : 1)
      header.writeUInt32LE(bytes.length, 1)
      return new Promise((done, failed) => {
        const timer = setTimeout(() => stop(new Error('TIME_LIMIT')), LONGEST)
        pending = { text: '', timer, done, failed }
        child.stdin.write(header)
        child.stdin.write(bytes)
      })
    },
    close() {
      stop(new Error('OCR stopped.'))
      return exited
    },
  }
}

/** Of the user's settings nothing; Windows starts no program without knowing where it lies itself. */
function environment(): NodeJS.ProcessEnv {
  const { SystemRoot } = process.env
  return { NODE_DISABLE_COMPILE_CACHE: '1', ...(SystemRoot && { SystemRoot }) }
}
