// The only places where markup becomes part of the page.
import { type Markup, source } from '../shared/markup.ts'

export const paint = (root: Element | null, drawing: Markup) => {
  if (root) root.innerHTML = source(drawing)
}

/** The first element of a drawing, not yet in the page. */
export function element(drawing: Markup): HTMLElement {
  const template = document.createElement('template')
  template.innerHTML = source(drawing)
  return template.content.firstElementChild as HTMLElement
}

/** Shows a whole document in a frame of the page, shut off from everything. */
export function showDocument(frame: Element | null, text: string) {
  frame?.setAttribute('sandbox', '')
  frame?.setAttribute('srcdoc', text)
}
