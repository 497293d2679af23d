import type { Rows } from './row.ts'

/** Where a business is stored, and moving it there. */
export default {
  'Attachment storage is still undergoing migration acceptance. It is not enabled in this release.': {
    ru: 'Отдельное хранение документов ещё испытывается. В этом выпуске оно не включено.',
    uk: 'Окреме зберігання документів ще випробовується. У цьому випуску його не ввімкнено.',
    pl: 'Osobne przechowywanie dokumentów jest jeszcze testowane. W tym wydaniu nie jest włączone.',
    de: 'Die getrennte Ablage von Dokumenten wird noch erprobt. In dieser Version ist sie nicht eingeschaltet.',
    cy: 'Mae storio dogfennau ar wahân yn dal i gael ei brofi. Nid yw wedi’i alluogi yn y fersiwn hon.',
  },
  'Confirm the separate attachment-storage preview.': {
    ru: 'Подтвердите перенос документов в отдельное хранилище.',
    uk: 'Підтвердьте перенесення документів до окремого сховища.',
    pl: 'Potwierdź przeniesienie dokumentów do osobnego miejsca.',
    de: 'Bestätigen Sie die getrennte Ablage der Dokumente.',
    cy: 'Cadarnhewch storio’r dogfennau ar wahân.',
  },
  'Use an office business for this storage preview.': {
    ru: 'Это может сделать владелец или администратор на офисном компьютере.',
    uk: 'Це може зробити власник або адміністратор на офісному комп’ютері.',
    pl: 'Może to zrobić właściciel lub administrator na komputerze w biurze.',
    de: 'Das kann ein Inhaber oder Administrator auf dem Bürocomputer tun.',
    cy: 'Gall Perchennog neu Weinyddwr wneud hyn ar gyfrifiadur y swyddfa.',
  },
  'Business storage copying stopped before verification. The source was kept.': {
    ru: 'Копирование хранилища прервалось до проверки. Исходное хранилище сохранено.',
    uk: 'Копіювання сховища перервалося до перевірки. Початкове сховище збережено.',
    pl: 'Kopiowanie sejfu przerwano przed sprawdzeniem kopii. Oryginał zachowano.',
    de: 'Das Kopieren des Tresors brach vor der Prüfung ab. Das Original bleibt erhalten.',
    cy: 'Daeth copïo’r storfa i ben cyn ei wirio. Cadwyd y gwreiddiol.',
  },
} as const satisfies Rows
