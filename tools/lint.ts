// The linter's own rules for this program: imports go one way, markup escapes what it shows, a text has one translation.
import { globSync, readFileSync } from 'node:fs'
import { dirname, relative, resolve, sep } from 'node:path'

const app = resolve(import.meta.dirname, '../app')
const ORDER = ['shared', 'request.ts', 'program-folder.ts', 'records', 'vault', 'contract.ts', 'carrier.ts', 'subjects', 'main', 'main.ts']
const rank = (part: string) => (ORDER.includes(part) ? ORDER.indexOf(part) : ORDER.indexOf('subjects'))
const isPage = (part: string) => part === 'ui' || part === 'dialog-ui'

/** Why a file of `app` may not import another one, or nothing. Both are named from `app` on. */
export function objection(from: string, to: string): string | null {
  const [own = '', other = ''] = [from, to].map(file => file.split('/')[0])
  if (own === other || other === 'shared' || own === 'contract.ts') return null
  if (isPage(own)) return 'The page imports only from "shared".'
  if (to === 'host/host.ts') return null
  if (isPage(other)) return to === 'ui/scripts.ts' ? null : 'The main side never loads what belongs to the page.'
  if (own === 'host') return 'The host knows nothing of the program but "shared".'
  // It has the version.
  if (to === '../package.json') return null
  if (other === 'host') return rank(own) < rank('main') ? 'Of the host only its interface is known: "host/host.ts".' : null
  return rank(other) > rank(own) ? 'Imports go one way: shared, request, records, vault, subjects, main.' : null
}

type Neighbours = ReadonlyMap<string, ReadonlySet<string>>

/** Which folders of `app` each of them imports from. */
function neighbours(): Neighbours {
  const found = new Map<string, Set<string>>()
  for (const file of globSync('*/**/*.ts', { cwd: app, exclude: ['**/*.test.ts'] })) {
    const [own = ''] = file.split(sep)
    const others = found.get(own) ?? new Set()
    found.set(own, others)
    for (const [, path = ''] of readFileSync(resolve(app, file), 'utf8').matchAll(/^(?:import|export|\}) .*'(\.\.\/.+)'$/gm)) {
      others.add(relative(app, resolve(app, dirname(file), path)).split(sep)[0] ?? '')
    }
  }
  return found
}

/** The folders over which one leads to another one. */
export function wayTo(to: string, from: string, folders: Neighbours, seen = new Set<string>()): string[] | undefined {
  if (from === to) return [to]
  seen.add(from)
  for (const next of folders.get(from) ?? []) {
    const way = seen.has(next) ? undefined : wayTo(to, next, folders, seen)
    if (way) return [from, ...way]
  }
  return undefined
}
let folders: Neighbours | undefined

/** Why a subject may not import another one: then neither could be understood, moved or tested without the other. */
function circle(from: string, to: string): string | null {
  const [own = '', other = ''] = [from, to].map(file => file.split('/')[0])
  if (own === other || [own, other].some(part => part.includes('.'))) return null
  folders ??= neighbours()
  const way = wayTo(own, other, folders)
  return way ? `Subjects form no circle: ${[own, ...way].join(' > ')}.` : null
}

interface Import {
  source: { value: string } | null
}

const importDirection = {
  create({ filename, report }: { filename: string; report: (problem: { node: Import; message: string }) => void }) {
    const named = (file: string) => relative(app, file).replaceAll(sep, '/')
    if (named(filename).startsWith('..') || filename.endsWith('.test.ts')) return {}
    const check = (node: Import) => {
      if (!node.source?.value.startsWith('.')) return
      const [from, to] = [named(filename), named(resolve(dirname(filename), node.source.value))]
      const message = objection(from, to) ?? circle(from, to)
      if (message) report({ node, message })
    }
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check }
  },
}

interface Expression {
  type: string
  name?: string
  value?: unknown
  callee?: Expression
  property?: Expression
  arguments?: Expression[]
}

const PAINTED = ['innerHTML', 'outerHTML', 'srcdoc']
const isMarkup = (node?: Expression) => (node?.type === 'CallExpression' && node.callee?.name === 'source') || node?.value === ''

/** Only finished markup is painted, and an attribute's value stands in quotes: otherwise a name could become a button. */
const safeMarkup = {
  create({ report }: { report: (problem: { node: unknown; message: string }) => void }) {
    const message = 'Paint only markup: "source(...)" of a drawing made with "html".'
    return {
      AssignmentExpression(node: { left: Expression; right: Expression }) {
        if (PAINTED.includes(node.left.property?.name ?? '') && !isMarkup(node.right)) report({ node, message })
      },
      CallExpression(node: Expression) {
        if (node.callee?.property?.name === 'insertAdjacentHTML' && !isMarkup(node.arguments?.[1])) report({ node, message })
      },
      TaggedTemplateExpression(node: { tag: Expression; quasi: { quasis: { tail: boolean; value: { raw: string } }[] } }) {
        const bare = node.quasi.quasis.some(part => !part.tail && /\w=$/.test(part.value.raw))
        if (node.tag.name === 'html' && bare) report({ node, message: "Put the attribute's value in quotes." })
      },
    }
  },
}

/** The English texts that have a row in a file: its keys at the first level, as the formatter writes them. */
const textsOf = (file: string) => [...readFileSync(file, 'utf8').matchAll(/^ {2}('.+?'|".+?"|\w+): \{/gm)].map(([, text]) => text ?? '')
let firstPlaces: Map<string, string> | undefined

/** People add texts side by side; the second row of a text would silently win. */
const oneTranslation = {
  create({ filename, report }: { filename: string; report: (problem: { node: unknown; message: string }) => void }) {
    const files = () => globSync(['shared/texts/*.ts', 'shared/messages/*.ts'], { cwd: app }).toSorted()
    firstPlaces ??= new Map(
      files()
        .flatMap(file => textsOf(resolve(app, file)).map(text => [text, file] as const))
        .toReversed(),
    )
    const own = relative(app, filename).replaceAll(sep, '/')
    if (!/^shared\/(texts|messages)\//.test(own) || own.endsWith('.test.ts')) return {}
    const doubles = textsOf(filename).filter(text => firstPlaces?.get(text) !== own)
    return {
      Program(node: unknown) {
        for (const text of doubles) report({ node, message: `${text} has its row in ${firstPlaces?.get(text)} already.` })
      },
    }
  },
}

/** Whether a value names a tax year: 2026, 2026/27, its first or its last day. A size in bytes such as 2048 doesn't. */
export const namesTaxYear = (value: unknown): boolean =>
  typeof value === 'number'
    ? Number.isInteger(value) && value >= 2024 && value <= 2040
    : typeof value === 'string' && /\b20\d\d\/\d\d\b(?!\/)|\b20\d\d-04-0[56]\b|\b[56]\.? \p{L}+ 20\d\d\b/u.test(value)

/** A new tax year is one row in one table. Where a year stands anywhere else, everything compiles and the figures end. */
const taxYears = {
  create({ filename, report }: { filename: string; report: (problem: { node: unknown; message: string }) => void }) {
    const own = relative(app, filename).replaceAll(sep, '/')
    if (own.startsWith('..') || own === 'shared/tax-year.ts' || /\.(?:test|fake)\.ts$/.test(own)) return {}
    const check = (node: unknown, value: unknown) => {
      if (namesTaxYear(value)) report({ node, message: 'Take the tax year from "shared/tax-year.ts".' })
    }
    return {
      Literal: (node: Expression) => check(node, node.value),
      TemplateElement: (node: { value: { raw: string } }) => check(node, node.value.raw),
    }
  },
}

export default {
  meta: { name: 'program' },
  rules: { 'import-direction': importDirection, 'safe-markup': safeMarkup, 'one-translation': oneTranslation, 'tax-years': taxYears },
}
