// Whether a Setup file carries a whole Windows signature, made with the certificate that its release names. Whom this computer trusts
// isn't asked: the release itself is signed, and says which certificate it must be.
// 1 the file is the one of the release, and its parts lie so that the signature covers every byte but its own
// 2 the helper, proved to be ours, checks the signature against the certificate and against the digest that was found here
// 3 afterwards the file is still the same

import { execFile } from 'node:child_process'
import { createHash, type Hash } from 'node:crypto'
import { closeSync, fstatSync, lstatSync, openSync, readSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { isMembers } from '../records/helpers.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { checkedHelper } from '../vault/checked-helper.ts'
import { type AnyRelease, LARGEST_SETUP, type Release } from './release.ts'

const DIRECTORY = join(import.meta.dirname, '../../build/helpers')
const HELPER = 'VerifyAuthenticode.exe'
/** How the right helper is known. */
export const PIN = 'authenticode-native.json'
const LARGEST_HELPER = 16 * 1024 * 1024
const CHUNK = 1024 * 1024
const LARGEST_SIGNATURE = 8 * 1024 * 1024

/** What the helper ends with when only the certificate's time is over. */
const EXPIRED = 2

export interface Verdict {
  cryptographicSignatureValid: true
  certificateSHA256: string
  windowsPublisherTrust: 'NOT_ASSERTED'
}

/** Runs a program without a window; answers what it has printed. */
type Run = (program: string, args: readonly string[], limits: { timeout: number; maxBuffer: number }) => Promise<string>

interface Options {
  platform?: string
  run?: Run
  /** Where the helper and its pin lie. */
  directory?: string
  /** For a package that was installed before: its certificate may have expired since. */
  isKept?: boolean
}

const runHidden: Run = async (program, args, limits) => (await promisify(execFile)(program, args, { ...limits, windowsHide: true })).stdout

const refused = (code: 'AUTHENTICODE_INVALID' | 'AUTHENTICODE_CHECK_FAILED') =>
  refusal('Release signature or manifest is invalid ({code}).', { code }, code)
const invalid = () => refused('AUTHENTICODE_INVALID')
function must(holds: boolean): asserts holds {
  if (!holds) throw invalid()
}

export async function verifyFile(file: string, release: AnyRelease, options: Options = {}): Promise<Verdict> {
  const { platform = process.platform, run = runHidden, directory = DIRECTORY, isKept = false } = options
  if (platform !== 'win32') throw new Error('AUTHENTICODE_WINDOWS_VERIFICATION_REQUIRED')
  const { size, sha256 } = release
  const certificate = (release as Partial<Release>).authenticode?.certificateSHA256
  must(certificate !== undefined)
  const path = resolve(file)
  const { peSHA256, fileSHA256 } = readPlain(path, size, inspectParts)
  must(fileSHA256 === sha256)

  const helper = ownHelper(directory)
  const timeout = Math.min(180_000, 30_000 + 1000 * Math.ceil(size / (2 * CHUNK)))
  let printed: string
  try {
    printed = await run(helper, [path, certificate, sha256, peSHA256], { timeout, maxBuffer: 4096 })
  } catch (error) {
    const { killed, signal, code } = error as { killed?: boolean; signal?: string; code?: unknown }
    if (killed && signal === 'SIGTERM' && typeof code !== 'number' && typeof code !== 'string') throw timedOut()
    if (!isKept || code !== EXPIRED) throw failed()
    printed = JSON.stringify(verdictOn(certificate))
  }
  requireVerdict(printed, certificate)
  must(readPlain(path, size, digestOf) === sha256)
  return verdictOn(certificate)
}

const timedOut = () => codedRefusal('UPDATE_SIGNATURE_TIMEOUT')
const failed = () => refused('AUTHENTICODE_CHECK_FAILED')
const verdictOn = (certificateSHA256: string): Verdict => ({
  cryptographicSignatureValid: true,
  certificateSHA256,
  windowsPublisherTrust: 'NOT_ASSERTED',
})

function requireVerdict(printed: string, certificate: string) {
  let verdict: unknown
  try {
    verdict = JSON.parse(printed)
  } catch {
    throw failed()
  }
  if (!isMembers(verdict) || verdict['cryptographicSignatureValid'] !== true || verdict['certificateSHA256'] !== certificate) throw failed()
}

function ownHelper(directory: string): string {
  try {
    return checkedHelper({ directory, name: HELPER, pin: PIN, largest: LARGEST_HELPER })
  } catch {
    throw invalid()
  }
}

// ---- The file

/** Answers exactly these bytes of a file. */
type Read = (place: number, length: number) => Buffer

/** Opens a plain file of exactly this size. */
function readPlain<T>(file: string, size: number, look: (size: number, read: Read) => T): T {
  let handle: number | undefined
  try {
    must(lstatSync(file).isFile())
    handle = openSync(file, 'r')
    const opened = fstatSync(handle)
    must(opened.isFile() && opened.size === size)
    const from = handle
    return look(size, (place, length) => {
      const bytes = Buffer.allocUnsafe(length)
      must(readSync(from, bytes, 0, length, place) === length)
      return bytes
    })
  } catch {
    throw invalid()
  } finally {
    if (handle !== undefined) closeSync(handle)
  }
}

function hashPart(sums: readonly Hash[], read: Read, from: number, to: number) {
  for (let place = from; place < to; place += CHUNK) {
    const bytes = read(place, Math.min(CHUNK, to - place))
    for (const sum of sums) sum.update(bytes)
  }
}

function digestOf(size: number, read: Read): string {
  const sum = createHash('sha256')
  hashPart([sum], read, 0, size)
  return sum.digest('hex')
}

/** Numbers in it have their lowest byte first. */
const CHECKSUM = 64
const HEADERS_SIZE = 60
const SECTION = 40
const REVISION = 0x0200
const SIGNED_DATA = 2

/** Finds the digest of a program without its signature, once every byte of it is known to belong to a part that this digest covers. */
function inspectParts(size: number, read: Read) {
  must(Number.isSafeInteger(size) && size >= 256 && size <= LARGEST_SETUP)
  const start = read(0, 64)
  const head = start.readUInt32LE(60)
  must(start.toString('latin1', 0, 2) === 'MZ' && head >= 64 && head + 24 <= size)
  const fileHead = read(head, 24)
  must(fileHead.toString('latin1', 0, 4) === 'PE\0\0')
  const count = fileHead.readUInt16LE(6)
  const length = fileHead.readUInt16LE(20)
  const from = head + 24
  must(count >= 1 && count <= 96 && from + length <= size && length >= 2)
  const optional = read(from, length)
  const magic = optional.readUInt16LE(0)
  must(magic === 0x10b || magic === 0x20b)
  const directories = magic === 0x10b ? 96 : 112
  must(length >= directories + 40)

  // Which part lies where; of the signature, in the fifth entry
  const entry = directories + 32
  const [table, tableSize] = [optional.readUInt32LE(entry), optional.readUInt32LE(entry + 4)]
  const headers = optional.readUInt32LE(HEADERS_SIZE)
  const sections = from + length
  must(table !== 0 && table % 8 === 0 && tableSize >= 16 && tableSize <= LARGEST_SIGNATURE && table + tableSize === size)
  must(headers >= sections + SECTION * count && headers <= table)

  const list = read(sections, SECTION * count)
  const parts = Array.from({ length: count }, (_, i) => ({
    size: list.readUInt32LE(SECTION * i + 16),
    place: list.readUInt32LE(SECTION * i + 20),
  }))
  let end = headers
  for (const part of parts.filter(({ size }) => size !== 0).toSorted((one, other) => one.place - other.place)) {
    must(part.place === end)
    end += part.size
  }
  must(end <= table)

  const signature = read(table, tableSize)
  const own = signature.readUInt32LE(0)
  must(own >= 16 && Math.ceil(own / 8) * 8 === tableSize)
  must(signature.readUInt16LE(4) === REVISION && signature.readUInt16LE(6) === SIGNED_DATA)
  must(signature.subarray(own).every(byte => byte === 0))

  const [image, whole] = [createHash('sha256'), createHash('sha256')]
  const checksum = from + CHECKSUM
  hashPart([image, whole], read, 0, checksum)
  hashPart([whole], read, checksum, checksum + 4)
  hashPart([image, whole], read, checksum + 4, from + entry)
  hashPart([whole], read, from + entry, from + entry + 8)
  hashPart([image, whole], read, from + entry + 8, table)
  whole.update(signature)
  return { peSHA256: image.digest('hex'), fileSHA256: whole.digest('hex'), cms: signature.subarray(8, own) }
}

/** The digests and the signature of a program in memory. */
export function inspect(bytes: Uint8Array): ReturnType<typeof inspectParts> {
  const whole = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  return inspectParts(whole.length, (place, length) => {
    must(place + length <= whole.length)
    return whole.subarray(place, place + length)
  })
}
