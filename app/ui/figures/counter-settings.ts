import { B, check, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Actions, Dialogs, Forms, UxContext } from '../context.ts'
import { chosen, LABELS, offered, presetField } from './counters.ts'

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

export const actions = {
  'x6-kpi-settings': { atOnce: true, do: ux => ux.open({ type: 'x6-kpi-settings' }) },
} satisfies Actions

export const dialogs = {
  'x6-kpi-settings': { title: 'Choose counters', draw: counterSettings },
} satisfies Dialogs

export const forms = {
  'x6-kpi-settings': {
    async send({ mutate, close }, values) {
      await mutate('kpi-settings', values)
      close()
    },
    draft: false,
  },
} satisfies Forms
