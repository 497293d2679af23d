import { B, check, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Figure, Preferences } from '../../shared/records.ts'
import type { Actions, Dialogs, Forms, FormValues, UxContext } from '../context.ts'
import { chosen, LABELS, offered, presetField, showCounters } from './counters.ts'

/** Which counters the strip shows, and in which order. Each change is tried at once in the strip. */
function counterSettings(ux: UxContext): Markup {
  const { T, D } = ux
  const { kpi } = D().preferences
  const selected = chosen(D())
  const counter = (figure: (typeof selected)[number], i: number) => {
    const label = T(LABELS[figure])
    const place = selected.indexOf(figure)
    return html`<div class="row">${check(label, figure, { checked: place >= 0 })}<input class="place push" type="number" min="0" step="1"
      name="order-${figure}" value="${(place >= 0 ? place : i) + 1}" aria-label="${T('Position')}: ${label}"></div>`
  }
  return html`<form data-form="x6-kpi-settings" class="stack">
    ${check(T('Business totals'), 'visible', { checked: kpi?.visible !== false })}
    ${check(T('Pin counters while scrolling'), 'pinned', { checked: kpi?.pinned === true })}
    ${presetField(ux)}
    <div class="stack tight">${offered(ux).map(counter)}</div>
    <div class="row kpi-panel-actions">
      ${submit(T('Save counters'))}${B('context-popover-close', T('Cancel'))}<small>${T('Preview changes are not saved')}</small>
    </div>
  </form>`
}

const form = () => document.querySelector<HTMLFormElement>('#contextPopover [data-form="x6-kpi-settings"]')

/** The settings in the open form, as they would be saved. */
function typed(form: HTMLFormElement): NonNullable<Preferences['kpi']> {
  const values = Object.fromEntries(new FormData(form)) as FormValues
  const place = (metric: string) => Number(values[`order-${metric}`]) || 0
  const metrics = [...form.querySelectorAll<HTMLInputElement>('input[type=checkbox]:checked')]
    .map(({ name }) => name)
    .filter(name => name !== 'visible' && name !== 'pinned')
    .toSorted((a, b) => place(a) - place(b)) as Figure[]
  return { visible: 'visible' in values, pinned: 'pinned' in values, preset: values['preset'] ?? 'month', metrics }
}

const EXPANDED = 'kpi117-expanded'
/** In a small window the strip is folded; it was so before something was tried in it. */
let wasFolded = false

/** Each change shows in the strip at once; nothing is saved. */
function tryOut(ux: UxContext) {
  const settings = form()
  if (!settings) return
  const { classList } = document.documentElement
  wasFolded ||= !classList.contains(EXPANDED)
  classList.add(EXPANDED)
  document.querySelector('.kpi-strip')?.classList.add('kpi-previewing')
  void showCounters(ux, typed(settings))
}

export const reset = () => {
  if (wasFolded) document.documentElement.classList.remove(EXPANDED)
  wasFolded = false
}

/** The strip is drawn with the workspace, its figures come after it. */
export const painted = (ux: UxContext) => (form() ? tryOut(ux) : void showCounters(ux))

export const actions = {
  'x6-kpi-settings': { atOnce: true, do: ux => ux.open({ type: 'x6-kpi-settings' }) },
} satisfies Actions

export const dialogs = {
  'x6-kpi-settings': {
    title: 'Choose counters',
    popover: 'settings',
    draw: counterSettings,
    closing(ux) {
      reset()
      document.querySelector('.kpi-strip')?.classList.remove('kpi-previewing')
      void showCounters(ux)
    },
  },
} satisfies Dialogs

export const forms = {
  'x6-kpi-settings': {
    async send({ mutate, close }, values) {
      await mutate('kpi-settings', values)
      close()
    },
    draft: false,
    input: tryOut,
  },
} satisfies Forms
