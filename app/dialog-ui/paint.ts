import { type Markup, source } from '../shared/markup.ts'

/** The only place where markup becomes part of this page. */
export function paint(root: Element, drawing: Markup): void {
  root.innerHTML = source(drawing)
}

/** An element that is there. */
export const find = (selector: string, root: ParentNode = document) => root.querySelector(selector) as HTMLElement
