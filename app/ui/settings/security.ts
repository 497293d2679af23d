import { actions, B, card, check, field, grid, notice, submit, topic } from '../../shared/builders.ts'
import { localInput } from '../../shared/business-date.ts'
import { type Content, html } from '../../shared/markup.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { Shell } from '../shell/shell.ts'

/** The login password, copies of the records, and the key that opens them when the password is lost. */
export const security = (shell: Shell) => [
  passwordAndBackups(shell),
  mayReplaceRecords(shell) && recoveryKey(shell),
  shell.allowed('backup.manage') && verifiedBackups(shell),
]

/** With an older copy, or with the key, anybody could make themselves the Owner. */
export const mayReplaceRecords = ({ allowed, page }: Shell) => allowed('backup.manage') && isAdmin(page.state)

/** Everybody who logs in has a password of their own. */
export function passwordForm({ T }: Shell, buttons: Content = submit(T('Change password'), { class: '' })) {
  const password = (label: string, name: string, autocomplete: string) =>
    field(label, name, { type: 'password', required: true, autocomplete })
  return html`<form data-form="password">
    ${grid(
      password(T('Current password'), 'oldPassword', 'current-password'),
      password(T('New password · 4+ characters'), 'newPassword', 'new-password'),
      password(T('Repeat new password'), 'confirm', 'new-password'),
    )}
    ${buttons}
  </form>`
}

function passwordAndBackups(shell: Shell) {
  const { T, page, allowed } = shell
  const google = page.state?.authMode === 'google'
  return card([
    google
      ? topic(T('Offline password'), T('Google sign-in needs no app password. Set or replace the optional offline password in Access.'))
      : topic(T('Change your password'), null, passwordForm(shell)),
    allowed('backup.manage') &&
      topic(
        T('Encrypted backups'),
        T('Backups require the password used when they were created.'),
        html`<div class="row">${B('backup', T('Save backup'))}${!google && mayReplaceRecords(shell) && B('restore', T('Restore backup'))}</div>`,
        html`<small>${T('Save the recovery key below. Exported PDFs and CSV files are not encrypted.')}</small>`,
      ),
  ])
}

const recoveryKey = ({ T, D }: Shell) =>
  card(
    topic(
      T('Recovery key'),
      T(
        'Save a unique recovery key for this installation. Never share it. After changing your password, export the new key. Losing both password and key makes the data unrecoverable.',
      ),
      B('x-recovery-export', T('Save / replace recovery key'), { class: 'primary' }),
      html`<small>${T('Installation serial')} · ${D().installationId}</small>`,
    ),
  )

function verifiedBackups({ T, D, page, inWords }: Shell) {
  const { backup, size, canMoveOriginals } = page.state?.storageSafety ?? {}
  const { verifiedAt, errors = [] } = backup ?? {}
  const line = (label: string, value: string) => html`<p><span class="muted">${label}:</span> ${value}</p>`
  return card(
    topic(
      T('Verified encrypted backups'),
      T('Daily: 7 · Weekly: 5 · Monthly: 12. Verified backups include business records and original files.'),
      html`<div class="stack tight">
        ${line(T('Backup verified'), verifiedAt ? localInput(verifiedAt).replace('T', ' ') : T('Not yet verified'))}
        ${line(T('Second location'), D().preferences.backupLocation || T('Not configured — a second drive protects against disk loss'))}
      </div>`,
      errors.length > 0 &&
        notice(
          errors.map(({ location, error }) => html`<div>${location && [location, ': ']}${inWords({ message: error })}</div>`),
          { warm: true },
        ),
      size?.warning && fullness(T, Math.floor((100 * size.bytes) / size.limit), canMoveOriginals),
      B('x-backup-location', T('Choose second backup location')),
    ),
  )
}

const fullness = (T: Shell['T'], percent: number, canMoveOriginals = false) =>
  canMoveOriginals
    ? notice(
        T(
          'Your records file is {percent}% full. Move your receipts and documents into a store of their own: they take no room in it then, and your old file is kept.',
          { percent },
        ),
        { warm: true, buttons: B('x-originals-move', T('Move receipts and documents')) },
      )
    : notice(
        T(
          'Your records file is {percent}% full. When it is full, you cannot save anything new. To make room, export attachments you no longer need, then remove them.',
          { percent },
        ),
        { warm: true },
      )

/** Replaces all records by those of a backup, so the way there has a warning and a tick. */
export const restoreForm = ({ T }: Shell) =>
  html`<form data-form="restore">
    ${notice(T('This replaces the current records. Save a backup first. The current app password stays the same.'), { warm: true })}
    ${field(T('Password used for the backup'), 'password', { type: 'password', required: true, autocomplete: 'off' })}
    ${check(T('I understand my current records will be replaced.'), '', { required: true })}
    ${actions(submit(T('Choose backup & restore')), B('close', T('Cancel')))}
  </form>`
