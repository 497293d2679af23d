import type { Rows } from './row.ts'

/** Refusals of the figures that follow from the tax rules. */
export default {
  'UK estimates support verified tax years 2025/26 and 2026/27 only. Update verified rules before calculating another year.': {
    ru: 'Расчёты для Великобритании есть только за проверенные налоговые годы 2025/26 и 2026/27. Для другого года нужна версия программы с проверенными правилами.',
    uk: 'Розрахунки для Великої Британії є лише за перевірені податкові роки 2025/26 і 2026/27. Для іншого року потрібна версія програми з перевіреними правилами.',
    pl: 'Szacunki dla Wielkiej Brytanii obejmują tylko sprawdzone lata podatkowe 2025/26 i 2026/27. Inny rok wymaga wersji programu ze sprawdzonymi przepisami.',
    de: 'Britische Schätzungen gibt es nur für die geprüften Steuerjahre 2025/26 und 2026/27. Für ein anderes Jahr braucht das Programm erst geprüfte Regeln.',
    cy: 'Dim ond ar gyfer y blynyddoedd treth 2025/26 a 2026/27, sydd wedi’u gwirio, y mae amcangyfrifon y DU. Rhaid diweddaru’r rheolau cyn cyfrifo blwyddyn arall.',
  },
  'Corporation Tax planning supports accounting periods from 1 January 2025 through 5 April 2027 only. Update verified rules before calculating another period.':
    {
      ru: 'Расчёт Corporation Tax возможен только для отчётных периодов с 1 января 2025 по 5 апреля 2027. Для другого периода нужна версия программы с проверенными правилами.',
      uk: 'Розрахунок Corporation Tax можливий лише для звітних періодів від 1 січня 2025 до 5 квітня 2027. Для іншого періоду потрібна версія програми з перевіреними правилами.',
      pl: 'Szacunek Corporation Tax obejmuje tylko okresy obrachunkowe od 1 stycznia 2025 do 5 kwietnia 2027. Inny okres wymaga wersji programu ze sprawdzonymi przepisami.',
      de: 'Die Körperschaftsteuer lässt sich nur für Geschäftsjahre vom 1. Januar 2025 bis zum 5. April 2027 schätzen. Für einen anderen Zeitraum braucht das Programm erst geprüfte Regeln.',
      cy: 'Dim ond cyfnodau cyfrifyddu o 1 Ionawr 2025 hyd 5 Ebrill 2027 y mae cynllunio Treth Gorfforaeth yn eu cwmpasu. Rhaid diweddaru’r rheolau cyn cyfrifo cyfnod arall.',
    },
  'Invalid income-tax planning amount.': {
    ru: 'С этой суммой нельзя рассчитать подоходный налог.',
    uk: 'Із цією сумою не можна розрахувати податок на доходи.',
    pl: 'Dla tej kwoty nie można oszacować podatku dochodowego.',
    de: 'Mit diesem Betrag lässt sich die Einkommensteuer nicht schätzen.',
    cy: 'Ni ellir amcangyfrif Treth Incwm ar y swm hwn.',
  },
  'Invalid National Insurance amount.': {
    ru: 'С этой суммой нельзя рассчитать National Insurance.',
    uk: 'Із цією сумою не можна розрахувати National Insurance.',
    pl: 'Dla tej kwoty nie można oszacować składek National Insurance.',
    de: 'Mit diesem Betrag lässt sich die National Insurance nicht schätzen.',
    cy: 'Ni ellir amcangyfrif Yswiriant Gwladol ar y swm hwn.',
  },
  'National Insurance amount is too large.': {
    ru: 'Сумма National Insurance слишком велика.',
    uk: 'Сума National Insurance завелика.',
    pl: 'Kwota National Insurance jest za duża.',
    de: 'Der Betrag der National Insurance ist zu groß.',
    cy: 'Mae’r swm Yswiriant Gwladol yn rhy fawr.',
  },
  'Unsupported payroll planning inputs.': {
    ru: 'С этими данными нельзя рассчитать зарплату.',
    uk: 'Із цими даними не можна розрахувати зарплату.',
    pl: 'Z tymi danymi nie można oszacować wynagrodzenia.',
    de: 'Mit diesen Angaben lässt sich der Lohn nicht schätzen.',
    cy: 'Ni ellir amcangyfrif cyflog â’r manylion hyn.',
  },
  'Unsupported contribution rate.': {
    ru: 'С такой ставкой взноса нельзя рассчитать зарплату.',
    uk: 'Із такою ставкою внеску не можна розрахувати зарплату.',
    pl: 'Z taką stawką składki nie można oszacować wynagrodzenia.',
    de: 'Mit diesem Beitragssatz lässt sich der Lohn nicht schätzen.',
    cy: 'Ni ellir amcangyfrif cyflog â’r gyfradd gyfrannu hon.',
  },
} as const satisfies Rows
