import type { Rows } from './row.ts'

/** The window, printers and whatever else the program asks of the computer. */
export default {
  'Choose a printer': {
    ru: 'Выберите принтер',
    uk: 'Виберіть принтер',
    pl: 'Wybierz drukarkę',
    de: 'Drucker wählen',
    cy: 'Dewis argraffydd',
  },
  'No printer is set up on this computer.': {
    ru: 'На этом компьютере не настроен принтер.',
    uk: 'На цьому комп’ютері не налаштовано принтер.',
    pl: 'Na tym komputerze nie skonfigurowano drukarki.',
    de: 'Auf diesem Computer ist kein Drucker eingerichtet.',
    cy: 'Nid oes argraffydd wedi’i osod ar y cyfrifiadur hwn.',
  },
  'ZRN Pane cannot print on Windows. Save a PDF and print that.': {
    ru: 'ZRN Pane не может печатать в Windows. Сохраните PDF и распечатайте его.',
    uk: 'ZRN Pane не може друкувати у Windows. Збережіть PDF і роздрукуйте його.',
    pl: 'ZRN Pane nie może drukować w systemie Windows. Zapisz plik PDF i wydrukuj go.',
    de: 'ZRN Pane kann unter Windows nicht drucken. Speichern Sie ein PDF und drucken Sie es aus.',
    cy: 'Ni all ZRN Pane argraffu ar Windows. Cadwch PDF ac argraffwch hwnnw.',
  },
  'No program on this computer can open this file.': {
    ru: 'На этом компьютере нет программы, которая может это открыть.',
    uk: 'На цьому комп’ютері немає програми, яка може це відкрити.',
    pl: 'Na tym komputerze nie ma programu, który może to otworzyć.',
    de: 'Auf diesem Computer gibt es kein Programm, das dies öffnen kann.',
    cy: 'Nid oes rhaglen ar y cyfrifiadur hwn a all agor hyn.',
  },
} as const satisfies Rows
