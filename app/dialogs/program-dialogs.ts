import type { Dialogs, Host } from '../host/host.ts'
import * as fileChooser from './file-chooser.ts'
import * as texts from './native-dialog-locales.ts'
import * as styledDialog from './styled-dialog.ts'

/** Message boxes and file choosers in the user's language, for a host that has none of its own. */
export function programDialogs({ window }: Pick<Host, 'window'>, language: () => string): Dialogs {
  const { message } = styledDialog.create({ window, language, translate: options => texts.options(language(), options) })
  const dialogs = { ...fileChooser.create({ window, language }), showMessageBox: message }
  texts.install(dialogs, language)
  return dialogs
}
