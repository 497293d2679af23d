import type { View } from '../context.ts'
import * as compactNavigation from '../shell/compact117.ts'
import type { Actions } from './action.ts'
import type { Shell } from './shell.ts'

/** Getting about, and out. */
export const navigationActions = (shell: Shell): Actions => {
  const { page } = shell
  return {
    nav: {
      leaves: 'page',
      atOnce: true,
      do(_id, { dataset: { view } }) {
        if (view === 'features' && page.view !== 'features') page.workspaceReturnView = page.view
        Object.assign(page, { search: '', entitySearch: '', docFilter: 'all', workflowFilter: 'all', workerReviewOnly: false })
        const fromDrawer = compactNavigation.close(false)
        shell.show(view as View)
        if (fromDrawer) document.querySelector<HTMLElement>('#workspaceMain')?.focus({ preventScroll: true })
      },
    },
    'context-popover-close': { atOnce: true, do: () => shell.closeContextPopover() },
    close: { leaves: 'dialog', atOnce: true, do: () => shell.leaveDialog() },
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
