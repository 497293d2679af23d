import type { Failure } from '../shared/messages/failure.ts'
import type { EventName, Events, OperationName, Signatures } from '../shared/operations/index.ts'

/** `public-state` -> `publicState` */
type FunctionName<Name extends string> = Name extends `${infer First}-${infer Rest}` ? `${First}${Capitalize<FunctionName<Rest>>}` : Name

export type Answer<N extends OperationName> = Awaited<ReturnType<Signatures[N]>>

/** What an operation sends back. Failures arrive as values too: the promise itself never fails. */
export type Reply<T> = { ok: true; value: T } | Failure

/** All that the page can reach of the main side: a function for each operation, and one for each event that takes a listener. */
export type Desktop = {
  readonly [N in OperationName as FunctionName<N>]: (...args: Parameters<Signatures[N]>) => Promise<Reply<Answer<N>>>
} & {
  readonly [N in EventName as FunctionName<N>]: (listener: (value: Events[N]) => void) => unknown
}

declare global {
  var desktop: Desktop
}
