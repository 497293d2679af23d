/** A domain as people type it, perhaps with the way to a page. */
const PLAIN = /^[a-z\d][a-z\d.-]*\.[a-z]{2,}(?:\/\S*)?$/i

/** What a browser opens, or nothing: `https` is what goes without saying. */
export function websiteAddress(typed: string): string | undefined {
  if (/^https?:\/\/\S+$/i.test(typed)) return typed
  return PLAIN.test(typed) ? `https://${typed}` : undefined
}

/** A stored website as a form shows it. Saved again it stays the same, so only what comes back by itself is left out. */
export function shownWebsite(stored = ''): string {
  const short = stored.replace(/^https:\/\//, '')
  return websiteAddress(short) === stored ? short : stored
}
