// What help explains: its topics in their order, and where each is done.
import type { Permission } from '../../shared/rights.ts'
import type help from '../../shared/texts/help.ts'
import type { Template, Text } from '../../shared/texts/index.ts'
import type { View } from '../context.ts'

/** What the steps call by its name on the screen: a button that is called otherwise is called so here too. */
export const NAMES = {
  access: 'Access',
  accountant: 'For accountant',
  activity: 'Activity history',
  addClient: 'Add client',
  addExpense: 'Add expense',
  addMiles: 'Add business mileage',
  addWorker: 'Add worker',
  adjust: 'Adjust detected fields',
  anyway: 'Continue Anyway',
  applyRates: 'Apply reviewed increases',
  bank: 'Bank',
  blank: 'Leave email blank',
  bringBack: 'Bring a business back from a backup',
  calculators: 'Calculators',
  cancelInvoice: 'Cancel invoice',
  changeFolder: 'Change storage folder',
  clientNote: 'Client note',
  clients: 'Clients',
  closePeriod: 'Close period',
  compare: 'Compare business periods',
  confirmCustomers: 'Confirm selected customers',
  customerCards: 'Choose existing customer cards',
  connectGmail: 'Connect Gmail',
  continueNumbers: 'Continue your invoice numbers',
  continueWorking: 'Continue working',
  connectCloud: 'Connect this business to Cloud',
  correct: 'Correct wording / contacts',
  createJob: 'Create job',
  createRequest: 'Create access request',
  custom: 'Custom',
  delete: 'Delete',
  deleted: 'Deleted',
  deleteSelected: 'Delete selected',
  documents: 'Invoices & quotes',
  doImport: 'Import clients',
  editInvoice: 'Edit invoice',
  editProfile: 'Edit profile',
  disconnectGmail: 'Disconnect Gmail',
  emailCentre: 'Email centre',
  emailSending: 'Email sending',
  googleSignIn: 'Google sign-in',
  enterOld: 'Enter old invoice manually',
  expenses: 'Expenses',
  folderDetails: 'Folder and file details',
  full: 'Full',
  holidayPay: 'Holiday pay reference',
  importClients: 'Import clients (Excel / CSV)',
  importedOld: 'Imported invoices',
  importHistory: 'Import history',
  importOld: 'Import old invoices',
  incomeWithout: 'Income without invoice',
  inactive: 'Inactive',
  invoiceFromJob: 'Create invoice from job',
  issue: 'Issue document',
  issueNow: 'Issue now',
  keepDraft: 'Keep Draft',
  layout: 'File layout options',
  makeActive: 'Make active',
  markInactive: 'Mark inactive',
  language: 'Interface language',
  markSent: 'Mark as sent manually',
  myBusiness: 'My business',
  newInvoice: 'New invoice',
  oldInvoices: 'Old invoices',
  openPdf: 'Open PDF',
  paymentOptions: 'Saved payment options',
  openSupport: 'Open support email',
  offlinePassword: 'Set optional offline password',
  other: 'Other',
  onlyDocument: 'Save document only — no financial record',
  openProfile: 'Open profile',
  payPeriods: 'Pay periods and holiday review',
  print: 'Print chart',
  privacy: 'Privacy & deletion',
  privateWorkers: 'Workers · private',
  purge: 'Delete permanently',
  quotes: 'Quotes',
  raiseRates: 'Raise hourly rates together',
  recordHours: 'Record hours',
  recordPayment: 'Record payment',
  recordWage: 'Record payment @worker',
  recoveryKey: 'Save / replace recovery key',
  refund: 'Reverse / refund',
  reminders: 'Payment reminders',
  repeat: 'Repeat last invoice',
  repeatInvoices: 'Repeat invoices',
  repeatWork: 'Repeat this work',
  reports: 'Charts & reports',
  restore: 'Restore',
  restoreBackup: 'Restore backup',
  resume: 'Resume queue',
  reverse: 'Reverse / correct',
  reviewDeletion: 'Review permanent deletion',
  reviewDocument: 'Review document',
  reviewSales: 'Review and import sales invoices',
  saveBackup: 'Save backup',
  saveContinue: 'Save client and continue',
  savePdf: 'Save PDF',
  savePreview: 'Save & preview',
  saveReady: 'Save all ready invoices',
  security: 'Password & backup',
  selectEvery: 'Select every client',
  selfEmployed: 'Sole trader / self-employed',
  selectShown: 'Select all filtered',
  settings: 'Settings',
  setUpEmail: 'Set up email',
  show: 'Show',
  simple: 'Simple',
  skip: 'Skip duplicates',
  smtpAccepted: 'SMTP accepted',
  soleTrader: 'Sole trader',
  storage: 'Storage',
  style: 'Style',
  taxDeducted: 'Tax already deducted',
  taxPlanning: 'Tax planning',
  taxSettings: 'Tax settings',
  testConnection: 'Test saved connection',
  thisComputer: 'This computer only',
  undo: 'Undo batch',
  unfilled: 'Unfilled',
  signOutGoogle: 'Sign out / switch Google account',
  travel: 'Work on USB',
  prepareUsb: 'Prepare USB',
  returnUsb: 'Return USB work',
  resumeOffice: 'Resume office without USB changes',
  unpaid: 'Unpaid',
  updatePreview: 'Update preview',
  updateProgram: 'Update ZRN Pane',
  upToDate: 'Cloud records up to date',
  validOnly: 'Import valid rows only',
  watchFolder: 'Check for new files automatically',
  willAdd: 'Will add',
  users: 'Users',
  withKey: 'Forgot password? Use recovery key',
} as const satisfies Record<string, Text>

type Step = Extract<keyof typeof help, Template>

/** What a release or a business may not have: companies in the cloud, or else only on this computer; work on USB. */
export type Offer = 'cloud' | 'local' | 'trips'

interface Topic {
  id: string
  title: Text
  /** It is there only where that is offered; so is a step. */
  only?: Offer
  steps: readonly (Step | { only: Offer; step: Step })[]
  /** Where it is done, and the right that this takes. */
  route?: {
    view: View
    right?: Permission
    /** Open in every view mode. */
    utility?: true
    /** Only for the Owner and Admins. */
    admins?: true
  }
  /** What else people call it, in all languages and as they spell it. */
  aliases?: string
}

const FOLDER: Step =
  '“{storage}” shows where this business is stored. “{folderDetails}” shows its folder, which the program chooses by itself. The Owner can take another one with “{changeFolder}”. Invoices and clients always stay inside the encrypted file, never in separate files that could be edited.'

const STORAGE = { view: 'storage', right: 'settings.manage', utility: true, admins: true } as const

export const topics: readonly Topic[] = [
  {
    id: 'privacy-delete',
    title: 'Delete records or your account',
    steps: [
      'Open “{privacy}”. The Owner can save a copy there first, then chooses “{reviewDeletion}”, reads what goes and what stays, and confirms it with the password. Other businesses are kept. Files that you have exported, USB copies and backups in other places stay where they are: keep what the law asks for.',
      'Your online account is something else. To close it, write to support with “{openSupport}”. That deletes neither your Google account nor the records on this computer.',
    ],
  },
  {
    id: 'finance',
    title: 'Financial reports and accountant handover',
    steps: [
      'Figures “by invoices” count money on the date of the invoice. Figures “by payments” count it on the day it was paid or refunded. VAT in “{accountant}” follows the method (scheme) chosen under “{taxPlanning} → {taxSettings}”: standard or cash accounting.',
      'Choose the period in “{accountant}”, and whether to count invoices or payments. One file in the pack shows how the totals are made up. Receipts, your tax reference (UTR) and the full history are included only if you tick them.',
      'Enter a worker’s company cost once, with “{recordWage}”, and not again as an expense. Looking through a bank statement records nothing by itself. Proposed credits and refunds, and forecasts, do not change recorded totals.',
      'Money that you lend to your limited company, get back from it or take as a dividend is neither income nor a cost: do not enter it under “{expenses}”, and tell your accountant. What you paid for the company out of your own pocket is an expense like any other.',
      'At the end of a month, a quarter or a year, open “{expenses}” and choose “{closePeriod}”. Nothing dated in that time can then change until you reopen it with a reason. You can still pay a bill from it, and take a wrong expense back on today’s date with “{reverse}”.',
    ],
    aliases:
      'director dividend loan own money salary директор дивиденды заём свои деньги директор дивіденди позика власні гроші dyrektor dywidenda pożyczka własne pieniądze Geschäftsführer Dividende Darlehen eigenes Geld cyfarwyddwr difidend benthyciad month end year end vat return closing lock закрыть месяц закрытие квартал конец года закрити місяць закриття квартал кінець року zamknąć miesiąc zamknięcie kwartał koniec roku Monatsabschluss Quartal Jahresabschluss abschließen cau’r mis chwarter diwedd blwyddyn',
  },
  {
    id: 'start',
    title: 'Start here',
    steps: [
      'Open “{settings} → {myBusiness}” and enter your name and address. A logo is optional. Fill in the VAT details only if you are VAT registered.',
      'Enter your bank details once, under “{paymentOptions}”: new invoices show them. If you had invoices before, enter the next number under “{continueNumbers}”.',
      'Open “{clients}” and choose “{addClient}”. Check the name and address, then save.',
      'Before you enter real records, open “{settings} → {security}”. Choose “{recoveryKey}” and keep that file apart from this computer. Then choose “{saveBackup}”.',
      'Choose how much you see: “{simple}” for everyday invoicing, “{full}” for every module, “{custom}” for the modules that you pick. Changing this deletes no records.',
      '“{style}” has larger text, and Ctrl with + enlarges everything until you close the program. You change the language under “{settings} → {language}”.',
    ],
    route: { view: 'settings', right: 'settings.manage' },
    aliases:
      'zoom font bigger small letters text size language welsh polish крупный шрифт мелкий язык великий шрифт мова większe litery czcionka język größere Schrift Sprache maint testun iaith iban sort code account number next invoice number реквизиты банка номер счёта реквізити банку номер рахунку numer konta dane bankowe Kontonummer Bankverbindung cod didoli rhif cyfrif',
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
      'Take PDFs of invoices that this business has issued, and save photos and Word files as PDFs first. Receipts belong in “{expenses}”, statements in “{bank}”. Folders within the folder are checked too. To open a RAR archive, the computer needs 7-Zip.',
      'You need not wait for the check: choose “{continueWorking}”. If “{watchFolder}” is ticked, new files are looked for while the business is open. Files that have not changed are not read again.',
      'A scanned invoice holds no text that can be read. Choose “{openPdf}”, enter its details from the original, check the amounts and save it.',
      '“{reviewDocument}” shows an invoice beside its original. If several of your clients could be meant, choose the right ones under “{customerCards}”, then “{confirmCustomers}”.',
      'Check the number and the total of the invoices that are ready. “{reviewSales}” shows them line by line, “{saveReady}” saves them together. Copies of one file are left out.',
      'In “{oldInvoices}” you see what clients still owe and record payments. These invoices do not count in your current reports. If you saved one by mistake, delete it in “{importedOld}” before you record a payment for it.',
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
      'For the same work every week or month, open an issued invoice and choose “{repeatWork}”. “{repeatInvoices}” (view “{full}”) offers the next draft when its day comes.',
      'To take back an issued invoice, open it and choose “{cancelInvoice}”. That makes a credit note, which you find beside the invoice as a PDF for your client.',
      'A quote proposes a price; it has its own numbers and asks for no payment. To change an issued invoice, open it and choose “{editInvoice}” or “{correct}”. The earlier version is kept. Read the warning and tell your client about the correction.',
    ],
    route: { view: 'documents', right: 'invoices.view' },
    aliases:
      'recurring monthly contract mistake wrong invoice ошибка в счёте помилка в рахунку błąd na fakturze Fehler falsche Rechnung camgymeriad credit note cancel invoice аннулировать счёт кредит-нота анулювати рахунок кредит-нота korekta anulować fakturę Gutschrift stornieren nodyn credyd how to make a bill repeat invoice quote estimate hours date number как сделать счёт счет инвойс создать новый выставить повторить смета часы дата номер як зробити рахунок інвойс створити новий виставити повторити кошторис години jak zrobić fakturę rachunek nowa powtórzyć wycena godziny data numer Rechnung schreiben erstellen neu wiederholen Kostenvoranschlag Stunden Datum Nummer',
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
      'If a client pays late, choose “{reminders}” in “{emailCentre}” (view “{full}”): you see every message before it goes. To give money back, or to undo a payment that was entered by mistake or a cheque that bounced, open the invoice and choose “{refund}” beside the payment.',
      'If a contractor takes off tax (CIS), record what arrived, then that tax as a second payment with the method “{other}”: the whole invoice is your income. So that nobody pays this tax twice, sole traders enter the sum of the year under “{soleTrader}” (view “{full}”) as “{taxDeducted}”, and companies ask their accountant to claim it.',
      'For building work under CIS, a VAT-registered contractor usually pays your VAT to HMRC (reverse charge). Then choose 0% and write under “{clientNote}”: Reverse charge: customer to pay the VAT to HMRC at 20%.',
      'If a card reader keeps a fee, record the whole amount that your client paid with “{recordPayment}”, and the fee with “{addExpense}”.',
      'If a client will never pay, leave the invoice unpaid: “{cancelInvoice}” would say that nothing was owed. Ask your accountant about bad debt relief, which brings back the VAT.',
    ],
    route: { view: 'unpaid', right: 'invoices.view' },
    aliases:
      'card terminal fees комиссия терминал комісія термінал prowizja Gebühr ffi cerdyn overpaid paid too much construction industry scheme subcontractor субподрядчик субпідрядник podwykonawca Subunternehmer isgontractwr write off списать долг списати борг umorzyć dług spisać abschreiben Rückzahlung dileu dyled late chase remind refund who owes me unpaid balance просрочка напомнить возврат денег прострочення нагадати повернення грошей spóźnia się przypomnieć zwrot pieniędzy verspätet mahnen Mahnung Geld zurück hwyr atgoffa ad-daliad кто мне должен не оплачено долг остаток частичная оплата хто мені винен не оплачено борг залишок часткова оплата kto mi jest winien niezapłacone dług saldo częściowa wpłata wer schuldet mir nicht bezahlt Schulden Restbetrag Teilzahlung pwy sydd mewn dyled i mi heb dalu dyled balans taliad rhannol',
  },
  {
    id: 'workers',
    title: 'Workers, hours and private invoice details',
    steps: [
      'Choose “{addWorker}” and enter the rate, employment details and holiday pattern. Record dated hours in the profile with “{recordHours}”, or assign workers and their actual hours inside an invoice, under “{privateWorkers}”. The client’s PDF never shows them.',
      '“{openProfile}” shows recorded hours, payments and the share of invoiced revenue. That share and the pay and tax calculators are estimates. A worker’s statement is for your own use: it is not a PAYE payslip or a report to HMRC.',
      'Under “{editProfile} → {payPeriods}”, set the day on which the week ends, or the day on which the month starts (1–28), as the contract says. Changed periods need a new review. Saved wages and invoice amounts are never rewritten.',
      'For irregular hours, enter under “{payPeriods}” the yearly holiday cap in hours that you have checked, and confirm the standard case before you rely on the balance. Sickness, family leave, carry-over and better contracts need an adjusted calculation. An unknown cap never means unlimited holiday.',
      '“{holidayPay}” opens a table of complete weeks and changes no records. Enter eligible gross pay and mark unpaid, sickness and family weeks. Add earlier weeks until 52 count, within 104 weeks or the time employed, if that is shorter. If weeks are missing, there is no average. Net payments are never used.',
      '“{settings}” has “{raiseRates}”, by a fixed amount or a percentage, for the active workers or clients that you choose. Check names, old and new rates, then choose “{applyRates}”. If anything changes after the preview, preview again. A planned increase runs once on its day or at the next login. Earlier amounts stay as recorded.',
    ],
    route: { view: 'workers', right: 'workers.view' },
    aliases:
      'price increase dearer salary wages employee staff holiday payslip сотрудник рабочий отпуск зарплата співробітник робітник відпустка зарплата pracownik urlop wypłata pensja Angestellter Personal Urlaub Lohn Gehalt',
  },
  {
    id: 'email',
    title: 'Send email now or later',
    steps: [
      'To send with Gmail or another provider, open “{settings} → {emailSending}” and enter the provider’s server and, where it is needed, an app password. Go online and check the sender address.',
      'In “{setUpEmail}”, save the settings first, then choose “{testConnection}”. The test sends no email.',
      'With Gmail it is one click where the menu has “{googleSignIn}”: open it, choose “{connectGmail}” and tick the box in your browser that lets the program send email. “{disconnectGmail}” forgets that permission here; you withdraw it in the settings of your Google account.',
      'Issue the invoice and check the recipient before you queue or schedule it. Messages in “{emailCentre}” go out while the computer is awake and online and you are logged in. Closing the program, locking it or sleep pauses them.',
      'In the preview you can type a subject for one message or for all selected ones, then choose “{updatePreview}”. If the subject stays blank, the saved template for invoices, quotes or reminders is used.',
      'Confirming messages pauses the queue, including the new ones: choose “{resume}” in “{emailCentre}” to send them. A message on its way may still finish. If the result is unknown, the program does not try again by itself.',
      'Times are London time. An email that missed its time waits until you are logged in and online again. Check the queue before you choose “{resume}”. You cannot recall an email once it has been sent.',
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
      'On a new computer, choose “{bringBack}” on the first screen and type a password of that business, or its recovery key. Then choose the saved backup, or the newest copy from the backups folder of the old computer or of your second drive. Bring that whole folder along: the receipts lie beside the copies. If receipts are missing, or you have begun a new business already, use “{restoreBackup}” in “{settings} → {security}”.',
      'Restoring needs the password that the backup was saved with. If you have forgotten your login password, choose “{withKey}” on the login screen. After changing or resetting a password, save a new recovery key. Older copies may need their original password or key.',
      'If you lose both your password and the matching recovery key, nobody can open your records: there is no master key. So choose “{recoveryKey}” and keep that file safe. Never send passwords, keys or real records to support.',
      'Owners and Admins open “{activity}” to see who changed or deleted a record or exported a file. Search by name or file path, or filter by user or date. Restoring an older backup does not erase this history. Copies made outside the program are not tracked.',
      {
        only: 'cloud',
        step: 'A business that you opened with Google has no password until you choose “{offlinePassword}” under “{access}”. You need one to open it without internet, for a backup that opens with a password and for work on USB.',
      },
      {
        only: 'cloud',
        step: 'A business that opens with Google opens again with one click, also after it has locked by itself: only your Windows login stands before it. “{signOutGoogle}” ends that. Its local passwords go on working.',
      },
    ],
    route: { view: 'settings', right: 'settings.manage' },
    aliases:
      'change password сменить пароль змінити пароль zmienić hasło Passwort ändern newid cyfrinair forgot password recover lost key new computer laptop pc died broken stolen crashed move restore missing receipts пропали чеки зникли чеки brakuje dowodów Belege fehlen derbynebau coll новый компьютер ноутбук сломался украли перенести новий комп’ютер зламався вкрали nowy komputer laptop zepsuty skradziony przenieść neuer Computer Rechner kaputt gestohlen umziehen cyfrifiadur newydd забыл пароль восстановить потерял ключ забув пароль відновити загубив ключ zapomniałem hasła odzyskać zgubiony klucz Passwort vergessen wiederherstellen Schlüssel verloren',
  },
  {
    id: 'usb',
    title: 'Work outside the office with USB',
    only: 'trips',
    steps: [
      'In the installed office program, open “{travel}” and choose “{prepareUsb}”. Type your login password once and choose the drive. The program copies itself and the encrypted business, and the same login works on the other computer.',
      'After “{prepareUsb}” the office copy of this business can only be read; other businesses stay available. On the USB copy save as usual, exit the program completely and eject the drive safely.',
      'Back at the office choose “{returnUsb}” and the prepared folder. Look through what was added, changed and removed, and confirm with your password; the history is kept. If anything can’t be verified, both copies stay as they are. “{resumeOffice}” ends the trip for good and takes nothing over.',
    ],
    route: { view: 'travel', right: 'backup.manage', utility: true, admins: true },
    aliases:
      'travel home office флешка дом офис поездка флешка дім офіс поїздка pendrive biuro dom w drodze Stick Büro Zuhause unterwegs cof bach cartref swyddfa teithio',
  },
  {
    id: 'expenses',
    title: 'Manual expenses, statements and document export',
    steps: [
      'Choose “{addExpense}”, attach a photo or PDF of the receipt, check the preview and enter the date, the total and the VAT included. “{onlyDocument}” keeps the file as “{unfilled}”: it stays out of your totals.',
      '“{bank}” keeps the original statement as a PDF or picture. Check its payments and expenses before you record them. One statement can back several records.',
      'If a supplier gives part of the money back, as for returned goods, open the expense and choose “{reverse}”. Then record what you kept as a new expense with today’s date.',
      'Sole traders find more under “{soleTrader}” (view “{full}”): “{addMiles}” for trips with their own car or van, and “{incomeWithout}” for jobs paid in cash without an invoice.',
      'A shop enters its takings there once a day as “{incomeWithout}”, cash and card sales together. What reaches the bank later is the same money: do not record it again.',
      'In “{accountant}”, choose a period and review the control totals. The export is a working data pack, not a tax return. Tax, VAT, holiday and pay figures need a review. Nothing is submitted to HMRC.',
    ],
    route: { view: 'expenses', right: 'expenses.view' },
    aliases:
      'refund returned goods supplier возврат товара повернення товару zwrot towaru Rückgabe Ware zurück dychwelyd nwyddau экспорт експорт eksportować exportieren allforio home office working from home mileage miles van fuel petrol diesel tools materials пробег машина топливо инструменты пробіг авто пальне інструменти kilometry samochód paliwo narzędzia Kilometer Auto Benzin Werkzeug milltiroedd fan tanwydd offer vat tax accountant bank receipt pdf ндс налог бухгалтер банк чек квитанция пдв податок бухгалтер банк чек квитанція vat podatek księgowy bank paragon Mehrwertsteuer Steuer Steuerberater Bank Quittung Beleg',
  },
  {
    id: 'team-access',
    title: 'Join an existing company',
    only: 'cloud',
    steps: [
      'Open “{access}”, sign in with your own Google account and choose “{createRequest}”. Give the code to the Owner of the company. The code alone opens nothing. Don’t create a new business to join one that is there already.',
      'Once the Owner has confirmed it, the invitation appears in “{access}”. Check the name of the company, accept it and open the company.',
      'You can change its records only while you are online. If your access is revoked, what was downloaded stays readable, and a new invitation in “{access}” opens the company again.',
    ],
    route: { view: 'access', right: 'settings.manage', utility: true },
  },
  {
    id: 'storage',
    title: 'Where this business is stored',
    only: 'local',
    steps: [FOLDER, '“{thisComputer}” means that your records stay here: nothing is uploaded.'],
    route: STORAGE,
  },
  {
    id: 'cloud-storage',
    title: 'Storage folder, cloud sync and cleanup',
    only: 'cloud',
    steps: [
      FOLDER,
      'Cloud sync is optional, and “{googleSignIn}” alone uploads nothing. There the Owner chooses “{connectCloud}” and reads first what goes. In “{storage}” each computer can stop taking part; what was uploaded before remains in the cloud. Records that must never be uploaded belong in a separate local business.',
      'Records sync by themselves while the internet is allowed. Before you go on at another computer, wait for “{upToDate}” at the bottom. If two people change the company at once, somebody has to choose between two copies, and nothing is merged. So agree who writes before anybody works offline for days.',
      '“{storage}” shows how much room is left in the cloud. When it is full, uploads pause and no invoice can be issued; everything on this computer stays. Then write to support.',
    ],
    route: STORAGE,
  },
  {
    id: 'account',
    title: 'Accounts and updates',
    steps: [
      'Each business has its own records, password and recovery key. People you add under “{users}” can open only this business, each with their own password. A worker’s profile records work and pay. It does not let them log in.',
      'On Windows, choose “{updateProgram}” below or in the menu now and then: the program never looks for a new version by itself. It shows what is new and asks before it installs it. It saves a backup first, closes, and starts again with all your records. If it says that a signature is wrong, install nothing and ask support.',
    ],
    aliases:
      'update new version обновление версия оновлення версія aktualizacja wersja aktualisieren Version diweddaru fersiwn account login colleague partner second business two businesses учётная запись вход коллега партнёр второй бизнес обліковий запис вхід колега партнер другий бізнес konto logowanie wspólnik druga firma Konto Anmeldung Kollege Partner zweites Unternehmen cyfrif mewngofnodi cydweithiwr ail fusnes',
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
      'For a deposit, choose “{createJob}” at the accepted quote, then “{invoiceFromJob}”. When you turn the quote into an invoice later, the program says how to deduct the deposit.',
    ],
    route: { view: 'quotes', right: 'invoices.view' },
    aliases: 'advance upfront аванс предоплата аванс передоплата zaliczka przedpłata Anzahlung Vorauszahlung blaendal',
  },
  {
    id: 'estimates',
    title: 'Tax, pay and holiday estimates',
    steps: [
      '“{calculators}” help you plan. Check the country, the tax year and any warning. An estimate is not a tax return, a payslip or a report to HMRC. Ask an accountant to check the figures before you pay or file.',
      'The program does not watch the VAT threshold. Every month, compare your sales of the last twelve months with it (“{reports}”). Whoever goes over it must register with HMRC within 30 days of the end of that month; “{settings} → {myBusiness}” then says how to go on here.',
      'Sole traders see under “{soleTrader}” (view “{full}”) what is due next, on 31 January or 31 July, and about how much. That is worked out from the income and costs recorded here.',
      'The program is not made for partnerships. As “{selfEmployed}” their invoices call them a sole trader, and the tax shown takes the whole profit for one person’s, though each partner pays on a share.',
    ],
    route: { view: 'calculators' },
    aliases:
      'vat threshold limit turnover register порог НДС оборот поріг ПДВ оборот próg VAT obrót MwSt. Grenze Umsatz trothwy TAW trosiant making tax digital MTD flat rate scheme self assessment tax bill self-employed самозанятый налог к уплате январь самозайнятий податок до сплати січень samozatrudnienie podatek do zapłaty styczeń selbstständig Steuer nachzahlen Januar hunanasesiad bil treth Ionawr',
  },
]
