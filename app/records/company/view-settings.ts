import { languages } from '../../shared/languages.ts'
import type { Fields, FormInput } from '../../shared/operations/actions.ts'
import { isMode, modes, modules, olderMode, mode as viewMode } from '../../shared/presentation.ts'
import type { BusinessRecords, Module } from '../../shared/records.ts'
import { FIGURES } from '../../shared/records/preferences.ts'
import { refusal } from '../../shared/refusal.ts'
import { append as audit } from '../activity/chain.ts'
import { oneOf, ticked } from '../helpers.ts'
import { applying } from '../rules.ts'

// What the workspace shows, and how. None of it touches the books.

/** Form sections are remembered for each view mode, under its older name or its new one. */
const SECTION_MODES = ['easy', 'advanced', ...modes]
const SECTIONS = ['payment', 'workers', 'attachments', 'notes', 'vat', 'discount', 'history', 'library', 'jobs']
const SECTION_STATES = ['open', 'closed', 'hidden', 'default']
const PERIODS = ['month', 'quarter', 'year', 'financial', 'all', 'custom']

export const apply = applying({
  presentation,
  preferences,
  'kpi-settings': figures,
  'ui-section': section,
  'ui-sections': (records, { mode, ...states }) => {
    for (const name of SECTIONS) if (states[name] !== undefined) section(records, { mode, section: name, state: states[name] })
  },
  'ui-layout-reset': resetLayout,
  'ui-layout-undo': undoLayoutReset,
})

function presentation(records: BusinessRecords, input: Fields<'mode' | Module>) {
  const { preferences, tax } = records
  if (!isMode(input.mode)) throw refusal('Choose a presentation mode.')
  preferences.uiMode = input.mode
  records.mode = olderMode(input.mode)
  if (input.mode !== 'custom') return
  const shown = preferences.moduleVisibility
  // Others than sole traders don't see that box: its module stays as it was for the day they become one.
  const choice = (name: Module) => (name === 'sole' && tax.businessType !== 'sole' ? (shown?.sole ?? true) : ticked(input[name]))
  preferences.moduleVisibility = Object.fromEntries(modules.map(name => [name, choice(name)])) as Record<Module, boolean>
}

function preferences(records: BusinessRecords, { mode, language, lockMinutes }: Fields<'mode' | 'language' | 'lockMinutes'>) {
  const { preferences } = records
  const chosen = mode === 'easy' ? 'simple' : mode === 'advanced' ? 'full' : mode
  preferences.uiMode = isMode(chosen) ? chosen : viewMode(records)
  records.mode = olderMode(preferences.uiMode)
  if (language !== undefined) records.language = oneOf(languages, language, 'en')
  if (lockMinutes !== undefined) {
    const minutes = Number(lockMinutes)
    records.lockMinutes = Number.isInteger(minutes) && minutes >= 1 && minutes <= 240 ? minutes : 15
  }
}

function figures({ preferences }: BusinessRecords, input: FormInput) {
  const preset = oneOf(PERIODS, input['preset'])
  if (!preset) throw refusal('Choose a metric period.')
  const metrics = FIGURES.map((name, i) => {
    const place = Number(input[`order-${name}`])
    return { name, place: Number.isInteger(place) ? place : i + 1 }
  })
    .filter(({ name }) => ticked(input[name]))
    .toSorted((a, b) => a.place - b.place)
    .map(({ name }) => name)
  preferences.kpi = { preset, visible: ticked(input['visible']), pinned: ticked(input['pinned']), metrics }
}

function section({ preferences }: BusinessRecords, input: Fields<'mode' | 'section' | 'state'>) {
  const [mode, name, state] = [oneOf(SECTION_MODES, input.mode), oneOf(SECTIONS, input.section), oneOf(SECTION_STATES, input.state)]
  if (!mode || !name || !state) throw refusal('Invalid section preference.')
  const sections = ((preferences.sections ??= {})[mode] ??= {})
  if (state === 'default') delete sections[name]
  else sections[name] = state
}

function resetLayout(records: BusinessRecords, input: Fields<'mode'>) {
  const { preferences } = records
  const mode = oneOf(modes, input.mode, records.mode)
  const sections = (preferences.sections ??= {})
  preferences.layoutUndo = { mode, sections: sections[mode] ?? {} }
  sections[mode] = {}
  audit(records, 'Reset compact form layout')
}

function undoLayoutReset(records: BusinessRecords) {
  const { preferences } = records
  const { layoutUndo } = preferences
  if (!layoutUndo) throw refusal('No layout reset to undo.')
  ;(preferences.sections ??= {})[layoutUndo.mode] = layoutUndo.sections
  delete preferences.layoutUndo
  audit(records, 'Undid compact form layout reset')
}
