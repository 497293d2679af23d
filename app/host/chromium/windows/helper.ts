import { spawn } from 'node:child_process'
import { createInterface } from 'node:readline'

/** What the user does with the icon beside the clock or with a notice. */
export type HelperEvent = { event: 'ready' | 'open' | 'notice' } | { event: 'menu'; index: number }

/** Not ok: Windows' number of the reason. None: the helper has ended. */
interface HelperAnswer {
  ok: boolean
  error?: number
  /** Of `find`. */
  window?: number
  /** Of `printers`. */
  printers?: string[]
}

/** The small program that does what only a Windows program can. `helpers/desktop.c` says what it understands. */
export function startHelper([program, ...args]: readonly [string, ...string[]], heard: (event: HelperEvent) => void) {
  const child = spawn(program, args, { stdio: ['pipe', 'pipe', 'ignore'] })
  const waiting = new Map<number, (answer: HelperAnswer) => void>()
  let last = 0

  createInterface({ input: child.stdout }).on('line', line => {
    const said = JSON.parse(line) as HelperEvent | (HelperAnswer & { id: number })
    if ('event' in said) heard(said)
    else {
      waiting.get(said.id)?.(said)
      waiting.delete(said.id)
    }
  })
  const ended = new Promise<void>(resolve => child.once('close', () => resolve()).once('error', () => resolve()))
  void ended.then(() => {
    for (const answer of waiting.values()) answer({ ok: false })
    waiting.clear()
  })
  // It may have ended already.
  child.stdin.on('error', () => {})

  return {
    ended,
    ask(what: string, given: Readonly<Record<string, string | number | boolean | readonly string[]>> = {}): Promise<HelperAnswer> {
      if (!child.stdin.writable) return Promise.resolve({ ok: false })
      const id = ++last
      child.stdin.write(`${JSON.stringify({ id, do: what, ...given })}\n`)
      return new Promise(resolve => waiting.set(id, resolve))
    },
  }
}

export type Helper = ReturnType<typeof startHelper>
