// The only places where markup becomes part of the page.
import { type Markup, source } from '../../shared/markup.ts'

export const paint = (root: Element | null, drawing: Markup) => {
  if (root) root.innerHTML = source(drawing)
}

/** Draws only what is new. Any change of the page cuts off what Ctrl+Z takes back at once of the text that is being typed. */
export function repaint(root: Element | null, drawing: Markup) {
  const next = document.createElement('template')
  next.innerHTML = source(drawing)
  if (root && root.innerHTML !== next.innerHTML) root.replaceChildren(next.content)
}

/** A drawing that is not yet in the page. */
export function fragment(drawing: Markup): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = source(drawing)
  return template.content
}

/** Its first element. */
export const element = (drawing: Markup) => fragment(drawing).firstElementChild as HTMLElement

/** Shows a whole document in a frame of the page, shut off from everything. */
export function showDocument(frame: Element | null, text: string) {
  if (frame?.getAttribute('srcdoc') === text) return
  frame?.setAttribute('sandbox', '')
  frame?.setAttribute('srcdoc', text)
}
