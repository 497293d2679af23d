import type { BridgeGiven, Delivery } from '../messages.ts'

// Runs in the page before any of its scripts. The main side hands over the text of this function, so it can only use what it is given.

export default ({ binding, inbox, longest, bridge }: BridgeGiven) => {
  const page = globalThis as unknown as Record<string, unknown>
  const send = page[binding] as (message: string) => void
  delete page[binding]
  // A frame inside the page gets nothing: without the binding it has no way to the main side.
  if (window !== window.top) return

  const { parse, stringify } = JSON
  const read = fetch
  const waiting = new Map<number, (value: unknown) => void>()
  const listeners = new Map<string, Set<(...values: unknown[]) => void>>()
  let last = 0

  const receive = (text: string) => {
    const message = parse(text) as Delivery
    if ('reply' in message) {
      waiting.get(message.reply)?.(message.value)
      waiting.delete(message.reply)
      return
    }
    // One failing listener must not keep the event from the others.
    for (const listener of Array.from(listeners.get(message.event) ?? [])) {
      try {
        listener(...message.values)
      } catch (error) {
        reportError(error)
      }
    }
  }
  const fetched = async (address: string) => {
    const { body } = await read(address)
    if (body) receive(await new Response(body.pipeThrough(new DecompressionStream('gzip'))).text())
  }
  Object.defineProperty(page, inbox, { value: Object.freeze({ receive, fetched }) })

  const functions: Record<string, unknown> = {}
  for (const [name, call] of Object.entries(bridge.calls)) {
    functions[name] = (...args: unknown[]) => {
      while (args.length && args.at(-1) === undefined) args.pop()
      const message = stringify([++last, call, args])
      return new Promise(resolve => {
        waiting.set(last, resolve)
        send(message.length > longest ? stringify([last, call]) : message)
      })
    }
  }
  for (const [name, event] of Object.entries(bridge.events)) {
    functions[name] = (listener: (...values: unknown[]) => void) => {
      const own = (...values: unknown[]) => listener(...values)
      const all = listeners.get(event) ?? new Set()
      listeners.set(event, all.add(own))
      return bridge.undoable?.includes(event) ? () => void all.delete(own) : undefined
    }
  }
  Object.defineProperty(page, bridge.global, { value: Object.freeze(functions), enumerable: true })
}
