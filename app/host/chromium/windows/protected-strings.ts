import type { DynamicLibraryResult } from 'node:ffi'
import type { ProtectedStrings } from '../../host.ts'

/** Goes into what is protected, so that no other program's texts are taken for ours. Never to be changed. */
const PURPOSE = Buffer.from('ZRN Pane')
/** Fail rather than ask the user something. */
const SILENT = 1
/** How Windows is told of bytes: their number, and where they are. */
const DESCRIPTION = 16

const call = { arguments: ['buffer', 'pointer', 'buffer', 'pointer', 'pointer', 'u32', 'buffer'], return: 'i32' } as const
const calls = { CryptProtectData: call, CryptUnprotectData: call }
const memory = { LocalFree: { arguments: ['pointer'], return: 'pointer' } } as const
type Calls = DynamicLibraryResult<typeof calls>['functions']

/** Windows' protection with the key of the signed-in user. */
export function windowsStrings(): ProtectedStrings {
  const { dlopen, getRawPointer, toBuffer } = process.getBuiltinModule('node:ffi')
  const { functions: crypt } = dlopen('crypt32.dll', calls)
  const { functions: kernel } = dlopen('kernel32.dll', memory)

  function run(change: Calls[keyof Calls], bytes: Uint8Array): Buffer {
    // One piece, which is kept as long as the call needs it.
    const given = Buffer.concat([Buffer.alloc(2 * DESCRIPTION), PURPOSE, bytes])
    const start = getRawPointer(given)
    const describe = (at: number, from: number, to: number) => {
      given.writeUInt32LE(to - from, at)
      given.writeBigUInt64LE(start + BigInt(from), at + 8)
    }
    const text = 2 * DESCRIPTION + PURPOSE.length
    describe(0, text, given.length)
    describe(DESCRIPTION, 2 * DESCRIPTION, text)
    const answer = Buffer.alloc(DESCRIPTION)
    const done = change(given, 0n, given.subarray(DESCRIPTION), 0n, 0n, SILENT, answer)
    given.fill(0)
    if (!done) throw new Error('Windows could not protect or read this text.')
    const at = answer.readBigUInt64LE(8)
    const result = toBuffer(at, answer.readUInt32LE(0))
    kernel.LocalFree(at)
    return result
  }

  const encrypt = (text: string) => run(crypt.CryptProtectData, Buffer.from(text))
  let works: boolean | undefined
  return {
    available: () => (works ??= succeeds(() => encrypt('test'))),
    encrypt,
    decrypt: bytes => run(crypt.CryptUnprotectData, bytes).toString(),
  }
}

function succeeds(work: () => unknown): boolean {
  try {
    work()
    return true
  } catch {
    return false
  }
}
