import { actions, B, choices, icon } from '../shared/builders.ts'
import { type FileChooser, isKind } from '../shared/dialog.ts'
import { html } from '../shared/markup.ts'
import { bridge } from './bridge.ts'
import { folderView } from './folder-view.ts'
import { find, paint } from './paint.ts'
import { askForNewFolder, askToReplace, complain, nameField } from './questions.ts'
import { T } from './texts.ts'

function skeleton({ title, choose, kinds, name, newFolders, several, buttonLabel }: FileChooser) {
  const label = choose === 'folder' ? T('Chosen folder') : T('File name')
  const kind =
    kinds.length > 0 &&
    html`<div class="field"><label for="kind">${T('File type')}</label><div class="pick"><select id="kind">${choices(kinds.map((kind, i) => [i, kind.name]))}</select>${icon('down')}</div></div>`
  return html`<h1 id="title">${title}</h1>
    <nav id="places" aria-label="${T('Places')}"></nav>
    <div class="bar"><div id="way"></div>${newFolders && B('new-folder', T('New folder'), { class: 'small', icon: 'folder-new' })}</div>
    <section class="list">
      <div id="headings"></div>
      <div id="files" role="listbox" tabindex="0" aria-labelledby="title" aria-multiselectable="${String(several)}"></div>
      <p id="status" role="status"></p>
    </section>
    <form>
      <div class="fields">${nameField(label, 'name', name)}${kind}</div>
      ${actions(html`<button class="btn primary" id="choose">${buttonLabel}</button>`, B('cancel', T('Cancel')))}
    </form>`
}

const inside = (folder: string, name: string) => {
  const separator = folder.startsWith('/') ? '/' : '\\'
  return folder.endsWith(separator) ? folder + name : folder + separator + name
}

export function chooseFiles(options: FileChooser): void {
  const { id, choose: what, kinds, buttonLabel } = options
  const [folders, saving] = [what === 'folder', what === 'save']
  const main = find('main')
  main.className = 'chooser'
  main.dataset['choose'] = what
  main.setAttribute('role', 'dialog')
  main.removeAttribute('aria-describedby')
  paint(main, skeleton(options))

  const name = find('#name') as HTMLInputElement
  const kind = document.querySelector<HTMLSelectElement>('#kind')
  const button = find('#choose') as HTMLButtonElement
  /** The field holds what the user typed, not what is chosen in the list. */
  let typed = false
  let deciding = false

  const endings = () => kinds[Number(kind?.value)]?.extensions ?? []

  const view = folderView({
    ...options,
    shows: entry => entry.folder || (!folders && isKind(entry.name, endings())),
    nothing: ({ entries }) =>
      folders
        ? 'There are no folders in here.'
        : entries.length
          ? 'There are no files of this type in this folder.'
          : 'This folder is empty.',
    chosen: nameWhatIsChosen,
    moved() {
      if (!saving) nameWhatIsChosen()
      else if (document.activeElement === name) saveHere()
    },
    drawn: showButton,
    opened: open,
  })
  const wanted = () => view.chosen.filter(entry => entry.folder === folders).map(entry => entry.name)
  /** Where files are chosen, a folder is only a way to them. */
  const entersFolder = () => !folders && view.chosen.length === 1 && !wanted().length

  function nameWhatIsChosen() {
    const [first, second] = wanted()
    typed = false
    if (folders) name.value = first === undefined ? view.path : inside(view.path, first)
    else if (first !== undefined || !saving) name.value = second === undefined ? (first ?? '') : ''
    name.placeholder = second === undefined ? '' : T('Files selected: {count}', { count: wanted().length })
    complain(name)
    showButton()
  }

  function showButton() {
    button.textContent = entersFolder() ? T('Open') : buttonLabel
    button.disabled = !entersFolder() && !name.value.trim() && !wanted().length
  }

  // ---- Answering

  const answer = (folder: string, names: readonly string[]) => bridge.choose({ id, folder, names })
  const cancel = () => void bridge.choose({ id, cancelled: true })

  /** Double click and Enter lead into a folder, also where folders are chosen. */
  function open() {
    const [first, second] = view.chosen
    if (first?.folder && !second) void view.go(inside(view.path, first.name))
    else choose()
  }

  function choose() {
    if (deciding || button.disabled) return
    if (entersFolder()) open()
    else if (!saving && !typed && (folders || wanted().length)) void answer(view.path, wanted())
    else {
      deciding = true
      void takeTyped().finally(() => {
        deciding = false
      })
    }
  }

  async function takeTyped() {
    const all = [endings(), ...kinds.map(({ extensions }) => extensions)].flat()
    const meant = await bridge.find(view.path, name.value, all)
    if ('problem' in meant) complain(name, meant)
    else if (folders) await answer(meant.folder, [])
    else if (meant.name === undefined) {
      if (saving) name.value = options.name
      await view.go(meant.folder)
    } else if (!meant.exists || (await askToReplace(meant.name, meant.folder))) await answer(meant.folder, [meant.name])
    else name.focus()
  }

  async function makeFolder() {
    const made = await askForNewFolder(wish => bridge.makeFolder(view.path, wish))
    if (made !== undefined) await view.go(made)
    if (saving) name.focus()
    else view.focus()
  }

  // ---- Pointer and keyboard

  main.addEventListener('click', ({ target }) => {
    const action = (target as Element).closest<HTMLElement>('[data-action]')?.dataset['action']
    if (action === 'new-folder') void makeFolder()
    if (action === 'cancel') cancel()
  })
  find('form').addEventListener('submit', event => {
    event.preventDefault()
    choose()
  })
  name.addEventListener('input', () => {
    typed = true
    view.choose([])
    name.placeholder = ''
    complain(name)
    showButton()
  })
  /** Whoever is at the name means to save here, not to open the folder chosen in the list. */
  function saveHere() {
    if (saving && entersFolder()) view.choose([])
    showButton()
  }
  name.addEventListener('focus', saveHere)
  kind?.addEventListener('change', () => {
    const [ending] = endings()
    const old = kinds.flatMap(({ extensions }) => extensions).find(extension => isKind(name.value, [extension]))
    if (saving && old !== undefined && ending !== undefined && ending !== '*') name.value = name.value.slice(0, -old.length) + ending
    view.show()
  })

  const keys: Readonly<Record<string, () => void>> = {
    Escape: cancel,
    'Alt+ArrowUp': view.up,
    'Alt+ArrowLeft': view.back,
    'Ctrl+l': () => name.select(),
    'Ctrl+Shift+N': () => options.newFolders && void makeFolder(),
  }
  const inList: typeof keys = {
    Backspace: view.up,
    // A path is being typed, and this is its first sign.
    '/': () => name.select(),
    '~': () => name.select(),
  }
  const pressed = (event: KeyboardEvent) => {
    if (document.querySelector('dialog[open]')) return
    const held = (event.ctrlKey ? 'Ctrl+' : '') + (event.altKey ? 'Alt+' : '') + (event.ctrlKey && event.shiftKey ? 'Shift+' : '')
    const action = keys[held + event.key] ?? (document.activeElement?.id === 'files' ? inList[held + event.key] : undefined)
    if (!action) return
    event.stopPropagation()
    action()
  }
  document.addEventListener('keydown', pressed, true)

  void view.go(options.folder, [options.name]).then(() => {
    if (!saving) {
      view.focus()
      return
    }
    name.value = options.name
    const end = name.value.lastIndexOf('.')
    name.focus()
    name.setSelectionRange(0, end > 0 ? end : name.value.length)
  })
}
