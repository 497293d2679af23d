// Fetches the descriptions of releases and their Setup files, within fixed limits of size and time.

import { createHash } from 'node:crypto'
import { closeSync, fsyncSync, openSync, rmSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { type Call, call, CallFailure, type Request } from '../https/call.ts'
import { isDigest } from '../records/values.ts'
import { refusal } from '../shared/refusal.ts'
import { privateFolder, setupName } from './installer-files.ts'
import { type AnyRelease, isPlainAddress, LARGEST_SETUP } from './release.ts'

const IDLE = 60_000
const LONGEST = 30 * 60_000

const underWay = new Set<AbortController>()

/** Ends all downloads: the business has been switched to Offline. */
export function pause(): void {
  for (const download of underWay) download.abort(refusal('Internet was disabled during the update download.'))
}

const tooLarge = () => refusal('Update response is too large.')

type Fetch = Required<Pick<Call, 'piece'>> & { request?: Request | undefined; maxBytes: number; checkLength: (declared: number) => void }

/** Fetches an address. It may take half an hour, but never falls silent for a minute. */
async function fetch(url: string, { piece, maxBytes, checkLength, request }: Fetch): Promise<void> {
  if (!isPlainAddress(url)) throw refusal('Updates require an HTTPS URL without embedded credentials.')
  const download = new AbortController()
  const idle = setTimeout(() => download.abort(refusal('Update download timed out waiting for data.')), IDLE).unref()
  underWay.add(download)
  try {
    await call({
      url,
      timeoutMs: LONGEST,
      signal: download.signal,
      maxBytes,
      request,
      head: ({ statusCode: status = 0, headers }) => {
        if (status !== 200) throw refusal('Update server returned {status}', { status })
        if (headers['content-length'] !== undefined) checkLength(Number(headers['content-length']))
        idle.refresh()
      },
      piece: bytes => {
        piece(bytes)
        idle.refresh()
      },
    })
  } catch (error) {
    if (!(error instanceof CallFailure)) throw error
    const { why, cause } = error
    if (why === 'aborted') throw cause
    if (why === 'timeout') throw refusal('Update download exceeded its time limit.')
    throw why === 'too-large'
      ? tooLarge()
      : Object.assign(refusal('The update server did not answer, or the connection broke off. Check your internet connection.'), { cause })
  } finally {
    clearTimeout(idle)
    underWay.delete(download)
  }
}

/** What lies at an address, if it is no more than `max` bytes. */
export async function fetchBytes(url: string, max: number, request?: Request): Promise<Buffer> {
  if (!Number.isSafeInteger(max) || max < 1 || max > LARGEST_SETUP) throw refusal('Invalid update download size limit.')
  const pieces: Buffer[] = []
  const checkLength = (declared: number) => {
    if (!(declared <= max)) throw refusal('Update response size is invalid or too large.')
  }
  await fetch(url, { request, maxBytes: max, checkLength, piece: bytes => void pieces.push(bytes) })
  return Buffer.concat(pieces)
}

interface Options {
  /** Throws once the download is no longer wanted. */
  validate?: () => void
  onProgress?: (progress: { received: number; total: number }) => void
  request?: Request | undefined
}

/** Downloads a release's Setup file into a new folder, and refuses any other. What the disk has of it is for whoever uses it to verify. */
export async function fetchInstaller(url: string, release: AnyRelease, folder: string, options: Options = {}) {
  const { validate = () => {}, onProgress = () => {}, request } = options
  const name = setupName(release)
  const { size: total, sha256 } = release
  if (!Number.isSafeInteger(total) || total < 2 || total > LARGEST_SETUP || !isDigest(sha256)) {
    throw refusal('Invalid signed installer size or checksum.')
  }
  const directory = privateFolder(folder, 'download-')
  const file = join(directory, name)
  let handle: number | undefined
  try {
    const output = (handle = openSync(file, 'wx', 0o600))
    const sum = createHash('sha256')
    let received = 0
    const checkLength = (declared: number) => {
      if (declared !== total) throw refusal('Update response size does not match the signed manifest.')
    }
    const piece = (bytes: Buffer) => {
      validate()
      for (let at = 0; at < bytes.length; ) at += writeSync(output, bytes, at)
      sum.update(bytes)
      received += bytes.length
      onProgress({ received, total })
    }
    onProgress({ received, total })
    await fetch(url, { request, maxBytes: total, checkLength, piece })
    validate()
    fsyncSync(output)
    closeSync(output)
    handle = undefined
    if (received !== total || sum.digest('hex') !== sha256) throw refusal('Downloaded update checksum does not match the signed manifest.')
    return { directory, file }
  } catch (error) {
    if (handle !== undefined) closeSync(handle)
    rmSync(directory, { recursive: true, force: true })
    throw error
  }
}
