/** How long a piece of work took, and its parts. */
export interface Sample {
  ok: boolean
  totalMs: number
  phases: Record<string, number>
}

/** Keeps the times of the last pieces of work of one kind; `scope` says of which. */
export function create(scope: string, limit = 30) {
  let samples: Sample[] = []
  return {
    begin() {
      const start = performance.now()
      const phases: Record<string, number> = {}
      let last = start
      let finished = false
      return {
        /** The phase that ends now. */
        mark(phase: string) {
          const now = performance.now()
          phases[phase] = rounded(now - last)
          last = now
        },
        finish(ok: boolean) {
          if (finished) return
          finished = true
          samples = [...samples, { ok, totalMs: rounded(performance.now() - start), phases }].slice(-limit)
        },
      }
    },
    snapshot: () => structuredClone({ version: 1, scope, samples }),
    clear() {
      samples = []
    },
  }
}

const rounded = (ms: number) => Math.round(Math.max(0, ms) * 100) / 100

export type Metrics = ReturnType<typeof create>
