import type { Rows } from './row.ts'

/** The course of quotations. */
export default {
  'Choose an issued quote.': {
    ru: 'Выберите выставленное предложение.',
    uk: 'Виберіть виставлену пропозицію.',
    pl: 'Wybierz wystawioną ofertę.',
    de: 'Wählen Sie ein ausgestelltes Angebot.',
    cy: 'Dewiswch ddyfynbris a gyhoeddwyd.',
  },
  'Duplicate an accepted/converted quote before changing the offer. The accepted version stays preserved.': {
    ru: 'Чтобы изменить принятое или уже превращённое в счёт предложение, сделайте его копию. Принятая версия сохранится.',
    uk: 'Щоб змінити прийняту пропозицію чи ту, з якої вже зроблено рахунок, зробіть її копію. Прийнята версія збережеться.',
    pl: 'Aby zmienić przyjętą ofertę lub taką, z której powstała już faktura, utwórz jej kopię. Przyjęta wersja zostaje zachowana.',
    de: 'Kopieren Sie ein angenommenes oder schon in eine Rechnung übernommenes Angebot, bevor Sie es ändern. Die angenommene Fassung bleibt erhalten.',
    cy: 'Copïwch ddyfynbris a dderbyniwyd neu a droswyd cyn newid y cynnig. Cedwir y fersiwn a dderbyniwyd.',
  },
  'The invoice made from this quote is in Deleted. Restore it or delete it permanently first.': {
    ru: 'Счёт, созданный из этого предложения, находится в разделе «Удалённые». Сначала восстановите его или удалите навсегда.',
    uk: 'Рахунок, створений із цієї пропозиції, лежить у розділі «Видалені». Спершу відновіть його або видаліть назавжди.',
    pl: 'Faktura utworzona z tej oferty jest w folderze „Usunięte”. Najpierw ją przywróć albo usuń na stałe.',
    de: 'Die Rechnung zu diesem Angebot liegt unter „Gelöscht“. Stellen Sie sie zuerst wieder her oder löschen Sie sie endgültig.',
    cy: 'Mae’r anfoneb a wnaed o’r dyfynbris hwn yn “Wedi’u dileu”. Adferwch hi neu ei dileu’n barhaol yn gyntaf.',
  },
  'This quote is already converted. Duplicate it for a new offer.': {
    ru: 'Из этого предложения уже сделан счёт. Для нового предложения сделайте копию.',
    uk: 'Із цієї пропозиції вже зроблено рахунок. Для нової пропозиції зробіть копію.',
    pl: 'Z tej oferty powstała już faktura. Aby złożyć nową ofertę, utwórz kopię.',
    de: 'Aus diesem Angebot wurde bereits eine Rechnung. Kopieren Sie es für ein neues Angebot.',
    cy: 'Mae’r dyfynbris hwn eisoes wedi’i drosi. Copïwch ef i wneud cynnig newydd.',
  },
  'Invalid quote conversion link.': {
    ru: 'Предложение и его счёт не соответствуют друг другу.',
    uk: 'Пропозиція та її рахунок не відповідають одне одному.',
    pl: 'Oferta i jej faktura nie pasują do siebie.',
    de: 'Angebot und zugehörige Rechnung passen nicht zusammen.',
    cy: 'Nid yw’r dyfynbris a’i anfoneb yn cyfateb.',
  },
  'Invalid quote lifecycle.': {
    ru: 'Ошибка в состоянии предложения.',
    uk: 'Помилка у стані пропозиції.',
    pl: 'Błąd w stanie oferty.',
    de: 'Fehlerhafter Stand eines Angebots.',
    cy: 'Statws dyfynbris annilys.',
  },
} as const satisfies Rows
