import type { Listen, Refusable } from './host.ts'

/** Listeners by notice. One that is added or ends meanwhile doesn't disturb the running round. */
export function noticeBoard<N extends Record<keyof N, unknown[]>>() {
  const all: { [K in keyof N]?: ((...details: N[K]) => void)[] } = {}
  const on: Listen<N> = (notice, listener) => {
    all[notice] = [...(all[notice] ?? []), listener]
    return () => {
      all[notice] = all[notice]?.filter(other => other !== listener) ?? []
    }
  }
  const tell = <K extends keyof N>(notice: K, ...details: N[K]): void => {
    for (const listener of all[notice] ?? []) listener(...details)
  }
  return { on, tell }
}

/** Asks by telling: true when nobody refuses. */
export function permitted(ask: (request: Refusable) => void): boolean {
  let refused = false
  const refuse = () => {
    refused = true
  }
  ask({ refuse })
  return !refused
}
