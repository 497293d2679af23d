import { actions, B, card, check, grid, M, pill, select, submit as sendButton } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Preferences } from '../../shared/records.ts'
import { FONT_SIZES } from '../../shared/records/preferences.ts'
import type { FormValues, UxContext } from '../context.ts'
import { paint } from './look.ts'

export { paint, prepare, systemTheme, workspaceHeader } from './look.ts'

const FORM = 'x7-appearance'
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

export function appearance({ D, T, head }: UxContext): Markup {
  const look = settings(D().preferences)
  return html`${head(T('Appearance'), T('Choose your workspace style'))}
    ${card(html`<form class="long" data-form="${FORM}">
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
      ${actions(sendButton(T('Save appearance')), B('x7-preview-reset', T('Cancel')), B('x7-reset', T('Reset appearance')))}
    </form>`)}`
}

/** Shows the stored look again, in the form too. */
function restore({ D }: UxContext) {
  const look = settings(D().preferences)
  paint(look)
  const form = document.querySelector<HTMLFormElement>(`[data-form="${FORM}"]`)
  for (const field of (form?.elements ?? []) as Iterable<HTMLInputElement | HTMLSelectElement>) {
    const stored = look[field.name as keyof Preferences]
    if (field instanceof HTMLInputElement) field.checked = stored === true
    else if (typeof stored === 'string' || typeof stored === 'number') field.value = String(stored)
  }
}

export async function action(name: string, _id: string | undefined, ux: UxContext): Promise<boolean> {
  if (name !== 'x7-preview-reset' && name !== 'x7-reset') return false
  if (name === 'x7-reset') {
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
  }
  restore(ux)
  return true
}

export async function submit(name: string, values: FormValues, { D, T, mutate, notify }: UxContext): Promise<boolean> {
  if (name !== FORM) return false
  await mutate('appearance', chosen(values, D().preferences))
  notify(T('Preferences saved'))
  return true
}

/** Every choice shows at once; nothing is saved. */
export function change({ target }: Event, { D }: UxContext): boolean {
  const { form } = target as HTMLSelectElement
  if (form?.dataset['form'] !== FORM) return false
  paint(fromForm(form, D().preferences))
  return true
}
