/** What Windows calls a user's own folders. Wherever they were moved to, say into a folder that goes to the cloud, it knows the way. */
const KNOWN = {
  desktop: 'B4BFCC3A-DB2C-424C-B029-7FE99A87C641',
  documents: 'FDD39AD0-238F-46AF-ADB4-6C85480369C7',
  downloads: '374DE290-123F-4565-9164-39C4925E467B',
} as const

export type OwnFolder = keyof typeof KNOWN

/** Where a folder of this user lies; nothing where Windows has none. */
export function windowsFolder(folder: OwnFolder): string | undefined {
  const { dlopen, toBuffer } = process.getBuiltinModule('node:ffi')
  const find = { arguments: ['buffer', 'u32', 'pointer', 'buffer'], return: 'i32' } as const
  const { functions: shell } = dlopen('shell32.dll', { SHGetKnownFolderPath: find })
  const { functions: memory } = dlopen('ole32.dll', { CoTaskMemFree: { arguments: ['pointer'], return: 'void' } })
  const { functions: kernel } = dlopen('kernel32.dll', { lstrlenW: { arguments: ['pointer'], return: 'i32' } })

  const answer = Buffer.alloc(8)
  const found = shell.SHGetKnownFolderPath(inBytes(KNOWN[folder]), 0, 0n, answer) === 0
  const text = answer.readBigUInt64LE()
  const path = found ? toBuffer(text, 2 * kernel.lstrlenW(text)).toString('utf16le') : undefined
  memory.CoTaskMemFree(text)
  return path
}

/** Windows keeps the first three parts of such a name with their lowest byte first. */
function inBytes(name: string): Buffer {
  const bytes = Buffer.from(name.replaceAll('-', ''), 'hex')
  bytes.subarray(0, 4).reverse()
  bytes.subarray(4, 6).reverse()
  bytes.subarray(6, 8).reverse()
  return bytes
}
