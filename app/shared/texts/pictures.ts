import type { Rows } from './row.ts'

/** Choosing the logo and photos of the work. */
export default {
  'Use a logo below 2 MiB.': {
    ru: 'Выберите логотип меньше 2 МиБ.',
    uk: 'Виберіть логотип менше 2 МіБ.',
    pl: 'Użyj logo poniżej 2 MiB.',
    de: 'Verwenden Sie ein Logo unter 2 MiB.',
    cy: 'Defnyddiwch logo o dan 2 MiB.',
  },
  'Use a logo below 2 MB.': {
    ru: 'Выберите логотип меньше 2 МБ.',
    uk: 'Виберіть логотип менше 2 МБ.',
    pl: 'Użyj logo poniżej 2 MB.',
    de: 'Verwenden Sie ein Logo unter 2 MB.',
    cy: 'Defnyddiwch logo o dan 2 MB.',
  },
  'Unsupported image file.': {
    ru: 'Такие файлы изображений не поддерживаются.',
    uk: 'Такі файли зображень не підтримуються.',
    pl: 'Nieobsługiwany plik obrazu.',
    de: 'Diese Art von Bilddatei wird nicht unterstützt.',
    cy: 'Ni chefnogir y math hwn o ffeil ddelwedd.',
  },
  'Work photo': { ru: 'Фото работы', uk: 'Фото роботи', pl: 'Zdjęcie pracy', de: 'Foto der Arbeit', cy: 'Llun o’r gwaith' },
  'Session changed. Choose the work photo again.': {
    ru: 'Сеанс изменился. Выберите фото работы снова.',
    uk: 'Сеанс змінився. Виберіть фото роботи знову.',
    pl: 'Sesja wygasła. Wybierz zdjęcie pracy ponownie.',
    de: 'Die Sitzung ist abgelaufen. Wählen Sie das Foto der Arbeit erneut.',
    cy: 'Newidiodd y sesiwn. Dewiswch y llun o’r gwaith eto.',
  },
  'Choose a photo under 8 MiB.': {
    ru: 'Выберите фото меньше 8 МиБ.',
    uk: 'Виберіть фото менше 8 МіБ.',
    pl: 'Wybierz zdjęcie poniżej 8 MiB.',
    de: 'Wählen Sie ein Foto unter 8 MiB.',
    cy: 'Dewiswch lun o dan 8 MiB.',
  },
  'The photo file changed. Select it again.': {
    ru: 'Файл фото изменился. Выберите его снова.',
    uk: 'Файл фото змінився. Виберіть його знову.',
    pl: 'Plik zdjęcia się zmienił. Wybierz go ponownie.',
    de: 'Die Fotodatei hat sich geändert. Wählen Sie sie erneut.',
    cy: 'Newidiodd ffeil y llun. Dewiswch hi eto.',
  },
  'Choose a valid JPEG or PNG photo under 16 megapixels.': {
    ru: 'Выберите неповреждённое фото JPEG или PNG меньше 16 мегапикселей.',
    uk: 'Виберіть непошкоджене фото JPEG або PNG, менше ніж 16 мегапікселів.',
    pl: 'Wybierz poprawne zdjęcie JPEG lub PNG poniżej 16 megapikseli.',
    de: 'Wählen Sie ein gültiges JPEG- oder PNG-Foto mit weniger als 16 Megapixeln.',
    cy: 'Dewiswch lun JPEG neu PNG dilys o dan 16 megapicsel.',
  },
  'Choose a valid photo under 16 megapixels.': {
    ru: 'Выберите неповреждённое фото меньше 16 мегапикселей.',
    uk: 'Виберіть непошкоджене фото, менше ніж 16 мегапікселів.',
    pl: 'Wybierz poprawne zdjęcie poniżej 16 megapikseli.',
    de: 'Wählen Sie ein gültiges Foto mit weniger als 16 Megapixeln.',
    cy: 'Dewiswch lun dilys o dan 16 megapicsel.',
  },
} as const satisfies Rows
