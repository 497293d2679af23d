/** A name that no other file of an archive has yet, whatever letters they are written in. Adds it to those taken. */
export function unique(name: string, taken: Set<string>): string {
  // A note in the place of a missing file is no PDF.
  const ending = name.endsWith('.missing.txt') ? '.txt' : '.pdf'
  const plain = (name || 'Invoice.pdf').replace(/[\\/\p{Cc}]/gu, '_')
  const base = (plain.toLowerCase().endsWith(ending) ? plain.slice(0, -ending.length) : plain) || 'Invoice'
  let candidate = base + ending
  for (let n = 2; taken.has(candidate.toLocaleLowerCase('en-GB')); n++) candidate = `${base.slice(0, 115)}-${n}${ending}`
  taken.add(candidate.toLocaleLowerCase('en-GB'))
  return candidate
}
