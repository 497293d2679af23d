// The program for tests: all of its main side, on real files and a desktop that only pretends.

import { readFileSync } from 'node:fs'
import { type FakeHost, type FakeOptions, type FakeWindow, fakeHost } from '../host/fake.ts'
import type { TrayOptions } from '../host/host.ts'
import type { OperationName, Signatures } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { Role } from '../shared/rights.ts'
import type { PublicState } from '../shared/state.ts'
import type { Drive } from '../travel/drive.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import type { createCommit } from './saving/commit.ts'
import { user } from './fake.ts'
import * as release from './release.ts'
import { createProcess, openSession, type ProcessState } from './process.ts'
import { business } from './sample.fake.ts'
import { savingOf } from './saver.fake.ts'
import { startUp } from './start-up.ts'

export const PASSWORD = 'correct horse'

type Reply = { ok: true; value: unknown } | { ok: false; error: string }

/** A business that is open in memory, without any file. */
export function inMemory(role: Role = 'Owner'): ProcessState {
  const state = createProcess({ folder: '/nowhere' })
  state.meta = { activeBusinessId: 'legacy', profiles: [{ id: 'legacy', label: 'Hill Plumbing' }] }
  const db = business()
  db.access.users = [user(role)]
  openSession(state, { db, key: Buffer.alloc(32, 1), salt: '', currentUserId: role.toLowerCase(), recovery: {} as never })
  return state
}

export interface Program {
  host: FakeHost
  saving: ReturnType<typeof createCommit>
  state: ProcessState
  window: FakeWindow
  /** Asks as the page does; a refusal is thrown. */
  ask<N extends OperationName>(name: N, ...args: unknown[]): Promise<Awaited<ReturnType<Signatures[N]>>>
  /** Makes a business, or opens it for its first Owner. */
  unlock(password?: string): Promise<PublicState>
  /** Makes or opens a business and accepts the terms: from then on records can be changed. */
  open(): Promise<PublicState>
  lock(): Promise<unknown>
  /** The user chooses this file or folder when asked next for one to open, or to save. */
  choose(purpose: 'open' | 'save', file: string): void
  /** Saves a change as a handler does. */
  save(change: (records: BusinessRecords) => void): Promise<unknown>
  /** Chooses an entry of the tray's menu. */
  tray(label: string): void
}

/** The recovery key in a file that was saved. */
export const tokenIn = (file: string): string => /^Recovery key: (.+)$/m.exec(readFileSync(file, 'utf8'))?.[1] ?? ''

/** Saves the recovery key of the open business in a file, and answers it. */
export async function saveKey({ choose, ask }: Program, file: string): Promise<string> {
  choose('save', file)
  if (!(await ask('recovery-key-export'))) throw new Error('No recovery key was saved.')
  return tokenIn(file)
}

/** Starts the program, on a new folder or once more on the same. */
export async function program(
  t: Parameters<typeof temporaryFolder>[0],
  {
    folder = temporaryFolder(t),
    keepsOriginals = release.keepsOriginals,
    drive,
    ...options
  }: FakeOptions & { folder?: string; keepsOriginals?: boolean; drive?: Drive | undefined } = {},
): Promise<Program> {
  const host = fakeHost(options)
  Object.assign(host.folders, { userData: folder })
  const state = createProcess({ folder, platform: host.platform, keepsOriginals, drive })
  // Started in the background, it has its tray icon from the beginning.
  await startUp(host, state, { background: true })
  const window = host.windows[0] as FakeWindow

  const { save, ...saving } = savingOf(state)
  const program: Program = {
    host,
    state,
    saving,
    save,
    window,
    async ask(name, ...args) {
      const reply = (await window.request(name, args)) as Reply
      if (!reply.ok) throw new Error(reply.error)
      return reply.value as never
    },
    unlock: (password = PASSWORD) => program.ask('vault-unlock', { password }) as Promise<PublicState>,
    lock: () => program.ask('session-lock'),
    choose(purpose, file) {
      if (purpose === 'open') host.next('showOpenDialog', { canceled: false, filePaths: [file] })
      else host.next('showSaveDialog', { canceled: false, filePath: file })
    },
    async open() {
      await program.unlock()
      const { version, hash } = await program.ask('legal-texts')
      return program.ask('legal-accept', { version, hash, confirm: true })
    },
    tray(label) {
      const tray = host.calls.find(([name]) => name === 'tray')?.[1] as TrayOptions
      tray.menu.find(entry => entry.label === label)?.click()
    },
  }
  return program
}
