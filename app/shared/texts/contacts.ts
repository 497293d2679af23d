import type { Rows } from './row.ts'

/** Clients, saved services and unused workers. */
export default {
  'Client not found.': {
    ru: 'Клиент не найден.',
    uk: 'Клієнта не знайдено.',
    pl: 'Nie znaleziono klienta.',
    de: 'Kunde nicht gefunden.',
    cy: 'Heb ddod o hyd i’r cleient.',
  },
  'Confirm service deletion.': {
    ru: 'Подтвердите удаление услуги.',
    uk: 'Підтвердьте видалення послуги.',
    pl: 'Potwierdź usunięcie usługi.',
    de: 'Bestätigen Sie das Löschen der Leistung.',
    cy: 'Cadarnhewch eich bod am ddileu’r gwasanaeth.',
  },
  'Confirm the client or worker deletion.': {
    ru: 'Подтвердите удаление клиента или работника.',
    uk: 'Підтвердьте видалення клієнта або працівника.',
    pl: 'Potwierdź usunięcie klienta lub pracownika.',
    de: 'Bestätigen Sie das Löschen des Kunden oder Mitarbeiters.',
    cy: 'Cadarnhewch eich bod am ddileu’r cleient neu’r gweithiwr.',
  },
  'Record not found.': {
    ru: 'Запись не найдена.',
    uk: 'Запис не знайдено.',
    pl: 'Nie znaleziono tej pozycji.',
    de: 'Eintrag nicht gefunden.',
    cy: 'Heb ddod o hyd i’r cofnod.',
  },
  'Service not found.': {
    ru: 'Услуга не найдена.',
    uk: 'Послугу не знайдено.',
    pl: 'Nie znaleziono usługi.',
    de: 'Leistung nicht gefunden.',
    cy: 'Heb ddod o hyd i’r gwasanaeth.',
  },
  'This business invoice prefix is already used.': {
    ru: 'Этот префикс счетов уже занят другим клиентом.',
    uk: 'Цей префікс рахунків уже зайнятий іншим клієнтом.',
    pl: 'Ten prefiks faktur jest już używany.',
    de: 'Dieses Rechnungspräfix wird schon verwendet.',
    cy: 'Mae’r rhagddodiad anfonebau hwn eisoes yn cael ei ddefnyddio.',
  },
  'This record has financial history. Mark it inactive instead; its records must be kept.': {
    ru: 'С этой записью связана финансовая история. Сделайте запись неактивной: её данные нужно сохранить.',
    uk: 'Із цим записом пов’язана фінансова історія. Зробіть запис неактивним: його дані треба зберегти.',
    pl: 'Z tą pozycją wiąże się historia finansowa. Oznacz ją jako nieaktywną: jej dane muszą pozostać.',
    de: 'Zu diesem Eintrag gibt es Finanzdaten. Setzen Sie ihn auf inaktiv; seine Daten müssen erhalten bleiben.',
    cy: 'Mae gan y cofnod hwn hanes ariannol. Marciwch ef yn anweithredol yn lle hynny; rhaid cadw ei gofnodion.',
  },
  'Client deleted': {
    ru: 'клиент удалён',
    uk: 'клієнта видалено',
    pl: 'klient usunięty',
    de: 'Kunde gelöscht',
    cy: 'cleient wedi’i ddileu',
  },
} as const satisfies Rows
