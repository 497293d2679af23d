import { type Markup, nothing } from '../../shared/markup.ts'
import type { Modal } from '../context.ts'
import * as adaptiveUI from '../shell/adaptive-ui.ts'
import { businessCreate } from './business-select.ts'
import { migration } from './locked-screen.ts'
import { editorBody } from './editor/form.ts'
import { paymentOptionForm } from './settings/payment-options.ts'
import { restoreForm } from './settings/security.ts'
import type { Shell } from './shell.ts'
import { clientForm } from './clients/form.ts'
import { serviceForm } from './clients/services.ts'
import { issueReview } from './documents/issue.ts'
import { adjustmentForm, paymentForm } from './documents/money.ts'
import { sentFlagForm } from './documents/sent-flag.ts'
import { documentView } from './documents/view.ts'

/** The shell's own dialogs, by type. */
const own: Readonly<Record<string, (shell: Shell, modal: Modal) => Markup>> = {
  client: clientForm,
  document: documentView,
  issue: issueReview,
  payment: paymentForm,
  service: serviceForm,
  'x-business-create': businessCreate,
  'x-editor-sections': shell => adaptiveUI.modal(shell.ux()),
  'x-migration': migration,
  editor: editorBody,
  restore: restoreForm,
  'x-manual-send': sentFlagForm,
  'x-payment-adjust': adjustmentForm,
  'x-payment-method': paymentOptionForm,
}

/** What stands in a dialog: the shell's own content, or that of the first screen that knows it. */
export function modalBody(shell: Shell, modal: Modal): Markup {
  if (Object.hasOwn(own, modal.type)) return own[modal.type]?.(shell, modal) ?? nothing
  for (const screen of shell.page.state ? shell.screens : []) {
    const body = screen.modal?.(shell.ux(), modal)
    if (body) return body
  }
  return nothing
}
