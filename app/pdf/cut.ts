import { inflateSync } from 'node:zlib'

// Printing many documents as one takes a fraction of the time: the browser starts a new process for every print.

const STRING = /\((?:\\.|[^\\()])*\)/gs
const STRING_OR_REFERENCE = new RegExp(`${STRING.source}|(\\d+) 0 R`, 'gs')
/** How a page begins that the browser hasn't made smaller because something was too wide for the paper. */
const FULL_SIZE = /^\S+ 0 0 \S+ 0 \S+ cm\nq\n3\.125 0 0 3\.125 /

function expect<T>(found: T | undefined | null | false): T {
  if (found === undefined || found === null || found === false) throw new Error('The PDF is built otherwise than expected.')
  return found
}

/** A PDF as the browser writes it: its objects by their numbers, each a value and, after it, perhaps a stream. */
function parse(pdf: Uint8Array) {
  const text = Buffer.from(pdf).toString('latin1')
  const [, end] = expect(/startxref\n(\d+)\n%%EOF\s*$/.exec(text.slice(-50)))
  const starts = Array.from(text.slice(Number(end)).matchAll(/^(\d{10}) 00000 n/gm), ([, start]) => Number(start))
  const inOrder = [...starts, Number(end)].toSorted((a, b) => a - b)
  const following = new Map(inOrder.map((start, i) => [start, inOrder[i + 1]]))
  const objects = starts.map((start, i) => {
    const whole = text.slice(start, following.get(start))
    const [head, tail] = [`${i + 1} 0 obj\n`, '\nendobj\n']
    expect(whole.startsWith(head) && whole.endsWith(tail))
    const content = whole.slice(head.length, -tail.length)
    const stream = content.indexOf(' stream\n')
    return stream < 0 ? { value: content, stream: '' } : { value: content.slice(0, stream), stream: content.slice(stream) }
  })
  const object = (number: number) => expect(objects[number - 1])

  /** The objects that an entry names. */
  const named = (number: number, entry: string) => {
    const value = new RegExp(`/${entry} (\\[[^\\]]*\\]|\\d+ 0 R)`).exec(object(number).value.replace(STRING, ''))?.[1] ?? ''
    return Array.from(value.matchAll(/(\d+) 0 R/g), ([, found]) => Number(found))
  }
  const trailer = text.slice(text.lastIndexOf('trailer'))
  return {
    object,
    named,
    one: (number: number, entry: string) => expect(named(number, entry)[0]),
    root: Number(expect(/\/Root (\d+) 0 R/.exec(trailer))[1]),
    info: Number(expect(/\/Info (\d+) 0 R/.exec(trailer))[1]),
  }
}

/** Writes a PDF of all that can be reached from these two objects. */
function write(root: number, info: number, object: (number: number) => { value: string; stream: string }): Uint8Array {
  const numbers = new Map([root, info].map((old, i) => [old, i + 1]))
  const renumbered = (found: string, old?: string) => {
    if (old === undefined) return found
    const number = numbers.get(Number(old)) ?? numbers.size + 1
    numbers.set(Number(old), number)
    return `${number} 0 R`
  }
  let text = '%PDF-1.4\n%\xd3\xeb\xe9\xe1\n'
  let table = ''
  // What is found on the way comes to the end of the list and has its turn too.
  for (const [old, number] of numbers) {
    const { value, stream } = object(old)
    table += `${String(text.length).padStart(10, '0')} 00000 n \n`
    text += `${number} 0 obj\n${value.replace(STRING_OR_REFERENCE, renumbered)}${stream}\nendobj\n`
  }
  const size = numbers.size + 1
  const trailer = `trailer\n<</Size ${size}\n/Root 1 0 R\n/Info 2 0 R>>\nstartxref\n${text.length}\n%%EOF\n`
  return Buffer.from(`${text}xref\n0 ${size}\n0000000000 65535 f \n${table}${trailer}`, 'latin1')
}

const references = (numbers: readonly number[]) => numbers.map(number => `${number} 0 R`).join(' ')

/**
 * Cuts a page that the browser has printed into its articles, each of which begins on a new sheet: for each a PDF with its title, as
 * if it had been printed alone. Fails where the browser has built the whole otherwise than expected, or has made it smaller.
 */
export function articles(pdf: Uint8Array, titles: readonly string[]): Uint8Array[] {
  const { object, named, one, root, info } = parse(pdf)
  const sheetsBelow = (number: number): number[] => {
    const parts = named(number, 'Kids')
    return parts.length ? parts.flatMap(sheetsBelow) : [number]
  }
  const list = one(root, 'Pages')
  const sheets = sheetsBelow(list)
  const first = object(one(expect(sheets[0]), 'Contents')).stream.slice(' stream\n'.length)
  expect(FULL_SIZE.test(inflateSync(Buffer.from(first, 'latin1')).toString('latin1')))

  // What screen readers are told tells also which sheet belongs to which article.
  const outline = one(root, 'StructTreeRoot')
  const [whole, parents, names] = [one(outline, 'K'), one(outline, 'ParentTree'), one(outline, 'IDTree')]
  const parts = named(whole, 'K')
  expect(parts.length === titles.length)
  const articleOf = (element: number): number => {
    const parent = one(element, 'P')
    return parent === whole ? parts.indexOf(element) : articleOf(parent)
  }
  /** By its key, what stands on a sheet or belongs to a link, and in which article. */
  const owned = new Map(
    Array.from(object(parents).value.matchAll(/(\d+) (\d+) 0 R/g), ([entry, key, value]) => {
      const element = object(Number(value)).value.startsWith('<<') ? value : /\d+/.exec(object(Number(value)).value)?.[0]
      return [key, { entry, article: element === undefined ? undefined : articleOf(Number(element)) }]
    }),
  )
  const headings = named(names, 'Kids')
    .flatMap(number => Array.from(object(number).value.matchAll(/\(\w+\) (\d+) 0 R/g)))
    .map(([entry, element]) => ({ entry, article: articleOf(Number(element)) }))

  const own = titles.map((): number[] => [])
  let current = 0
  for (const sheet of sheets) {
    // An empty one goes on with what was before it.
    const article = owned.get(/\/StructParents (\d+)/.exec(object(sheet).value)?.[1])?.article ?? current
    expect(article === current || article === current + 1)
    current = article
    own[article]?.push(sheet)
  }
  expect(own.every(({ length }) => length))

  return titles.map((title, i) => {
    const within = (all: Iterable<{ entry: string; article: unknown }>) =>
      Array.from(all)
        .filter(({ article }) => article === i)
        .map(({ entry }) => entry)
        .join(' ')
    const name = `<FEFF${Buffer.from(title, 'utf16le').swap16().toString('hex')}>`
    const kept = own[i] ?? []
    const changed = new Map([
      [info, object(info).value.replace(/^<<(?:\/Title (?:\((?:\\.|[^\\()])*\)|<[^>]*>))?/s, `<</Title ${name}\n`)],
      [list, `<</Type /Pages\n/Count ${kept.length}\n/Kids [${references(kept)}]>>`],
      [whole, object(whole).value.replace(/\/K \[[^\]]*\]/, `/K ${parts[i]} 0 R`)],
      [parents, `<</Type /ParentTree\n/Nums [${within(owned.values())}]>>`],
      [names, `<</Names [${within(headings)}]>>`],
      ...kept.map(sheet => [sheet, object(sheet).value.replace(/\/Parent \d+ 0 R/, `/Parent ${list} 0 R`)] as const),
    ])
    return write(root, info, number => {
      // Nobody may get another customer's invoice inside their own.
      expect(!sheets.includes(number) || kept.includes(number))
      return { ...object(number), value: changed.get(number) ?? object(number).value }
    })
  })
}
