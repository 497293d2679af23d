import type { Rows } from './row.ts'

/** Storage that is missing or damaged, its copies, and recovering from them. */
export default {
  'Invalid storage identity.': {
    ru: 'Метка хранилища повреждена.',
    uk: 'Мітку сховища пошкоджено.',
    pl: 'Znacznik sejfu jest nieprawidłowy.',
    de: 'Die Kennung des Tresors ist ungültig.',
    cy: 'Mae marc adnabod y gromgell yn annilys.',
  },
  'Current encrypted file is missing. Recover from a verified backup; do not create empty storage.': {
    ru: 'Зашифрованный файл с записями отсутствует. Восстановите его из проверенной резервной копии; не создавайте пустое хранилище.',
    uk: 'Зашифрований файл із записами відсутній. Відновіть його з перевіреної резервної копії; не створюйте порожнє сховище.',
    pl: 'Brakuje zaszyfrowanego pliku z zapisami. Odzyskaj go ze sprawdzonej kopii zapasowej; nie twórz pustego sejfu.',
    de: 'Die verschlüsselte Datei mit Ihren Daten fehlt. Stellen Sie sie aus einer geprüften Sicherung wieder her; legen Sie keinen leeren Tresor an.',
    cy: 'Mae’r ffeil bresennol wedi’i hamgryptio ar goll. Adferwch hi o gopi wrth gefn sydd wedi’i wirio; peidiwch â chreu cromgell wag.',
  },
} as const satisfies Rows
