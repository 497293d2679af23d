import type { Dialogs, Host } from '../host/host.ts'
import * as fileChooser from './file-chooser.ts'
import { options } from './native-dialog-locales.ts'
import * as styledDialog from './styled-dialog.ts'

/** Message boxes and file choosers for a host that has none of its own, drawn in its dialog windows. */
export function programDialogs({ window }: Pick<Host, 'window'>, language: () => string): Dialogs {
  const { message } = styledDialog.create({ window, language, translate: given => options(language(), given) })
  return { ...fileChooser.create({ window, language }), showMessageBox: message }
}
