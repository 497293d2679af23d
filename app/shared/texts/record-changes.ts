import type { Rows } from './row.ts'

/** What any change of the records may answer. */
export default {
  'Another save is running.': {
    ru: 'Уже идёт другое сохранение.',
    uk: 'Уже триває інше збереження.',
    pl: 'Trwa już inny zapis.',
    de: 'Es wird gerade etwas anderes gespeichert.',
    cy: 'Mae rhywbeth arall yn cael ei gadw.',
  },
  'Choose a document to review.': {
    ru: 'Выберите документ для проверки.',
    uk: 'Виберіть документ для перевірки.',
    pl: 'Wybierz dokument do sprawdzenia.',
    de: 'Wählen Sie ein Dokument zum Prüfen.',
    cy: 'Dewiswch ddogfen i’w hadolygu.',
  },
  'Confirm the optional warning preference.': {
    ru: 'Подтвердите, что необязательные предупреждения больше не нужны.',
    uk: 'Підтвердьте, що необов’язкові попередження більше не потрібні.',
    pl: 'Potwierdź, że nie chcesz już widzieć nieobowiązkowych ostrzeżeń.',
    de: 'Bestätigen Sie, dass Sie optionale Hinweise nicht mehr sehen möchten.',
    cy: 'Cadarnhewch eich dewis ynghylch rhybuddion dewisol.',
  },
  'Permission denied: workers.manage is required to change rows linked to private worker hours.': {
    ru: 'Нет доступа: чтобы менять позиции, к которым привязаны внутренние часы работников, нужно право «Изменять работников, часы и оплату».',
    uk: 'Немає доступу: щоб змінювати позиції, до яких прив’язані внутрішні години працівників, потрібне право «Змінювати працівників, години й оплату».',
    pl: 'Brak dostępu: aby zmieniać pozycje powiązane z wewnętrznymi godzinami pracowników, potrzebujesz uprawnienia „Zmienianie pracowników, godzin i wypłat”.',
    de: 'Kein Zugriff: Um Positionen mit internen Arbeitsstunden zu ändern, brauchen Sie die Berechtigung „Mitarbeiter, Stunden und Lohn ändern“.',
    cy: 'Dim hawl: i newid llinellau sy’n gysylltiedig ag oriau preifat gweithwyr, mae angen yr hawl “Newid gweithwyr, oriau a thâl”.',
  },
  'Unknown action.': {
    ru: 'Неизвестное действие.',
    uk: 'Невідома дія.',
    pl: 'Nieznana czynność.',
    de: 'Unbekannte Aktion.',
    cy: 'Gweithred anhysbys.',
  },
} as const satisfies Rows
