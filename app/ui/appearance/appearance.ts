import { actions as buttons, B, card, check, grid, M, pill, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Preferences } from '../../shared/records.ts'
import { FONT_SIZES } from '../../shared/records/preferences.ts'
import type { Actions, Field, Forms, FormValues, Pages, UxContext } from '../context.ts'
import { paint } from './look.ts'

export { paint, prepare, systemTheme, workspaceHeader } from './look.ts'

const OFFERED: readonly Preferences['theme'][] = ['light', 'dark', 'auto', 'blue']
const TICKS = ['headerPinned', 'reduceMotion', 'modeAccents'] as const

/** What the form starts from. Themes that are no longer offered show as the dark one. */
export const settings = (preferences: Preferences): Preferences => ({
  ...preferences,
  headerPinned: preferences.headerPinned !== false,
  theme: OFFERED.includes(preferences.theme) ? preferences.theme : 'dark',
  modeAccents: preferences.modeAccents !== false,
})

const chosen = (values: FormValues, stored: Preferences) =>
  ({
    ...stored,
    ...values,
    fontSize: Number(values['fontSize']),
    ...Object.fromEntries(TICKS.map(name => [name, name in values])),
  }) as Preferences

/** The preferences as the form would save them. */
export const fromForm = (form: HTMLFormElement, stored: Preferences): Preferences =>
  chosen(Object.fromEntries(new FormData(form)) as FormValues, stored)

function appearance({ D, T, head }: UxContext): Markup {
  const look = settings(D().preferences)
  return html`${head(T('Appearance'), T('Choose your workspace style'))}
    ${card(html`<form class="long" data-form="x7-appearance">
      <div class="beside">
        <div>
          ${grid(
            select(
              T('Visual style'),
              'visualStyle',
              [
                ['classic', T('Classic')],
                ['modern', T('Modern / Glass')],
              ],
              look.visualStyle ?? 'modern',
            ),
            select(
              T('Theme'),
              'theme',
              [
                ['light', T('Light')],
                ['dark', T('Dark')],
                ['auto', T('Auto')],
                ['blue', T('Blue')],
              ],
              look.theme,
            ),
            select(
              T('Text size'),
              'fontSize',
              FONT_SIZES.map(size => [size, `${size}px`]),
              look.fontSize,
            ),
            select(
              T('Font'),
              'font',
              [
                ['system', 'Segoe UI'],
                ['readable', 'Verdana'],
                ['serif', 'Georgia'],
              ],
              look.font,
            ),
            select(
              T('Density'),
              'density',
              [
                ['comfortable', T('Comfortable')],
                ['compact', T('Compact')],
              ],
              look.density ?? 'comfortable',
            ),
          )}
          ${check(T('Keep top bar visible while scrolling'), 'headerPinned', { checked: look.headerPinned })}
          ${check(T('Turn off animations'), 'reduceMotion', { checked: look.reduceMotion })}
          ${check(T('Colour-code workspace modes'), 'modeAccents', {
            checked: look.modeAccents,
            hint: T('Use different colours for Simple, Full and Custom. Features and access do not change.'),
          })}
          ${B('x6-kpi-settings', T('Choose counters'), { class: 'small' })}
        </div>
        <div>
          <div class="card sample" role="group" aria-label="${T('Live preview')}">
            <small>ZRN Pane · ${T('Live preview')}</small>
            <div class="row"><b>${T('Invoices')}</b>${pill('INV-00128', 'blue')}<b class="num push">${M(24000)}</b></div>
            <div class="row">${pill(T('Paid'), 'green')}${pill(T('Overdue'), 'amber')}${pill(T('Draft'))}</div>
          </div>
          <small>${T('Preview changes are not saved')}</small>
        </div>
      </div>
      ${buttons(submit(T('Save appearance')), B('x7-preview-reset', T('Cancel')), B('x7-reset', T('Reset appearance')))}
    </form>`)}`
}

/** Shows the stored look again, in the form too. */
function restore({ D }: UxContext) {
  const look = settings(D().preferences)
  paint(look)
  const form = document.querySelector<HTMLFormElement>(`[data-form="x7-appearance"]`)
  for (const field of (form?.elements ?? []) as Iterable<HTMLInputElement | HTMLSelectElement>) {
    const stored = look[field.name as keyof Preferences]
    if (field instanceof HTMLInputElement) field.checked = stored === true
    else if (typeof stored === 'string' || typeof stored === 'number') field.value = String(stored)
  }
}

/** Every choice shows at once; nothing is saved. */
const tryLook = ({ D }: UxContext, { form }: Field) => {
  if (form) paint(fromForm(form, D().preferences))
}

async function save({ D, T, mutate, notify }: UxContext, values: FormValues) {
  await mutate('appearance', chosen(values, D().preferences))
  notify(T('Preferences saved'))
}

async function reset(ux: UxContext) {
  await ux.mutate('appearance', {
    ...ux.D().preferences,
    visualStyle: 'modern',
    theme: 'dark',
    font: 'system',
    fontSize: 16,
    density: 'comfortable',
    reduceMotion: false,
    modeAccents: true,
  })
  restore(ux)
}

export const pages = {
  appearance: { label: 'Appearance', short: 'Style', right: 'settings.manage', draw: appearance },
} satisfies Pages

export const actions = {
  'x7-preview-reset': { atOnce: true, do: restore },
  'x7-reset': reset,
} satisfies Actions

export const forms = {
  'x7-appearance': { send: save, change: tryLook },
} satisfies Forms
