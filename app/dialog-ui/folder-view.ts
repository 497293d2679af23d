import type { Entry, FileChooser, Folder, Place } from '../shared/dialog.ts'
import { bridge } from './bridge.ts'
import { fileList } from './file-list.ts'
import { type Order, sorted } from './order.ts'
import { find, paint } from './paint.ts'
import { headings, placeList, row, spoken, way } from './parts.ts'
import { T, type Text } from './texts.ts'

/** A stick that is put in meanwhile should show up. */
const LOOK_AGAIN = 2000
/** From here on a folder counts as slow, and it is said that it is being read. */
const SLOW = 400

interface FolderViewOptions extends Pick<FileChooser, 'choose' | 'folder' | 'locale' | 'several'> {
  shows(entry: Entry): boolean
  /** What stands in place of a list without rows. */
  nothing(folder: Folder): Text
  /** Other files are chosen. */
  chosen(): void
  /** Another folder is open. */
  moved(): void
  /** The list is drawn anew. */
  drawn(): void
  /** Double click or Enter. */
  opened(): void
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** The places, the way to the open folder, and what is in it. */
export function folderView(options: FolderViewOptions) {
  const { choose, folder, locale, several, shows, nothing, chosen, moved, drawn, opened } = options
  let here: Folder = { path: folder, trail: [], entries: [] }
  let places: readonly Place[] = []
  let order: Order = { by: 'name', down: false }
  let reading = 0
  const earlier: string[] = []
  const list = fileList(find('#files'), { several, row, label: spoken, chosen, opened })
  const status = find('#status')

  /** Without names, those that are chosen stay so. */
  function show(names?: readonly string[]) {
    const entries = sorted(here.entries.filter(shows), order, locale)
    list.show(entries, names)
    const sorting = document.activeElement?.closest('#headings') !== null
    paint(find('#headings'), headings(order))
    if (sorting) find(`[data-column=${order.by}]`).focus()
    status.textContent = here.problem ? T(here.problem) : entries.length ? '' : T(nothing(here))
    drawn()
  }

  async function open(path: string, names: readonly string[] = []) {
    const turn = ++reading
    const slow = setTimeout(() => {
      status.textContent = T('Reading the folder…')
    }, SLOW)
    const found = await bridge.read(path)
    clearTimeout(slow)
    if (turn !== reading) return
    here = found
    paint(find('#way'), way(here.trail))
    find('#way').scrollLeft = find('#way').scrollWidth
    paint(find('#places'), placeList(places, here.path))
    show(names)
    moved()
  }

  /** Opens a folder, with some of its files chosen. */
  function go(path: string, names?: readonly string[]) {
    if (here.trail.length && path !== here.path) earlier.push(here.path)
    return open(path, names)
  }

  /** Files come and go while another window is in front. */
  async function lookAgain() {
    if (!here.trail.length) return
    const turn = reading
    const found = await bridge.read(here.path)
    if (turn !== reading || isSame(found.entries, here.entries)) return
    here = found
    show()
  }

  async function watchPlaces() {
    const found = await bridge.places()
    if (!isSame(found, places)) {
      places = found
      paint(find('#places'), placeList(places, here.path))
    }
    setTimeout(() => void watchPlaces(), LOOK_AGAIN)
  }

  find('main').addEventListener('click', ({ target }) => {
    const { path, column } = (target as Element).closest<HTMLElement>('button')?.dataset ?? {}
    if (path !== undefined) {
      void go(path)
      list.focus()
    }
    if (column === 'name' || column === 'time' || column === 'size') {
      order = { by: column, down: order.by === column ? !order.down : column !== 'name' }
      show()
    }
  })
  addEventListener('focus', () => void lookAgain())
  void watchPlaces()

  return {
    go,
    show,
    get path() {
      return here.path
    },
    get chosen() {
      return list.chosen
    },
    choose: list.choose,
    focus: list.focus,
    up() {
      const [parent, own] = here.trail.slice(-2)
      // Where folders are chosen, this one isn't what is wanted.
      if (parent && own) void go(parent.path, choose === 'folder' ? [] : [own.name])
    },
    back() {
      const path = earlier.pop()
      if (path !== undefined) void open(path)
    },
  }
}
