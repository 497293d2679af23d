import { now, timezone } from '../../shared/business-date.ts'
import * as compactNavigation from './compact-navigation.ts'
import * as stableView from './stable-view.ts'
import * as look from '../appearance/appearance.ts'
import type { View } from '../context.ts'
import { workspace as draw, workspaceIdentity } from './frame.ts'
import { allowedView } from './navigation.ts'
import type { Shell, Workspace } from './shell.ts'
import { rememberStartupTheme } from './start-up.ts'

/** Where forms stay open for long, and one is saved while another is half filled in. */
const SETTINGS: ReadonlySet<View> = new Set(['settings', 'features', 'appearance', 'google-account'])
const CHOSEN_PERIOD = 'x-batch-custom'

/** What was typed and must survive the repaint. A form that was just sent begins anew. */
function draftsToKeep({ page: { activeSubmitForm, besideForms, view }, formDrafts }: Shell, preserveDrafts: boolean) {
  const others = preserveDrafts || besideForms || (activeSubmitForm !== null && SETTINGS.has(view))
  return formDrafts
    .capture(document.querySelector('#workspaceMain'), CHOSEN_PERIOD)
    .filter(({ name, form }) => name === CHOSEN_PERIOD || (others && form !== activeSubmitForm))
}

export function workspace(shell: Shell): Workspace {
  const { page } = shell
  let clock: Intl.DateTimeFormat | undefined
  let clockLanguage = ''

  return {
    render({ preserveDrafts = false } = {}) {
      if (!page.state) {
        compactNavigation.close(false)
        shell.login()
        return
      }
      page.lang = page.boot?.locale ?? 'en'
      document.documentElement.lang = page.lang
      const { preferences } = shell.D()
      rememberStartupTheme(preferences.theme)
      look.prepare(preferences)
      page.view = allowedView(shell)
      if (page.settingTab === 'storage') page.settingTab = 'company'

      const identity = workspaceIdentity(shell)
      const drafts = identity === page.draftIdentity ? draftsToKeep(shell, preserveDrafts) : []
      const scrolled = document.querySelector('.navgroup')?.scrollTop ?? 0
      const { contentChanged } = stableView.mount(draw(shell), { identity, view: page.view })
      compactNavigation.sync()
      const main = document.querySelector('#workspaceMain')
      if (contentChanged) shell.formDrafts.restore(main, drafts)
      shell.formDrafts.register(main)
      const tried = shell.formDrafts.capture(main).find(({ name }) => name === 'x7-appearance')
      if (tried) look.paint(look.fromForm(tried.form, preferences))
      if (contentChanged) for (const { module, context } of shell.registry.screens) module.mount?.(context())
      page.draftIdentity = identity
      document.querySelector('.navgroup')?.scrollTo({ top: scrolled, behavior: 'instant' })
      shell.listsDrawn()
      shell.updateClock()
      shell.positionContextPopover()
      void shell.paintCounters()
    },

    show(view) {
      if (view !== page.view) page.viewBefore = page.view
      page.view = view
      shell.render()
      scrollTo({ top: 0, left: 0, behavior: 'instant' })
    },

    updateClock() {
      const place = document.querySelector('#liveClock')
      if (!place) return
      if (clockLanguage !== page.lang) {
        clockLanguage = page.lang
        const locale = page.lang === 'en' ? 'en-GB' : page.lang
        // Not every browser knows Welsh dates; without a second choice it would write American ones.
        clock = new Intl.DateTimeFormat([locale, 'en-GB'], { timeZone: timezone, dateStyle: 'medium', timeStyle: 'medium' })
      }
      place.textContent = clock?.format(now()) ?? ''
    },
  }
}
