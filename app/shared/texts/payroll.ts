import type { Rows } from './row.ts'

/** What is said of an estimated pay, and why there can be none. */
export default {
  'Automatic tax rules are available for UK only.': {
    ru: 'Налоги рассчитываются автоматически только для Великобритании.',
    uk: 'Податки розраховуються автоматично лише для Великої Британії.',
    pl: 'Podatki są liczone automatycznie tylko dla Wielkiej Brytanii.',
    de: 'Automatisch gerechnet wird nur mit britischen Steuern.',
    cy: 'Dim ond ar gyfer y DU y mae rheolau treth awtomatig ar gael.',
  },
  'Contractor payments are recorded separately; PAYE employee deductions do not apply automatically.': {
    ru: 'Выплаты подрядчикам записываются отдельно; удержания PAYE из зарплаты к ним сами собой не применяются.',
    uk: 'Виплати підрядникам записуються окремо; утримання PAYE із зарплати до них самі собою не застосовуються.',
    pl: 'Wypłaty dla podwykonawców dodaje się osobno; potrącenia PAYE pracownika nie obowiązują automatycznie.',
    de: 'Zahlungen an Subunternehmer werden getrennt erfasst; die Abzüge für Arbeitnehmer (PAYE) gelten dafür nicht von selbst.',
    cy: 'Cofnodir taliadau i gontractwyr ar wahân; nid yw didyniadau TWE (PAYE) i gyflogeion yn berthnasol yn awtomatig.',
  },
  'Tax code is outside the supported planning calculator. Use payroll software for the actual deductions.': {
    ru: 'С этим налоговым кодом зарплату здесь рассчитать нельзя. Точные удержания покажет программа для расчёта зарплаты.',
    uk: 'Із цим податковим кодом зарплату тут розрахувати не можна. Точні утримання покаже програма для розрахунку зарплати.',
    pl: 'Tego kodu podatkowego szacunek nie obejmuje. Rzeczywiste potrącenia poda program płacowy.',
    de: 'Mit diesem Tax Code lässt sich hier nicht rechnen. Die tatsächlichen Abzüge nennt ein Programm für die Lohnabrechnung.',
    cy: 'Nid yw’r gyfrifiannell gynllunio’n cefnogi’r cod treth hwn. Defnyddiwch feddalwedd cyflogres ar gyfer y didyniadau gwirioneddol.',
  },
  'Planning estimate: annualised non-cumulative tax. Not a PAYE payslip or HMRC RTI submission.': {
    ru: 'Приблизительный расчёт: налог так, как если бы весь год был таким же, без учёта прежних выплат. Это не расчётный листок PAYE и не отчёт RTI для HMRC.',
    uk: 'Приблизний розрахунок: податок так, ніби весь рік був таким самим, без урахування попередніх виплат. Це не розрахунковий листок PAYE і не звіт RTI для HMRC.',
    pl: 'Szacunek: podatek liczony tak, jakby cały rok był taki sam, bez wcześniejszych wypłat. To nie odcinek wypłaty PAYE ani zgłoszenie RTI do HMRC.',
    de: 'Schätzung: Steuer so, als wäre das ganze Jahr wie dieser Zeitraum, ohne frühere Zahlungen. Kein Lohnzettel (PAYE) und keine Lohnmeldung (RTI) an HMRC.',
    cy: 'Amcangyfrif cynllunio: treth fel petai’r flwyddyn gyfan yr un fath, heb gyfrif taliadau cynharach. Nid slip cyflog TWE (PAYE) na chyflwyniad RTI i CThEF mohono.',
  },
  'Use total earnings for the complete pay period, not one job. Other jobs, prior pay/tax, student loans, attachment orders, statutory pay and directors are not modelled.':
    {
      ru: 'Берите весь заработок за полный расчётный период, а не за одну работу. Другие места работы, прежние выплаты и налог, кредиты на обучение, взыскания, пособия и правила для директоров не учитываются.',
      uk: 'Беріть увесь заробіток за повний розрахунковий період, а не за одну роботу. Інші місця роботи, попередні виплати й податок, кредити на навчання, стягнення, лікарняні й декретні виплати та правила для директорів не враховуються.',
      pl: 'Podaj całe wynagrodzenie za pełny okres płacowy, nie za jedno zlecenie. Inne zatrudnienie, wcześniejsze wypłaty i podatek, kredyty studenckie, zajęcia komornicze, zasiłki i zasady dla dyrektorów nie są uwzględniane.',
      de: 'Nehmen Sie den ganzen Verdienst des vollen Lohnzeitraums, nicht den eines Auftrags. Andere Stellen, frühere Zahlungen und Steuern, Studienkredite, Pfändungen, gesetzliche Lohnersatzleistungen und Regeln für Geschäftsführer sind nicht berücksichtigt.',
      cy: 'Defnyddiwch gyfanswm yr enillion am y cyfnod cyflog cyfan, nid am un swydd yn unig. Nid yw swyddi eraill, cyflog a threth blaenorol, benthyciadau myfyrwyr, gorchmynion atafaelu, tâl statudol na chyfarwyddwyr wedi’u cynnwys.',
    },
  'Employer NI is a company cost, not deducted from the employee. Employment Allowance is not applied.': {
    ru: 'Взносы National Insurance работодателя — расход компании, из зарплаты они не удерживаются. Льгота Employment Allowance не учтена.',
    uk: 'Внески National Insurance роботодавця — витрати компанії, із зарплати вони не утримуються. Пільгу Employment Allowance не враховано.',
    pl: 'Składki National Insurance pracodawcy są kosztem firmy i nie są potrącane pracownikowi. Ulgi Employment Allowance nie uwzględniono.',
    de: 'Die National Insurance des Arbeitgebers zahlt die Firma; sie wird nicht vom Lohn abgezogen. Die Employment Allowance ist nicht berücksichtigt.',
    cy: 'Cost i’r cwmni yw Yswiriant Gwladol y cyflogwr; nid yw’n cael ei ddidynnu o gyflog y cyflogai. Nid yw’r Lwfans Cyflogaeth wedi’i gynnwys.',
  },
  'Pension assumes relief at source: 4% employee cash, 1% provider tax relief, 3% employer of qualifying earnings. Actual scheme may differ.':
    {
      ru: 'Пенсия рассчитана по схеме relief at source: 4% платит работник, 1% добавляет фонд как налоговую льготу, 3% платит работодатель, от зачётного заработка. Ваша схема может отличаться.',
      uk: 'Пенсію розраховано за схемою relief at source: 4% сплачує працівник, 1% додає фонд як податкову пільгу, 3% сплачує роботодавець, від заробітку, який враховується для пенсії. Ваша схема може відрізнятися.',
      pl: 'Emerytura z ulgą u źródła: 4% płaci pracownik, 1% dopłaca fundusz jako ulgę podatkową, 3% płaci pracodawca, od zarobków kwalifikowanych. Twój program emerytalny może być inny.',
      de: 'Altersvorsorge mit Steuervorteil beim Anbieter: 4\u00a0% zahlt der Arbeitnehmer, 1\u00a0% gibt der Anbieter als Steuervorteil dazu, 3\u00a0% zahlt der Arbeitgeber, vom anrechenbaren Verdienst. Ihr Vertrag kann anders sein.',
      cy: 'Mae’r pensiwn yn tybio rhyddhad wrth y tarddiad: 4% gan y cyflogai, 1% o ryddhad treth gan y darparwr a 3% gan y cyflogwr, o enillion cymhwysol. Gall y cynllun gwirioneddol fod yn wahanol.',
    },
  'Minimum-wage guidance is not verified for this date. Review the applicable pay-reference-period rate separately.': {
    ru: 'Минимальная оплата труда на эту дату не проверена. Действующую ставку для расчётного периода проверьте отдельно.',
    uk: 'Мінімальну оплату праці на цю дату не перевірено. Чинну ставку для розрахункового періоду перевірте окремо.',
    pl: 'Płaca minimalna na ten dzień nie jest sprawdzona. Sprawdź osobno stawkę obowiązującą w tym okresie płacowym.',
    de: 'Der Mindestlohn für dieses Datum ist nicht geprüft. Prüfen Sie selbst, welcher für diesen Lohnzeitraum gilt.',
    cy: 'Nid yw’r canllawiau isafswm cyflog wedi’u gwirio ar gyfer y dyddiad hwn. Adolygwch y gyfradd berthnasol ar wahân.',
  },
  'Rate is below the 21+ National Living Wage (£{rate} from {from}). Check the pay-reference-period start date, age and eligibility.': {
    ru: 'Ставка ниже минимальной оплаты National Living Wage для работников от 21 года (£{rate} с {from}). Проверьте начало расчётного периода, возраст и право на неё.',
    uk: 'Ставка нижча за мінімальну оплату для працівників від 21 року (£{rate} з {from}). Перевірте початок розрахункового періоду, вік і право на неї.',
    pl: 'Stawka jest niższa od płacy minimalnej od 21. roku życia (£{rate} od {from}). Sprawdź początek okresu płacowego, wiek i uprawnienia.',
    de: 'Der Stundenlohn liegt unter dem Mindestlohn ab 21 Jahren (£{rate} ab {from}). Prüfen Sie Beginn des Lohnzeitraums, Alter und Anspruch.',
    cy: 'Mae’r gyfradd yn is na’r Cyflog Byw Cenedlaethol 21+ (£{rate} o {from}). Gwiriwch ddyddiad dechrau’r cyfnod cyflog, oedran a chymhwysedd.',
  },
} as const satisfies Rows
