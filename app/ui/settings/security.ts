import { actions, B, card, check, field, grid, notice, submit, topic } from '../../shared/builders.ts'
import { type Content, html } from '../../shared/markup.ts'
import { ONLY_IN_OFFICE } from '../../shared/travel.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { Shell } from '../shell/shell.ts'

/** The login password, copies of the records, and the key that opens them when the password is lost. */
export const security = (shell: Shell) => [
  passwordAndBackups(shell),
  mayReplaceRecords(shell) && recoveryKey(shell),
  shell.allowed('backup.manage') && verifiedBackups(shell),
]

const isOnTrip = ({ page }: Shell) => page.state?.workspace.travel === true

/** With an older copy, or with the key, anybody could make themselves the Owner. On a trip neither can be had. */
export const mayReplaceRecords = (shell: Shell) => shell.allowed('backup.manage') && isAdmin(shell.page.state) && !isOnTrip(shell)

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
      : topic(T('Change your password'), null, isOnTrip(shell) ? html`<p>${T(ONLY_IN_OFFICE)}</p>` : passwordForm(shell)),
    allowed('backup.manage') &&
      topic(
        T('Encrypted backups'),
        T('Backups require the password used when they were created.'),
        html`<div class="row">${B('backup', T('Save backup'))}${!google && mayReplaceRecords(shell) && B('restore', T('Restore backup'))}</div>`,
        mayReplaceRecords(shell) &&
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
      html`<small>${T('Save a backup afterwards: a new key does not open earlier ones.')}</small>`,
      html`<small>${T('Installation serial')} · ${D().installationId}</small>`,
    ),
  )

function verifiedBackups({ T, dayAndTime, D, page, inWords }: Shell) {
  const { backup, size, canMoveOriginals } = page.state?.storageSafety ?? {}
  const { verifiedAt, errors = [] } = backup ?? {}
  const line = (label: string, value: string) => html`<p><span class="muted">${label}:</span> ${value}</p>`
  return card(
    topic(
      T('Verified encrypted backups'),
      T('Daily: 7 · Weekly: 5 · Monthly: 12. Verified backups include business records and original files.'),
      html`<div class="stack tight">
        ${line(T('Backup verified'), verifiedAt ? dayAndTime(verifiedAt) : T('Not yet verified'))}
        ${line(T('Second location'), D().preferences.backupLocation || T('Not configured — a second drive protects against disk loss'))}
      </div>`,
      errors.length > 0 &&
        notice(
          errors.map(({ location, error }) => html`<div>${location && [location, ': ']}${inWords({ message: error })}</div>`),
          { warm: true },
        ),
      size?.warning && (size.isCloud ? cloudFullness : fullness)(T, Math.floor((100 * size.bytes) / size.limit), canMoveOriginals),
      B('x-backup-location', T('Choose second backup location')),
    ),
  )
}

const cloudFullness = (T: Shell['T'], percent: number) =>
  notice(
    T(
      'This company fills {percent}% of its room in the cloud. When that is full, changes stay on this computer and no invoices can be issued.',
      {
        percent,
      },
    ),
    { warm: true },
  )

const fullness = (T: Shell['T'], percent: number, canMoveOriginals = false) =>
  canMoveOriginals
    ? notice(
        T('Your records file is {percent}% full. To make room, move your receipts and documents out of it. We keep the old file.', {
          percent,
        }),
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
    <small>${T('The recovery key that belongs to the backup opens it too.')}</small>
    ${check(T('I understand my current records will be replaced.'), '', { required: true })}
    ${actions(submit(T('Choose backup & restore')), B('close', T('Cancel')))}
  </form>`
