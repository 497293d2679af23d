import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { ProtectedStrings } from '../host/host.ts'
import { temporaryFolder } from './folder.fake.ts'
import { identify, type Machine } from './windows-device-identity.ts'
import { PIN, query, type Run } from './windows-hardware-uuid.ts'

const MACHINE = '45bf5d5b-a5a4-4cc1-b1d5-6aacd331dfca'
const UUID = 'c719123d-c5c4-4a40-aa1f-6d2a48adfda4'
const OTHER = '11111111-c5c4-4a40-aa1f-6d2a48adfda4'

const protection = (works = true): ProtectedStrings => ({
  available: () => works,
  encrypt: text => Buffer.from(`mine:${text}`),
  decrypt(bytes) {
    const text = Buffer.from(bytes).toString()
    if (!text.startsWith('mine:')) throw new Error('cannot be read')
    return text.slice(5)
  },
})

function computer(t: TestContext) {
  const file = join(temporaryFolder(t), 'profile', 'device-identity.protected')
  const waits: number[] = []
  const ask = (answer: string | undefined, more: Partial<Machine> = {}) =>
    identify({
      file,
      machineGuid: MACHINE,
      protection: protection(),
      async queryHardware({ timeout }) {
        waits.push(timeout)
        if (answer === undefined) throw new Error('The service is away.')
        return answer
      },
      ...more,
    })
  return { file, waits, ask }
}

test('a computer keeps its identity while Windows’ services are away or spell it otherwise', async t => {
  const { file, waits, ask } = computer(t)
  await assert.rejects(ask(undefined), { code: 'DEVICE_IDENTITY_UNAVAILABLE' })
  const known = await ask(` ${UUID}\n`)
  const kept = readFileSync(file, 'utf8')
  assert.equal(await ask(UUID.toUpperCase()), known)
  assert.equal(await ask(undefined), known)
  assert.equal(readFileSync(file, 'utf8'), kept)
  assert.deepEqual(waits, [15_000, 15_000, 15_000, 3_000, 3_000])

  assert.notEqual(await ask(OTHER), known)
  assert.equal(await ask(undefined), `${MACHINE}|${OTHER}`)
  await assert.rejects(ask(undefined, { machineGuid: UUID }), { code: 'DEVICE_IDENTITY_UNAVAILABLE' }, 'another Windows')
})

test('a number that can’t be kept doesn’t stop the start, and a power cut while it is replaced stops none', async t => {
  const { file, ask } = computer(t)
  t.mock.method(console, 'error', () => {})
  mkdirSync(`${file}.tmp`, { recursive: true })
  assert.equal(await ask(UUID), `${MACHINE}|${UUID}`)
  rmSync(`${file}.tmp`, { recursive: true })

  await ask(UUID)
  await ask(OTHER)
  assert.deepEqual(readdirSync(join(file, '..')), ['device-identity.protected'], 'never had a second name')
})

test('without protection nothing is kept, and links are refused', async t => {
  const { file, ask } = computer(t)
  assert.equal(await ask(UUID, { protection: protection(false) }), `${MACHINE}|${UUID}`)
  assert.equal(existsSync(file), false)

  await ask(UUID)
  linkSync(file, `${file}.copy`)
  await assert.rejects(ask(UUID), { code: 'DEVICE_IDENTITY_PATH' })
  rmSync(`${file}.copy`)
  await assert.rejects(ask(UUID, { file: 'device-identity.protected' }), { code: 'DEVICE_IDENTITY_CONFIGURATION' })

  if (process.platform === 'win32') return
  const folder = temporaryFolder(t)
  symlinkSync(join(file, '..'), join(folder, 'link'))
  await assert.rejects(ask(UUID, { file: join(folder, 'link', 'device-identity.protected') }), { code: 'DEVICE_IDENTITY_PATH' })
})

test('the firmware answers only through the helper that came with the program', async t => {
  const directory = temporaryFolder(t)
  const helper = join(directory, 'ReadHardwareUuid.exe')
  const program = `MZ${'x'.repeat(200)}`
  writeFileSync(helper, program)
  const pin = (sha256: string) => writeFileSync(join(directory, PIN), JSON.stringify({ version: 1, sha256 }))
  pin(hash('sha256', program))

  let listed = ''
  let read = UUID
  const asked: string[] = []
  const run: Run = async (file, args, { timeout }) => {
    asked.push(`${file === helper ? args.join() : 'inventory'} ${timeout}`)
    return file === helper ? read : listed
  }
  const ask = (timeout?: number) => query({ run, directory, ...(timeout !== undefined && { timeout }) })
  assert.equal(await ask(), UUID)
  assert.deepEqual(asked, ['inventory 15000', '--uuid 2000'])
  listed = `${OTHER}\r\n`
  assert.equal(await ask(), OTHER)

  const refused = { code: 'DEVICE_HARDWARE_QUERY_UNAVAILABLE' }
  await assert.rejects(ask(15_001), refused)
  listed = ''
  for (const none of ['0', 'F']) {
    read = UUID.replace(/[^-]/g, none)
    await assert.rejects(ask(), refused)
  }
  read = UUID
  pin(hash('sha256', 'another'))
  asked.length = 0
  await assert.rejects(ask(), refused)
  assert.deepEqual(asked, ['inventory 15000'])
  rmSync(helper)
  mkdirSync(helper)
  await assert.rejects(ask(), refused)
})
