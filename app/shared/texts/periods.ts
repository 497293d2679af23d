import type { Rows } from './row.ts'

/** Closed periods. */
export default {
  'Choose a valid period that has ended.': {
    ru: 'Выберите правильный период, который уже закончился.',
    uk: 'Виберіть правильний період, який уже закінчився.',
    pl: 'Wybierz poprawny okres, który już się skończył.',
    de: 'Wählen Sie einen gültigen Zeitraum, der schon zu Ende ist.',
    cy: 'Dewiswch gyfnod dilys sydd wedi dod i ben.',
  },
  'Closed period not found.': {
    ru: 'Закрытый период не найден.',
    uk: 'Закритий період не знайдено.',
    pl: 'Nie znaleziono zamkniętego okresu.',
    de: 'Abgeschlossener Zeitraum nicht gefunden.',
    cy: 'Heb ddod o hyd i’r cyfnod sydd wedi’i gau.',
  },
  'Give a reason for closing the period.': {
    ru: 'Укажите, почему закрывается период.',
    uk: 'Укажіть, чому закривається період.',
    pl: 'Podaj powód zamknięcia okresu.',
    de: 'Geben Sie an, warum der Zeitraum abgeschlossen wird.',
    cy: 'Rhowch reswm dros gau’r cyfnod.',
  },
  'Give a reason for reopening the period.': {
    ru: 'Укажите, почему период открывается снова.',
    uk: 'Укажіть, чому період відкривається знову.',
    pl: 'Podaj powód ponownego otwarcia okresu.',
    de: 'Geben Sie an, warum der Zeitraum wieder geöffnet wird.',
    cy: 'Rhowch reswm dros ailagor y cyfnod.',
  },
  'Invalid closed period.': {
    ru: 'Ошибка в закрытом периоде.',
    uk: 'Помилка в закритому періоді.',
    pl: 'Błąd w zamkniętym okresie.',
    de: 'Fehlerhafter abgeschlossener Zeitraum.',
    cy: 'Cyfnod wedi’i gau annilys.',
  },
  'Closed periods': {
    ru: 'Закрытые периоды',
    uk: 'Закриті періоди',
    pl: 'Zamknięte okresy',
    de: 'Abgeschlossene Zeiträume',
    cy: 'Cyfnodau sydd wedi’u cau',
  },
  'Records dated in a closed period cannot be changed until you reopen it with a reason.': {
    ru: 'Записи закрытого периода нельзя изменить, пока вы не откроете его снова, указав причину.',
    uk: 'Записи закритого періоду не можна змінити, доки ви не відкриєте його знову, вказавши причину.',
    pl: 'Wpisów z zamkniętego okresu nie można zmienić, dopóki nie otworzysz go ponownie z podaniem powodu.',
    de: 'Einträge aus einem abgeschlossenen Zeitraum lassen sich erst ändern, wenn Sie ihn mit einer Begründung wieder öffnen.',
    cy: 'Ni ellir newid cofnodion mewn cyfnod sydd wedi’i gau nes i chi ei ailagor gyda rheswm.',
  },
} as const satisfies Rows
