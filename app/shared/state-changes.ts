// The page gets the whole business with every answer, so that it never shows half of a change. But the lists in it hold years,
// and a save changes one entry of one of them. So every request says which state the page has, and only what differs is sent.
import { isObject } from './members.ts'
import type { PublicState } from './state.ts'

type Lists = Readonly<Record<string, readonly unknown[]>>

/** The lists of a state that was sent. */
export interface ListsSent {
  number: number
  lists: Lists
  /** There is more in them than the first screen shows. */
  unfinished?: true
}

/** A list begins with so many entries of the one before it. Then come new ones, and after them the old ones from one place to another. */
interface ListChange {
  start: number
  between: readonly unknown[]
  from: number
  to: number
}

/** A state as the page gets it. */
export interface SentState extends Omit<PublicState, 'data'> {
  number: number
  /** Without the lists, if these stand beside it. */
  data: Partial<PublicState['data']>
  /** How the lists differ from those that the page has. */
  changes?: Readonly<Record<string, ListChange>>
  unfinished?: true
}

const isState = (value: unknown): value is PublicState => isObject(value) && 'data' in value && 'emailSession' in value
export const isSent = (value: unknown): value is SentState => isState(value) && 'number' in value

/** The arguments of a request with the state that the page has before them. */
export const withState = (state: ListsSent | null, args: readonly unknown[]): readonly unknown[] =>
  state ? [{ pageState: state.number }, ...args] : args

/** Takes them apart again. */
export function takeState(args: readonly unknown[]): { known?: unknown; args: readonly unknown[] } {
  const [first, ...others] = args
  return isObject(first) && 'pageState' in first ? { known: first['pageState'], args: others } : { args }
}

/** An answer with another state in the place of its own, if it is one or has one. */
export function replaceState(answer: unknown, by: (state: PublicState) => unknown): unknown {
  if (isState(answer)) return by(answer)
  return isObject(answer) && isState(answer['state']) ? { ...answer, state: by(answer['state']) } : answer
}

const lists = (part: object) => Object.entries(part).filter((member): member is [string, unknown[]] => Array.isArray(member[1]))

/** The lists of a state, and those that stand in one of its parts: under `email.messages` lie all messages ever sent. */
const listsOf = (data: SentState['data']): Lists =>
  Object.fromEntries([
    ...lists(data),
    ...Object.entries<unknown>({ ...data }).flatMap(([name, part]) =>
      isObject(part) && !Array.isArray(part) ? lists(part).map(([inner, list]) => [`${name}.${inner}`, list] as const) : [],
    ),
  ])

/** The parts of a state with other lists, or without them. */
function withLists(data: SentState['data'], all: Lists, put: boolean): SentState['data'] {
  const parts: Record<string, unknown> = { ...data }
  for (const [name, list] of Object.entries(all)) {
    const [outer = '', inner] = name.split('.')
    const place = inner === undefined ? parts : ((parts[outer] = { ...(parts[outer] as object) }) as Record<string, unknown>)
    if (put) place[inner ?? outer] = list
    else delete place[inner ?? outer]
  }
  return parts
}

function same(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (!isObject(one) || !isObject(other) || Array.isArray(one) !== Array.isArray(other)) return false
  const names = Object.keys(one)
  return names.length === Object.keys(other).length && names.every(name => Object.hasOwn(other, name) && same(one[name], other[name]))
}

function compare(before: readonly unknown[], now: readonly unknown[]): ListChange {
  const most = Math.min(before.length, now.length)
  let start = 0
  while (start < most && same(before[start], now[start])) start++
  let end = 0
  while (end < most - start && same(before.at(-1 - end), now.at(-1 - end))) end++
  if (!start && !end && most) {
    // Of a long log only the newest entries are sent: each new one pushes out the oldest.
    const shift = now.findIndex(entry => same(entry, before[0]))
    const left = now.length - shift
    if (shift > 0 && left <= before.length && now.slice(shift).every((entry, i) => same(entry, before[i]))) {
      return { start, between: now.slice(0, shift), from: 0, to: left }
    }
  }
  return { start, between: now.slice(start, now.length - end), from: before.length - end, to: before.length }
}

/** What to send of a state, under a number of its own, to a page that has `before` or nothing yet. Neither may change afterwards. */
export function pack(state: PublicState, number: number, before?: ListsSent): { sent: SentState; lists: ListsSent } {
  const all = listsOf(state.data)
  const lists = { number, lists: all }
  if (!before) return { sent: { ...state, number }, lists }
  const data = withLists(state.data, all, false)
  const changes = Object.fromEntries(Object.entries(all).map(([name, list]) => [name, compare(before.lists[name] ?? [], list)]))
  return { sent: { ...state, number, data, changes }, lists }
}

/** The state that was sent to a page that has `before`. */
export function unpack(
  { number, changes, unfinished, ...sent }: SentState,
  before: ListsSent | null,
): { state: PublicState; lists: ListsSent } {
  if (!changes) return { state: sent as PublicState, lists: { number, lists: listsOf(sent.data), ...(unfinished && { unfinished }) } }
  const all: Lists = Object.fromEntries(
    Object.entries(changes).map(([name, { start, between, from, to }]) => {
      const old = before?.lists[name] ?? []
      return [name, [...old.slice(0, start), ...between, ...old.slice(from, to)]]
    }),
  )
  return { state: { ...sent, data: withLists(sent.data, all, true) as PublicState['data'] }, lists: { number, lists: all } }
}
