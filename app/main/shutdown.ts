interface Steps {
  /** Whether the user agrees. */
  approve(): Promise<boolean>
  blockNewWrites(): void
  unblockNewWrites(): void
  /** Ends when everything that was accepted is done. */
  drain(): Promise<void>
  quit(): void
}

/** One way out: however many ask to quit, there is one question and one outcome. */
export function create({ approve, blockNewWrites, unblockNewWrites, drain, quit }: Steps) {
  let running: Promise<boolean> | undefined

  async function leave(): Promise<boolean> {
    if (!(await approve())) return false
    blockNewWrites()
    try {
      await drain()
      quit()
      return true
    } catch (error) {
      unblockNewWrites()
      throw error
    }
  }

  return {
    /** True when the program was asked to end, false when the user goes on. */
    request(): Promise<boolean> {
      running ??= leave().finally(() => {
        running = undefined
      })
      return running
    },
  }
}
