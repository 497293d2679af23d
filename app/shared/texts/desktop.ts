import type { Rows } from './row.ts'

/** The window, printers and whatever else the program asks of the computer. */
export default {
  'Invalid window theme colour.': {
    ru: 'Недопустимый цвет темы окна.',
    uk: 'Неприпустимий колір теми вікна.',
    pl: 'Nieprawidłowy kolor motywu okna.',
    de: 'Ungültige Farbe für das Fenster.',
    cy: 'Lliw thema ffenestr annilys.',
  },
  'Application window is unavailable.': {
    ru: 'Окно программы недоступно.',
    uk: 'Вікно програми недоступне.',
    pl: 'Okno programu jest niedostępne.',
    de: 'Das Programmfenster ist nicht verfügbar.',
    cy: 'Nid yw ffenestr y rhaglen ar gael.',
  },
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
  'This computer has no program to open it with.': {
    ru: 'На этом компьютере нет программы, которая может это открыть.',
    uk: 'На цьому комп’ютері немає програми, яка може це відкрити.',
    pl: 'Na tym komputerze nie ma programu, który może to otworzyć.',
    de: 'Auf diesem Computer gibt es kein Programm, das dies öffnen kann.',
    cy: 'Nid oes rhaglen ar y cyfrifiadur hwn a all agor hyn.',
  },
} as const satisfies Rows
