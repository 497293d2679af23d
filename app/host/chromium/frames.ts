import { fromBrowser } from './addresses.ts'
import type { Session } from './pipe.ts'

/** One frame's scripts, or the guard beside them. */
export interface Context {
  uniqueId: string
  frameId: string
  /** Empty for the page's own scripts. */
  world: string
  address: string
}

interface BrowserContext {
  id: number
  uniqueId: string
  name: string
  auxData: { frameId: string }
}

export interface BindingCall {
  name: string
  payload: string
  executionContextId: number
}

/** Who is who in a page: the browser names the context of each call, and only the browser knows whose it is. */
export function trackFrames(session: Session) {
  const addresses = new Map<string, string>()
  const contexts = new Map<number, Omit<Context, 'address'>>()

  session.on('Page.frameNavigated', ({ frame }: { frame: { id: string; url: string; urlFragment?: string } }) => {
    addresses.set(frame.id, fromBrowser(frame.url + (frame.urlFragment ?? '')))
  })
  session.on('Page.navigatedWithinDocument', ({ frameId, url }: { frameId: string; url: string }) => {
    addresses.set(frameId, fromBrowser(url))
  })
  session.on('Page.frameDetached', ({ frameId }: { frameId: string }) => void addresses.delete(frameId))
  session.on('Runtime.executionContextCreated', ({ context: { id, uniqueId, name, auxData } }: { context: BrowserContext }) => {
    contexts.set(id, { uniqueId, frameId: auxData.frameId, world: name })
  })
  session.on('Runtime.executionContextDestroyed', ({ executionContextId }: BindingCall) => void contexts.delete(executionContextId))
  session.on('Runtime.executionContextsCleared', () => contexts.clear())

  return {
    address: (frameId: string) => addresses.get(frameId) ?? '',
    context(id: number): Context | undefined {
      const context = contexts.get(id)
      return context && { ...context, address: addresses.get(context.frameId) ?? '' }
    },
    guard: (frameId: string) => [...contexts.values()].find(context => context.frameId === frameId && context.world !== ''),
  }
}

export type Frames = ReturnType<typeof trackFrames>
