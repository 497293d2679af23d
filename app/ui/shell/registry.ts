// What the screens offer, joined: each name leads to the screen that has it.
import type { Action, Dialog, Form, List, Page, ScreenModule, UxContext } from '../context.ts'

/** A screen with what its functions are handed. The shell's own ones get the shell, and are only cast to look like the others. */
export interface Screen {
  module: ScreenModule
  context(): UxContext
}

type Names<E> = ReadonlyMap<string, readonly Found<E>[]>

/** An entry of a table, and the context that it wants. */
export interface Found<E> {
  entry: E
  context(): UxContext
}

interface Entries {
  actions: Action
  forms: Form
  dialogs: Dialog
  pages: Page
  lists: List<unknown>
}

/** What a function stands for that is given in place of a whole entry. */
const SHORT = { actions: 'do', forms: 'send', dialogs: 'draw', pages: 'draw', lists: 'rows' } as const

function join<K extends keyof Entries>(kind: K, screens: readonly Screen[]): Names<Entries[K]> {
  const names = new Map<string, Found<Entries[K]>[]>()
  for (const { module, context } of screens) {
    for (const [name, given] of Object.entries(module[kind] ?? {})) {
      const entry = (typeof given === 'function' ? { [SHORT[kind]]: given } : given) as Entries[K]
      const others = names.get(name) ?? []
      const usual = others.findIndex(other => !other.entry.only)
      if (usual >= 0 && !entry.only) throw new Error(`Two screens have "${name}" among their ${kind}. Which one is meant, and when?`)
      names.set(name, others.toSpliced(usual < 0 ? others.length : usual, 0, { entry, context }))
    }
  }
  return names
}

/** Field names, keys and suggestions are handled one by one, and must not set off two screens either. */
function refuseDoubles(kind: 'input' | 'change' | 'keys' | 'suggestions', screens: readonly Screen[]) {
  const names = screens.flatMap(({ module }) => Object.keys(module[kind] ?? {}))
  const double = names.find((name, i) => names.indexOf(name) !== i)
  if (double) throw new Error(`Two screens have "${double}" among their ${kind}.`)
}

export interface Registry {
  /** All screens, in the order in which they are asked. */
  readonly screens: readonly Screen[]
  action(name: string, id?: string): Found<Action> | undefined
  form(name: string): Found<Form> | undefined
  dialog(type: string): Found<Dialog> | undefined
  page(view: string): Found<Page> | undefined
  list(name: string): Found<List<unknown>> | undefined
  /** The action that a key starts. */
  key(pressed: string): string | undefined
  /** Whether any screen has such a page, whoever may open it. */
  exists(view: string): boolean
}

export function createRegistry(screens: readonly Screen[]): Registry {
  const actions = join('actions', screens)
  const forms = join('forms', screens)
  const dialogs = join('dialogs', screens)
  const pages = join('pages', screens)
  const lists = join('lists', screens)
  for (const kind of ['input', 'change', 'keys', 'suggestions'] as const) refuseDoubles(kind, screens)
  const find = <E extends Entries[keyof Entries]>(names: Names<E>, name: string, id = '') =>
    names.get(name)?.find(({ entry, context }) => !entry.only || entry.only(context(), id))
  return {
    screens,
    action: (name, id) => find(actions, name, id),
    form: name => find(forms, name),
    dialog: type => find(dialogs, type),
    page: view => find(pages, view),
    list: name => find(lists, name),
    key: pressed => screens.map(({ module }) => module.keys?.[pressed]).find(Boolean),
    exists: view => pages.has(view),
  }
}
