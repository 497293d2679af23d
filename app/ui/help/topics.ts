// What help explains: its topics in their order, and where each is done.
import type { Permission } from '../../shared/rights.ts'
import type help from '../../shared/texts/help.ts'
import type { Template, Text } from '../../shared/texts/index.ts'
import type { View } from '../context.ts'

/** What the steps call by its name on the screen: a button that is called otherwise is called so here too. */
export const NAMES = {
  accountant: 'For accountant',
  activity: 'Activity history',
  addClient: 'Add client',
  addExpense: 'Add expense',
  addWorker: 'Add worker',
  adjust: 'Adjust detected fields',
  anyway: 'Continue Anyway',
  applyRates: 'Apply reviewed increases',
  bank: 'Bank',
  blank: 'Leave email blank',
  calculators: 'Calculators',
  changeFolder: 'Change storage folder',
  clients: 'Clients',
  compare: 'Compare business periods',
  confirmCustomers: 'Confirm selected customers',
  customerCards: 'Choose existing customer cards',
  continueWorking: 'Continue working',
  correct: 'Correct wording / contacts',
  custom: 'Custom',
  delete: 'Delete',
  deleted: 'Deleted',
  deleteSelected: 'Delete selected',
  documents: 'Invoices & quotes',
  doImport: 'Import clients',
  editInvoice: 'Edit invoice',
  editProfile: 'Edit profile',
  emailCentre: 'Email centre',
  emailSending: 'Email sending',
  enterOld: 'Enter old invoice manually',
  expenses: 'Expenses',
  folderDetails: 'Folder and file details',
  full: 'Full',
  holidayPay: 'Holiday pay reference',
  importClients: 'Import clients (Excel / CSV)',
  importedOld: 'Imported invoices',
  importHistory: 'Import history',
  importOld: 'Import old invoices',
  inactive: 'Inactive',
  issue: 'Issue document',
  issueNow: 'Issue now',
  keepDraft: 'Keep Draft',
  layout: 'File layout options',
  makeActive: 'Make active',
  markInactive: 'Mark inactive',
  markSent: 'Mark as sent manually',
  myBusiness: 'My business',
  newInvoice: 'New invoice',
  oldInvoices: 'Old invoices',
  openPdf: 'Open PDF',
  onlyDocument: 'Save document only — no financial record',
  openProfile: 'Open profile',
  payPeriods: 'Pay periods and holiday review',
  print: 'Print chart',
  privateWorkers: 'Workers · private',
  purge: 'Delete permanently',
  quotes: 'Quotes',
  raiseRates: 'Raise hourly rates together',
  recordHours: 'Record hours',
  recordPayment: 'Record payment',
  recordWage: 'Record payment @worker',
  recoveryKey: 'Save / replace recovery key',
  repeat: 'Repeat last invoice',
  reports: 'Charts & reports',
  restore: 'Restore',
  resume: 'Resume queue',
  reviewDocument: 'Review document',
  reviewSales: 'Review and import sales invoices',
  saveBackup: 'Save backup',
  saveContinue: 'Save client and continue',
  savePdf: 'Save PDF',
  savePreview: 'Save & preview',
  saveReady: 'Save all ready invoices',
  security: 'Password & backup',
  selectEvery: 'Select every client',
  selectShown: 'Select all filtered',
  settings: 'Settings',
  setUpEmail: 'Set up email',
  show: 'Show',
  simple: 'Simple',
  skip: 'Skip duplicates',
  smtpAccepted: 'SMTP accepted',
  storage: 'Storage',
  testConnection: 'Test saved connection',
  thisComputer: 'This computer only',
  undo: 'Undo batch',
  unfilled: 'Unfilled',
  unpaid: 'Unpaid',
  updatePreview: 'Update preview',
  validOnly: 'Import valid rows only',
  watchFolder: 'Check for new files automatically',
  willAdd: 'Will add',
  users: 'Users',
  withKey: 'Forgot password? Use recovery key',
} as const satisfies Record<string, Text>

interface Topic {
  id: string
  title: Extract<keyof typeof help, Text>
  steps: readonly Extract<keyof typeof help, Template>[]
  /** Where it is done, and the right that this takes. */
  route?: { view: View; right?: Permission /** Open in every view mode. */; utility?: true }
  /** What else people call it, in all languages and as they spell it. */
  aliases?: string
}

export const topics: readonly Topic[] = [
  {
    id: 'finance',
    title: 'Financial reports and accountant handover',
    steps: [
      'Figures by invoices use the dates of invoices and posted corrections. Figures by payments use the dates of payments and refunds. VAT in “{accountant}” has its own method: tax points for standard VAT, payment dates for cash VAT.',
      'Choose the period and basis in “{accountant}”. The file of financial controls in the pack explains its totals to the penny and what is left out. Receipts, private invoice allocation with the UTR, and the full audit are included only if you tick them.',
      'Enter a worker’s company cost once, with “{recordWage}”, and not again as an expense. Looking through a bank statement records nothing by itself. Proposed credits and refunds, and forecasts, do not change recorded totals.',
    ],
  },
  {
    id: 'start',
    title: 'Start here',
    steps: [
      'Open “{settings} → {myBusiness}” and enter your name and address. A logo is optional. Fill in the VAT details only if you are VAT registered.',
      'Open “{clients}” and choose “{addClient}”. Check the name and address, then save.',
      'Before you enter real records, open “{settings} → {security}”. Choose “{recoveryKey}” and keep that file apart from this computer. Then choose “{saveBackup}”.',
      'Choose how much you see: “{simple}” for everyday invoicing, “{full}” for every module, “{custom}” for the modules that you pick. Changing this deletes no records.',
    ],
    route: { view: 'settings', right: 'settings.manage' },
  },
  {
    id: 'import',
    title: 'Importing clients',
    steps: [
      'Open “{clients}”, choose “{importClients}” and select an XLSX or CSV file. You see a preview before anything is saved.',
      'Check names, addresses, email addresses and phone numbers. If a value is in the wrong field, choose the right column under “{adjust}”.',
      'One column may hold the names of both people and companies. Under “{adjust}”, choose separate columns for first and last names only if your file has them. Optional fields may stay blank.',
      '“{willAdd}” shows how many clients will be added. Duplicates are skipped unless you choose otherwise. “{doImport}” saves the clients; closing the window cancels.',
      '“{importHistory}” shows what came of each import. Owners and Admins choose “{undo}” there and see what can be undone before it happens.',
    ],
    route: { view: 'clients', right: 'clients.view' },
    aliases:
      'duplicate clients csv excel transfer customers дубли карточек перенести загрузить импорт клиентов дублі карток перенести завантажити клієнтів doppelte Kunden importieren übertragen hochladen duplikaty przenieść wgrać importować klientów',
  },
  {
    id: 'document-import',
    title: 'Import old sales invoices',
    steps: [
      'In “{documents}”, choose “{importOld}” and the folder or archive with their PDFs. What is clear is saved together, the rest you check one by one. A CSV or XLSX list opens row by row. “{enterOld}” is for single invoices.',
      'Take PDFs of invoices that this business has issued, and save photos as PDFs first. Receipts belong in “{expenses}”, statements in “{bank}”. Folders within the folder are checked too. To open a RAR archive, the computer needs 7-Zip.',
      'You need not wait for the check: choose “{continueWorking}”. If “{watchFolder}” is ticked, new files are looked for while the business is open. Files that have not changed are not read again.',
      'A scanned invoice holds no text that can be read. Choose “{openPdf}”, enter its details from the original, check the amounts and save it.',
      '“{reviewDocument}” shows an invoice beside its original. If several of your clients could be meant, choose the right ones under “{customerCards}”, then “{confirmCustomers}”.',
      'Check the number and the total of the invoices that are ready. “{reviewSales}” shows them line by line, “{saveReady}” saves them together. Copies of one file are left out.',
      '“{oldInvoices}” shows what is still owed and records payments. Old turnover is not added to your current reports. What was saved by mistake can be taken back in “{importedOld}” until it has payments.',
    ],
    route: { view: 'documents', right: 'invoices.create' },
    aliases:
      'scan old invoices original pdf duplicate folder archive сканировать старые инвойсы инвойсы счета фактуры оригинал папка сканувати старі рахунки інвойси оригінал папка skanować stare faktury oryginał folder alte Rechnungen scannen Original Ordner sganio hen anfonebau gwreiddiol ffolder',
  },
  {
    id: 'import-errors',
    title: 'Import: a row needs correction',
    steps: [
      'If an email address is not valid, choose “{blank}” beside that row, check the updated preview and import the clients. No other field changes, and your file stays as it is.',
      'The row number counts the heading row of your file. An error about the number of columns usually means a comma without quotation marks or the wrong separator: check “{layout}”, or correct the list in the program that it comes from.',
      'A client needs no email address: None, null and n/a count as blank. Correct any other address that is not valid, or choose “{blank}”. Never guess one.',
      'Tick “{validOnly}” to leave out the rows with errors. The result says how many were not imported. Correct them in your file and import it again with “{skip}”.',
    ],
    route: { view: 'clients', right: 'clients.view' },
    aliases:
      'invalid email address wrong ошибка почта имейл неверный исправить помилка пошта неправильний виправити błąd mail nieprawidłowy poprawić Fehler Mail ungültig korrigieren',
  },
  {
    id: 'invoice',
    title: 'Create, repeat and correct an invoice',
    steps: [
      'Open “{documents}”, choose “{newInvoice}” and then a client. If you have no clients yet, enter the client’s details and choose “{saveContinue}”.',
      'Enter the dates, description, quantity and unit price. “{savePreview}” saves a draft. Check the total, VAT, discount and payment details.',
      'Choose “{issue}”. If required details are missing, complete them there, or choose “{keepDraft}” and finish later.',
      '“{issueNow}” gives the invoice its permanent number. If only optional details are missing, choose “{anyway}”. “{savePdf}” saves a copy. Sending it to the client is a separate step.',
      'For similar work, start a new invoice, choose the client and then “{repeat}” where it is offered. Check the new dates and hours.',
      'A quote proposes a price; it has its own numbers and asks for no payment. To change an issued invoice, open it and choose “{editInvoice}” or “{correct}”. The earlier version is kept. Read the warning and tell your client about the correction.',
    ],
    route: { view: 'documents', right: 'invoices.view' },
    aliases:
      'how to make a bill repeat invoice quote estimate hours date number как сделать счёт счет инвойс создать новый выставить повторить смета часы дата номер як зробити рахунок інвойс створити новий виставити повторити кошторис години jak zrobić fakturę rachunek nowa powtórzyć wycena godziny data numer Rechnung schreiben erstellen neu wiederholen Kostenvoranschlag Stunden Datum Nummer',
  },
  {
    id: 'delete',
    title: 'Delete or mark inactive',
    steps: [
      'Clients: choose “{delete}” on one client, or tick several and choose “{deleteSelected}”, then confirm once with your login password. Their invoices and payments are kept. “{markInactive}” keeps a client under the filter “{inactive}”.',
      'Invoices: “{delete}” moves a draft to “{deleted}”, where you choose “{restore}” or “{purge}”. Nothing there goes by itself unless you turn on automatic cleanup. Issued invoices cannot be deleted: correct or cancel them. Deleting a draft refunds no payment.',
    ],
    route: { view: 'documents', right: 'invoices.view' },
    aliases:
      'trash restore recycle bin remove deleted корзина восстановить удалить стереть кошик відновити видалити kosz przywrócić usunąć skasować Papierkorb wiederherstellen löschen',
  },
  {
    id: 'selection',
    title: 'Selecting clients and inactive clients',
    steps: [
      '“{selectShown}” ticks only the clients that are shown. A new search or filter drops hidden clients from the selection. “{selectEvery}” clears the search, then ticks all clients, active and inactive.',
      'Choose “{markInactive}” for clients that you no longer serve, with a note if you like. “{show}” → “{inactive}” finds them, and “{makeActive}” brings them back. Deleting a client does not delete their invoices.',
    ],
    route: { view: 'clients', right: 'clients.view' },
  },
  {
    id: 'payments',
    title: 'Payments and unpaid invoices',
    steps: [
      'Choose “{recordPayment}” only after the money has arrived. Part payments reduce the amount due. “{unpaid}” shows what is owed by client and invoice: amber is overdue, red is 60 or more days overdue.',
      'Whether an invoice is paid and whether it was sent are two things. Saving a PDF or opening an email draft does not mark it as sent. If you sent it outside the program, choose “{markSent}”.',
    ],
    route: { view: 'unpaid', right: 'invoices.view' },
    aliases:
      'who owes me unpaid balance кто мне должен не оплачено долг остаток частичная оплата хто мені винен не оплачено борг залишок часткова оплата kto mi jest winien niezapłacone dług saldo częściowa wpłata wer schuldet mir nicht bezahlt Schulden Restbetrag Teilzahlung pwy sydd mewn dyled i mi heb dalu dyled balans taliad rhannol',
  },
  {
    id: 'workers',
    title: 'Workers, hours and private invoice details',
    steps: [
      'Choose “{addWorker}” and enter the rate, employment details and holiday pattern. Record dated hours in the profile with “{recordHours}”, or assign workers and their actual hours inside an invoice, under “{privateWorkers}”. The client’s PDF never shows them.',
      '“{openProfile}” shows recorded hours, payments and the share of invoiced revenue. That share and the pay and tax calculators are estimates. A worker’s statement is for your own use: it is no PAYE payslip and no report to HMRC.',
      'Under “{editProfile} → {payPeriods}”, set the day on which the week ends, or the day on which the month starts (1–28), as the contract says. Changed periods need a new review. Saved wages and invoice amounts are never rewritten.',
      'For irregular hours, enter under “{payPeriods}” the yearly holiday cap in hours that you have checked, and confirm the standard case before you rely on the balance. Sickness, family leave, carry-over and better contracts need an adjusted calculation. An unknown cap never means unlimited holiday.',
      '“{holidayPay}” opens a table of complete weeks and changes no records. Enter eligible gross pay and mark unpaid, sickness and family weeks. Add earlier weeks until 52 count, within 104 weeks or the time employed, if that is shorter. If weeks are missing, there is no average. Net payments are never used.',
      '“{settings}” has “{raiseRates}”, by a fixed amount or a percentage, for the active workers or clients that you choose. Check names, old and new rates, then choose “{applyRates}”. If anything changes after the preview, preview again. A planned increase runs once on its day or at the next login. Earlier amounts stay as recorded.',
    ],
    route: { view: 'workers', right: 'workers.view' },
    aliases:
      'employee staff holiday payslip сотрудник рабочий отпуск зарплата співробітник робітник відпустка зарплата pracownik urlop wypłata pensja Angestellter Personal Urlaub Lohn Gehalt',
  },
  {
    id: 'email',
    title: 'Send email now or later',
    steps: [
      'In the preview you can type a subject for one message or for all selected ones, then choose “{updatePreview}”. If the subject stays blank, the saved template for invoices, quotes or reminders is used.',
      'Times are those of Europe/London. A missed message waits until you are logged in and online again: check the queue before you choose “{resume}”. An email that has been handed over cannot be called back.',
      'In “{setUpEmail}”, save the settings first, then choose “{testConnection}”. The test sends no email.',
      'Confirming messages pauses the queue, including the new ones: choose “{resume}” in “{emailCentre}” to send them. A message on its way may still finish. If the result is unknown, the program does not try again by itself.',
      'To send with Gmail or another provider, open “{settings} → {emailSending}” and enter the provider’s server and, where it is needed, an app password. Go online and check the sender address.',
      'Issue the invoice and check the recipient before you queue or schedule it. Messages in “{emailCentre}” go out while the computer is awake and online and you are logged in. Closing the program, locking it or sleep pauses them.',
      '“{smtpAccepted}” means that the provider took the message, not that your client has read it. If a result is uncertain, ask your provider before you try again, so that nothing is sent twice.',
    ],
    route: { view: 'email', right: 'invoices.view' },
    aliases:
      'email invoice smtp gmail schedule send как отправить почтой письмо клиенту имейл емейл мыло запланировать як надіслати поштою лист клієнту імейл запланувати wysłać wysyłka zaplanować mail senden schicken verschicken planen Mail',
  },
  {
    id: 'backup',
    title: 'Encrypted backups and password recovery',
    steps: [
      'Open “{settings} → {security}” and choose “{saveBackup}”. A backup is an encrypted file; keep a copy on another drive. PDF, CSV, accountant ZIP and receipt exports are readable files, not backups.',
      'Restoring needs the password that the backup was saved with. If you have forgotten your login password, choose “{withKey}” on the login screen. After changing or resetting a password, save a new recovery key. Older copies may need their original password or key.',
      'If you lose both your password and the matching recovery key, nobody can open your records: there is no master key. So choose “{recoveryKey}” and keep that file safe. Never send passwords, keys or real records to support.',
      'Owners and Admins open “{activity}” to see who changed or deleted a record or exported a file. Search by name or file path, or filter by user or date. Restoring an older backup does not erase this history. Copies made outside the program are not tracked.',
    ],
    route: { view: 'settings', right: 'settings.manage' },
    aliases:
      'forgot password recover lost key забыл пароль восстановить потерял ключ забув пароль відновити загубив ключ zapomniałem hasła odzyskać zgubiony klucz Passwort vergessen wiederherstellen Schlüssel verloren',
  },
  {
    id: 'expenses',
    title: 'Manual expenses, statements and document export',
    steps: [
      'Choose “{addExpense}”, attach a photo or PDF of the receipt, check the preview and enter the date, the total and the VAT included. “{onlyDocument}” keeps the file as “{unfilled}”: it stays out of your totals.',
      '“{bank}” keeps the original statement as a PDF or picture. Check its payments and expenses before you record them. One statement can back several records.',
      'In “{accountant}”, choose a period and review the control totals. The export is a working data pack, not a tax return. Tax, VAT, holiday and pay figures need a review. Nothing is submitted to HMRC.',
    ],
    route: { view: 'expenses', right: 'expenses.view' },
    aliases:
      'vat tax accountant bank receipt pdf ндс налог бухгалтер банк чек квитанция пдв податок бухгалтер банк чек квитанція vat podatek księgowy bank paragon Mehrwertsteuer Steuer Steuerberater Bank Quittung Beleg',
  },
  {
    id: 'storage',
    title: 'Storage folder, cloud sync and cleanup',
    steps: [
      '“{storage}” shows where this business is stored. “{folderDetails}” shows its folder, which the program chooses by itself. The Owner can take another one with “{changeFolder}”. Invoices and clients always stay inside the encrypted file, never in separate files that could be edited.',
      '“{thisComputer}” means that your records stay here: this version uploads nothing and has no cloud storage to clean up.',
    ],
    route: { view: 'storage', right: 'settings.manage', utility: true },
  },
  {
    id: 'account',
    title: 'Businesses and their users',
    steps: [
      'Each business has its own records, its own password and its own recovery key. Whoever is added under “{users}” belongs to this business alone and logs in with a password of their own. The profile of a worker records work and pay: it is no login.',
    ],
    aliases:
      'account login colleague partner second business учётная запись вход коллега партнёр второй бизнес обліковий запис вхід колега партнер другий бізнес konto logowanie wspólnik druga firma Konto Anmeldung Kollege Partner zweites Unternehmen cyfrif mewngofnodi cydweithiwr ail fusnes',
  },
  {
    id: 'charts',
    title: 'Charts and printed reports',
    steps: [
      'Open “{reports}” and choose data, period and basis before you read a total. “{compare}” is a separate comparison. “{print}” prints the chart that is shown. An empty chart means that there are no matching records in that period.',
    ],
    route: { view: 'reports', right: 'reports.view' },
  },
  {
    id: 'quote',
    title: 'Invoice or quote?',
    steps: [
      'A quote proposes work and a price before the sale and is not money owed. An issued invoice requests payment. Use “{quotes}” for proposals and “{documents}” for billing, and never count the same work twice.',
    ],
    route: { view: 'quotes', right: 'invoices.view' },
  },
  {
    id: 'estimates',
    title: 'Tax, pay and holiday estimates',
    steps: [
      '“{calculators}” are planning tools. Check the supported country, the tax year, the method and any warning about missing history. An estimate is no filed tax return, no RTI submission and no certified payslip. Review the figures with an accountant before you pay or file.',
    ],
    route: { view: 'calculators' },
  },
]
