import type { View } from '../context.ts'
import type { Actions } from './action.ts'
import type { Shell } from './shell.ts'

/** Getting about, and out. */
export const navigationActions = (shell: Shell): Actions => {
  const { page } = shell
  /** In a small window the navigation is a drawer. */
  const drawer = (open?: boolean) => () => void document.documentElement.classList.toggle('nav117-open', open)
  return {
    'nav117-toggle': { atOnce: true, do: drawer() },
    'nav117-close': { atOnce: true, do: drawer(false) },
    nav: {
      leaves: 'page',
      atOnce: true,
      do(_id, { dataset: { view } }) {
        if (view === 'features' && page.view !== 'features') page.workspaceReturnView = page.view
        Object.assign(page, { search: '', entitySearch: '', docFilter: 'all', workflowFilter: 'all', workerReviewOnly: false })
        drawer(false)()
        shell.show(view as View)
      },
    },
    'context-popover-close': { atOnce: true, do: () => shell.closeContextPopover() },
    close: { leaves: 'dialog', atOnce: true, do: () => shell.close() },
    'setting-tab': {
      leaves: 'page',
      atOnce: true,
      do(_id, { dataset: { tab } }) {
        page.settingTab = tab ?? 'company'
        shell.render()
      },
    },
    lock: { leaves: 'page', do: () => shell.call('session-lock') },
    'x-quit': { do: () => shell.call('quit-request') },
  }
}
