import type { Rows } from './row.ts'

/** Opening sealed records, and the recovery key. */
export default {
  'Invalid encrypted file. Recovery is required; records were not reset.': {
    ru: 'Зашифрованный файл повреждён. Нужно восстановление; записи не сброшены.',
    uk: 'Зашифрований файл пошкоджено. Потрібне відновлення; записи не скинуто.',
    pl: 'Zaszyfrowany plik jest uszkodzony. Potrzebne jest odzyskiwanie; danych nie skasowano.',
    de: 'Die verschlüsselte Datei ist ungültig. Eine Wiederherstellung ist nötig; die Daten wurden nicht zurückgesetzt.',
    cy: 'Mae’r ffeil wedi’i hamgryptio yn annilys. Mae angen adfer; ni ailosodwyd y cofnodion.',
  },
  'Invalid local credential directory.': {
    ru: 'Список данных для входа повреждён.',
    uk: 'Список даних для входу пошкоджено.',
    pl: 'Lista danych logowania jest nieprawidłowa.',
    de: 'Die Liste der Anmeldedaten ist ungültig.',
    cy: 'Mae’r rhestr o fanylion mewngofnodi yn annilys.',
  },
  'Invalid local credential slot.': {
    ru: 'Данные для входа повреждены.',
    uk: 'Дані для входу пошкоджено.',
    pl: 'Dane logowania są nieprawidłowe.',
    de: 'Die Anmeldedaten sind ungültig.',
    cy: 'Mae’r manylion mewngofnodi’n annilys.',
  },
  'Invalid compact encrypted records. Restore a verified backup.': {
    ru: 'Зашифрованные записи повреждены. Восстановите проверенную резервную копию.',
    uk: 'Зашифровані записи пошкоджено. Відновіть перевірену резервну копію.',
    pl: 'Zaszyfrowane dane są nieprawidłowe. Przywróć sprawdzoną kopię zapasową.',
    de: 'Die verschlüsselten Daten sind ungültig. Stellen Sie eine geprüfte Sicherung wieder her.',
    cy: 'Mae’r cofnodion wedi’u hamgryptio yn annilys. Adferwch gopi wrth gefn sydd wedi’i wirio.',
  },
  'Compact asset verification failed.': {
    ru: 'Вложение в записях не прошло проверку.',
    uk: 'Вкладення в записах не пройшло перевірку.',
    pl: 'Załącznik w danych nie przeszedł weryfikacji.',
    de: 'Ein Anhang in den Daten hat die Prüfung nicht bestanden.',
    cy: 'Methwyd â gwirio atodiad yn y cofnodion.',
  },
  'Invalid compact asset reference.': {
    ru: 'Ссылка на вложение в записях повреждена.',
    uk: 'Посилання на вкладення в записах пошкоджено.',
    pl: 'Odwołanie do załącznika w danych jest nieprawidłowe.',
    de: 'Ein Verweis auf einen Anhang in den Daten ist ungültig.',
    cy: 'Mae cyfeiriad at atodiad yn y cofnodion yn annilys.',
  },
  'Enter a valid FernLight recovery key.': {
    ru: 'Введите правильный ключ восстановления.',
    uk: 'Введіть правильний ключ відновлення.',
    pl: 'Wpisz poprawny klucz odzyskiwania.',
    de: 'Geben Sie einen gültigen Wiederherstellungsschlüssel ein.',
    cy: 'Rhowch allwedd adfer ddilys.',
  },
  'This storage has no recovery key.': {
    ru: 'У этого хранилища нет ключа восстановления.',
    uk: 'У цього сховища немає ключа відновлення.',
    pl: 'Ten sejf nie ma klucza odzyskiwania.',
    de: 'Dieser Tresor hat keinen Wiederherstellungsschlüssel.',
    cy: 'Nid oes gan y storfa hon allwedd adfer.',
  },
} as const satisfies Rows
