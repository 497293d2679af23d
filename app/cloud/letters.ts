// What becomes of a letter is noted on its document by the program itself, often while others work. Where nothing else has changed here, it
// is noted once more in their version, and nobody has to choose between the two.

import { omit } from '../rights/hide-members.ts'
import { MARKS } from '../shared/email.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { ALL, isSame } from './snapshot.ts'
import type { BusinessSnapshot } from './sync-types.ts'

type Marks = Map<string, Record<'was' | 'is', BusinessDocument>>

/** Whether nothing but letters has gone on between these; then with what was noted of each document. */
export function marksBetween({ fields: old }: BusinessSnapshot, { fields: now }: BusinessSnapshot): Marks | undefined {
  const { documents = [] } = now
  const isAlike = ALL.every(name => name === 'documents' || isSame(old[name], now[name]))
  if (!isAlike || documents.length !== old.documents?.length) return undefined
  const marks: Marks = new Map()
  for (const [i, is] of documents.entries()) {
    const was = old.documents[i]
    if (!was || was === is) continue
    if (!isSame(omit(was, ...MARKS), omit(is, ...MARKS))) return undefined
    marks.set(is.id, { was, is })
  }
  return marks
}

/** The version of the service with these marks. What others have noted of the same letter meanwhile stands. */
export function withMarks(theirs: BusinessSnapshot, marks: Marks): BusinessSnapshot {
  const marked = (document: BusinessDocument) => {
    const { was, is } = marks.get(document.id) ?? {}
    if (!was || !is) return document
    const news = MARKS.filter(name => !isSame(was[name], is[name]) && isSame(was[name], document[name]))
    return { ...document, ...Object.fromEntries(news.map(name => [name, is[name]])) }
  }
  return { ...theirs, fields: { ...theirs.fields, documents: (theirs.fields.documents ?? []).map(marked) } }
}
