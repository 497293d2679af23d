/** The name of an operation's or event's function on `desktop`: a hyphen before a small letter makes it a capital. */
export const functionName = (name: string) => name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase())
