// Several page scripts carry a copy of this file, so the mark is a shared symbol.
const TEXT: unique symbol = Symbol.for('markup') as never

/** Finished markup. Joining it with `+` or `join()` throws, so that it can't lose its mark unnoticed. */
export interface Markup {
  readonly [TEXT]: string
  toString(): never
}

export type Content = string | number | Markup | null | undefined | false | readonly Content[]

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

export const escape = (text: string) => text.replace(/[&<>"']/g, sign => SIGNS[sign] as string)

const refuseJoining = (): never => {
  throw new TypeError('Markup cannot be joined as text')
}

const markup = (text: string): Markup => ({ [TEXT]: text, toString: refuseJoining })

export const isMarkup = (value: unknown): value is Markup => typeof value === 'object' && value !== null && TEXT in value

function written(content: Content): string {
  if (content === null || content === undefined || content === false) return ''
  if (typeof content === 'string') return escape(content)
  if (typeof content === 'number') return String(content)
  if (isMarkup(content)) return content[TEXT]
  return content.map(written).join('')
}

/** A template of markup: texts that are put in are escaped, markup is let through, lists are joined. */
export const html = (fixed: TemplateStringsArray, ...contents: Content[]): Markup =>
  markup(fixed.reduce((done, part, i) => done + written(contents[i - 1]) + part))

/** Only for painting (`innerHTML`, `srcdoc`) and for comparing drawings. */
export const source = (drawing: Markup) => drawing[TEXT]

export const nothing = html``

export type AttributeValue = string | number | boolean | null | undefined | readonly (string | false | null | undefined)[]

/** Attributes of an element, each with a leading blank; `true` is written bare, `false` and what is missing not at all. */
export const attributes = (all: Record<string, AttributeValue>): Markup =>
  markup(
    Object.entries(all)
      .map(([name, value]) => {
        if (Array.isArray(value)) value = value.filter(Boolean).join(' ') || false
        if (value === null || value === undefined || value === false) return ''
        return value === true ? ` ${name}` : ` ${name}="${escape(String(value))}"`
      })
      .join(''),
  )
