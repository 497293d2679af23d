import type { Rows } from './row.ts'

/** Deleted documents and how long they are kept. */
export default {
  'Deleted & cleanup': {
    ru: 'Удалённые и очистка',
    uk: 'Видалені та очищення',
    pl: 'Usunięte i porządkowanie',
    de: 'Gelöschtes und Aufräumen',
    cy: 'Dileu a thacluso',
  },
  'Deleted documents': {
    ru: 'Удалённые документы',
    uk: 'Видалені документи',
    pl: 'Usunięte dokumenty',
    de: 'Gelöschte Dokumente',
    cy: 'Dogfennau wedi’u dileu',
  },
  'Deleted drafts are excluded from active totals and sending. Restore any previously deleted issued invoice to keep its original record; it is never automatically purged.':
    {
      ru: 'Удалённые черновики не входят в итоги и не отправляются. Ранее удалённый выставленный счёт восстановите, чтобы сохранить исходную запись; автоматически он никогда не стирается.',
      uk: 'Видалені чернетки не входять до підсумків і не надсилаються. Раніше видалений виставлений рахунок відновіть, щоб зберегти початковий запис; автоматично він ніколи не стирається.',
      pl: 'Usunięte wersje robocze nie wliczają się do sum i nie są wysyłane. Usuniętą wcześniej wystawioną fakturę przywróć, aby zachować ją w pierwotnej postaci; nigdy nie jest kasowana automatycznie.',
      de: 'Gelöschte Entwürfe zählen nicht zu den Summen und werden nicht gesendet. Stellen Sie eine früher gelöschte ausgestellte Rechnung wieder her, um den ursprünglichen Beleg zu behalten; sie wird nie automatisch entfernt.',
      cy: 'Ni chynhwysir drafftiau wedi’u dileu yn y cyfansymiau nac wrth anfon. Adferwch unrhyw anfoneb a gyhoeddwyd ac a ddilëwyd yn flaenorol i gadw ei chofnod gwreiddiol; ni chaiff byth ei dileu’n awtomatig.',
    },
  'Automatically clean deleted drafts after 30 days': {
    ru: 'Автоматически стирать удалённые черновики через 30 дней',
    uk: 'Автоматично стирати видалені чернетки через 30 днів',
    pl: 'Automatycznie kasuj usunięte wersje robocze po 30 dniach',
    de: 'Gelöschte Entwürfe nach 30 Tagen automatisch entfernen',
    cy: 'Clirio drafftiau wedi’u dileu yn awtomatig ar ôl 30 diwrnod',
  },
  'Off: permanently delete drafts only when you choose. On: draft cleanup runs while this business is unlocked with deletion permission.': {
    ru: 'Выключено: черновики стираются навсегда, только когда вы решите. Включено: очистка идёт, пока этот бизнес открыт пользователем с правом удаления.',
    uk: 'Вимкнено: чернетки стираються назавжди, лише коли ви вирішите. Увімкнено: очищення триває, поки цей бізнес відкрито користувачем із правом видалення.',
    pl: 'Wyłączone: wersje robocze są kasowane trwale tylko na twoje polecenie. Włączone: porządkowanie działa, gdy firma jest odblokowana przez osobę z prawem usuwania.',
    de: 'Aus: Entwürfe werden nur endgültig gelöscht, wenn Sie es wählen. Ein: Aufgeräumt wird, solange dieses Unternehmen mit Löschberechtigung entsperrt ist.',
    cy: 'I ffwrdd: dim ond pan ddewiswch chi y caiff drafftiau eu dileu’n barhaol. Ymlaen: caiff drafftiau eu tacluso pan fydd y busnes wedi’i ddatgloi gan rywun sydd â’r hawl i ddileu.',
  },
  'Turning this on gives existing deleted drafts a fresh 30 days. Issued invoices are never automatically purged. Saving this setting removes nothing.':
    {
      ru: 'При включении 30 дней для уже удалённых черновиков отсчитываются заново. Выставленные счета автоматически не стираются никогда. Само сохранение настройки ничего не удаляет.',
      uk: 'Після ввімкнення 30 днів для вже видалених чернеток відлічуються заново. Виставлені рахунки автоматично не стираються ніколи. Саме збереження налаштування нічого не видаляє.',
      pl: 'Po włączeniu 30 dni dla już usuniętych wersji roboczych liczy się od nowa. Wystawione faktury nigdy nie są kasowane automatycznie. Zapisanie tego ustawienia niczego nie usuwa.',
      de: 'Beim Einschalten beginnen die 30 Tage für bereits gelöschte Entwürfe neu. Ausgestellte Rechnungen werden nie automatisch entfernt. Das Speichern dieser Einstellung löscht nichts.',
      cy: 'Mae troi hyn ymlaen yn rhoi 30 diwrnod newydd i ddrafftiau sydd eisoes wedi’u dileu. Ni chaiff anfonebau a gyhoeddwyd byth eu dileu’n awtomatig. Nid yw cadw’r gosodiad hwn yn dileu dim.',
    },
  'Save cleanup setting': {
    ru: 'Сохранить настройку очистки',
    uk: 'Зберегти налаштування очищення',
    pl: 'Zapisz ustawienie porządkowania',
    de: 'Einstellung speichern',
    cy: 'Cadw’r gosodiad tacluso',
  },
  'Draft cleanup: 30 days': {
    ru: 'Очистка черновиков: 30 дней',
    uk: 'Очищення чернеток: 30 днів',
    pl: 'Porządkowanie wersji roboczych: 30 dni',
    de: 'Aufräumen der Entwürfe: 30 Tage',
    cy: 'Tacluso drafftiau: 30 diwrnod',
  },
  'Manual draft deletion only': {
    ru: 'Черновики удаляются только вручную',
    uk: 'Чернетки видаляються лише вручну',
    pl: 'Tylko ręczne usuwanie wersji roboczych',
    de: 'Entwürfe nur von Hand löschen',
    cy: 'Dileu drafftiau â llaw yn unig',
  },
  'Deletion and backups': {
    ru: 'Удаление и резервные копии',
    uk: 'Видалення та резервні копії',
    pl: 'Usuwanie i kopie zapasowe',
    de: 'Löschen und Sicherungen',
    cy: 'Dileu a chopïau wrth gefn',
  },
  'Drafts can be restored or permanently deleted. Correct or cancel issued invoices instead; previous encrypted backups may still contain older records. The computer clock affects draft cleanup.':
    {
      ru: 'Черновики можно восстановить или удалить навсегда. Выставленные счета исправляют или аннулируют; в прежних зашифрованных копиях могут остаться старые записи. На очистку черновиков влияют часы компьютера.',
      uk: 'Чернетки можна відновити або видалити назавжди. Виставлені рахунки виправляють або анулюють; у попередніх зашифрованих копіях можуть залишитися старі записи. На очищення чернеток впливає годинник комп’ютера.',
      pl: 'Wersje robocze można przywrócić lub trwale usunąć. Wystawione faktury popraw lub anuluj; wcześniejsze zaszyfrowane kopie mogą nadal zawierać starsze dane. Na porządkowanie wpływa zegar komputera.',
      de: 'Entwürfe lassen sich wiederherstellen oder endgültig löschen. Ausgestellte Rechnungen korrigieren oder stornieren Sie; frühere verschlüsselte Sicherungen können noch ältere Daten enthalten. Die Uhr des Computers bestimmt, wann aufgeräumt wird.',
      cy: 'Gellir adfer drafftiau neu eu dileu’n barhaol. Cywirwch neu canslwch anfonebau a gyhoeddwyd yn lle hynny; gall copïau wrth gefn blaenorol gynnwys cofnodion hŷn o hyd. Mae cloc y cyfrifiadur yn effeithio ar dacluso drafftiau.',
    },
} as const satisfies Rows
