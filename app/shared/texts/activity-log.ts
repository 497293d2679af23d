import type { Rows } from './row.ts'

export default {
  'Financial history verification failed. Restore a verified backup; records were not reset.': {
    ru: 'Проверка финансовой истории не удалась. Восстановите проверенную резервную копию; записи не сброшены.',
    uk: 'Перевірка фінансової історії не вдалася. Відновіть перевірену резервну копію; записи не скинуто.',
    pl: 'Weryfikacja historii finansowej nie powiodła się. Przywróć sprawdzoną kopię zapasową; zapisy nie zostały wyzerowane.',
    de: 'Die Prüfung des Finanzverlaufs ist fehlgeschlagen. Stellen Sie eine geprüfte Sicherung wieder her; Ihre Daten wurden nicht zurückgesetzt.',
    cy: 'Methodd y gwiriad ar yr hanes ariannol. Adferwch gopi wrth gefn sydd wedi’i wirio; ni chafodd y cofnodion eu hailosod.',
  },
  'History preparation anchor is missing.': {
    ru: 'В истории нет записи о подготовке USB-копии.',
    uk: 'В історії немає запису про підготовку USB-копії.',
    pl: 'W historii brakuje wpisu o przygotowaniu kopii podróżnej USB.',
    de: 'Im Verlauf fehlt der Eintrag über die Vorbereitung der USB-Reisekopie.',
    cy: 'Mae’r cofnod o baratoi’r copi teithio USB ar goll o’r hanes.',
  },
} as const satisfies Rows
