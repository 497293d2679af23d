import type { Actions, ScreenModule } from '../context.ts'

// Help, with its topics and their search.
export const actions = {
  help: {
    leaves: 'page',
    atOnce: true,
    do(ux) {
      if (!ux.exists('help')) return
      ux.navigate('help')
      document.querySelector<HTMLElement>('#help-topic-search')?.focus()
    },
  },
} satisfies Actions

export const keys = { F1: 'help' } satisfies ScreenModule['keys']
