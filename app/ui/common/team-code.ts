/** An access request code as it was read out, copied with blanks or typed in small letters; nothing for anything else. */
export function normaliseCode(value: unknown): string {
  if (typeof value !== 'string' || value.length > 64) return ''
  const typed = value.toUpperCase().replaceAll(/[\s-]/g, '')
  const code = /^TEAM(?:.{16}|.{24})$/s.test(typed) ? typed.slice(4) : typed
  const groups = /^[2-9A-HJ-NP-Z]{16}$/.test(code) ? /.{4}/g : /^[0-9A-F]{24}$/.test(code) ? /.{6}/g : undefined
  return groups ? ['TEAM', ...(code.match(groups) ?? [])].join('-') : ''
}
