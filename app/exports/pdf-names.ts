/** A name that no other file of an archive has yet, whatever letters they are written in. Adds it to those taken. */
export function unique(name: string, taken: Set<string>): string {
  const base = (name || 'Invoice.pdf').replace(/[\\/\p{Cc}]/gu, '_').replace(/\.pdf$/i, '') || 'Invoice'
  let candidate = `${base}.pdf`
  for (let n = 2; taken.has(candidate.toLocaleLowerCase('en-GB')); n++) candidate = `${base.slice(0, 115)}-${n}.pdf`
  taken.add(candidate.toLocaleLowerCase('en-GB'))
  return candidate
}
