// The program for tests: all of its main side, on real files and a desktop that only pretends.

import { type FakeHost, type FakeOptions, type FakeWindow, fakeHost } from '../host/fake.ts'
import type { TrayOptions } from '../host/host.ts'
import type { OperationName, Signatures } from '../shared/operations/index.ts'
import type { PublicState } from '../shared/state.ts'
import { PASSWORD, temporaryFolder } from './disk.fake.ts'
import { createProcess, type ProcessState } from './process.ts'
import { startUp } from './start-up.ts'

type Reply = { ok: true; value: unknown } | { ok: false; error: string }

export interface Program {
  host: FakeHost
  state: ProcessState
  window: FakeWindow
  /** Asks as the page does; a refusal is thrown. */
  ask<N extends OperationName>(name: N, ...args: unknown[]): Promise<Awaited<ReturnType<Signatures[N]>>>
  /** Makes a business, or opens it, and accepts the terms. */
  open(): Promise<PublicState>
  /** Chooses an entry of the tray's menu. */
  tray(label: string): void
}

export async function program(t: Parameters<typeof temporaryFolder>[0], options?: FakeOptions): Promise<Program> {
  const host = fakeHost(options)
  const state = createProcess({ folder: temporaryFolder(t), platform: host.platform })
  // Started in the background, it has its tray icon from the beginning.
  await startUp(host, state, { background: true })
  const window = host.windows[0] as FakeWindow

  const program: Program = {
    host,
    state,
    window,
    async ask(name, ...args) {
      const reply = (await window.request(name, args)) as Reply
      if (!reply.ok) throw new Error(reply.error)
      return reply.value as never
    },
    async open() {
      await program.ask('vault-unlock', { password: PASSWORD })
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
