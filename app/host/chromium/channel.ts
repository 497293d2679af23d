import { wire } from '../../shared/messages/failure.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Bridge, PageCall } from '../host.ts'
import type { BindingCall, Context, Frames } from './frames.ts'
import { jsonPieces } from './json-pieces.ts'
import type { Delivery } from './messages.ts'
import type { Session } from './pipe.ts'

/** The largest thing that a page hands over is an original of 10 MB, as Base64. */
export const LONGEST = 32_000_000
/** A page that is busy for longer counts as stuck. */
const STUCK = 30_000

interface ChannelOptions {
  bridge: Bridge | undefined
  binding: string
  inbox: string
  mainFrame: string
  frames: Frames
  /** Keeps a text in pieces for the page to fetch, once; answers the address. */
  offer(pieces: readonly Buffer[]): string
  answer(call: Omit<PageCall, 'window'>): Promise<unknown>
}

interface Evaluated {
  result: { value?: unknown }
  exceptionDetails?: { text: string; exception?: { description?: string; value?: unknown } }
}

const ignore = () => {}

/** What a page sends is only a list as long as nobody has taken it over. */
function listIn(payload: string): readonly unknown[] {
  try {
    const sent: unknown = JSON.parse(payload)
    return Array.isArray(sent) ? sent : []
  } catch {
    return []
  }
}

/** What the page threw, without the name and the places that the browser adds. */
function thrown({ text, exception }: NonNullable<Evaluated['exceptionDetails']>): Error {
  if (exception?.description === undefined) return new Error(typeof exception?.value === 'string' ? exception.value : text)
  return new Error(exception.description.replace(/\n {4}at [^]*$/, '').replace(/^\w*Error: /, ''))
}

/** The one way between page and main side: replies, events and evaluated scripts arrive in the order in which they were sent. */
export function openChannel(session: Session, options: ChannelOptions) {
  const { bridge, binding, inbox, mainFrame, frames } = options
  const callable = new Set(Object.values(bridge?.calls ?? {}))
  let turn: Promise<unknown> = Promise.resolve()

  /** `send` waits only if what follows has to wait. */
  const inTurn = <T>(send: () => T) => {
    const sent = turn.then(send)
    turn = sent.catch(ignore)
    return sent
  }

  function deliver(delivery: Delivery, uniqueContextId?: string) {
    const pieces = jsonPieces(delivery)
    // A long text is fetched by the page itself, which takes half the time.
    const short = pieces.length === 1 ? String(pieces[0]) : undefined
    const address = short === undefined && options.offer(pieces)
    const run = (expression: string, awaitPromise = false) =>
      session.send<Evaluated>('Runtime.evaluate', { expression, awaitPromise, ...(uniqueContextId && { uniqueContextId }) })
    const hand = (text: string) => void run(`globalThis['${inbox}']?.receive(${JSON.stringify(text)})`).catch(ignore)
    void inTurn(async () => {
      const fetched = address && (await run(`globalThis['${inbox}']?.fetched('${address}')`, true))
      // The page's own policy may forbid fetching.
      if (!fetched || fetched.exceptionDetails) hand(short ?? JSON.stringify(delivery))
    })
  }

  const answer = async (payload: string, sender: Context) => {
    const [id, name, args] = listIn(payload)
    if (typeof id !== 'number' || typeof name !== 'string' || !callable.has(name)) return
    // Nobody would ever learn what became of a call without an answer.
    const value = await (Array.isArray(args)
      ? options.answer({ topFrame: sender.frameId === mainFrame, address: sender.address, name, args }).catch(wire)
      : wire(refusal('This is more than ZRN Pane can take at once.')))
    deliver({ reply: id, value }, sender.uniqueId)
  }
  session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }: BindingCall) => {
    const sender = frames.context(executionContextId)
    if (sender && name === binding) void answer(payload, sender)
  })

  return {
    push: (event: string, values: unknown[]) => deliver({ event, values }),
    async evaluate(expression: string, limit = 0) {
      // In a list, since a bare promise would hold up what follows.
      const [outcome] = await inTurn(() => [
        session.send<Evaluated>('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true }, limit),
      ])
      const alive = session.send('Runtime.evaluate', { expression: '0' }, STUCK)
      const { result, exceptionDetails } = await Promise.race([outcome, alive.then(() => outcome)])
      if (exceptionDetails) throw thrown(exceptionDetails)
      return result.value
    },
  }
}
