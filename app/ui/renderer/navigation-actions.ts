import type { View } from '../context.ts'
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
        Object.assign(page, {
          view: view as View,
          search: '',
          entitySearch: '',
          docFilter: 'all',
          workflowFilter: 'all',
          workerReviewOnly: false,
        })
        shell.render()
        scrollTo({ top: 0, left: 0, behavior: 'instant' })
      },
    },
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
