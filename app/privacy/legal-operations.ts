import type { Main } from '../contract.ts'
import { fields } from '../records/helpers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { accept, bundle } from './legal.ts'

/** `save` keeps an acceptance at least while the program runs, even if the settings can't be saved. */
export const legalHandlers = (main: Main, save: () => void) =>
  ({
    'legal-texts': bundle,

    'legal-accept'(input) {
      main.requireOpen()
      accept(main.metadata, fields(input), main.user)
      save()
      return main.publicState()
    },

    async 'legal-dialog'(): Promise<true> {
      main.requireOpen()
      await main.ask({
        type: 'info',
        title: 'ZRN Pane license and privacy',
        message: 'Product terms',
        detail: bundle()
          .documents.map(({ text }) => text)
          .join('\n'),
        buttons: ['Close'],
      })
      return true
    },
  }) satisfies Partial<Handlers>
