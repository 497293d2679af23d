// RAR archives are read by the archiver that is installed beside the program. It writes nothing to the disk: all comes through a pipe.
import { execFile } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { win32 } from 'node:path'
import { promisify } from 'node:util'
import { type ArchiveItem, archiveFailure, limiter, PATIENCE } from './members.ts'

const run = promisify(execFile)

const LONGEST_LIST = 3_000_000

/** The archiver's program, if it is there. */
export function installedArchiver(platform: string = process.platform, environment = process.env): string | undefined {
  const programs = environment['ProgramW6432'] ?? environment['ProgramFiles']
  if (platform !== 'win32' || !programs || !win32.isAbsolute(programs)) return undefined
  const file = win32.join(programs, '7-Zip', '7z.exe')
  return existsSync(file) && statSync(file).isFile() ? file : undefined
}

/** The archiver's name for the format, by the first bytes of the file. */
async function formatOf(file: string): Promise<'Rar5' | 'Rar' | undefined> {
  const handle = await open(file)
  try {
    const { buffer, bytesRead } = await handle.read(Buffer.alloc(8), 0, 8, 0)
    const head = buffer.toString('hex', 0, bytesRead)
    if (head === '526172211a070100') return 'Rar5'
    return head.startsWith('526172211a0700') ? 'Rar' : undefined
  } finally {
    await handle.close()
  }
}

/** The lines of one entry: `Path = Invoices\a.pdf`. */
function facts(block: string): Map<string, string> {
  const found = new Map<string, string>()
  for (const line of block.split(/\r?\n/)) {
    const [, name, value] = /^(.+?) = (.*)$/.exec(line) ?? []
    if (name === undefined || value === undefined || found.has(name)) throw archiveFailure('ARCHIVE_UNREADABLE')
    found.set(name, value)
  }
  return found
}

const isLink = (entry: Map<string, string>) =>
  [...entry].some(([name, value]) => /link|reparse/i.test(name) && value.trim() !== '' && value !== '-')

export async function openRar(file: string, signal: AbortSignal | undefined, archiver: string | undefined) {
  const format = await formatOf(file)
  if (!format) throw archiveFailure('ARCHIVE_UNREADABLE')
  if (!archiver) throw archiveFailure('ARCHIVE_READER_REQUIRED')
  const ask = async (command: readonly string[], most: number, name: readonly string[] = []) => {
    // No password, no wildcards, UTF-8; after the two dashes nothing is taken for a switch.
    const given = [...command, `-t${format}`, '-p-', '-spd', '-sccUTF-8', '--', file, ...name]
    const options = { encoding: 'buffer', windowsHide: true, timeout: PATIENCE, maxBuffer: most, ...(signal && { signal }) } as const
    return (await run(archiver, given, options)).stdout
  }

  const list = (await ask(['l', '-slt', '-ba'], LONGEST_LIST)).toString('utf8').replace(/[\r\n]+$/, '')
  const take = limiter()
  const members = new Map<string, { name: string; size: number }>()
  const items: ArchiveItem[] = []
  for (const entry of list === '' ? [] : list.split(/\r?\n(?:\r?\n)+/).map(facts)) {
    if (entry.get('Folder') !== '-' || isLink(entry) || entry.get('Alternate Stream') === '+' || entry.get('Mode')?.startsWith('l'))
      continue
    const name = entry.get('Path') ?? ''
    const size = /^\d+$/.test(entry.get('Size') ?? '') ? Number(entry.get('Size')) : Number.NaN
    const item = take(name, size)
    if (!item) continue
    const isWhole = entry.get('Encrypted') === '-' && entry.get('Split Before') !== '+' && entry.get('Split After') !== '+'
    if (!isWhole && item.status !== 'ARCHIVE_NAME') throw archiveFailure('ARCHIVE_UNREADABLE')
    items.push(item)
    if (!item.status) members.set(item.relative, { name, size })
  }

  return {
    items,
    async read(relative: string): Promise<Uint8Array> {
      const member = members.get(relative)
      if (!member) throw archiveFailure('ARCHIVE_UNREADABLE')
      const bytes = await ask(['e', '-so', '-bd', '-bso0', '-bsp0'], member.size + 65_536, [member.name])
      if (bytes.length === member.size) return bytes
      bytes.fill(0)
      throw archiveFailure('ARCHIVE_UNREADABLE')
    },
    close: () => members.clear(),
  }
}
