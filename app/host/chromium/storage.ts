import { type PageStorage, START_PAGE } from '../host.ts'
import { toBrowser } from './addresses.ts'
import type { Session } from './pipe.ts'

interface Change {
  storageId: { isLocalStorage: boolean }
  key: string
  newValue?: string
}

/** The browser forgets the page's storage when it ends: gives it back at the start and tells the program of changes. */
export function keepStorage(session: Session, { values, changed }: PageStorage) {
  const given = values()
  const fill = `if (location.href === ${JSON.stringify(toBrowser(START_PAGE))} && !localStorage.length)
    for (const [key, value] of Object.entries(${JSON.stringify(given)})) localStorage.setItem(key, value)`
  const known = new Map(Object.entries(given))
  const tell = ({ storageId, key, newValue }: Change) => {
    if (!storageId.isLocalStorage || known.get(key) === newValue) return
    if (newValue === undefined) known.delete(key)
    else known.set(key, newValue)
    changed(key, newValue)
  }
  session.on('DOMStorage.domStorageItemAdded', tell)
  session.on('DOMStorage.domStorageItemUpdated', tell)
  session.on('DOMStorage.domStorageItemRemoved', tell)
  session.on('DOMStorage.domStorageItemsCleared', ({ storageId }: Change) => {
    for (const key of known.keys()) tell({ storageId, key })
  })
  return Promise.all([session.send('DOMStorage.enable'), session.send('Page.addScriptToEvaluateOnNewDocument', { source: fill })])
}
