import type { Join } from '../contract.ts'
import { search } from './search.ts'

export const join: Join = main => ({
  'workflow-search'(text) {
    main.requireOpen()
    return search(main.records, main.user, text)
  },
})
