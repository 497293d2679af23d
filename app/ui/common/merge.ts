// Brings what stands in the page in line with a new drawing, and keeps its elements: with them focus, typing and scrolling stay.

export function alignAttributes(old: Element, next: Element) {
  for (const { name } of Array.from(old.attributes)) if (!next.hasAttribute(name)) old.removeAttribute(name)
  for (const { name, value } of next.attributes) if (old.getAttribute(name) !== value) old.setAttribute(name, value)
}

/** Makes `nodes` the only children, in this order. What stands right isn't moved: moving would take its focus. */
export function arrange(parent: Element, nodes: readonly Node[]) {
  const kept = new Set(nodes)
  for (const child of Array.from(parent.childNodes)) if (!kept.has(child)) child.remove()
  let place = parent.firstChild
  for (const node of nodes) {
    if (node === place) place = place.nextSibling
    else parent.insertBefore(node, place)
  }
}

const key = (node: Node) =>
  node instanceof Element ? `${node.localName}|${node.getAttribute('data-view') ?? node.id}` : `#${node.nodeType}`

export function merge(old: Node, next: Node) {
  if (!(old instanceof Element && next instanceof Element)) {
    if (old.nodeValue !== next.nodeValue) old.nodeValue = next.nodeValue
    return
  }
  alignAttributes(old, next)
  // The last figures stay in view while the next ones are loaded.
  if (old.id === 'kpiValues') return
  const left = new Map<string, Node[]>()
  for (const child of old.childNodes) left.set(key(child), [...(left.get(key(child)) ?? []), child])
  const children = [...next.childNodes].map(child => {
    const match = left.get(key(child))?.shift()
    if (!match) return child
    merge(match, child)
    return match
  })
  arrange(old, children)
}

/** Replaces what an area holds. What is marked `data-keep` goes on as it is, if the new drawing has it too: a frame, a calculator. */
export function replaceContent(area: Element, next: ParentNode) {
  const before = new Set(area.childNodes)
  const kept = Array.from(area.querySelectorAll<HTMLElement>('[data-keep]'))
  area.append(...next.childNodes)
  const places = Array.from(area.querySelectorAll<HTMLElement>('[data-keep]')).filter(place => !kept.includes(place))
  for (const place of places) {
    const old = kept.find(({ dataset }) => dataset['keep'] === place.dataset['keep'])
    if (!old) continue
    // Moved in one go, a frame doesn't load again, and the focus stays.
    place.parentElement?.moveBefore(old, place)
    place.remove()
    before.delete(old)
  }
  for (const node of before) node.remove()
}
