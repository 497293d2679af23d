import type { Rows } from './row.ts'

/** Refusals of receipts, logos and other originals. */
export default {
  'Attachment is invalid or exceeds the safe file limit.': {
    ru: 'Вложение повреждено или превышает допустимый размер.',
    uk: 'Вкладення пошкоджене або перевищує допустимий розмір.',
    pl: 'Załącznik jest uszkodzony lub przekracza dozwolony rozmiar.',
    de: 'Der Anhang ist beschädigt oder überschreitet die zulässige Größe.',
    cy: 'Mae’r atodiad yn annilys neu’n fwy na’r terfyn diogel.',
  },
  'Invalid receipt name.': {
    ru: 'Неверное имя файла чека.',
    uk: 'Неправильна назва файлу чека.',
    pl: 'Błędna nazwa pliku dowodu zakupu.',
    de: 'Ungültiger Dateiname des Belegs.',
    cy: 'Enw derbynneb annilys.',
  },
  'Receipt contents do not match the PDF/image type.': {
    ru: 'Содержимое чека не соответствует указанному типу: PDF или изображение.',
    uk: 'Вміст чека не відповідає вказаному типу: PDF або зображення.',
    pl: 'Zawartość dowodu zakupu nie odpowiada podanemu typowi: PDF lub obraz.',
    de: 'Der Inhalt des Belegs passt nicht zum angegebenen PDF- oder Bildtyp.',
    cy: 'Nid yw cynnwys y dderbynneb yn cyfateb i’r math PDF neu ddelwedd.',
  },
  'Use a PDF, PNG, JPEG or WebP receipt.': {
    ru: 'Выберите чек в формате PDF, PNG, JPEG или WebP.',
    uk: 'Виберіть чек у форматі PDF, PNG, JPEG або WebP.',
    pl: 'Wybierz dowód zakupu w formacie PDF, PNG, JPEG lub WebP.',
    de: 'Verwenden Sie einen Beleg im Format PDF, PNG, JPEG oder WebP.',
    cy: 'Defnyddiwch dderbynneb PDF, PNG, JPEG neu WebP.',
  },
  'Logo must be a PNG, JPEG or WebP image below 2 MiB.': {
    ru: 'Логотип должен быть изображением PNG, JPEG или WebP размером меньше 2 МиБ.',
    uk: 'Логотип має бути зображенням PNG, JPEG або WebP, меншим за 2 МіБ.',
    pl: 'Logo musi być obrazem PNG, JPEG lub WebP mniejszym niż 2 MiB.',
    de: 'Das Logo muss ein PNG-, JPEG- oder WebP-Bild unter 2 MiB sein.',
    cy: 'Rhaid i’r logo fod yn ddelwedd PNG, JPEG neu WebP o dan 2 MiB.',
  },
} as const satisfies Rows
