/** A tag with the text that follows it up to the next one. */
export interface Tag {
  /** Without the prefix of its namespace. */
  name: string
  kind: 'open' | 'close' | 'empty'
  attributes: string
  text: string
}

const NAMED: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

/** Only signs that stand for themselves are replaced: a file can't define others, nor have anything else fetched. */
const plainText = (text: string) =>
  text.includes('&')
    ? text.replaceAll(/&(?:#x([\da-f]{1,6})|#(\d{1,7})|(\w{1,6}));/gi, (whole, hex?: string, decimal?: string, name?: string) => {
        if (name) return NAMED[name.toLowerCase()] ?? whole
        const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
        return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : ''
      })
    : text

/** The value of an attribute, whatever its namespace. */
export function attribute(attributes: string, name: string): string | undefined {
  const found = new RegExp(`(?:^|[\\s:])${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`).exec(attributes)
  const value = found?.[1] ?? found?.[2]
  return value === undefined ? undefined : plainText(value)
}

const PARTS = /<(\/?)(?:[\w.-]+:)?([\w.-]+)((?:[^<>"']|"[^"<]*"|'[^'<]*')*)>|<!--[^]*?-->|<!\[CDATA\[([^]*?)\]\]>/g

/** The tags of XML and its elder relatives in their order. It checks nothing: the caller looks for what it knows. */
export function* tags(source: string): Generator<Tag> {
  let last: Tag | undefined
  let end = 0
  for (const part of source.matchAll(PARTS)) {
    const [whole, slash, name, attributes = '', data = ''] = part
    if (last) last.text += plainText(source.slice(end, part.index)) + data
    end = part.index + whole.length
    if (name === undefined) continue
    if (last) yield last
    last = { name, kind: slash ? 'close' : attributes.endsWith('/') ? 'empty' : 'open', attributes, text: '' }
  }
  if (last) yield { ...last, text: last.text + plainText(source.slice(end)) }
}
