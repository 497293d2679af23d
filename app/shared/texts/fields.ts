import type { Rows } from './row.ts'

/** What a field says of a value that it can't take. */
export default {
  'Fill in this field.': {
    ru: 'Заполните это поле.',
    uk: 'Заповніть це поле.',
    pl: 'Wypełnij to pole.',
    de: 'Füllen Sie dieses Feld aus.',
    cy: 'Llenwch y maes hwn.',
  },
  'Tick this box to go on.': {
    ru: 'Чтобы продолжить, поставьте отметку.',
    uk: 'Щоб продовжити, поставте позначку.',
    pl: 'Aby przejść dalej, zaznacz to pole.',
    de: 'Setzen Sie dieses Häkchen, um fortzufahren.',
    cy: 'Ticiwch y blwch hwn i fynd ymlaen.',
  },
  'Enter an email address such as name@example.com.': {
    ru: 'Введите адрес почты, например name@example.com.',
    uk: 'Введіть адресу пошти, наприклад name@example.com.',
    pl: 'Wpisz adres e-mail, na przykład name@example.com.',
    de: 'Geben Sie eine E-Mail-Adresse ein, zum Beispiel name@example.com.',
    cy: 'Rhowch gyfeiriad e-bost, er enghraifft name@example.com.',
  },
  'Enter a web address that begins with https://.': {
    ru: 'Введите адрес сайта, который начинается с https://.',
    uk: 'Введіть адресу сайту, яка починається з https://.',
    pl: 'Wpisz adres strony, który zaczyna się od https://.',
    de: 'Geben Sie eine Webadresse ein, die mit https:// beginnt.',
    cy: 'Rhowch gyfeiriad gwefan sy’n dechrau gyda https://.',
  },
  'Enter a number such as 1234.50.': {
    ru: 'Введите число, например 1234,50.',
    uk: 'Введіть число, наприклад 1234,50.',
    pl: 'Wpisz liczbę, na przykład 1234,50.',
    de: 'Geben Sie eine Zahl ein, zum Beispiel 1234,50.',
    cy: 'Rhowch rif, er enghraifft 1234.50.',
  },
  'Choose today or an earlier day.': {
    ru: 'Выберите сегодняшний или более ранний день.',
    uk: 'Виберіть сьогоднішній або раніший день.',
    pl: 'Wybierz dzisiejszy lub wcześniejszy dzień.',
    de: 'Wählen Sie den heutigen oder einen früheren Tag.',
    cy: 'Dewiswch heddiw neu ddiwrnod cynharach.',
  },
  'Choose {day} or a later day.': {
    ru: 'Выберите {day} или более поздний день.',
    uk: 'Виберіть {day} або пізніший день.',
    pl: 'Wybierz {day} lub późniejszy dzień.',
    de: 'Wählen Sie den {day} oder einen späteren Tag.',
    cy: 'Dewiswch {day} neu ddiwrnod diweddarach.',
  },
  'Enter {min} or more.': {
    ru: 'Введите {min} или больше.',
    uk: 'Введіть {min} або більше.',
    pl: 'Wpisz {min} lub więcej.',
    de: 'Geben Sie {min} oder mehr ein.',
    cy: 'Rhowch {min} neu fwy.',
  },
  'Enter {max} or less.': {
    ru: 'Введите {max} или меньше.',
    uk: 'Введіть {max} або менше.',
    pl: 'Wpisz {max} lub mniej.',
    de: 'Geben Sie {max} oder weniger ein.',
    cy: 'Rhowch {max} neu lai.',
  },
  'Enter a number with fewer digits after the decimal point.': {
    ru: 'В этом числе слишком много знаков после запятой.',
    uk: 'У цьому числі забагато знаків після коми.',
    pl: 'Ta liczba ma za dużo miejsc po przecinku.',
    de: 'Diese Zahl hat zu viele Nachkommastellen.',
    cy: 'Mae gan y rhif hwn ormod o leoedd degol.',
  },
  'Your text was too long, so the end was cut off. You can enter up to {max} characters.': {
    ru: 'Остальное не поместилось. Наибольшее число символов: {max}.',
    uk: 'Решта не вмістилася. Найбільша кількість символів: {max}.',
    pl: 'Tekst był za długi, więc jego koniec został ucięty. Limit znaków: {max}.',
    de: 'Ihr Text war zu lang, das Ende wurde abgeschnitten. Höchstzahl der Zeichen: {max}.',
    cy: 'Roedd eich testun yn rhy hir, felly torrwyd y diwedd. Uchafswm nodau: {max}.',
  },
  'Check this date.': {
    ru: 'Проверьте эту дату.',
    uk: 'Перевірте цю дату.',
    pl: 'Sprawdź tę datę.',
    de: 'Prüfen Sie dieses Datum.',
    cy: 'Gwiriwch y dyddiad hwn.',
  },
} as const satisfies Rows
