// The linter's own rules for this program: imports go one way, markup escapes what it shows, a text has one translation.
import { globSync, readFileSync } from 'node:fs'
import { dirname, relative, resolve, sep } from 'node:path'

const app = resolve(import.meta.dirname, '../app')
const ORDER = ['shared', 'request.ts', 'records', 'vault', 'contract.ts', 'subjects', 'main', 'main.ts']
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
  if (other === 'host') return rank(own) < rank('main') ? 'Of the host only its interface is known: "host/host.ts".' : null
  return rank(other) > rank(own) ? 'Imports go one way: shared, request, records, vault, subjects, main.' : null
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
      const message = objection(named(filename), named(resolve(dirname(filename), node.source.value)))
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

export default {
  meta: { name: 'program' },
  rules: { 'import-direction': importDirection, 'safe-markup': safeMarkup, 'one-translation': oneTranslation },
}
