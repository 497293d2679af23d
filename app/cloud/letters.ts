// What becomes of a letter is noted on its document by the program itself, often while others work. Where nothing else has changed on one of
// the sides, it is noted once more in the version of the other, and nobody has to choose between the two.

import { omit } from '../rights/hide-members.ts'
import { MARKS } from '../shared/email.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { ALL, isSame } from './snapshot.ts'
import type { BusinessSnapshot } from './sync-types.ts'

type Marks = Map<string, Record<'was' | 'is', BusinessDocument>>

const saysTheSame = (one: BusinessDocument, other: BusinessDocument) => isSame(omit(one, ...MARKS), omit(other, ...MARKS))

/** Whether nothing but letters has gone on between these; then with what was noted of each document. */
function marksBetween({ fields: old }: BusinessSnapshot, { fields: now }: BusinessSnapshot): Marks | undefined {
  const { documents = [] } = now
  const isAlike = ALL.every(name => name === 'documents' || isSame(old[name], now[name]))
  if (!isAlike || documents.length !== old.documents?.length) return undefined
  const marks: Marks = new Map()
  for (const [i, is] of documents.entries()) {
    const was = old.documents[i]
    if (!was || isSame(was, is)) continue
    if (!saysTheSame(was, is)) return undefined
    marks.set(is.id, { was, is })
  }
  return marks
}

/** A version with these marks. What was noted there of the same letter meanwhile stands. */
function withMarks(version: BusinessSnapshot, marks: Marks): BusinessSnapshot {
  const marked = (document: BusinessDocument) => {
    const { was, is } = marks.get(document.id) ?? {}
    if (!was || !is) return document
    const news = MARKS.filter(name => !isSame(was[name], is[name]) && isSame(was[name], document[name]))
    return { ...document, ...Object.fromEntries(news.map(name => [name, is[name]])) }
  }
  return { ...version, fields: { ...version.fields, documents: (version.fields.documents ?? []).map(marked) } }
}

/** Both versions as one; nothing where somebody has to choose. `common`: what both go on from. */
export function mergeLetters(common: BusinessSnapshot, own: BusinessSnapshot, theirs: BusinessSnapshot): BusinessSnapshot | undefined {
  const marks = marksBetween(common, own)
  if (marks) return withMarks(theirs, marks)
  const others = marksBetween(common, theirs)
  // Whoever has changed what the others were sending decides himself.
  const isApart = own.fields.documents?.every(document => {
    const { was } = others?.get(document.id) ?? {}
    return !was || saysTheSame(was, document)
  })
  return others && isApart ? withMarks(own, others) : undefined
}
