import assert from 'node:assert/strict'
import { test } from 'node:test'
import { nothing } from '../../shared/markup.ts'
import type { ScreenModule, UxContext } from '../context.ts'
import { sampleState } from '../sample.fake.ts'
import { createRegistry } from './registry.ts'
import { createShell } from './renderer.ts'

const none = () => {}
const registry = (...modules: ScreenModule[]) => createRegistry(modules.map(module => ({ module, context: () => ({}) as UxContext })))

test('a name belongs to one screen, unless they say when it is whose', () => {
  for (const kind of ['actions', 'forms', 'change'] as const) {
    assert.throws(() => registry({ [kind]: { open: none } }, { [kind]: { open: none } }), /"open"/, kind)
  }
  const usual = { actions: { help: { do: none } } }
  const ofTrips = { actions: { help: { do: none, only: (_ux: UxContext, id: string) => id === 'travel' } } }
  for (const modules of [
    [usual, ofTrips],
    [ofTrips, usual],
  ]) {
    const { action } = registry(...modules)
    assert.deepEqual([action('help', 'travel')?.entry, action('help', 'jobs')?.entry], [ofTrips.actions.help, usual.actions.help])
  }
})

test('a page can be another one for some businesses', () => {
  const shell = createShell()
  const draw = () => nothing
  const archived: ScreenModule = {
    pages: { services: { label: 'Clients', only: ux => ux.state.businessLifecycle.archived, draw } },
  }
  const screens = [...shell.registry.screens, { module: archived, context: shell.ux }]
  const { page } = createRegistry(screens)
  const shown = (archived: boolean) => {
    const state = sampleState()
    state.businessLifecycle.archived = archived
    shell.page.state = state
    return page('services')?.entry.draw === draw
  }
  assert.deepEqual([shown(true), shown(false)], [true, false])
})
