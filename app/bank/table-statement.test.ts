import assert from 'node:assert/strict'
import { test } from 'node:test'
import { csvRecords, delimiterOf } from '../tables/csv.ts'
import { type TableChoice, tableStatement } from './table-statement.ts'

const read = (text: string, choice?: TableChoice) => tableStatement(csvRecords(text.trimStart(), delimiterOf(text.trimStart())), choice)

/** What was read, a line a payment, then what is asked or warned of. */
const short = (text: string, choice?: TableChoice) => {
  const { rows, warnings, questions, nonSterling, currency } = read(text, choice)
  const lines = rows.map(({ valid, error, date, amount, description, reference, balance }) =>
    valid
      ? [date, amount, description, reference && `(${reference})`, balance !== null && `= ${balance}`].filter(Boolean).join(' ')
      : error,
  )
  return [...lines, ...warnings, ...questions.map(question => `${question}?`), ...(nonSterling ? [`other currency: ${currency}`] : [])]
}

// The forms that UK banks export, with their odd lines. All names and numbers are invented.
const cases = {
  'an unquoted comma in the memo, padded with tabs': {
    text: `
Number,Date,Account,Amount,Subcategory,Memo
	 ,03/08/2026,20-00-00 00012345,-10.99,PAYMENT,INKWELL SUPPLIES 	ON 02 AUG          BCC
	 ,05/08/2026,20-00-00 00012345,2500,DIRECTDEP,WREN, FINCH AND CO 	INV-0412 BGC`,
    expected: ['2026-08-03 -1099 INKWELL SUPPLIES ON 02 AUG BCC', '2026-08-05 250000 WREN, FINCH AND CO INV-0412 BGC'],
  },
  'no headings': {
    text: `
03/08/2026,INKWELL SUPPLIES          VIS,-10.99
01/08/2026,HARLOW LETTINGS           CR,"2,450.00"`,
    expected: ['2026-08-03 -1099 INKWELL SUPPLIES VIS', '2026-08-01 245000 HARLOW LETTINGS CR'],
  },
  'from a foreign spreadsheet: a day merged over its payments, a total below the dates': {
    text: `
sep=;
Date;Description;Paid out;Paid in;Balance
01.10.2026;HARLOW;;1.100,5;1.200,5
;INKWELL;£(3,20);;1.197,30
Total;;3,20;1.100,50;1.197,30`,
    expected: ['2026-10-01 110050 HARLOW = 120050', '2026-10-01 -320 INKWELL = 119730'],
  },
  'the same with the day last': {
    text: `
Balance,Description,Amount,Date
200.00,HARLOW,100.00,01/10/2026
196.80,INKWELL,-3.20,`,
    expected: ['2026-10-01 10000 HARLOW = 20000', '2026-10-01 -320 INKWELL = 19680'],
  },
  'days that an American spreadsheet turned round, or that two people typed': {
    text: `
Date,Description,Amount
2026-03-09,HARLOW,60.00
13/09/2026,INKWELL,-4.00
,,
Subtotal,,56.00`,
    expected: ['The date is missing or unclear.', '2026-09-13 -400 INKWELL'],
  },
  'two unsigned columns, a comma at the end of each line': {
    text: `
Transaction Date,Transaction Type,Sort Code,Account Number,Transaction Description,Debit Amount,Credit Amount,Balance
03/10/2026,DEB,'30-00-00,00012345,INKWELL SUPPLIES CD 4417,45.00,,1455.00,
02/10/2026,FPI,'30-00-00,00012345,"HARLOW, INV0042",,500.00,1500.00,`,
    expected: ['2026-10-03 -4500 INKWELL SUPPLIES CD 4417 = 145500', '2026-10-02 50000 HARLOW, INV0042 = 150000'],
  },
  'the same with an unquoted comma in front of the money': {
    text: `
Transaction Date,Transaction Type,Transaction Description,Debit Amount,Credit Amount,Balance
03/10/2026,DEB,INKWELL SUPPLIES,45.00,,1455.00
02/10/2026,FPI,HARLOW, INV0042,,500.00,1500.00`,
    expected: ['2026-10-03 -4500 INKWELL SUPPLIES = 145500', '2026-10-02 50000 HARLOW, INV0042 = 150000'],
  },
  'apostrophes against formulas': {
    text: `
Date,Type,Description,Value,Balance,Account Name,Account Number
02/04/2026,BAC,"'HARLOW LETTINGS , INV 0042 , FP 02/04/26",60.00,1060.00,"'FLINT M","'600000-00012345"
01 Apr 2026,POS,"'INKWELL",-4.00,1000.00,"'FLINT M","'600000-00012345"`,
    expected: ['2026-04-02 6000 HARLOW LETTINGS , INV 0042 , FP 02/04/26 = 106000', '2026-04-01 -400 INKWELL = 100000'],
  },
  'lines about the account above the headings': {
    text: `
"Account Name:","Current ****12345"
"Account Balance:","£2,218.86"
"Available Balance: ","£2,218.86"

"Date","Transaction type","Description","Paid out","Paid in","Balance"
"13 Jan 2026","Visa purchase","CAFE, HIGH ST","£3.20","","£1,218.86"
"14-Jan-26","Bank credit","HARLOW LETTINGS","","£1,000.00","£2,218.86"`,
    expected: ['2026-01-13 -320 CAFE, HIGH ST = 121886', '2026-01-14 100000 HARLOW LETTINGS = 221886'],
  },
  'the amount three times, once in the currency of the shop': {
    text: `
Transaction ID,Date,Time,Type,Name,Emoji,Category,Amount,Currency,Local amount,Local currency,Notes and #tags,Address,Receipt,Description,Category split,Money Out,Money In
tx_0001,01/10/2026,09:00:00,Faster payment,Harlow Lettings,,Income,75.25,GBP,75.25,GBP,INV-9,,,HARLOW INV-9,,,75.25
tx_0002,02/10/2026,13:10:44,Card payment,Kaffeehaus,☕,Eating out,-4.31,GBP,-5.00,EUR,,,,KAFFEEHAUS  BERLIN  DEU,,-4.31,`,
    expected: ['2026-10-01 7525 Harlow Lettings (HARLOW INV-9)', '2026-10-02 -431 Kaffeehaus (KAFFEEHAUS BERLIN DEU)'],
  },
  'an opening balance that is no payment': {
    text: `
Date,Counter Party,Reference,Type,Amount (GBP),Balance (GBP),Spending Category,Notes
,Opening Balance,,,,867.86,,
02/05/2026,Harlow Lettings,INV-204,FASTER PAYMENT,260.00,1127.86,INCOME,
03/05/2026,Inkwell Supplies,INKWELL,CONTACTLESS,-26.08,1101.78,ADMIN,`,
    expected: ['2026-05-02 26000 Harlow Lettings (INV-204) = 112786', '2026-05-03 -2608 Inkwell Supplies (INKWELL) = 110178'],
  },
  'a fee on top, two dates, a payment taken back': {
    text: `
Type,Product,Started Date,Completed Date,Description,Amount,Fee,Currency,State,Balance
CARD_PAYMENT,Current,2026-03-03 10:00:00,2026-03-04 08:12:00,Inkwell Supplies,-25.30,0.20,GBP,COMPLETED,474.50
TOPUP,Current,2026-03-01 09:00:00,2026-03-01 09:00:02,Payment from Harlow Lettings,500.00,0.00,GBP,COMPLETED,500.00
CARD_PAYMENT,Current,2026-03-05 12:00:00,,Hotel Aster,-80.00,0.00,GBP,REVERTED,`,
    expected: ['2026-03-04 -2550 Inkwell Supplies = 47450', '2026-03-01 50000 Payment from Harlow Lettings = 50000'],
  },

  // Forms that no bank above has, but others do.
  'headings of which only the date is known, where the balance proves the rest': {
    text: `
Datum;Wer;Bewegung;Stand
2026-10-01;Harlow;50.00;150.00
2026-10-02;Inkwell;-20.00;130.00
2026-10-03;Flint;-30.00;100.00`,
    expected: ['2026-10-01 5000 Harlow = 15000', '2026-10-02 -2000 Inkwell = 13000', '2026-10-03 -3000 Flint = 10000'],
  },
  'a column that says credit or debit': {
    text: `
Booking date,Details,Amount,Credit/Debit
01.10.2026,Harlow,50.00,CRDT
02.10.2026,Inkwell,20.00,DBIT`,
    expected: ['2026-10-01 5000 Harlow', '2026-10-02 -2000 Inkwell'],
  },
  'a fee beside amounts whose way another column tells': {
    text: `
Date,Details,Amount,Fee,Direction
01/10/2026,Harlow,50.00,1.50,IN
02/10/2026,Inkwell,20.00,0.30,OUT
03/10/2026,Flint,20.00 DR,0.30,`,
    expected: ['2026-10-01 4850 Harlow', '2026-10-02 -2030 Inkwell', '2026-10-03 -2030 Flint'],
  },
  'a balance that shows the signs to be turned': {
    text: `
Date,Description,Amount,Balance
01/10/2026,Harlow,-50.00,150.00
02/10/2026,Inkwell,20.00,130.00
03/10/2026,Flint,30.00,100.00`,
    expected: ['2026-10-01 5000 Harlow = 15000', '2026-10-02 -2000 Inkwell = 13000', '2026-10-03 -3000 Flint = 10000'],
  },
  'zeros on the side that was not used, the month first, a lost row': {
    text: `
Date,Details,Money out,Money in,Balance
10/14/2026,Harlow,0.00,50.00,150.00
10/15/2026,Inkwell,20.00,0.00,130.00
10/16/2026,Flint,30.00,0.00,100.00
10/17/2026,Wren,10.00,0.00,90.00
10/18/2026,Wren,10.00,0.00,80.00
10/20/2026,Wren,10.00,0.00,60.00`,
    expected: [
      '2026-10-14 5000 Harlow = 15000',
      '2026-10-15 -2000 Inkwell = 13000',
      '2026-10-16 -3000 Flint = 10000',
      '2026-10-17 -1000 Wren = 9000',
      '2026-10-18 -1000 Wren = 8000',
      '2026-10-20 -1000 Wren = 6000',
      'Running balance does not match in row 7.',
    ],
  },
  'newest first, with a lost row and an amount that nobody can read': {
    text: `
Date,Details,Money out,Money in,Balance
09/10/2026,Wren,10.00,,50.00
08/10/2026,Wren,10.00,,60.00
07/10/2026,Wren,10.00,,70.00
05/10/2026,Wren,10.00,,90.00
04/10/2026,Wren,10.00,,100.00
03/10/2026,Flint,1O.00,,110.00
02/10/2026,Wren,10.00,,120.00`,
    expected: [
      '2026-10-09 -1000 Wren = 5000',
      '2026-10-08 -1000 Wren = 6000',
      '2026-10-07 -1000 Wren = 7000',
      '2026-10-05 -1000 Wren = 9000',
      '2026-10-04 -1000 Wren = 10000',
      'The amount is missing or unclear.',
      '2026-10-02 -1000 Wren = 12000',
      'Running balance does not match in row 7.',
    ],
  },
  'day numbers from a spreadsheet, and totals below': {
    text: `
Date,Description,Amount
46296,Harlow,640
46297,Inkwell,-20.5

,Total,619.5`,
    expected: ['2026-10-01 64000 Harlow', '2026-10-02 -2050 Inkwell'],
  },
  'shops that are called like a total or a balance': {
    text: `
Date,Description,Amount
01/10/2026,TOTAL FITNESS,-30.00
02/10/2026,NEW BALANCE LONDON,-85.00
13/10/2026,Total payments,-115.00
13/10/2026,New balance,500.00`,
    expected: ['2026-10-01 -3000 TOTAL FITNESS', '2026-10-02 -8500 NEW BALANCE LONDON'],
  },
  'signs behind the amounts': {
    text: `
Date;Description;Amount
31.01.2026;INKWELL;25.30-
30.01.2026;HARLOW;250.00+`,
    expected: ['2026-01-31 -2530 INKWELL', '2026-01-30 25000 HARLOW'],
  },
  'a wallet that names only some payers': {
    text: `
"Date","Time","Name","Type","Status","Currency","Gross","Fee","Net","Transaction ID","Balance"
"03/03/2026","10:11:12","Ann Shaw","Online payment","Completed","GBP","100.00","-3.20","96.80","T1","96.80"
"04/03/2026","10:11:12","","Withdrawal","Completed","GBP","-96.80","0.00","-96.80","T2","0.00"
"05/03/2026","10:11:12","Bob Cole","Online payment","Pending","GBP","50.00","0.00","50.00","T3","0.00"`,
    expected: ['2026-03-03 9680 Online payment (Ann Shaw) = 9680', '2026-03-04 -9680 Withdrawal = 0'],
  },
  'a card, whose spending has no sign': {
    text: `
Date,Description,Amount
01/10/2026,Inkwell,20.00
02/10/2026,Flint,30.00`,
    expected: ['2026-10-01 2000 Inkwell', '2026-10-02 3000 Flint', 'signs?'],
  },
  'a card, to which a payment was made': {
    text: `
Date,Date entered,Reference,Description,Amount,
01/10/2026,03/10/2026,10001234,INKWELL SUPPLIES,42.10,
02/10/2026,02/10/2026,10001235,PAYMENT RECEIVED - THANK YOU,-300.00,
03/10/2026,03/10/2026,10001236,FLINT,4.00,`,
    expected: [
      '2026-10-01 4210 INKWELL SUPPLIES (10001234)',
      '2026-10-02 -30000 PAYMENT RECEIVED - THANK YOU (10001235)',
      '2026-10-03 400 FLINT (10001236)',
      'signs?',
    ],
  },
  'what was billed beside what was paid abroad, and who paid only for some': {
    text: `
Date started (UTC),Date completed (UTC),State,Description,Payer,Transaction Currency,Transaction Amount,Billing Amount,Debit or Credit
01/10/2026,03/10/2026,BILLED,INKWELL BERLIN,Tess Calder,EUR,50.00,43.10,DBIT
02/10/2026,02/10/2026,BILLED,REFUND,,GBP,3.00,3.00,CRDT`,
    expected: ['2026-10-03 -4310 INKWELL BERLIN', '2026-10-02 300 REFUND'],
  },
  'two columns that nobody named, of which each line uses one': {
    text: `
"02 Sep 26"," INKWELL, BRISTOL  ","",13.50
"03 Sep 26"," Payment, Thank You  ",-100.00,
"04 Sep 26"," FLINT  ","",3.50`,
    expected: ['2026-09-02 -1350 INKWELL, BRISTOL', '2026-09-03 10000 Payment, Thank You', '2026-09-04 -350 FLINT', 'columns?'],
  },
  'an overdraft in words, pence behind a comma': {
    text: `
Date;Narrative;Debit;Credit;Balance
01-Oct-2026;HARLOW;;500,00 CR;1.500,00 CR
05-Oct-2026;RENT;2.000,00 DR;;500,00 DR`,
    expected: ['2026-10-01 50000 HARLOW = 150000', '2026-10-05 -200000 RENT = -50000'],
  },
  'several accounts': {
    text: `
Date,Account,Description,Amount,Balance
01/10/2026,Current,Harlow,50.00,150.00
01/10/2026,Savings,Interest,1.00,901.00
02/10/2026,Current,Inkwell,-20.00,130.00`,
    expected: ['2026-10-01 5000 Harlow = 15000', '2026-10-02 -2000 Inkwell = 13000', 'account?'],
  },
  'another currency': { text: 'Date,Description,Amount,Currency\n01/10/2026,Harlow,50.00,EUR', expected: ['other currency: EUR'] },
  'more in than out and no balance, or money out that was received: a card?': {
    text: 'Date,Description,Amount\n13/09/2026,INKWELL,20.00\n14/09/2026,FLINT,30.00\n15/09/2026,REFUND,-5.00',
    expected: ['2026-09-13 2000 INKWELL', '2026-09-14 3000 FLINT', '2026-09-15 -500 REFUND', 'signs?'],
  },
  'a card that was mostly paid back': {
    text: 'Date,Description,Amount\n13/09/2026,INKWELL,20.00\n14/09/2026,PAYMENT RECEIVED,-30.00\n15/09/2026,REFUND,-5.00',
    expected: ['2026-09-13 2000 INKWELL', '2026-09-14 -3000 PAYMENT RECEIVED', '2026-09-15 -500 REFUND', 'signs?'],
  },
  'the month first, as all days of one month show': {
    text: 'Date,Description,Amount\n09/01/2026,INKWELL,-20.00\n09/02/2026,FLINT,-30.00',
    expected: ['2026-01-09 -2000 INKWELL', '2026-02-09 -3000 FLINT', 'dates?'],
  },
  'the year first, in two digits': {
    text: 'Date,Description,Amount\n26-09-01,INKWELL,-20.00\n26-09-02,FLINT,-30.00',
    expected: ['2001-09-26 -2000 INKWELL', '2002-09-26 -3000 FLINT', 'dates?'],
  },
  'days that nobody can read': {
    text: 'Date,Description,Amount\nyesterday,INKWELL,-20.00\ntoday,FLINT,-30.00',
    expected: ['columns?'],
  },
  'amounts that may be thousands': {
    text: 'Date,Description,Amount\n13/09/2026,INKWELL,-1.000\n14/09/2026,FLINT,-30.000',
    expected: ['The amount is missing or unclear.', 'The amount is missing or unclear.', 'columns?'],
  },
  'a rate, the value date first, the day of one that waits': {
    text: `
Value date,Posted,Description,Rate,Amount
01/09/2026,13/09/2026,INKWELL,1.150,-20.00
02/09/2026,14/09/2026,FLINT,1.250,-30.00
02/09/2026,Pending,HOTEL,1.250,-80.00`,
    expected: ['2026-09-13 -2000 INKWELL', '2026-09-14 -3000 FLINT'],
  },
  'a balance without another word, an invoice beside its payer, a day that never comes': {
    text: `
Date,Name,Invoice Number,Amount in GBP
13/09/2026,BALANCE,,500.00
14/09/2026,Harlow,INV-42,50.00
15/09/2062,Flint,,-30.00`,
    expected: ['2026-09-14 5000 Harlow (INV-42)', 'The date is missing or unclear.'],
  },
  'headings again below another number, and on the next page': {
    text: `
Account,12345678
Date,Description,Amount
13/09/2026,INKWELL,-20.00
Date,Description,Amount
14/09/2026,FLINT,-30.00
Account,87654321
Date,Description,Amount
13/09/2026,SAVED,-9.00`,
    expected: ['2026-09-13 -2000 INKWELL', '2026-09-14 -3000 FLINT', 'account?'],
  },
  'a text that goes on below, and a footer': {
    text: `
Date,Description,Money in,Money out
13/09/2026,HARLOW,20.00,-
,INV-42,,
14/09/2026,FLINT,-,30.00

,Registered in England,,`,
    expected: ['2026-09-13 2000 HARLOW INV-42', '2026-09-14 -3000 FLINT'],
  },
  'the VAT of each payment': {
    text: 'Date,Description,Net,VAT,Gross\n13/09/2026,INKWELL,-100.00,-20.00,-120.00\n14/09/2026,HARLOW,50.00,10.00,60.00',
    expected: ['2026-09-13 -12000 INKWELL', '2026-09-14 6000 HARLOW'],
  },
  'money out below a heading that nobody knows': {
    text: 'Date,Description,Ausgang,Paid in\n13/09/2026,INKWELL,20.00,\n14/09/2026,HARLOW,,50.00',
    expected: ['2026-09-13 -2000 INKWELL', '2026-09-14 5000 HARLOW', 'columns?'],
  },
  'amounts in dollars': {
    text: 'Date,Description,Amount\n13/09/2026,HARLOW,$20.00\n14/09/2026,FLINT,-$30.00',
    expected: ['other currency: $'],
  },
  'no bank statement at all': { text: 'Name,Town\nHarlow,Hexham', expected: [] },
}

for (const [name, { text, expected }] of Object.entries(cases)) {
  test(`a bank's table: ${name}`, () => assert.deepEqual(short(text), expected))
}

test('what somebody chose holds: columns, signs, dates, account', () => {
  const text = 'When,What,One,Two\n01/10/2026,Harlow,1.00,50.00\n02/10/2026,Inkwell,2.00,20.00'
  assert.deepEqual(short(text), ['2026-10-01 100 Harlow', '2026-10-02 200 Inkwell', 'columns?', 'signs?'])
  assert.deepEqual(short(text, { columns: ['date', 'description', '', 'amount'], turned: true }), [
    '2026-10-01 -5000 Harlow',
    '2026-10-02 -2000 Inkwell',
  ])
  assert.deepEqual(short(cases['several accounts'].text, { account: 'Savings' }), ['2026-10-01 100 Interest = 90100', 'signs?'])
  const again = cases['headings again below another number, and on the next page'].text
  assert.deepEqual(short(again, { account: 'Account 87654321' }), ['2026-09-13 -900 SAVED'])
  const american = cases['the month first, as all days of one month show'].text
  assert.deepEqual(short(american, { order: 'month first' }), ['2026-09-01 -2000 INKWELL', '2026-09-02 -3000 FLINT'])
})
