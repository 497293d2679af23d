import { type AppWindow, type ContextMenu, type EditingRole, type MenuItem, START_PAGE } from '../host/host.ts'
import { languageOf } from '../shared/languages.ts'
import type { Text } from '../shared/texts/index.ts'
import { translator } from '../shared/texts/translator.ts'

const LABELS: Readonly<Record<EditingRole, Text>> = {
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  delete: 'Delete selected text',
  selectAll: 'Select all',
}

/** What can be done with the text under the pointer. A password can't be copied out of its field. */
export function template({ editable, selectedText, control, can }: ContextMenu, language: string): MenuItem[] {
  if (!editable && !selectedText) return []
  const T = translator(languageOf(language))
  const roles = (Object.keys(LABELS) as EditingRole[]).filter(role =>
    editable ? control !== 'password' || (role !== 'cut' && role !== 'copy') : role === 'copy',
  )
  return roles.map(role => ({ role, label: T(LABELS[role]), enabled: can[role] }))
}

const done = new WeakSet<AppWindow>()

/** Gives a window the menu over its text, once. */
export function install(window: AppWindow, language: () => string): void {
  if (done.has(window)) return
  done.add(window)
  window.on('context-menu', menu => {
    if (!window.alive || menu.pageAddress !== START_PAGE || (menu.frameAddress && menu.frameAddress !== START_PAGE)) return
    const items = template(menu, language())
    if (items.length) window.popupMenu(items)
  })
}
