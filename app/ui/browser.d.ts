interface ErrorConstructor {
  /** In every browser, but not yet in the compiler's library. */
  captureStackTrace(target: object, from?: (...args: never[]) => unknown): void
}
