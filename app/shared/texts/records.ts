import type { Rows } from './row.ts'

/** What is wrong with records that are opened or about to be saved. */
export default {
  'Enter a valid non-negative number.': {
    ru: 'Введите правильное число, не меньше нуля.',
    uk: 'Введіть правильне число, не менше нуля.',
    pl: 'Wpisz poprawną liczbę, nie mniejszą od zera.',
    de: 'Geben Sie eine gültige Zahl ein, die nicht kleiner als null ist.',
    cy: 'Rhowch rif dilys nad yw’n is na sero.',
  },
  'This vault needs a newer ZRN Pane version. No data was changed.': {
    ru: 'Для этого хранилища нужна более новая версия ZRN Pane. Данные не изменены.',
    uk: 'Для цього сховища потрібна новіша версія ZRN Pane. Дані не змінено.',
    pl: 'Ten sejf wymaga nowszej wersji ZRN Pane. Danych nie zmieniono.',
    de: 'Für diesen Tresor wird eine neuere Version von ZRN Pane benötigt. Es wurden keine Daten geändert.',
    cy: 'Mae angen fersiwn mwy newydd o ZRN Pane ar y gromgell hon. Ni newidiwyd unrhyw ddata.',
  },
} as const satisfies Rows
