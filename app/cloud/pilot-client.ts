// Signs somebody in to the service of the pilot, has it choose the company, and keeps that in step. Where another computer has the company,
// its user says first that this one takes over.

import { randomBytes } from 'node:crypto'
import { type Client, loadClient } from '../google/client.ts'
import { diagnostic, failed, type Stage } from '../google/diagnostics.ts'
import { type Challenge, createFlow, type Flow, type FlowOptions, type Started } from '../google/flow.ts'
import type { SyncStatus } from '../shared/cloud.ts'
import type { Reply } from './account.ts'
import { createPilotTransport, type PilotTransport, type PilotTransportOptions } from './pilot-transport.ts'
import { isToken } from './replies.ts'
import type { ConflictConfirmed, SyncEngine } from './sync-types.ts'

const EVERY = 20_000

export interface PilotStatus extends SyncStatus {
  diagnostic: object | null
  progressStage: Stage | null
  signingIn: boolean
  /** Another computer has the company. */
  confirmationRequired: boolean
}

export interface PilotOptions extends PilotTransportOptions, Pick<FlowOptions<Reply>, 'openBrowser' | 'onReturnToApp' | 'language'> {
  changed(status: PilotStatus): void
  /** Keeps the company of this session in step; refuses a session that isn't one. */
  openEngine(session: Reply, transport: PilotTransport): SyncEngine
  getClient?(): Client
  newFlow?: typeof createFlow
  createTransport?: typeof createPilotTransport
}

const SIGNED_OUT: SyncStatus = { status: 'signed-out', error: null, lastSync: null, connected: false, busy: false }

const codeOf = (error: unknown) => (error as { code?: string }).code ?? ''
const isSyncCode = (code: string) => /^SYNC_[A-Z_]+$/.test(code)

export function createPilotClient(options: PilotOptions) {
  const { newFlow = createFlow, getClient = loadClient, createTransport = createPilotTransport } = options
  const transport = createTransport(options)
  let engine: SyncEngine | undefined
  let session: Reply | undefined
  let flow: Flow<Reply> | undefined
  let timer: NodeJS.Timeout | undefined
  /** Whatever began under an older one has no say any more. */
  let epoch = 0
  let isClosed = false
  let signingIn = false
  let isSelecting = false
  let stage: Stage | null = null
  let error: string | null = null
  let found: object | null = null
  let selection: { token: string; generation?: number } | undefined

  function status(): PilotStatus {
    const synced = engine?.status() ?? SIGNED_OUT
    return {
      ...synced,
      diagnostic: found && { ...found },
      progressStage: signingIn ? stage : null,
      busy: isSelecting || synced.busy,
      signingIn,
      confirmationRequired: selection?.generation !== undefined,
      error: error ?? synced.error,
    }
  }
  const publish = () => options.changed(status())

  function tick() {
    timer = setTimeout(() => {
      const { connected, busy, status: now } = engine?.status() ?? SIGNED_OUT
      const isDue = !signingIn && connected && !busy && now !== 'conflict'
      void (isDue ? sync() : Promise.resolve()).finally(() => !isClosed && engine && tick())
    }, EVERY)
    timer.unref()
  }

  async function sync(how?: Parameters<SyncEngine['sync']>[0]): Promise<PilotStatus> {
    if (!engine) throw failed('SYNC_SESSION_REQUIRED')
    await engine.sync(how)
    publish()
    return status()
  }

  async function select(replaceGeneration?: number): Promise<void> {
    const chosen = selection
    if (!chosen) throw failed('SYNC_LOGIN_EXPIRED')
    const own = epoch
    isSelecting = true
    try {
      const reply = await transport.post('select', replaceGeneration === undefined ? {} : { replaceGeneration }, chosen.token)
      if (own !== epoch) return
      if (reply['status'] === 'confirmation-required') {
        const generation = reply['generation']
        if (!Number.isSafeInteger(generation) || (generation as number) < 1) throw failed('SYNC_RESPONSE')
        selection = { ...chosen, generation: generation as number }
        return
      }
      engine?.close()
      engine = options.openEngine(reply, transport)
      session = reply
      selection = undefined
      await engine.sync()
      if (own !== epoch) return
      clearTimeout(timer)
      tick()
    } finally {
      if (own === epoch) isSelecting = false
    }
  }

  async function signIn(own: number, reference: string) {
    let started: Started<Reply> | undefined
    try {
      flow = newFlow<Reply>({
        ...getClient(),
        installationKey: options.installationKey,
        offline: options.offline,
        openBrowser: options.openBrowser,
        ...(options.language !== undefined && { language: options.language }),
        onReturnToApp: () => options.onReturnToApp?.(),
        onStage(next) {
          if (own !== epoch) return
          stage = next
          publish()
        },
        issueChallenge: async (asked, stop) => (await transport.post('challenge', asked, undefined, stop)) as unknown as Challenge,
        submitProof: (proof, stop) => transport.post('login', proof, undefined, stop),
      })
      started = await flow.start()
      const { selectionToken } = await started.completion
      if (own !== epoch) return
      if (!isToken(selectionToken)) throw failed('SYNC_RESPONSE')
      selection = { token: selectionToken }
      await select()
      if (own !== epoch) return
      started.completeBrowser(selection ? 'confirmation' : engine?.status().status === 'synced' ? 'synced' : 'review')
    } catch (thrown) {
      const code = codeOf(thrown)
      started?.completeBrowser(code === 'GOOGLE_LOGIN_CANCELLED' ? 'cancelled' : 'error')
      if (own !== epoch) return
      const told = diagnostic(thrown, stage ?? 'prepare', reference)
      if (!isSyncCode(code)) found = told
      error = isSyncCode(code) ? code : told.code
    } finally {
      if (own === epoch) {
        signingIn = false
        publish()
      }
    }
  }

  function leave() {
    epoch++
    signingIn = false
    isSelecting = false
    error = null
    found = null
    selection = undefined
    flow?.close()
    flow = undefined
    clearTimeout(timer)
  }

  return {
    status,
    sync: () => sync(),
    /** Somebody has looked at both versions. */
    useServer: (confirmed: ConflictConfirmed) => sync({ useServer: confirmed }),

    begin(): PilotStatus {
      if (signingIn || isClosed || engine?.status().connected) return status()
      leave()
      signingIn = true
      stage = 'prepare'
      void signIn(epoch, randomBytes(8).toString('hex'))
      return status()
    },

    async confirm(): Promise<PilotStatus> {
      if (selection?.generation === undefined) return status()
      try {
        await select(selection.generation)
      } catch (thrown) {
        error = isSyncCode(codeOf(thrown)) ? codeOf(thrown) : 'SYNC_LOGIN_EXPIRED'
        selection = undefined
      }
      publish()
      return status()
    },

    async logout(): Promise<PilotStatus> {
      leave()
      engine?.close()
      engine = undefined
      const token = session?.['token']
      session = undefined
      // Here it is done; the service is only told.
      if (isToken(token)) await transport.post('logout', {}, token).catch(() => {})
      publish()
      return status()
    },

    close() {
      leave()
      isClosed = true
      engine?.close()
      transport.close()
    },
  }
}
