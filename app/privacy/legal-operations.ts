import type { Main } from '../contract.ts'
import { fields } from '../records/helpers.ts'
import type { Metadata } from '../shared/installation.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { accept, bundle } from './legal.ts'

/** `change` saves the settings, or at least keeps them while the program runs where they need somebody's review. */
export const legalHandlers = (main: Main, change: (work: (metadata: Metadata) => void) => void) =>
  ({
    'legal-texts': bundle,

    'legal-accept'(input) {
      main.requireOpen()
      change(metadata => accept(metadata, fields(input), main.user))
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
