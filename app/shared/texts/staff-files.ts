import type { Rows } from './row.ts'

/** Choosing and keeping the photo and documents of a worker. */
export default {
  'Use a photo below 1 MB.': {
    ru: 'Выберите фото меньше 1 МБ.',
    uk: 'Виберіть фото менше 1 МБ.',
    pl: 'Wybierz zdjęcie poniżej 1 MB.',
    de: 'Verwenden Sie ein Foto unter 1\u00a0MB.',
    cy: 'Defnyddiwch lun o dan 1 MB.',
  },
  'Use a document below 5 MB.': {
    ru: 'Выберите документ меньше 5 МБ.',
    uk: 'Виберіть документ менше 5 МБ.',
    pl: 'Wybierz dokument poniżej 5 MB.',
    de: 'Verwenden Sie ein Dokument unter 5\u00a0MB.',
    cy: 'Defnyddiwch ddogfen o dan 5 MB.',
  },
  'Use PNG, JPEG or WebP for the photo.': {
    ru: 'Для фото подходят PNG, JPEG и WebP.',
    uk: 'Для фото підходять PNG, JPEG і WebP.',
    pl: 'Jako zdjęcie wybierz plik PNG, JPEG lub WebP.',
    de: 'Verwenden Sie für das Foto PNG, JPEG oder WebP.',
    cy: 'Defnyddiwch PNG, JPEG neu WebP ar gyfer y llun.',
  },
  'Use a valid photo below 16 megapixels.': {
    ru: 'Выберите неповреждённое фото до 16 мегапикселей.',
    uk: 'Виберіть непошкоджене фото до 16 мегапікселів.',
    pl: 'Wybierz nieuszkodzone zdjęcie poniżej 16 megapikseli.',
    de: 'Verwenden Sie ein lesbares Foto mit weniger als 16 Megapixeln.',
    cy: 'Defnyddiwch lun dilys o dan 16 megapicsel.',
  },
  'Maximum 20 documents per worker.': {
    ru: 'У работника может быть не больше 20 документов.',
    uk: 'У працівника може бути не більше 20 документів.',
    pl: 'Pracownik może mieć najwyżej 20 dokumentów.',
    de: 'Höchstens 20 Dokumente je Mitarbeiter.',
    cy: 'Uchafswm o 20 dogfen i bob gweithiwr.',
  },
  'Worker documents must total no more than 20 MB.': {
    ru: 'Документы работника вместе не могут занимать больше 20 МБ.',
    uk: 'Документи працівника разом не можуть займати більше 20 МБ.',
    pl: 'Dokumenty pracownika mogą mieć razem najwyżej 20 MB.',
    de: 'Die Dokumente eines Mitarbeiters dürfen zusammen höchstens 20\u00a0MB haben.',
    cy: 'Ni chaiff dogfennau gweithiwr fod yn fwy na 20 MB gyda’i gilydd.',
  },
  'Invalid worker documents.': {
    ru: 'Ошибка в документах работника.',
    uk: 'Помилка в документах працівника.',
    pl: 'Błąd w dokumentach pracownika.',
    de: 'Fehlerhafte Dokumente eines Mitarbeiters.',
    cy: 'Dogfennau gweithiwr annilys.',
  },
  'Duplicate worker document.': {
    ru: 'Документ работника записан дважды.',
    uk: 'Документ працівника записано двічі.',
    pl: 'Dokument pracownika jest zapisany dwa razy.',
    de: 'Ein Dokument des Mitarbeiters ist doppelt vorhanden.',
    cy: 'Dogfen gweithiwr ddyblyg.',
  },
  'Worker documents exceed storage limit.': {
    ru: 'Документы работника занимают больше места, чем можно.',
    uk: 'Документи працівника займають більше місця, ніж можна.',
    pl: 'Dokumenty pracownika zajmują więcej miejsca, niż wolno.',
    de: 'Die Dokumente des Mitarbeiters überschreiten den zulässigen Speicherplatz.',
    cy: 'Mae dogfennau’r gweithiwr yn fwy na’r terfyn storio.',
  },
  'Invalid worker attachment.': {
    ru: 'Ошибка в фото или документе работника.',
    uk: 'Помилка у фото або документі працівника.',
    pl: 'Błędne zdjęcie lub dokument pracownika.',
    de: 'Fehlerhaftes Foto oder Dokument eines Mitarbeiters.',
    cy: 'Atodiad gweithiwr annilys.',
  },
  'Invalid worker attachment format.': {
    ru: 'Содержимое фото или документа работника не соответствует его типу.',
    uk: 'Вміст фото або документа працівника не відповідає його типу.',
    pl: 'Zawartość zdjęcia lub dokumentu pracownika nie odpowiada jego typowi.',
    de: 'Der Inhalt eines Fotos oder Dokuments des Mitarbeiters passt nicht zu seinem Typ.',
    cy: 'Nid yw cynnwys atodiad y gweithiwr yn cyfateb i’w fath.',
  },
} as const satisfies Rows
