/** A text that is shorter comes in one piece. */
const PIECE = 200_000
/** Longer lists are written in parts. */
const MANY = 100

const isPlain = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype && !('toJSON' in value)

/**
 * The JSON text of a value in pieces. Ten years of records would be one text of 25 MB, for which the memory must have room at
 * once, and which would stay there long after it was sent.
 */
export function jsonPieces(value: object): Buffer[] {
  const pieces: Buffer[] = []
  let texts: string[] = []
  let length = 0
  const close = () => {
    pieces.push(Buffer.from(texts.join('')))
    ;[texts, length] = [[], 0]
  }
  const add = (text: string) => {
    texts.push(text)
    length += text.length
    if (length >= PIECE) close()
  }

  function write(value: unknown) {
    if (Array.isArray(value) && value.length > MANY) {
      for (let at = 0; at < value.length; at += MANY) {
        add(at === 0 ? '[' : ',')
        add(JSON.stringify(value.slice(at, at + MANY)).slice(1, -1))
      }
      add(']')
    } else if (isPlain(value)) {
      let separator = '{'
      for (const [name, member] of Object.entries(value)) {
        if (member === undefined || typeof member === 'function') continue
        add(`${separator}${JSON.stringify(name)}:`)
        write(member)
        separator = ','
      }
      add(separator === '{' ? '{}' : '}')
    } else add(JSON.stringify(value))
  }

  write(value)
  if (texts.length) close()
  return pieces
}
