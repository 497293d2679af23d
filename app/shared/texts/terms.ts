import type { Rows } from './row.ts'

/** The terms of use and their acceptance. */
export default {
  'Review the current terms before editing. Reading and exports remain available.': {
    ru: 'Перед изменениями ознакомьтесь с действующими условиями. Чтение и экспорт остаются доступны.',
    uk: 'Перед змінами ознайомтеся з чинними умовами. Перегляд та експорт залишаються доступними.',
    pl: 'Przed edycją zapoznaj się z aktualnymi warunkami. Odczyt i eksport pozostają dostępne.',
    de: 'Lesen Sie vor der Bearbeitung die aktuellen Bedingungen. Lesen und Exportieren bleiben möglich.',
    cy: 'Adolygwch y telerau cyfredol cyn golygu. Mae darllen ac allforio yn dal ar gael.',
  },
  'Product terms': {
    ru: 'Условия использования продукта',
    uk: 'Умови використання продукту',
    pl: 'Warunki korzystania',
    de: 'Nutzungsbedingungen',
    cy: 'Telerau’r cynnyrch',
  },
  'Terms version': {
    ru: 'Версия условий',
    uk: 'Версія умов',
    pl: 'Wersja warunków',
    de: 'Version der Bedingungen',
    cy: 'Fersiwn y telerau',
  },
  'Review terms': {
    ru: 'Открыть условия',
    uk: 'Переглянути умови',
    pl: 'Przeczytaj warunki',
    de: 'Bedingungen lesen',
    cy: 'Adolygu’r telerau',
  },
  'I have read and accept these terms': {
    ru: 'Условия прочитаны, я их принимаю',
    uk: 'Умови прочитано, я їх приймаю',
    pl: 'Znam te warunki i je akceptuję',
    de: 'Ich habe diese Bedingungen gelesen und akzeptiere sie',
    cy: 'Rwyf wedi darllen y telerau hyn ac yn eu derbyn',
  },
  'This is a private pilot. Review terms before editing. Reading and exports remain available.': {
    ru: 'Это закрытая тестовая версия. Перед изменениями ознакомьтесь с условиями. Чтение и экспорт остаются доступны.',
    uk: 'Це закрита тестова версія. Перед змінами ознайомтеся з умовами. Перегляд та експорт залишаються доступними.',
    pl: 'To zamknięta wersja testowa. Przed edycją zapoznaj się z warunkami. Odczyt i eksport pozostają dostępne.',
    de: 'Dies ist ein geschlossener Testbetrieb. Lesen Sie vor der Bearbeitung die Bedingungen. Lesen und Exportieren bleiben möglich.',
    cy: 'Cynllun peilot preifat yw hwn. Adolygwch y telerau cyn golygu. Mae darllen ac allforio yn dal ar gael.',
  },
  'Review documents': {
    ru: 'Открыть документы',
    uk: 'Переглянути документи',
    pl: 'Przeczytaj dokumenty',
    de: 'Dokumente lesen',
    cy: 'Adolygu’r dogfennau',
  },
  'Private pilot documents': {
    ru: 'Документы закрытой тестовой версии',
    uk: 'Документи закритої тестової версії',
    pl: 'Dokumenty zamkniętej wersji testowej',
    de: 'Dokumente des geschlossenen Testbetriebs',
    cy: 'Dogfennau’r cynllun peilot preifat',
  },
  'I reviewed and accept the private pilot documents': {
    ru: 'Документы закрытой тестовой версии прочитаны, я их принимаю',
    uk: 'Документи закритої тестової версії прочитано, я їх приймаю',
    pl: 'Znam dokumenty zamkniętej wersji testowej i je akceptuję',
    de: 'Ich habe die Dokumente des geschlossenen Testbetriebs gelesen und akzeptiere sie',
    cy: 'Rwyf wedi darllen dogfennau’r cynllun peilot preifat ac yn eu derbyn',
  },
  'Acceptance is not consent to marketing, tracking or mailbox access. Only a permitted administrator can record acceptance.': {
    ru: 'Принимая условия, вы не соглашаетесь на рекламу, слежение или доступ к почте. Подтвердить согласие может только администратор с нужным правом.',
    uk: 'Приймаючи умови, ви не погоджуєтеся на рекламу, стеження чи доступ до пошти. Підтвердити згоду може лише адміністратор із потрібним правом.',
    pl: 'Akceptacja nie oznacza zgody na marketing, śledzenie ani dostęp do skrzynki. Może ją zapisać tylko uprawniony administrator.',
    de: 'Die Annahme ist keine Einwilligung in Werbung, Nachverfolgung oder Zugriff auf Ihr Postfach. Nur ein berechtigter Administrator kann sie festhalten.',
    cy: 'Nid yw derbyn yn gydsyniad i farchnata, olrhain na mynediad i’ch blwch post. Dim ond gweinyddwr sydd â’r hawl gaiff gofnodi’r derbyn.',
  },
  'Record acceptance': {
    ru: 'Подтвердить согласие',
    uk: 'Підтвердити згоду',
    pl: 'Zapisz akceptację',
    de: 'Annahme festhalten',
    cy: 'Cofnodi’r derbyn',
  },
} as const satisfies Rows
