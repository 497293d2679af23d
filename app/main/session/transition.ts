import type { Main } from '../../contract.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { ProcessState } from '../process.ts'

/** A business is archived or reopened, or goes on under another legal form. */
export const transitionHandlers = (_main: Main, _state: ProcessState): Partial<Handlers> => ({})
