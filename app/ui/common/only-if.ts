import type { ButtonOptions } from '../../shared/builders.ts'
import type { Translate } from '../../shared/texts/index.ts'

/** For a button that everybody sees: who may not press it learns whom to ask. */
export const onlyIf = (may: boolean, T: Translate): Pick<ButtonOptions, 'disabled' | 'title'> =>
  may ? {} : { disabled: true, title: T('Ask the Owner or Admin to do this.') }
