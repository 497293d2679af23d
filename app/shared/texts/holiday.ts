import type { Rows } from './row.ts'

/** What is said of a worker's holiday beside its figures. */
export default {
  'Leave before employment start is excluded from holiday totals. Review the worker start date and saved leave records.': {
    ru: 'Отпуск до начала работы в итоги не входит. Проверьте дату начала работы и записанный отпуск.',
    uk: 'Відпустка до початку роботи в підсумки не входить. Перевірте дату початку роботи й записану відпустку.',
    pl: 'Urlop sprzed zatrudnienia nie wchodzi do sum. Sprawdź początek zatrudnienia i zapisany urlop.',
    de: 'Urlaub vor Beginn der Beschäftigung zählt nicht mit. Prüfen Sie den Beginn und die erfassten Urlaubstage.',
    cy: 'Nid yw gwyliau cyn dechrau’r gyflogaeth yn y cyfansymiau. Adolygwch ddyddiad dechrau’r gweithiwr a’r gwyliau a gofnodwyd.',
  },
  'Self-employed contractors do not automatically receive employee holiday entitlement; confirm the actual legal worker status.': {
    ru: 'У подрядчиков, работающих на себя, нет автоматического права на отпуск; уточните, кем человек считается по закону.',
    uk: 'Самозайняті підрядники не мають автоматичного права на відпустку; уточніть, ким людина вважається за законом.',
    pl: 'Samozatrudnionym podwykonawcom urlop pracowniczy nie przysługuje automatycznie; ustal ich faktyczny status prawny.',
    de: 'Selbstständige Subunternehmer haben nicht von selbst Anspruch auf Urlaub; klären Sie, was die Person rechtlich ist.',
    cy: 'Nid yw contractwyr hunangyflogedig yn cael hawl gwyliau cyflogai yn awtomatig; cadarnhewch wir statws cyfreithiol y gweithiwr.',
  },
  'The 12.07% method is not calculated for leave years starting before 1 April 2024.': {
    ru: 'Способ 12,07% не применяется к отпускным годам, начавшимся до 1 апреля 2024.',
    uk: 'Спосіб 12,07% не застосовується до відпускних років, що почалися до 1 квітня 2024 року.',
    pl: 'Metody 12,07% nie stosuje się do lat urlopowych rozpoczętych przed 1 kwietnia 2024.',
    de: 'Für Urlaubsjahre, die vor dem 1. April 2024 begonnen haben, wird nicht mit 12,07\u00a0% gerechnet.',
    cy: 'Nid yw’r dull 12.07% yn cael ei gyfrifo ar gyfer blynyddoedd gwyliau a ddechreuodd cyn 1 Ebrill 2024.',
  },
  'Review conflicting or possibly duplicated work records before relying on the holiday balance.': {
    ru: 'Прежде чем полагаться на остаток отпуска, проверьте расходящиеся или, возможно, повторные записи о работе.',
    uk: 'Перш ніж покладатися на залишок відпустки, перевірте записи про роботу, які розходяться або, можливо, повторюються.',
    pl: 'Zanim zaufasz tej liczbie dni urlopu, sprawdź sprzeczne lub powtórzone wpisy pracy.',
    de: 'Prüfen Sie widersprüchliche oder vielleicht doppelte Arbeitseinträge, bevor Sie sich auf den Resturlaub verlassen.',
    cy: 'Adolygwch gofnodion gwaith sy’n gwrthdaro neu a allai fod yn ddyblyg cyn dibynnu ar y gwyliau sy’n weddill.',
  },
  '12.07% accrual is rounded per pay period from recorded hours. Additional accrual during sickness/statutory family leave and statutory maximum need review. The current pay period may be incomplete.':
    {
      ru: 'Отпуск — 12,07% от записанных часов, с округлением за каждый расчётный период. Отпуск, заработанный за время болезни или отпуска по уходу за ребёнком, и наибольший срок по закону проверьте отдельно. Текущий период может быть неполным.',
      uk: 'Відпустка у 12,07% від записаних годин округлюється за кожен розрахунковий період. Відпустку, зароблену за час хвороби чи відпустки для догляду за дитиною, і найбільший строк за законом перевірте окремо. Поточний період може бути неповним.',
      pl: 'Urlop w wysokości 12,07% zapisanych godzin zaokrągla się w każdym okresie płacowym. Urlop nabyty podczas choroby lub urlopu rodzicielskiego oraz ustawowe maksimum wymagają sprawdzenia. Bieżący okres może być niepełny.',
      de: '12,07\u00a0% der erfassten Stunden, je Lohnzeitraum gerundet. Urlaub, der während Krankheit oder Elternzeit entsteht, und die gesetzliche Obergrenze prüfen Sie selbst. Der laufende Lohnzeitraum kann unvollständig sein.',
      cy: 'Mae’r 12.07% yn cael ei dalgrynnu fesul cyfnod cyflog o’r oriau a gofnodwyd. Mae angen adolygu gwyliau ychwanegol yn ystod salwch neu absenoldeb teulu statudol, a’r uchafswm statudol. Gall y cyfnod cyflog presennol fod yn anghyflawn.',
    },
  'Regular-hours entitlement for this leave year is prorated by calendar days for start date and recorded schedule changes; hours round up to 0.01. This is annual allocation, not first-year monthly availability. Carry-over, enhanced contractual leave and absence adjustments need review.':
    {
      ru: 'Отпуск при регулярных часах рассчитан по календарным дням с учётом начала работы и записанных изменений графика; часы округлены вверх до 0,01. Это отпуск на весь год, а не то, что доступно по месяцам в первый год. Перенос, дополнительный отпуск по договору и поправки за отсутствие проверьте отдельно.',
      uk: 'Відпустку за регулярних годин розраховано за календарними днями з урахуванням початку роботи й записаних змін графіка; години округлено вгору до 0,01. Це відпустка на весь рік, а не те, що доступно помісячно в перший рік. Перенесення, додаткову відпустку за договором і поправки за відсутність перевірте окремо.',
      pl: 'Urlop przy regularnych godzinach liczony jest według dni kalendarzowych, z uwzględnieniem początku pracy i zapisanych zmian grafiku; godziny zaokrągla się w górę do 0,01. To urlop na cały rok, a nie to, co przysługuje miesięcznie w pierwszym roku. Urlop przeniesiony, dodatkowy umowny i korekty za nieobecność wymagają sprawdzenia.',
      de: 'Der Urlaub bei regelmäßigen Stunden ist nach Kalendertagen aufgeteilt, mit Beginn und erfassten Änderungen der Arbeitszeit; Stunden sind auf 0,01 aufgerundet. Das ist der Urlaub des ganzen Jahres, nicht der monatlich verfügbare des ersten Jahres. Übertrag, vertraglichen Zusatzurlaub und Abwesenheiten prüfen Sie selbst.',
      cy: 'Mae’r hawl oriau rheolaidd ar gyfer y flwyddyn wyliau hon wedi’i rhannu yn ôl diwrnodau calendr, gyda’r dyddiad dechrau a’r newidiadau i’r amserlen a gofnodwyd; mae’r oriau’n cael eu talgrynnu i fyny i 0.01. Dyma’r dyraniad blynyddol, nid yr hyn sydd ar gael bob mis yn y flwyddyn gyntaf. Mae angen adolygu gwyliau a gariwyd drosodd, gwyliau contract ychwanegol ac addasiadau absenoldeb.',
    },
  'Enter contracted weekly hours and working days to calculate regular-hours holiday.': {
    ru: 'Чтобы рассчитать отпуск, укажите часы в неделю и рабочие дни по договору.',
    uk: 'Щоб розрахувати відпустку, укажіть години на тиждень і робочі дні за договором.',
    pl: 'Aby obliczyć urlop, podaj umowne godziny tygodniowe i dni pracy.',
    de: 'Geben Sie die vereinbarten Wochenstunden und Arbeitstage an, damit sich der Urlaub berechnen lässt.',
    cy: 'Rhowch yr oriau wythnosol a’r diwrnodau gwaith yn y contract i gyfrifo gwyliau oriau rheolaidd.',
  },
  'Recorded completed pay periods only: 12.07%, rounded to whole hours per period.': {
    ru: 'Только завершённые расчётные периоды с записанными часами: 12,07%, с округлением до целых часов за период.',
    uk: 'Лише завершені розрахункові періоди із записаними годинами: 12,07%, з округленням до цілих годин за період.',
    pl: 'Tylko zakończone okresy płacowe z zapisanymi godzinami: 12,07%, zaokrąglone do pełnych godzin w okresie.',
    de: 'Nur beendete Lohnzeiträume mit erfassten Stunden: 12,07\u00a0%, je Zeitraum auf ganze Stunden gerundet.',
    cy: 'Cyfnodau cyflog cyflawn a gofnodwyd yn unig: 12.07%, wedi’i dalgrynnu i oriau cyfan fesul cyfnod.',
  },
  'First employment year: first month prorated, then 1/12 on each calendar month start. Schedule changes require review.': {
    ru: 'Первый год работы: за первый месяц — пропорциональная часть, затем по 1/12 в начале каждого месяца. Изменения графика нужно проверить.',
    uk: 'Перший рік роботи: за перший місяць — частка, далі 1/12 на початку кожного місяця. Зміни графіка потрібно перевірити.',
    pl: 'Pierwszy rok zatrudnienia: za pierwszy miesiąc proporcjonalnie, potem 1/12 na początku każdego miesiąca. Zmiany grafiku wymagają sprawdzenia.',
    de: 'Erstes Beschäftigungsjahr: im ersten Monat anteilig, dann 1/12 zu Beginn jedes Monats. Änderungen der Arbeitszeit müssen geprüft werden.',
    cy: 'Blwyddyn gyntaf y gyflogaeth: cyfran am y mis cyntaf, yna 1/12 ar ddechrau pob mis calendr. Mae angen adolygu newidiadau i’r amserlen.',
  },
  'Whoever leaves is owed only the part of this allocation up to their last day, less the leave taken.': {
    ru: 'Кто увольняется, тому положена только часть этого отпуска — до последнего дня работы, за вычетом уже взятого.',
    uk: 'Хто звільняється, тому належить лише частина цієї відпустки — до останнього дня роботи, без уже використаної.',
    pl: 'Osobie, która odchodzi z pracy, należy się tylko część tego urlopu do ostatniego dnia, pomniejszona o urlop wykorzystany.',
    de: 'Wer ausscheidet, hat nur Anspruch auf den Teil dieses Urlaubs bis zum letzten Arbeitstag, abzüglich des genommenen.',
    cy: 'Dim ond y rhan o’r dyraniad hwn hyd at y diwrnod olaf sy’n ddyledus i rywun sy’n gadael, llai’r gwyliau a gymerwyd.',
  },
  'After the first employment year, full leave-year allocation is available; this is not hourly accrual.': {
    ru: 'После первого года работы доступен весь отпуск отпускного года; он не копится по часам.',
    uk: 'Після першого року роботи доступна вся відпустка відпускного року; вона не накопичується за годинами.',
    pl: 'Po pierwszym roku zatrudnienia dostępny jest cały urlop na rok urlopowy; nie nalicza się go godzinowo.',
    de: 'Nach dem ersten Beschäftigungsjahr steht der ganze Urlaub des Urlaubsjahres zur Verfügung; er sammelt sich nicht stundenweise an.',
    cy: 'Ar ôl y flwyddyn gyntaf o gyflogaeth, mae holl wyliau’r flwyddyn wyliau ar gael; nid ydynt yn cronni fesul awr.',
  },
  'Holiday pay amount is an estimate for fixed regular hourly pay only. Variable pay, commission or regular overtime need the relevant gross-pay history; net worker payments cannot supply a lawful 52-week average.':
    {
      ru: 'Сумма отпускных — приблизительный расчёт только для постоянной почасовой оплаты. При переменной оплате, комиссионных или регулярных сверхурочных нужна история начислений; по выплатам на руки законное среднее за 52 недели не получить.',
      uk: 'Сума відпускних — приблизний розрахунок лише для постійної погодинної оплати. За змінної оплати, комісійних або регулярних понаднормових потрібна історія нарахувань; за виплатами на руки законне середнє за 52 тижні не розрахувати.',
      pl: 'Kwota wynagrodzenia urlopowego to szacunek tylko dla stałej stawki godzinowej. Przy zmiennej płacy, prowizji lub stałych nadgodzinach potrzebna jest historia wynagrodzeń brutto; z wypłat netto nie obliczy się zgodnej z prawem średniej z 52 tygodni.',
      de: 'Das Urlaubsentgelt ist nur für festen, regelmäßigen Stundenlohn geschätzt. Bei wechselndem Lohn, Provisionen oder regelmäßigen Überstunden braucht es die Bruttolöhne; aus Nettozahlungen lässt sich der gesetzliche Durchschnitt aus 52 Wochen nicht bilden.',
      cy: 'Amcangyfrif ar gyfer cyflog fesul awr sefydlog a rheolaidd yn unig yw swm y tâl gwyliau. Mae angen hanes cyflog gros perthnasol ar gyfer cyflog amrywiol, comisiwn neu oramser rheolaidd; ni all taliadau net roi cyfartaledd cyfreithlon dros 52 wythnos.',
    },
} as const satisfies Rows
