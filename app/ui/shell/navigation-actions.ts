import type { Actions, View } from '../context.ts'
import * as compactNavigation from './compact-navigation.ts'
import type { Shell } from './shell.ts'

/** Getting about, and out. */
export const actions = {
  nav: {
    leaves: 'page',
    atOnce: true,
    do(shell, _id, { dataset: { view, tab } }) {
      const { page } = shell
      if (tab) page.settingTab = tab
      Object.assign(page, { searches: {}, docFilter: 'all', workflowFilter: 'all' })
      shell.closeAll()
      const fromDrawer = compactNavigation.close(false)
      shell.show(view as View)
      if (fromDrawer) document.querySelector<HTMLElement>('#workspaceMain')?.focus({ preventScroll: true })
    },
  },
  'context-popover-close': { atOnce: true, do: ({ closeContextPopover }) => closeContextPopover() },
  close: { leaves: 'dialog', atOnce: true, do: ({ close }) => close() },
  lock: { leaves: 'business', do: ({ call }) => call('session-lock') },
  'x-quit': ({ call }) => call('quit-request'),
} satisfies Actions<Shell>
