import type { Messages } from './row.ts'

/** The permanent deletion of a business. */
export default {
  'Close the ZRN Pane installer or uninstaller, then reopen ZRN Pane and retry.': {
    codes: ['INSTALLER_PRIVACY_LEASE_BUSY'],
    ru: 'Закройте программу установки или удаления ZRN Pane, затем снова откройте ZRN Pane и повторите.',
    uk: 'Закрийте програму встановлення або видалення ZRN Pane, потім знову відкрийте ZRN Pane та повторіть.',
    pl: 'Zamknij instalator lub dezinstalator ZRN Pane, a następnie otwórz ponownie ZRN Pane i spróbuj jeszcze raz.',
    de: 'Schließen Sie das Installations- oder Deinstallationsprogramm von ZRN Pane, öffnen Sie ZRN Pane dann wieder und versuchen Sie es erneut.',
    cy: 'Caewch osodwr neu ddadosodwr ZRN Pane, yna ailagorwch ZRN Pane a rhowch gynnig arall arni.',
  },
  'The installed privacy component could not be verified. Reinstall the current signed ZRN Pane version, then retry. Do not remove data folders manually.':
    {
      codes: [
        'INSTALLER_PRIVACY_LEASE_UNTRUSTED',
        'INSTALLER_PRIVACY_LEASE_UNAVAILABLE',
        'INSTALLER_PRIVACY_LEASE_WINDOWS_REQUIRED',
        'INSTALLER_PRIVACY_LEASE_CONFIGURATION',
        'INSTALLER_PRIVACY_LEASE_PROTOCOL',
      ],
      ru: 'Не удалось проверить установленный компонент конфиденциальности. Переустановите текущую подписанную версию ZRN Pane и повторите. Не удаляйте папки с данными вручную.',
      uk: 'Не вдалося перевірити встановлений компонент конфіденційності. Перевстановіть поточну підписану версію ZRN Pane та повторіть. Не видаляйте папки з даними вручну.',
      pl: 'Nie udało się zweryfikować zainstalowanego składnika prywatności. Zainstaluj ponownie bieżącą podpisaną wersję ZRN Pane i spróbuj jeszcze raz. Nie usuwaj ręcznie folderów z danymi.',
      de: 'Die installierte Datenschutzkomponente ließ sich nicht überprüfen. Installieren Sie die aktuelle signierte Version von ZRN Pane neu und versuchen Sie es dann erneut. Löschen Sie keine Datenordner von Hand.',
      cy: 'Ni ellid gwirio’r gydran breifatrwydd sydd wedi’i gosod. Gosodwch eto fersiwn gyfredol ZRN Pane sydd wedi’i llofnodi, yna rhowch gynnig arall arni. Peidiwch â dileu ffolderi data â llaw.',
    },
  'Deletion has not been confirmed as complete. Close and reopen ZRN Pane to review its recovery status. If the problem continues, keep the files and contact support.':
    {
      codes: [
        'INSTALLER_PRIVACY_LEASE_LOST',
        'INSTALLER_PRIVACY_LEASE_TIMEOUT',
        'INSTALLER_PRIVACY_LEASE_RELEASE_TIMEOUT',
        'INSTALLER_ERASURE_WORKER_ABORTED',
        'INSTALLER_ERASURE_WORKER_CANCELLED',
        'INSTALLER_ERASURE_WORKER_TIMEOUT',
        'INSTALLER_ERASURE_WORKER_RPC_TIMEOUT',
        'INSTALLER_ERASURE_WORKER_FAILED',
        'INSTALLER_ERASURE_WORKER_PROTOCOL',
        'INSTALLER_ERASURE_WORKER_PROGRESS_FAILED',
        'INSTALLER_ERASURE_LOCAL_PROTOCOL',
        'INSTALLER_ERASURE_CONFIRMED_JOURNAL_CHANGED',
        'INSTALLER_ERASURE_FAILED',
        'INSTALLER_ERASURE_CONTEXT_CHANGED',
        'PRIVACY_ERASURE_BLOCKED',
        'INSTALLER_ERASURE_PERSONAL_BINDINGS_REQUIRED',
        'PRIVACY_DELETE_FAILED',
      ],
      ru: 'Завершение удаления не подтверждено. Закройте и снова откройте ZRN Pane, чтобы проверить состояние восстановления. Если проблема останется, сохраните файлы и обратитесь в поддержку.',
      uk: 'Завершення видалення не підтверджено. Закрийте та знову відкрийте ZRN Pane, щоб перевірити стан відновлення. Якщо проблема залишиться, збережіть файли та зверніться до підтримки.',
      pl: 'Nie potwierdzono zakończenia usuwania. Zamknij i otwórz ponownie ZRN Pane, aby sprawdzić stan odzyskiwania. Jeśli problem nie ustąpi, zachowaj pliki i skontaktuj się z pomocą techniczną.',
      de: 'Der Abschluss der Löschung ist nicht bestätigt. Schließen und öffnen Sie ZRN Pane erneut, um den Stand der Wiederherstellung zu prüfen. Besteht das Problem weiter, behalten Sie die Dateien und wenden Sie sich an den Support.',
      cy: 'Nid yw wedi’i gadarnhau bod y dileu wedi’i gwblhau. Caewch ac ailagorwch ZRN Pane i adolygu statws yr adfer. Os bydd y broblem yn parhau, cadwch y ffeiliau a chysylltwch â’r tîm cymorth.',
    },
  'Windows could not process protected recovery information. Use the same Windows account and restart ZRN Pane. If it still fails, keep the files and contact support.':
    {
      codes: ['INSTALLER_ERASURE_WORKER_PROTECTION', 'ACCOUNT_OS_PROTECTION_UNAVAILABLE'],
      ru: 'Windows не удалось обработать защищённые данные для восстановления. Войдите в ту же учётную запись Windows и перезапустите ZRN Pane. Если не поможет, сохраните файлы и обратитесь в поддержку.',
      uk: 'Windows не вдалося обробити захищені дані для відновлення. Увійдіть у той самий обліковий запис Windows і перезапустіть ZRN Pane. Якщо не допоможе, збережіть файли та зверніться до підтримки.',
      pl: 'System Windows nie mógł przetworzyć chronionych danych odzyskiwania. Użyj tego samego konta Windows i uruchom ponownie ZRN Pane. Jeśli to nie pomoże, zachowaj pliki i skontaktuj się z pomocą techniczną.',
      de: 'Windows konnte die geschützten Wiederherstellungsdaten nicht verarbeiten. Verwenden Sie dasselbe Windows-Konto und starten Sie ZRN Pane neu. Hilft das nicht, behalten Sie die Dateien und wenden Sie sich an den Support.',
      cy: 'Ni allai Windows brosesu’r wybodaeth adfer sydd wedi’i diogelu. Defnyddiwch yr un cyfrif Windows ac ailgychwynnwch ZRN Pane. Os yw’n dal i fethu, cadwch y ffeiliau a chysylltwch â’r tîm cymorth.',
    },
  'This workspace could not be matched to the installed recovery copies. Open the original installed workspace or contact support before permanently deleting the business.':
    {
      codes: [
        'INSTALLER_ERASURE_WORKSPACE_MISMATCH',
        'INSTALLER_ERASURE_COORDINATOR_CONFIGURATION',
        'INSTALLER_ERASURE_WORKER_CONFIGURATION',
      ],
      ru: 'Не удалось сопоставить это рабочее пространство с копиями для восстановления на этом компьютере. Прежде чем удалять бизнес навсегда, откройте исходное рабочее пространство в установленной программе или обратитесь в поддержку.',
      uk: 'Не вдалося зіставити цей робочий простір з копіями для відновлення на цьому комп’ютері. Перш ніж видаляти бізнес назавжди, відкрийте початковий робочий простір у встановленій програмі або зверніться до підтримки.',
      pl: 'Nie udało się dopasować tych danych do kopii do odzyskania na tym komputerze. Zanim trwale usuniesz firmę, otwórz ją w zainstalowanym programie lub skontaktuj się z pomocą techniczną.',
      de: 'Diese Daten ließen sich den Wiederherstellungskopien auf diesem Computer nicht zuordnen. Öffnen Sie das Unternehmen im installierten Programm oder wenden Sie sich an den Support, bevor Sie es endgültig löschen.',
      cy: 'Ni ellid paru’r cofnodion hyn â’r copïau adfer sydd wedi’u gosod. Agorwch y busnes yn y rhaglen a osodwyd neu cysylltwch â’r tîm cymorth cyn ei ddileu’n barhaol.',
    },
  'Recovery files or settings could not be verified or saved. Deletion is not complete. Keep the files and contact support before retrying.':
    {
      codes: ['INSTALLER_ERASURE_METADATA_REQUIRED', 'INSTALLER_ERASURE_METADATA_NOT_PERSISTED', 'INSTALLER_PROFILE_ERASURE_BLOCKED'],
      ru: 'Не удалось проверить или сохранить файлы восстановления или настройки. Удаление не завершено. Сохраните файлы и обратитесь в поддержку, прежде чем повторять.',
      uk: 'Не вдалося перевірити або зберегти файли відновлення чи налаштування. Видалення не завершено. Збережіть файли та зверніться до підтримки, перш ніж повторювати.',
      pl: 'Nie udało się zweryfikować lub zapisać plików odzyskiwania albo ustawień. Usuwanie nie zostało zakończone. Zachowaj pliki i przed ponowną próbą skontaktuj się z pomocą techniczną.',
      de: 'Wiederherstellungsdateien oder Einstellungen ließen sich nicht überprüfen oder speichern. Die Löschung ist nicht abgeschlossen. Behalten Sie die Dateien und wenden Sie sich an den Support, bevor Sie es erneut versuchen.',
      cy: 'Ni ellid gwirio na chadw ffeiliau adfer neu osodiadau. Nid yw’r dileu wedi’i gwblhau. Cadwch y ffeiliau a chysylltwch â’r tîm cymorth cyn rhoi cynnig arall arni.',
    },
  'Deletion could not be verified. Some selected business files may already be removed. Keep the remaining files and contact support before creating another business.':
    {
      codes: ['INSTALLER_ERASURE_COMPLETION_UNCERTAIN'],
      ru: 'Не удалось проверить удаление. Часть файлов выбранного бизнеса, возможно, уже удалена. Сохраните оставшиеся файлы и обратитесь в поддержку, прежде чем создавать другой бизнес.',
      uk: 'Не вдалося перевірити видалення. Частину файлів вибраного бізнесу, можливо, уже видалено. Збережіть решту файлів і зверніться до підтримки, перш ніж створювати інший бізнес.',
      pl: 'Nie udało się zweryfikować usuwania. Część plików wybranej firmy mogła już zostać usunięta. Zachowaj pozostałe pliki i skontaktuj się z pomocą techniczną, zanim utworzysz kolejną firmę.',
      de: 'Die Löschung ließ sich nicht überprüfen. Einige Dateien des ausgewählten Unternehmens sind möglicherweise schon entfernt. Behalten Sie die übrigen Dateien und wenden Sie sich an den Support, bevor Sie ein weiteres Unternehmen anlegen.',
      cy: 'Ni ellid gwirio’r dileu. Mae’n bosibl bod rhai o ffeiliau’r busnes a ddewiswyd eisoes wedi’u dileu. Cadwch y ffeiliau sy’n weddill a chysylltwch â’r tîm cymorth cyn creu busnes arall.',
    },
  'A confirmed business deletion is waiting to finish. Close and reopen ZRN Pane. Opening or creating a business is unavailable until recovery finishes.':
    {
      codes: ['INSTALLER_ERASURE_PENDING', 'INSTALLER_ERASURE_RECOVERY_PENDING', 'PRIVACY_ERASURE_RECOVERY_REQUIRED'],
      ru: 'Подтверждённое удаление бизнеса ещё не завершено. Закройте и снова откройте ZRN Pane. Открытие и создание бизнеса недоступны до завершения восстановления операции.',
      uk: 'Підтверджене видалення бізнесу ще не завершено. Закрийте та знову відкрийте ZRN Pane. Відкриття й створення бізнесу недоступні до завершення відновлення операції.',
      pl: 'Potwierdzone usuwanie firmy oczekuje na zakończenie. Zamknij i otwórz ponownie ZRN Pane. Otwieranie i tworzenie firmy jest niedostępne do zakończenia odzyskiwania operacji.',
      de: 'Ein bestätigter Löschvorgang wartet auf den Abschluss. Schließen und öffnen Sie ZRN Pane erneut. Bis zum Abschluss der Wiederherstellung können Sie kein Unternehmen öffnen oder anlegen.',
      cy: "Mae dileu busnes sydd wedi'i gadarnhau yn aros i'w gwblhau. Caewch ac ailagorwch ZRN Pane. Ni ellir agor na chreu busnes nes bod yr adfer wedi gorffen.",
    },
  'The business records or Owner session changed. Close this confirmation and review deletion again. Nothing was deleted by this attempt.':
    {
      codes: ['PRIVACY_REVIEW_CHANGED'],
      ru: 'Записи бизнеса или сеанс владельца изменились. Закройте это подтверждение и проверьте удаление ещё раз. В этот раз ничего не удалено.',
      uk: 'Записи бізнесу або сеанс власника змінилися. Закрийте це підтвердження та перевірте видалення ще раз. Цього разу нічого не видалено.',
      pl: 'Dane firmy lub sesja właściciela się zmieniły. Zamknij to potwierdzenie i sprawdź usuwanie ponownie. Ta próba niczego nie usunęła.',
      de: 'Die Unternehmensdaten oder die Sitzung des Inhabers haben sich geändert. Schließen Sie diese Bestätigung und prüfen Sie die Löschung erneut. Bei diesem Versuch wurde nichts gelöscht.',
      cy: 'Newidiodd cofnodion y busnes neu sesiwn y Perchennog. Caewch y cadarnhad hwn ac adolygwch y dileu eto. Ni ddilëwyd dim y tro hwn.',
    },
  'This deletion confirmation expired after five minutes. Close it and review deletion again. Nothing was deleted by this attempt.': {
    codes: ['PRIVACY_REVIEW_EXPIRED'],
    ru: 'Срок этого подтверждения удаления истёк через пять минут. Закройте его и проверьте удаление ещё раз. В этот раз ничего не удалено.',
    uk: 'Термін цього підтвердження видалення минув через п’ять хвилин. Закрийте його та перевірте видалення ще раз. Цього разу нічого не видалено.',
    pl: 'To potwierdzenie usuwania wygasło po pięciu minutach. Zamknij je i sprawdź usuwanie ponownie. Ta próba niczego nie usunęła.',
    de: 'Diese Löschbestätigung ist nach fünf Minuten abgelaufen. Schließen Sie sie und prüfen Sie die Löschung erneut. Bei diesem Versuch wurde nichts gelöscht.',
    cy: 'Daeth y cadarnhad dileu hwn i ben ar ôl pum munud. Caewch ef ac adolygwch y dileu eto. Ni ddilëwyd dim y tro hwn.',
  },
} as const satisfies Messages
