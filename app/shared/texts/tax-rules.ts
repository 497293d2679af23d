import type { Rows } from './row.ts'

/** Refusals of the figures that follow from the tax rules. */
export default {
  'UK estimates support verified tax years {earlier} and {latest} only. Update verified rules before calculating another year.': {
    ru: 'Расчёты для Великобритании есть только за проверенные налоговые годы {earlier} и {latest}. Для другого года нужна версия программы с проверенными правилами.',
    uk: 'Розрахунки для Великої Британії є лише за перевірені податкові роки {earlier} і {latest}. Для іншого року потрібна версія програми з перевіреними правилами.',
    pl: 'Szacunki dla Wielkiej Brytanii obejmują tylko sprawdzone lata podatkowe {earlier} i {latest}. Inny rok wymaga wersji programu ze sprawdzonymi przepisami.',
    de: 'Britische Schätzungen gibt es nur für die geprüften Steuerjahre {earlier} und {latest}. Für ein anderes Jahr braucht das Programm erst geprüfte Regeln.',
    cy: 'Dim ond ar gyfer y blynyddoedd treth {earlier} a {latest}, sydd wedi’u gwirio, y mae amcangyfrifon y DU. Rhaid diweddaru’r rheolau cyn cyfrifo blwyddyn arall.',
  },
  'Corporation Tax planning supports accounting periods from 1 January {first} through 5 April {last} only. Update verified rules before calculating another period.':
    {
      ru: 'Расчёт Corporation Tax возможен только для отчётных периодов с 1 января {first} по 5 апреля {last}. Для другого периода нужна версия программы с проверенными правилами.',
      uk: 'Розрахунок Corporation Tax можливий лише для звітних періодів від 1 січня {first} до 5 квітня {last}. Для іншого періоду потрібна версія програми з перевіреними правилами.',
      pl: 'Szacunek Corporation Tax obejmuje tylko lata obrotowe od 1 stycznia {first} do 5 kwietnia {last}. Inny okres wymaga wersji programu ze sprawdzonymi przepisami.',
      de: 'Die Körperschaftsteuer lässt sich nur für Geschäftsjahre vom 1. Januar {first} bis zum 5. April {last} schätzen. Für einen anderen Zeitraum braucht das Programm erst geprüfte Regeln.',
      cy: 'Dim ond cyfnodau cyfrifyddu o 1 Ionawr {first} hyd 5 Ebrill {last} y mae cynllunio Treth Gorfforaeth yn eu cwmpasu. Rhaid diweddaru’r rheolau cyn cyfrifo cyfnod arall.',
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
