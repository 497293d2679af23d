import type { Messages } from './row.ts'

/** An archived business, and the change to another legal structure. */
export default {
  'This business is archived. Reopen it to change records.': {
    codes: ['BUSINESS_ARCHIVED'],
    ru: 'Этот бизнес в архиве. Возобновите работу с ним для изменения записей.',
    uk: 'Цей бізнес в архіві. Відновіть роботу з ним для зміни записів.',
    pl: 'Ta firma jest zarchiwizowana. Otwórz ją ponownie, aby zmieniać dane.',
    de: 'Dieses Unternehmen ist archiviert. Öffnen Sie es für Änderungen wieder.',
    cy: "Mae'r busnes hwn wedi'i archifo. Ailagorwch ef i newid cofnodion.",
  },
  'Use Business structure & history to create a separate Sole trader or LTD. Existing financial history stays in the original business.': {
    codes: ['BUSINESS_TRANSITION_REQUIRED'],
    ru: 'Откройте «Тип бизнеса и история» и создайте отдельный Sole trader или LTD. Финансовая история остаётся у прежнего бизнеса.',
    uk: 'Відкрийте «Тип бізнесу та історія» й створіть окремий Sole trader або LTD. Фінансова історія залишається у попереднього бізнесу.',
    pl: 'W sekcji „Forma prawna i historia” utwórz osobną firmę jako Sole trader lub LTD. Dotychczasowa historia finansowa pozostaje w pierwotnej firmie.',
    de: 'Legen Sie unter „Unternehmensform und Historie“ ein eigenes Unternehmen als Sole Trader oder LTD an. Die bisherigen Finanzdaten bleiben beim alten Unternehmen.',
    cy: "Defnyddiwch Strwythur a hanes y busnes i greu Unig fasnachwr neu LTD ar wahân. Mae'r hanes ariannol presennol yn aros yn y busnes gwreiddiol.",
  },
  'Enter the new business name, legal type and start date.': {
    codes: ['BUSINESS_TRANSITION_FIELDS'],
    ru: 'Введите название нового бизнеса, юридический тип и дату начала.',
    uk: 'Введіть назву нового бізнесу, юридичний тип і дату початку.',
    pl: 'Podaj nazwę nowej firmy, formę prawną i datę rozpoczęcia.',
    de: 'Geben Sie Name, Rechtsform und Beginn des neuen Unternehmens ein.',
    cy: "Rhowch enw, math cyfreithiol a dyddiad dechrau'r busnes newydd.",
  },
} as const satisfies Messages
