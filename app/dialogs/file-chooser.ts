import { homedir } from 'node:os'
import { basename, dirname, isAbsolute, join, parse } from 'node:path'
import type { AppWindow, Dialogs, Host, OpenDialogOptions, SaveDialogOptions } from '../host/host.ts'
import type { FileChooser, FileSystem, Place } from '../shared/dialog.ts'
import { languageOf } from '../shared/languages.ts'
import { translator } from '../shared/texts/translator.ts'
import { ask, type Handler, lookOf } from './dialog-window.ts'
import { find, makeFolder, read } from './folders.ts'
import { isFolder, places, trail } from './places.ts'

interface ChooserService {
  window: Host['window']
  language(): string
}

const text = (value: unknown) => (typeof value === 'string' ? value : '')
const texts = (value: unknown) => (Array.isArray(value) ? value.map(text) : [])

/** Larger text takes a larger window, as far as there is room over the one below. */
function sizeFor(fontSize: number, below: AppWindow | undefined) {
  const [width, height] = [880, 600]
  const scale = fontSize > 16 ? fontSize / 16 : 1
  const room = below?.bounds ?? { width, height }
  return {
    width: Math.round(Math.max(width, Math.min(width * scale, room.width))),
    height: Math.round(Math.max(height, Math.min(height * scale, room.height))),
  }
}

/**
 * Choosing files and folders, the same on every system. Until the program ends it remembers which folder was last used for files of a kind:
 * an export doesn't belong among the old invoices that were read before.
 */
export function create({ window, language }: ChooserService): Pick<Dialogs, 'showOpenDialog' | 'showSaveDialog'> {
  let last: string | undefined
  const lastFor = new Map<string, string>()
  let known: readonly Place[] = []

  async function allPlaces() {
    const all = await places()
    const path = last
    if (path !== undefined && !all.some(place => place.path === path)) {
      const drives = all.findIndex(({ kind }) => kind === 'computer' || kind === 'drive')
      all.splice(drives, 0, { kind: 'last', name: basename(path), path })
    }
    known = all
    return all
  }

  /** All that the page can see of the disk, and only while its window is open. */
  const functions = (what: FileChooser['choose']): Record<keyof FileSystem, Handler> => ({
    places: allPlaces,
    read: async path => ({ ...(await read(text(path))), trail: trail(text(path), known) }),
    find: (folder, typed, endings) => find(what, text(folder), text(typed), texts(endings)),
    makeFolder: (parent, name) => makeFolder(text(parent), text(name)),
  })

  /** Where the chooser begins, and with which name. */
  async function start(purpose: string, wanted = '') {
    const documents = (await allPlaces()).find(({ kind }) => kind === 'documents')?.path
    if (isAbsolute(wanted) && (await isFolder(wanted))) return { folder: wanted, name: '' }
    const name = basename(wanted)
    for (const folder of [isAbsolute(wanted) ? dirname(wanted) : undefined, lastFor.get(purpose), documents, homedir()])
      if (folder !== undefined && (await isFolder(folder))) return { folder, name }
    return { folder: parse(homedir()).root, name }
  }

  async function choose(parent: AppWindow | undefined, options: OpenDialogOptions & SaveDialogOptions, what: FileChooser['choose']) {
    const locale = languageOf(language())
    const T = translator(locale)
    const purpose = [what, ...(options.filters ?? []).flatMap(({ extensions }) => extensions)].join(' ')
    const several = what === 'open' && options.multiple === true
    const title = { open: several ? T('Open files') : T('Open a file'), save: T('Save as'), folder: T('Choose a folder') }
    const button = { open: T('Open'), save: T('Save'), folder: T('Choose folder') }
    const content: Omit<FileChooser, 'id'> = {
      locale,
      title: options.title || title[what],
      choose: what,
      several,
      buttonLabel: options.buttonLabel || button[what],
      kinds: options.filters ?? [],
      newFolders: what === 'save' || options.createDirectory === true,
      ...(await start(purpose, options.defaultPath)),
    }
    const look = await lookOf(parent)
    const chosen = await ask<string[]>(
      { window },
      {
        parent,
        size: sizeFor(parseFloat(look?.['fontSize'] ?? ''), parent),
        look: Promise.resolve(look),
        content,
        functions: functions(what),
        cancelled: [],
        shown: options.shown,
        answer({ folder, names, cancelled }) {
          if (cancelled === true) return []
          const files = texts(names)
          if (!isAbsolute(text(folder)) || (!files.length && what !== 'folder')) return undefined
          return files.length ? files.map(name => join(text(folder), name)) : [text(folder)]
        },
      },
    )
    const [first] = chosen
    if (first !== undefined && !options.dontAddToRecent) {
      last = what === 'folder' ? first : dirname(first)
      lastFor.set(purpose, last)
    }
    return chosen
  }

  return {
    async showOpenDialog(parent, options) {
      const filePaths = await choose(parent, options, options.directory ? 'folder' : 'open')
      return { canceled: !filePaths.length, filePaths }
    },
    async showSaveDialog(parent, options) {
      const [filePath] = await choose(parent, options, 'save')
      return filePath === undefined ? { canceled: true } : { canceled: false, filePath }
    },
  }
}
