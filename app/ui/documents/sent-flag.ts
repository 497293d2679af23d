import { actions, area, B, check, notice, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Modal } from '../context.ts'
import type { Shell } from '../shell/shell.ts'

/** How a document can go out that this program didn't send. */
const WAYS = {
  email: 'Email outside the app',
  message: 'Messenger / message',
  post: 'Post / letter',
  'in-person': 'In person',
  other: 'Other',
} as const satisfies Record<string, Text>

/** Notes that a document went to the client by other means, or takes that back. */
export function sentFlagForm({ T, D }: Shell, { id, operation }: Modal): Markup {
  const document = D().documents.find(document => document.id === id)
  if (!document?.issued || document.archived) {
    return html`<p>${T('This document is no longer available for a manual status change.')}</p>`
  }
  const undo = operation === 'undo'
  return html`<form data-form="x-manual-send">
    <strong>${document.number}</strong>
    ${notice(
      T(
        undo
          ? 'This only removes the manual sent flag. Real emails and payment records are not changed.'
          : 'Use this only after you have actually sent the document outside ZRN Pane. No email will be sent by this action.',
      ),
    )}
    ${
      !undo &&
      select(
        T('How did you send it?'),
        'method',
        Object.entries(WAYS).map(([way, label]) => [way, T(label)]),
        'email',
      )
    }
    ${area(T(undo ? 'Reason for removing the manual sent flag' : 'Optional note'), 'reason', { required: undo, maxlength: 800 })}
    ${check(
      T(undo ? 'I confirm the sent flag should be removed.' : 'I confirm that the document was already sent outside the app.'),
      'confirm',
      {
        required: true,
      },
    )}
    ${actions(submit(T(undo ? 'Remove sent flag' : 'Mark as sent manually')), B('open-document', T('Cancel'), { id: document.id }))}
  </form>`
}
