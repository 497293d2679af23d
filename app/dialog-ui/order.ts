import type { Entry } from '../shared/dialog.ts'

export interface Order {
  by: 'name' | 'time' | 'size'
  /** Largest or newest first. */
  down: boolean
}

/** Folders first; "Invoice 9" before "Invoice 10". */
export function sorted(entries: readonly Entry[], { by, down }: Order, language: string): Entry[] {
  const names = new Intl.Collator(language, { numeric: true })
  const sign = down ? -1 : 1
  return entries.toSorted(
    (a, b) =>
      Number(b.folder) - Number(a.folder) ||
      (by === 'name' || (by === 'size' && a.folder) ? 0 : sign * (a[by] - b[by])) ||
      (by === 'name' ? sign : 1) * names.compare(a.name, b.name),
  )
}
