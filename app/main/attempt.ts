/** Does something whose failure must not stop what goes on around it. It is printed. */
export async function attempt(work: () => unknown, failure: string): Promise<void> {
  try {
    await work()
  } catch (error) {
    console.error(`${failure}: ${(error as Error).message}`)
  }
}
