import { B, type Choice, choices, grid, select } from '../../../shared/builders.ts'
import { html, type Markup, nothing } from '../../../shared/markup.ts'
import type { Text } from '../../../shared/texts/index.ts'
import { presets } from '../work-presets.ts'
import { paint } from '../../common/paint.ts'
import { isMini, type Shell } from '../../shell/shell.ts'

const descriptions = (activity: string): readonly string[] =>
  Object.hasOwn(presets, activity) ? presets[activity as keyof typeof presets] : []

/** Usual descriptions to begin with, by trade. */
export function workLibrary(shell: Shell): Markup {
  const { T } = shell
  const activities = (Object.keys(presets) as (keyof typeof presets)[]).map((activity): Choice => [activity, T(activity satisfies Text)])
  return html`<div><small class="eyebrow">${T('WORK LIBRARY')}</small><h3>${T('Start with a useful description')}</h3></div>
    ${grid(
      select(T('Business activity'), 'activityPreset', [['', T('Choose an activity')], ...activities]),
      select(T('Type of work'), 'workPreset', [['', T('Your own description is always available')]], '', { wide: true }),
    )}
    <div class="row" id="workChips"></div>
    ${!isMini(shell) && html`<small>${T('Templates provide wording only. Set your own price and VAT. Saved services are managed in the Saved services section.')}</small>`}`
}

/** Offers the descriptions of a trade. */
export function offerWork({ T }: Shell, form: HTMLFormElement, activity: string) {
  const works = descriptions(activity)
  const first = T(works.length > 0 ? 'Choose work or write your own' : 'Your own description is always available')
  paint(form.querySelector('#workPreset'), html`${choices([['', first], ...works.map((work): Choice => [work, work])])}`)
  const chips = works.map(work => B('work-chip', work, { class: 'small', 'data-work-chip': work }))
  paint(form.querySelector('#workChips'), chips.length > 0 ? html`${chips}` : nothing)
}
