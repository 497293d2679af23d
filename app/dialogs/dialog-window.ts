import { randomUUID } from 'node:crypto'
import type { AppWindow, Host } from '../host/host.ts'
import type { FileChooser, Look, Message } from '../shared/dialog.ts'
import { template } from './text-context-menu.ts'

const PAGE = 'fernlight://dialog/index.html'

/** Until the page is there. */
const BACKGROUND = 'light-dark(#ffffff, #182235)'
const MINIMUM = { width: 420, height: 300 }

/** The dialog looks like the window below. Without one, its colours are the system's. */
const LOOK = `(({ theme, density, font, comfort, visualStyle, reduceMotion }) => ({
  theme, density, font, comfort, visualStyle, reduceMotion, fontSize: document.documentElement.style.getPropertyValue('--user-font-size')
}))(document.body.dataset)`

export const lookOf = (parent: AppWindow | undefined): Promise<Look | undefined> =>
  parent?.alive ? (parent.evaluate(LOOK, { limit: 1000 }) as Promise<Look>).catch(() => undefined) : Promise.resolve(undefined)

export type Handler = (...args: unknown[]) => Promise<unknown>

export interface Question<A> {
  parent?: AppWindow | undefined
  size: { width: number; height: number }
  look: Promise<Look | undefined>
  /** What the page is told. */
  content: Omit<Message, 'id'> | Omit<FileChooser, 'id'>
  /** Further functions of the page, besides the one that answers. */
  functions?: Readonly<Record<string, Handler>>
  /** The answer in what the page has sent, or nothing when it is none. */
  answer(given: Readonly<Record<string, unknown>>): A | undefined
  /** The answer when the window is closed in any way. */
  cancelled: A
  /** Is called when the user can answer. */
  shown?: (() => void) | undefined
  /** Counts as cancelled after so many milliseconds. */
  limit?: number
}

/** Asks the user in a window of its own, and waits for the answer. */
export async function ask<A>(host: Pick<Host, 'window'>, question: Question<A>): Promise<A> {
  const { size, functions = {}, cancelled, content } = question
  const parent = question.parent?.alive ? question.parent : undefined
  const id = randomUUID()
  const { promise, resolve, reject } = Promise.withResolvers<A>()

  const window = host.window({
    kind: 'dialog',
    title: content.title,
    bounds: size,
    minimum: MINIMUM,
    background: BACKGROUND,
    bridge: {
      global: 'zrnDialog',
      calls: Object.fromEntries(['choose', ...Object.keys(functions)].map(name => [name, name])),
      events: { onPayload: 'payload' },
    },
    async answer({ topFrame, name, args }) {
      if (!topFrame || !window.alive) return undefined
      if (name !== 'choose') return functions[name]?.(...args)
      const given = args[0] as Readonly<Record<string, unknown>> | null | undefined
      const answer = given?.['id'] === id ? question.answer(given) : undefined
      if (answer !== undefined) resolve(answer)
      return undefined
    },
    ...(parent && { parent }),
  })
  window.on('closed', () => resolve(cancelled))
  // Its page would come back empty.
  window.on('crashed', () => window.destroy())
  window.on('context-menu', menu => {
    const items = template(menu, content.locale)
    if (items.length) window.popupMenu(items)
  })
  const withParent = parent?.on('closed', () => window.destroy())
  const timer = question.limit === undefined ? undefined : setTimeout(resolve, question.limit, cancelled).unref()

  const open = async () => {
    await window.load(PAGE)
    window.push('payload', { ...content, id, look: await question.look })
    window.show()
    window.focus()
    question.shown?.()
  }
  open().catch(() => reject(Object.assign(new Error('DIALOG_LOAD_FAILED'), { code: 'DIALOG_LOAD_FAILED' })))

  try {
    return await promise
  } finally {
    clearTimeout(timer)
    withParent?.()
    window.destroy()
  }
}
