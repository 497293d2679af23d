import { now, timezone } from '../../shared/business-date.ts'
import * as compactNavigation from './compact-navigation.ts'
import * as stableView from './stable-view.ts'
import * as look from '../appearance/appearance.ts'
import * as mini from '../mini/workspace.ts'
import { forgetIssued } from '../documents/completing.ts'
import { dates } from '../../shared/dates.ts'
import { workspace as draw, workspaceIdentity } from './frame.ts'
import { allowedView } from './navigation.ts'
import { isMini, type Shell, type Workspace } from './shell.ts'
import { rememberStartupTheme } from './start-up.ts'

/**
 * What was typed on the page outlives a repaint. A form that was just sent begins anew, unless somebody typed on in it meanwhile or it
 * holds only choices, such as a filter.
 */
const typed = ({ page: { activeSubmitForm, sent }, formDrafts, registry }: Shell) =>
  formDrafts
    .capture(document.querySelector('#workspaceMain'))
    .filter(({ name, form }) => form !== activeSubmitForm || sent?.typedOn || registry.form(name)?.entry.draft === false)

/** The window's own title bar says what the program runs on, where that isn't the real thing. */
function nameSandbox({ boot }: Shell['page']) {
  const title = document.querySelector('#windowChrome')
  if (!title || !boot?.qaEnvironment) return
  title.textContent = boot.localQA ? 'ZRN Pane — LOCAL SANDBOX TEST' : 'ZRN Pane — STAGING SANDBOX TEST'
}

export function workspace(shell: Shell): Workspace {
  const { page } = shell
  let clock: ReturnType<typeof dates> | undefined
  let clockLanguage = ''

  return {
    render() {
      nameSandbox(page)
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
      forgetIssued(shell)
      if (page.settingTab === 'storage') page.settingTab = 'company'

      const identity = workspaceIdentity(shell)
      const { label } = shell.registry.page(page.view)?.entry ?? {}
      if (isMini(shell)) {
        document.title = 'ZRN Pane MINI'
        stableView.mount(mini.workspace(shell), { identity, view: page.view })
        compactNavigation.sync()
        return
      }
      document.title = label ? `${shell.T(label)} — ZRN Pane` : 'ZRN Pane'
      const drafts = identity === page.draftIdentity ? typed(shell) : []
      const scrolled = document.querySelector('.navgroup')?.scrollTop ?? 0
      const { contentChanged } = stableView.mount(draw(shell), { identity, view: page.view })
      compactNavigation.sync()
      const main = document.querySelector('#workspaceMain')
      if (contentChanged) shell.formDrafts.restore(main, drafts)
      shell.formDrafts.register(main)
      const tried = shell.formDrafts.capture(main).find(({ name }) => name === 'x7-appearance')
      if (tried) look.paint(look.fromForm(tried.form, preferences))
      if (contentChanged) for (const { module, context } of shell.registry.screens) module.mount?.(context())
      for (const { module, context } of shell.registry.screens) module.painted?.(context())
      page.draftIdentity = identity
      document.querySelector('.navgroup')?.scrollTo({ top: scrolled, behavior: 'instant' })
      shell.listsDrawn()
      shell.updateClock()
      shell.positionContextPopover()
    },

    show(view) {
      shell.formDrafts.drop(document.querySelector('#workspaceMain'))
      const isNew = view !== page.view
      if (isNew) page.viewBefore = page.view
      page.view = view
      // It explains the page before.
      if (page.contextPopover?.isHelp) shell.closeContextPopover({ restore: false })
      shell.render()
      scrollTo({ top: 0, left: 0, behavior: 'instant' })
      // A new page is read from its beginning, wherever the way to it began; on the same one, what led here may have gone.
      if (isNew || document.activeElement === document.body)
        document.querySelector<HTMLElement>('#workspaceMain')?.focus({ preventScroll: true })
    },

    updateClock() {
      const place = document.querySelector('#liveClock')
      if (!place) return
      if (clockLanguage !== page.lang) {
        clockLanguage = page.lang
        clock = dates(page.lang, { timeZone: timezone, dateStyle: 'medium', timeStyle: 'medium' })
      }
      place.textContent = clock?.format(now()) ?? ''
    },
  }
}
