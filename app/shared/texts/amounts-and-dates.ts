import type { Rows } from './row.ts'

/** Refusals of amounts, rates and dates that were typed in. */
export default {
  'Use a valid number, with up to 3 decimal places.': {
    ru: 'Введите правильное число, не более 3 знаков после запятой.',
    uk: 'Введіть правильне число, не більше 3 знаків після коми.',
    pl: 'Wpisz poprawną liczbę, najwyżej 3 miejsca po przecinku.',
    de: 'Geben Sie eine gültige Zahl mit höchstens 3 Nachkommastellen ein.',
    cy: 'Defnyddiwch rif dilys, gyda hyd at 3 lle degol.',
  },
  'Amount is too large.': {
    ru: 'Сумма слишком велика.',
    uk: 'Сума завелика.',
    pl: 'Kwota jest za duża.',
    de: 'Der Betrag ist zu groß.',
    cy: 'Mae’r swm yn rhy fawr.',
  },
  'Calculated amount is too large.': {
    ru: 'Рассчитанная сумма слишком велика.',
    uk: 'Обчислена сума завелика.',
    pl: 'Obliczona kwota jest za duża.',
    de: 'Der berechnete Betrag ist zu groß.',
    cy: 'Mae’r swm a gyfrifwyd yn rhy fawr.',
  },
  'Invalid business percentage.': {
    ru: 'Неверный процент использования в бизнесе.',
    uk: 'Неправильний відсоток використання в бізнесі.',
    pl: 'Nieprawidłowy procent użytku firmowego.',
    de: 'Ungültiger betrieblicher Anteil in Prozent.',
    cy: 'Mae’r ganran defnydd busnes yn annilys.',
  },
  'Invalid hourly rate snapshot.': {
    ru: 'Сохранённая почасовая ставка неверна.',
    uk: 'Збережена погодинна ставка неправильна.',
    pl: 'Zapisana stawka godzinowa jest nieprawidłowa.',
    de: 'Der gespeicherte Stundensatz ist ungültig.',
    cy: 'Mae’r gyfradd fesul awr a gadwyd yn annilys.',
  },
  'Choose a valid date.': {
    ru: 'Выберите правильную дату.',
    uk: 'Виберіть правильну дату.',
    pl: 'Wybierz poprawną datę.',
    de: 'Wählen Sie ein gültiges Datum.',
    cy: 'Dewiswch ddyddiad dilys.',
  },
  'Choose a valid date and whole number of days.': {
    ru: 'Выберите правильную дату и целое число дней.',
    uk: 'Виберіть правильну дату й ціле число днів.',
    pl: 'Wybierz poprawną datę i całkowitą liczbę dni.',
    de: 'Wählen Sie ein gültiges Datum und eine ganze Zahl von Tagen.',
    cy: 'Dewiswch ddyddiad dilys a nifer cyfan o ddiwrnodau.',
  },
  'The resulting date is outside the supported calendar.': {
    ru: 'Получившаяся дата выходит за пределы календаря программы.',
    uk: 'Отримана дата виходить за межі календаря програми.',
    pl: 'Otrzymana data wykracza poza kalendarz programu.',
    de: 'Das berechnete Datum liegt außerhalb des unterstützten Kalenders.',
    cy: 'Mae’r dyddiad sy’n deillio o hyn y tu allan i galendr y rhaglen.',
  },
  'Choose a valid London date and time.': {
    ru: 'Выберите правильные дату и время по Лондону.',
    uk: 'Виберіть правильні дату й час за Лондоном.',
    pl: 'Wybierz poprawną datę i godzinę czasu londyńskiego.',
    de: 'Wählen Sie ein gültiges Datum mit Uhrzeit nach Londoner Zeit.',
    cy: 'Dewiswch ddyddiad ac amser dilys yn ôl amser Llundain.',
  },
} as const satisfies Rows
