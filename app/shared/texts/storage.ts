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
  'Your change was saved, but it cannot be shown. Lock and open the business again before you go on.': {
    ru: 'Изменение сохранено, но показать его не удалось. Прежде чем продолжить, заблокируйте бизнес и откройте его снова.',
    uk: 'Зміну збережено, але показати її не вдалося. Перш ніж продовжити, заблокуйте бізнес і відкрийте його знову.',
    pl: 'Zmiana została zapisana, ale nie można jej pokazać. Zanim przejdziesz dalej, zablokuj firmę i otwórz ją ponownie.',
    de: 'Ihre Änderung wurde gespeichert, lässt sich aber nicht anzeigen. Sperren und öffnen Sie das Unternehmen neu, bevor Sie weitermachen.',
    cy: 'Cadwyd eich newid, ond ni ellir ei ddangos. Clowch y busnes a’i agor eto cyn mynd ymlaen.',
  },
} as const satisfies Rows
