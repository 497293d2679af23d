const LIST_PAGE_SIZE = 50

/** A page of a long list. A number beyond its end shows the last page. */
export function listPage<T>(all: readonly T[], asked: number) {
  const pages = Math.max(1, Math.ceil(all.length / LIST_PAGE_SIZE))
  const current = Math.min(Math.max(0, asked), pages - 1)
  const start = current * LIST_PAGE_SIZE
  return { items: all.slice(start, start + LIST_PAGE_SIZE), current, pages, start, total: all.length }
}
