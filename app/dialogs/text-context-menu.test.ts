import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import type { ContextMenu } from '../host/host.ts'
import { install } from './text-context-menu.ts'

const PAGE = 'fernlight://app/index.html'
const can = { undo: true, redo: false, cut: true, copy: true, paste: true, delete: true, selectAll: true }
const field: ContextMenu = { x: 0, y: 0, editable: true, selectedText: '', control: 'text', can, pageAddress: PAGE, frameAddress: PAGE }

test('the menu offers what can be done with the text, and only on the program’s own page', () => {
  const window = fakeHost().window({ kind: 'main' })
  install(window, () => 'de')
  install(window, () => 'en')
  const shown = (details: Partial<ContextMenu>) => {
    window.calls.length = 0
    window.tell('context-menu', { ...field, ...details })
    return window.calls.map(([, items]) =>
      (items as { label: string; enabled: boolean }[]).map(({ label, enabled }) => label + (enabled ? '' : ' –')).join(),
    )
  }
  for (const [details, expected] of [
    [{}, ['Rückgängig,Wiederholen –,Ausschneiden,Kopieren,Einfügen,Ausgewählten Text löschen,Alles auswählen']],
    [{ control: 'password', selectedText: '••••' }, ['Rückgängig,Wiederholen –,Einfügen,Ausgewählten Text löschen,Alles auswählen']],
    [{ editable: false, selectedText: 'INV-1' }, ['Kopieren']],
    [{ editable: false }, []],
    [{ pageAddress: 'fernlight://document/1' }, []],
    [{ frameAddress: 'about:srcdoc' }, []],
  ] as const)
    assert.deepEqual(shown(details), expected, JSON.stringify(details))
})
