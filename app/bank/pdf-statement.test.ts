import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setClock } from '../shared/business-date.ts'
import { pdf, typed } from '../pdf/pdf.fake.ts'
import { parsePDFPages, type StatementOptions } from './pdf-statement.ts'
import { readPDF } from './read-pdf.ts'
import type { TextPage } from './pdf-text.ts'

setClock(() => Date.UTC(2026, 9, 15, 12))

/** Text pages of typed lines; `scanned` puts them on the grid of a scanner. */
const pages = (texts: string[], { scanned = false } = {}): TextPage[] =>
  texts.map((text, i) => ({
    number: i + 1,
    source: scanned ? 'ocr' : 'native',
    items: typed(text).map(([x, y, text]) => {
      const item = { text, x, y: 842 - y, width: text.length * 5.4 }
      return scanned ? { text, x: (item.x / 595) * 1000, y: (item.y / 842) * 1000 + (i % 3), width: (item.width / 595) * 1000 } : item
    }),
  }))

const read = (texts: string | string[], options?: StatementOptions, how?: { scanned: boolean }) =>
  parsePDFPages(pages([texts].flat(), how), options)

/** What was read, a line a payment: date, pence, text, and whether somebody should look. */
const short = ({ rows, warnings }: ReturnType<typeof read>) => [
  ...rows.map(row =>
    row.valid
      ? `${row.date} ${row.amount} ${row.description}${row.reference && ` / ${row.reference}`}${row.reviewRequired ? ' ?' : ''}`
      : `${row.error}`,
  ),
  ...warnings,
]

const NEW_YEAR = `
Date        Description               Paid out    Paid in    Balance
30 Dec      HARLOW                                 50.00      150.00
02 Jan      INKWELL                     20.00                 130.00`

const TWO_COLUMNS = `
Your statement                       1 to 30 September 2026
Date        Description               Paid out    Paid in    Balance
01 Sep      STATEMENT OPENING BALANCE                        1,000.00
02 Sep      HARLOW LETTINGS INV-0042             500.00     1,500.00
            FASTER PAYMENT
04 Sep      INKWELL SUPPLIES            45.00               1,455.00
            CARD 4417                    3.20               1,451.80
30 Sep      Balance carried forward                          1,451.80
            Page 1 of 2`

const cases: Record<string, { text: string | string[]; year?: number; expected: string[] }> = {
  'two columns with a balance': {
    text: TWO_COLUMNS,
    expected: [
      '2026-09-02 50000 HARLOW LETTINGS INV-0042 FASTER PAYMENT',
      '2026-09-04 -4500 INKWELL SUPPLIES',
      '2026-09-04 -320 CARD 4417',
    ],
  },
  'a card whose headings stand so far right that a fee lies below “Value”': {
    text: `
Credit card statement
Date        Description                          Value           Fee
28 Sep      HARLOW BAKERY                 133.69
19 Sep      CITY FUEL                     191.02         0.50
17 Sep      SCREW STORE                   201.98`,
    year: 2026,
    expected: ['The amount is missing or unclear.', '2026-09-19 -50 CITY FUEL 191.02 ?', 'The amount is missing or unclear.'],
  },
  'one unsigned column, where the balance tells the way': {
    text: `
Transaction date   Details            Reference       Amount     Balance
01/09/2026         Opening balance                                 100.00
02/09/2026         HARLOW             INV-1            50.00       150.00
03/09/2026         INKWELL            4417             20.00       130.00`,
    expected: ['2026-09-02 5000 HARLOW / INV-1', '2026-09-03 -2000 INKWELL / 4417'],
  },
  'a card, where only payments are marked': {
    text: `
Date        Description                        Amount
2 Sept 26   INKWELL SUPPLIES                    £45.00
9 Sept 26   PAYMENT RECEIVED - THANK YOU        £45.00 CR
Minimum payment due 9 October 2026              £25.00`,
    expected: ['2026-09-02 -4500 INKWELL SUPPLIES', '2026-09-09 4500 PAYMENT RECEIVED - THANK YOU'],
  },
  'a card with two dates that lack their year, and the mark below the amount': {
    text: `
Transaction   Process       Transaction details                Amount £
Date          Date
02 September  03 September  INKWELL SUPPLIES                      45.00
Sep 9         Sep 9         PAYMENT RECEIVED                      45.00
                                                                     CR
Statement of September 2026`,
    expected: ['2026-09-02 -4500 INKWELL SUPPLIES', '2026-09-09 4500 PAYMENT RECEIVED'],
  },
  'a card with two whole dates': {
    text: `
Transaction   Posted
date          date       Details                             Amount
02 Sep 25     03 Sep 25  INKWELL SUPPLIES                     45.00
09 Sep 25     09 Sep 25  PAYMENT RECEIVED                     45.00 CR`,
    expected: ['2025-09-02 -4500 INKWELL SUPPLIES', '2025-09-09 4500 PAYMENT RECEIVED'],
  },
  'amounts without any sign or balance are for a person': {
    text: `
Date        Description                        Amount
02/09/2026  INKWELL SUPPLIES                    45.00`,
    expected: ['2026-09-02 4500 INKWELL SUPPLIES ?'],
  },
  'headings on two lines, newest first, an overdraft': {
    text: `
Date         Payment                  Money      Money     Balance
             details                    out         in
31-08-2026   HARLOW                                60.00      10.00 OD
30-08-2026   INKWELL                   90.00                 70.00 OD
29-08-2026   FLINT                     10.00                 20.00`,
    expected: ['2026-08-31 6000 HARLOW', '2026-08-30 -9000 INKWELL', '2026-08-29 -1000 FLINT'],
  },
  'an overdrawn balance with its letter apart': {
    text: `
Date         Payment type and details         Paid out        Paid in         Balance
31 Aug 26    BALANCE BROUGHT FORWARD                                          545.00 D
02 Sep 26    CR   HARLOW LETTINGS                              500.00          45.00 D
03 Sep 26    VIS  INKWELL                       5.00                           50.00 D`,
    expected: ['2026-09-02 50000 CR HARLOW LETTINGS', '2026-09-03 -500 VIS INKWELL'],
  },
  'references below their payments, and one text that ends beside its amount': {
    text: `
Date          Description                                  Amount             Balance
04/09/2026    Harlow Lettings                              500.00            1,955.00
              Reference: INV-42
03/09/2026    INKWELL LEEDS                                -45.00            1,455.00
02/09/2026    CAFE BERLIN Amount: EUR -5.00. Conversion
              rate: 0.86.                                   -4.31            1,500.00
              Reference: EXP-7

              Registered in England`,
    expected: [
      '2026-09-04 50000 Harlow Lettings Reference: INV-42',
      '2026-09-03 -4500 INKWELL LEEDS',
      '2026-09-02 -431 CAFE BERLIN Amount: EUR -5.00. Conversion rate: 0.86. Reference: EXP-7',
    ],
  },
  'the year in a line of its own, and amounts that look like days': {
    text: `
Date     Description                                £ Out       £ In      £ Balance
2026
01 Sep   Balance from statement 8 dated 31/08/2026                           20.00
02 Sep   Bank credit HARLOW                                     10.00        30.00
03 Sep   Visa purchase INKWELL                       5.10                    24.90`,
    year: 2026,
    expected: ['2026-09-02 1000 Bank credit HARLOW', '2026-09-03 -510 Visa purchase INKWELL'],
  },
  'empty cells that say so, a full stop behind every cell, a total of the page': {
    text: `
Date.        Description.           Type.   Money In (£).   Money Out (£).   Balance (£).
02 Sep 26.   HARLOW LETTINGS.       FPI.         500.00.         blank.         1,500.00.
03 Sep 26.   INKWELL.               DEB.          blank.         45.00.         1,455.00.
             Page total.                         500.00.         45.00.`,
    expected: ['2026-09-02 50000 HARLOW LETTINGS FPI', '2026-09-03 -4500 INKWELL DEB'],
  },
  'several lines of text before the one with the amount': {
    text: `
Date       Payment type and details        Paid out     Paid in    Balance
31 Aug 26  BALANCE BROUGHT FORWARD                                  100.00
02 Sep 26  CR   HARLOW LETTINGS
                INV 0042                                 500.00
           VIS  INKWELL SUPPLIES
                BRISTOL                        45.00                555.00
03 Sep 26  DD   WATER                          5.00                 550.00`,
    expected: ['2026-09-02 50000 CR HARLOW LETTINGS INV 0042', '2026-09-02 -4500 VIS INKWELL SUPPLIES BRISTOL', '2026-09-03 -500 DD WATER'],
  },
  'the headings hold for the next page, a letter in front is none': {
    text: [
      'Dear customer,\nyour balance was 100.00 on 1 September 2026.',
      `
Date        Description               Paid out    Paid in    Balance
02 Sep      HARLOW                                 50.00      150.00`,
      `
03 Sep      INKWELL                     20.00                 130.00
Thank you for banking with us. An unpaid item costs 5.00 from 1 October.`,
    ],
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a line right above the headings, and a total of the month': {
    text: `
Statement date    Account name
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
03/09/26    INKWELL                     20.00                 130.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'tables whose titles tell the way, and one where nothing has moved yet': {
    text: `
Money in
Date        Description                        Amount
02/09/26    HARLOW                              50.00
Money out
Date        Description                        Amount
03/09/26    INKWELL                             20.00
Upcoming payments
Date        Description                        Amount
09/09/26    RENT                               500.00
Withdrawals
10/09/26    CASH                                10.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-10 -1000 CASH'],
  },
  'a card whose payments have the minus': {
    text: `
Date        Description                        Amount
02/09/26    INKWELL                             45.00
09/09/26    PAYMENT RECEIVED                   -45.00`,
    expected: ['2026-09-02 -4500 INKWELL', '2026-09-09 4500 PAYMENT RECEIVED'],
  },
  'thanks for a payment out of a bank account that mostly takes money': {
    text: `
Sort code 20-11-22
Date        Description                        Amount     Balance
02/09/26    HARLOW                              500.00    1,500.00
03/09/26    J PATEL                              50.00    1,550.00
04/09/26    PAYMENT THANK YOU                   -50.00    1,500.00`,
    expected: ['2026-09-02 50000 HARLOW', '2026-09-03 5000 J PATEL', '2026-09-04 -5000 PAYMENT THANK YOU'],
  },
  'a bank account from which somebody was paid with thanks': {
    text: `
Date        Description                        Amount     Balance
02/09/26    HARLOW                              500.00    1,500.00
03/09/26    PAYMENT TO JANE SMITH THANK YOU     -50.00    1,450.00
04/09/26    PAYMENT THANK YOU                   -50.00    1,400.00`,
    expected: ['2026-09-02 50000 HARLOW', '2026-09-03 -5000 PAYMENT TO JANE SMITH THANK YOU', '2026-09-04 -5000 PAYMENT THANK YOU'],
  },
  'a card that nothing was paid to, and fees within its texts': {
    text: `
Credit limit 5,000.00
Date        Description                        Amount
            Previous balance                   100.00
02/09/26    HOTEL                               45.00
            INCL. NON-STERLING FEE OF £1.30
03/09/26    FLINT                               20.00
            Total new purchases                 65.00
            New balance                        165.00`,
    expected: ['2026-09-02 -4500 HOTEL INCL. NON-STERLING FEE OF £1.30', '2026-09-03 -2000 FLINT'],
  },
  'a card whose only amount with a minus may be a refund': {
    text: `
Date        Description                        Amount
02/09/26    INKWELL                             45.00
03/09/26    FLINT                               20.00
09/09/26    HARLOW                             -45.00`,
    expected: ['2026-09-02 4500 INKWELL ?', '2026-09-03 2000 FLINT ?', '2026-09-09 -4500 HARLOW ?'],
  },
  'a card with little on it: what was paid to it and given back has the minus': {
    text: `
Minimum payment 25.00
Date        Transaction description            Amount
02/09/26    INKWELL                             45.00
03/09/26    HARLOW REFUND                      -20.00
09/09/26    PAYMENT RECEIVED, THANK YOU        -45.00`,
    expected: ['2026-09-02 -4500 INKWELL', '2026-09-03 2000 HARLOW REFUND', '2026-09-09 4500 PAYMENT RECEIVED, THANK YOU'],
  },
  'a card with a table of what was paid to it': {
    text: `
Credit limit 5,000.00
Payments received
Date        Description                        Amount
09/09/26    BANK TRANSFER                      -45.00
Purchases
Date        Description                        Amount
02/09/26    INKWELL                             45.00`,
    expected: ['2026-09-09 4500 BANK TRANSFER', '2026-09-02 -4500 INKWELL'],
  },
  'thanks for the only payment, on what may be an account or a card': {
    text: `
Date        Description                        Amount
09/09/26    PAYMENT, THANK YOU                 -45.00`,
    expected: ['2026-09-09 -4500 PAYMENT, THANK YOU ?'],
  },
  'texts with pounds in them, under headings that could be one': {
    text: `
Date        Transaction                        Amount
02/09/26    HOTEL                               45.00
            FEE 0.50 GBP
03/09/26    INKWELL                             20.00 CR`,
    expected: ['2026-09-02 -4500 HOTEL FEE 0.50 GBP', '2026-09-03 2000 INKWELL'],
  },
  'the rate of a currency right beside the amounts': {
    text: `
Date        Description                  Money out    Money in    Balance
02/09/26    HOTEL BERLIN EUR 52.00 @ 1.16
            LEEDS                           -45.00                 105.00
03/09/26    HARLOW                                       50.00     155.00`,
    expected: ['2026-09-02 -4500 HOTEL BERLIN EUR 52.00 @ 1.16 LEEDS', '2026-09-03 5000 HARLOW'],
  },
  'shops that begin with a number, and times below a day': {
    text: `
Date        Description               Paid out    Paid in    Balance
02 Sep      24 HOUR PARKING              5.00                  95.00
03 Sep      4417 CARD                    5.00                  90.00
04 Sep
10:32       HARLOW                                 50.00      140.00`,
    year: 2026,
    expected: ['2026-09-02 -500 24 HOUR PARKING', '2026-09-03 -500 4417 CARD', '2026-09-04 5000 HARLOW'],
  },
  'names that begin with a number, right beside narrow days': {
    text: `
Date   Description                    Paid out    Paid in    Balance
20 Sep 24 CARAT DESIGN                             50.00      150.00
21 Sep 25 HIGH STREET                   20.00                 130.00
22 Sep INKWELL                           5.00                 125.00
23 Sep WREN                              5.00                 120.00
24 Sep LARK                              5.00                 115.00`,
    year: 2026,
    expected: [
      '2026-09-20 5000 24 CARAT DESIGN',
      '2026-09-21 -2000 25 HIGH STREET',
      '2026-09-22 -500 INKWELL',
      '2026-09-23 -500 WREN',
      '2026-09-24 -500 LARK',
    ],
  },
  'headings in the middle of wide columns': {
    text: `
           Date                 Description               Paid out    Paid in    Balance
2 September 2026    HARLOW                                             50.00      150.00
                    LETTINGS
3 September 2026    INKWELL                                 20.00                 130.00`,
    expected: ['2026-09-02 5000 HARLOW LETTINGS', '2026-09-03 -2000 INKWELL'],
  },
  'texts that end with the word "balance" beside the amount, on a day that is named once': {
    text: `
Date        Description               Paid out    Paid in
02/09/26    HARLOW LETTINGS
            INV 0042                              500.00
            J PATEL
            BALANCE                                50.00
            M FLINT
            TOTAL                                  70.00
03/09/26    INKWELL
            CARD 4417                  20.00`,
    expected: [
      '2026-09-02 50000 HARLOW LETTINGS INV 0042',
      '2026-09-02 5000 J PATEL BALANCE ?',
      '2026-09-02 7000 M FLINT TOTAL ?',
      '2026-09-03 -2000 INKWELL CARD 4417',
    ],
  },
  'a balance of another statement, on a day': {
    text: `
Date        Description                        Amount       Balance
01/09/26    Previous statement balance                      70.00 D
02/09/26    HARLOW                              50.00       20.00 D
03/09/26    INKWELL                            -20.00       40.00 D`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a heading that nobody knows, which must be that of money out': {
    text: `
Date        Description               Outgoings   Paid in
02/09/26    HARLOW                                 50.00
03/09/26    INKWELL                     20.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL ?'],
  },
  'the same, where the balances prove it': {
    text: `
Date        Description               Outgoings   Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
03/09/26    INKWELL                     20.00                 130.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'an amount alone in a column that nobody knows': {
    text: `
Date        Description               Paid out    Paid in    Cashback
02/09/26    HARLOW                                 50.00
03/09/26    INKWELL                     20.00                   0.20
04/09/26    WREN                                                5.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL 0.20', 'The amount is missing or unclear.'],
  },
  'a payment that reads like headings, with the name R Date': {
    text: `
Date        Type           Description         Paid out    Paid in
02-Sep-26   Bank credit    HARLOW                           50.00
03-Sep-26   Bank credit    R DATE
                           FENCE                            70.00
            Bank credit    R DATE
                           GATE                             20.00`,
    expected: ['2026-09-02 5000 Bank credit HARLOW', '2026-09-03 7000 Bank credit R DATE FENCE', '2026-09-03 2000 Bank credit R DATE GATE'],
  },
  'a price at the end of a text, near the amounts': {
    text: `
Date        Description              Amount
02/09/26    HARLOW                    50.00
            2 LESSONS AT 25.00
03/09/26    WREN                     -90.00
            2 DOORS 45.00
04/09/26    INKWELL                  -20.00
            PAPER 20.00`,
    expected: ['2026-09-02 5000 HARLOW 2 LESSONS AT 25.00', '2026-09-03 -9000 WREN 2 DOORS 45.00', '2026-09-04 -2000 INKWELL PAPER 20.00'],
  },
  'payments whose amounts were cut off at the edge of the paper': {
    text: `
Date        Description               Paid out
02/09/26    HARLOW
03/09/26    INKWELL                     20.00
04/09/26    WREN`,
    expected: ['The amount is missing or unclear.', '2026-09-03 -2000 INKWELL', 'The amount is missing or unclear.'],
  },
  'lines with a day that moved nothing, as the balances prove': {
    text: `
Date        Description               Paid out    Paid in    Balance
01SEP26     BROUGHT FWD                                       100.00
02SEP26     HARLOW                                 50.00      150.00
02SEP26     NEW RATE OF INTEREST 1.5%
03SEP26     INKWELL                     20.00                 130.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'newest first, with one balance a day, and signs below the headings': {
    text: `
                                         Paid         Paid
Date        Description               out (£)       in (£)     Balance
03/09/26    INKWELL                     20.00                   130.00
02/09/26    WREN                                     10.00      150.00
02/09/26    HARLOW                                   50.00
01/09/26    Opening balance                                      90.00`,
    expected: ['2026-09-03 -2000 INKWELL', '2026-09-02 1000 WREN', '2026-09-02 5000 HARLOW'],
  },
  'balances without a heading, further right than the others': {
    text: `
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00       1,150.00
03/09/26    INKWELL                     20.00                  1,130.00
04/09/26    WREN                                   20.00       1,150.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 2000 WREN'],
  },
  'a summary beside the table, at the height of its headings': {
    text: `
Date        Description               Paid out    Paid in    Balance      End balance £130.00
02/09/26    HARLOW                                 50.00      150.00
03/09/26    INKWELL                     20.00                 130.00      Your deposit is protected`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a box beside the table, whose words read like a heading and an amount': {
    text: `
Date        Description               Paid out    Paid in     Your deposit
02/09/26    HARLOW                                 50.00
03/09/26    INKWELL                     20.00
04/09/26    WREN                                   20.00
05/09/26    LARK                                   30.00
            INV 42                                            up to £85,000.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 2000 WREN', '2026-09-05 3000 LARK INV 42'],
  },
  'what still waits or was taken back, above and below what has moved, and a total': {
    text: `
Pending transactions
Date        Description               Paid out    Paid in    Balance
14/09/26    WREN                                   70.00
Completed transactions
02/09/26    HARLOW                                 50.00      150.00
Total received                                     50.00
Pending from September 10, 2026 to September 30, 2026
13/09/26    LARK                                   80.00
Completed transactions
03/09/26    INKWELL                     20.00                 130.00
Reverted from 1 September to 30 September
12/09/26    FINCH                                  90.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a sort code that looks like a day, beside days without a year': {
    text: `
Sort code 09-01-26                   1 to 30 September 2024
Date        Description              Withdrawn  Deposited    Balance
02 Sep      HARLOW                                  50.00     150.00
03 Sep      INKWELL                      20.00                130.00`,
    expected: ['2024-09-02 5000 HARLOW', '2024-09-03 -2000 INKWELL'],
  },
  'a sentence about payments that wait, and their title at the end of a page': {
    text: [
      `
Pending transactions are not shown here.
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
Pending transactions`,
      `
Date        Description               Paid out    Paid in
13/09/26    LARK                                   80.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW'],
  },
  'a payment taken back in the column that it came in by': {
    text: `
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00
03/09/26    HARLOW RETURNED                       -50.00
04/09/26    WREN                       -5.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -5000 HARLOW RETURNED', '2026-09-04 -500 WREN'],
  },
  'only money in has a sign': {
    text: `
Date        Description                        Amount
02/09/26    INKWELL                             45.00
03/09/26    HARLOW                             +50.00`,
    expected: ['2026-09-02 -4500 INKWELL', '2026-09-03 5000 HARLOW'],
  },
  'a column that nobody knows between amount and balance, and pounds by their code': {
    text: `
Date        Description                Amount      Charge       Balance
02/09/26    HARLOW                  GBP 50.00               GBP 150.00
03/09/26    WREN                    GBP 20.00    GBP 0.50   GBP 169.50`,
    expected: ['2026-09-02 5000 HARLOW ?', '2026-09-03 2000 WREN GBP 0.50 ?', 'Running balance does not match on page 1.'],
  },
  'a page that ends among the payments of one day': {
    text: [
      `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00`,
      `
Date        Description               Paid out    Paid in    Balance
            INKWELL                     20.00                 130.00`,
      `
Current account 40011223

            WREN                                    5.00      135.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW', '2026-09-02 -2000 INKWELL', '2026-09-02 500 WREN'],
  },
  'a day that is named beside a balance only': {
    text: [
      `
Date        Description               Paid out    Paid in    Balance
02/09/26    Start balance                                     100.00
            HARLOW                                 50.00      150.00
03/09/26    INKWELL                     20.00                 130.00`,
      `
Date        Description               Paid out    Paid in    Balance
04/09/26    Balance brought forward from previous page        130.00
            WREN                                    5.00      135.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 500 WREN'],
  },
  'several lines of text before the amount, where few payments begin a day, and none on the next page': {
    text: [
      `
Date        Description                 Paid out    Paid in    Balance
02/09/26    DD WATER                        5.00
            CR HARLOW LETTINGS
               INV 0042                              500.00     595.00
03/09/26    SO RENT                       300.00                295.00`,
      `
Date        Description                 Paid out    Paid in    Balance
04/09/26    DD POWER                       10.00                285.00
            CR WREN
            INV 0043                                  50.00     335.00`,
    ],
    expected: [
      '2026-09-02 -500 DD WATER',
      '2026-09-02 50000 CR HARLOW LETTINGS INV 0042',
      '2026-09-03 -30000 SO RENT',
      '2026-09-04 -1000 DD POWER',
      '2026-09-04 5000 CR WREN INV 0043',
    ],
  },
  'amounts on the last line of a payment on one page, and on the first one on the next': {
    text: [
      `
Date        Description                 Paid out    Paid in    Balance
02/09/26    CR HARLOW LETTINGS
            INV 0042                                  500.00     595.00
            CR J PATEL`,
      `
Date        Description                 Paid out    Paid in    Balance
            LESSONS                                    30.00     625.00
04/09/26    DD POWER                       10.00                615.00
            REF 0012
05/09/26    CR WREN                                    50.00     665.00
            INV 0043
            SO RENT                        35.00                630.00`,
    ],
    expected: [
      '2026-09-02 50000 CR HARLOW LETTINGS INV 0042',
      '2026-09-02 3000 CR J PATEL LESSONS',
      '2026-09-04 -1000 DD POWER REF 0012',
      '2026-09-05 5000 CR WREN INV 0043',
      '2026-09-05 -3500 SO RENT',
    ],
  },
  'a text that goes on on the next page, below the amount': {
    text: [
      `
Date        Description                 Paid out    Paid in    Balance
02/09/26    DD WATER                        5.00                95.00
            REF 0012
03/09/26    CR HARLOW LETTINGS                        500.00   595.00`,
      `
Date        Description                 Paid out    Paid in    Balance
            INV 0042
            SO RENT                        35.00               560.00`,
    ],
    expected: ['2026-09-02 -500 DD WATER REF 0012', '2026-09-03 50000 CR HARLOW LETTINGS INV 0042', '2026-09-03 -3500 SO RENT'],
  },
  'one text that stands further from its amount by chance': {
    text: `
Date        Description                 Paid out    Paid in    Balance

02/09/26    DD WATER

            REF 0012                        5.00                95.00

            CR HARLOW LETTINGS

            INV 0042                                  500.00   595.00

            SO RENT

            FLAT 3                         35.00               560.00

            CR WREN


            INV 0043                                   50.00   610.00`,
    expected: [
      '2026-09-02 -500 DD WATER REF 0012',
      '2026-09-02 50000 CR HARLOW LETTINGS INV 0042',
      '2026-09-02 -3500 SO RENT FLAT 3',
      '2026-09-02 5000 CR WREN INV 0043',
    ],
  },
  'days and amounts in the middle of their texts': {
    text: [
      `
Date        Description               Paid out    Paid in    Balance

            J PATEL
02/09/26                                           50.00      150.00
            LESSONS


            M FLINT

03/09/26    GARDEN WALL                20.00                  130.00

            INV 88


            WREN
                                        5.00                  125.00
            RENT
04/09/26    INKWELL                     5.00                  120.00`,
      `
Date        Description               Paid out    Paid in    Balance
            CARD 4417


            S OKAFOR
05/09/26                                           10.00      130.00
            RENT


            LARK
06/09/26                                           10.00      140.00
            RENT`,
    ],
    expected: [
      '2026-09-02 5000 J PATEL LESSONS',
      '2026-09-03 -2000 M FLINT GARDEN WALL INV 88',
      '2026-09-03 -500 WREN RENT',
      '2026-09-04 -500 INKWELL CARD 4417',
      '2026-09-05 1000 S OKAFOR RENT',
      '2026-09-06 1000 LARK RENT',
    ],
  },
  'an export that was printed from a spreadsheet, without the pence of whole pounds': {
    text: `
Number  Date          Account              Amount  Subcategory   Memo
        02/09/2026    20-11-25 40011223    127.5   PAYMENT       HARLOW INV 42
        03/09/2026    20-11-25 40011223      -40   PAYMENT       INKWELL
        04/09/2026    20-11-25 40011223    -5.25   PAYMENT       WREN`,
    expected: [
      '2026-09-02 12750 40011223 PAYMENT HARLOW INV 42',
      '2026-09-03 -4000 40011223 PAYMENT INKWELL',
      '2026-09-04 -525 40011223 PAYMENT WREN',
    ],
  },
  'the same, where no amount has two digits of pence': {
    text: `
Date        Description                        Value     Balance
02/09/2026  HARLOW INV 42                        500        1500
03/09/2026  INKWELL                            -44.5      1455.5`,
    expected: ['2026-09-02 50000 HARLOW INV 42', '2026-09-03 -4450 INKWELL'],
  },
  'a printed export in which only some amounts lack their pence, with texts behind them': {
    text: `
                                                         export
Date        Description                        Value     Balance    Account name
02/09/2026  HARLOW INV 42                        500      1500.5    FLINT M
03/09/2026  INKWELL                           -44.50        1456    FLINT M`,
    expected: ['2026-09-02 50000 HARLOW INV 42 FLINT M', '2026-09-03 -4450 INKWELL FLINT M'],
  },
  'somebody who wrote CR below a payment without a sign': {
    text: `
Date        Description                        Amount
02/09/26    INKWELL                            -45.00
            CR
03/09/26    HARLOW                              50.00`,
    expected: ['2026-09-02 -4500 INKWELL CR', '2026-09-03 5000 HARLOW'],
  },
  'texts that read like the titles of a table': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
            FEES DUE MAY
            TOTAL
            CREDIT INTEREST TO DATE
            SCHEDULED PAYMENT TO WREN   5.00                  145.00
03/09/26    INKWELL                     20.00                 125.00
Pending payments
04/09/26    LARK                        10.00`,
    expected: [
      '2026-09-02 5000 HARLOW FEES DUE MAY TOTAL CREDIT INTEREST TO DATE',
      '2026-09-02 -500 SCHEDULED PAYMENT TO WREN',
      '2026-09-03 -2000 INKWELL',
    ],
  },
  'a narrow column of dates, with amounts between its lines': {
    text: `
Date        Description               Paid out    Paid in    Balance
02 Sep      BALANCE BROUGHT
                                                              100.00
2026        FORWARD
05 Sep
            HARLOW                                 50.00      150.00
2026
07 Sep
            INKWELL                     20.00                 130.00
2026`,
    year: 2026,
    expected: ['2026-09-05 5000 HARLOW', '2026-09-07 -2000 INKWELL'],
  },
  'what is listed below the payments, in their columns': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
            INKWELL                     20.00                 130.00
Your charges
Account fee                              5.00
Total                                                           5.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-02 -2000 INKWELL'],
  },
  'a page that goes on with the payments of a day, below the period of the statement': {
    text: [
      `
Date          Description               Paid out    Paid in    Balance
02/09/26      HARLOW                                 50.00      150.00`,
      `
1 June 2026 to 30 September 2026
Date          Description               Paid out    Paid in    Balance
              INKWELL                     20.00                 130.00`,
      `
1 June 2026 to 30 September 2026

              WREN                         5.00                 125.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW', '2026-09-02 -2000 INKWELL', '2026-09-02 -500 WREN'],
  },
  'a footer with a day, before a page that goes on with the payments of another': {
    text: [
      `
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00

1 Oct our charges change.`,
      `
Date        Description               Paid out    Paid in
            INKWELL                     20.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW', '2026-09-02 -2000 INKWELL'],
  },
  'what no balance proves, below payments that have one': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
03/09/26    INKWELL                     20.00                 130.00

            Your charges last month      5.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-03 -500 Your charges last month ?'],
  },
  'a title above amounts that tell their way themselves': {
    text: `
Direct debits
Date        Description                        Amount
02/09/26    HARLOW                              50.00
03/09/26    INKWELL                            -20.00`,
    expected: ['2026-09-02 5000 HARLOW ?', '2026-09-03 -2000 INKWELL ?'],
  },
  'payments that somebody called a total or a balance': {
    text: `
Date        Description               Paid out    Paid in
02/09/26    TOTAL FEES MAY                         50.00
03/09/26    HARLOW
            KITCHEN
            BALANCE                               500.00
04/09/26    WREN
            TOTAL                       20.00
05/09/26    BALANCE 42                             70.00
            Total                       20.00     620.00
            Money in                              620.00`,
    expected: [
      '2026-09-02 5000 TOTAL FEES MAY ?',
      '2026-09-03 50000 HARLOW KITCHEN BALANCE ?',
      '2026-09-04 -2000 WREN TOTAL ?',
      '2026-09-05 7000 BALANCE 42 ?',
      '2026-09-05 62000 Money in ?',
    ],
  },
  'a day, an amount and a currency within a text, and names that begin with a month': {
    text: `
Date        Description                        Amount
02 Sep 26   HOTEL                              -45.00
            Transaction date 01/09/26 Amount USD 58.00
            Currency: USD 58.00
03 Sep 26   MAY FLOWERS                        -20.00`,
    expected: ['2026-09-02 -4500 HOTEL Transaction date 01/09/26 Amount USD 58.00 Currency: USD 58.00', '2026-09-03 -2000 MAY FLOWERS'],
  },
  'a line whose cells are all empty and say so': {
    text: `
Date.        Description.           Money In (£).   Money Out (£).   Balance (£).
02 Sep 26.   HARLOW.                      50.00.         blank.           150.00.
blank.       blank.                       blank.         blank.           blank.
03 Sep 26.   INKWELL.                     blank.         20.00.           130.00.`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'numbered rows': {
    text: `
No           Date        Description               Paid out    Paid in    Balance
1            02/09/26    HARLOW                                 50.00      150.00
2            03/09/26    INKWELL                     20.00                 130.00
3            04 Oct 26   WREN                        10.00                 120.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-10-04 -1000 WREN'],
  },
  'headings at the beginning of wide columns, and amounts at their end': {
    text: `
Credit card statement
Date        Description               Spent               Paid in
02/09/26    INKWELL                              1,045.00
03/09/26    HARLOW                                  20.00
04/09/26    WREN                                     3.20
05/09/26    PAYMENT - THANK YOU                                      500.00`,
    expected: ['2026-09-02 -104500 INKWELL', '2026-09-03 -2000 HARLOW', '2026-09-04 -320 WREN', '2026-09-05 50000 PAYMENT - THANK YOU'],
  },
  'the same with two payments, beside what may be spent': {
    text: `
Date        Description               Spent               Paid in
02/09/26    INKWELL                              1,045.00
03/09/26    HARLOW                                  20.00
            Credit limit                         5,000.00`,
    expected: ['2026-09-02 -104500 INKWELL', '2026-09-03 -2000 HARLOW'],
  },
  'a total where the heading of the texts is unknown, and the currency above each column': {
    text: `
Date        Name            Reference   (GBP) Amount   (GBP) Balance
03/09/26    HARLOW          INV-204            50.00          150.00
02/09/26    INKWELL                           -20.00          100.00
            Total                              30.00`,
    expected: ['2026-09-03 5000 HARLOW / INV-204', '2026-09-02 -2000 INKWELL'],
  },
  'marks in a column of their own, far from short amounts': {
    text: `
Date        Description               Amount     CR/DR      Balance
02/09/26    HARLOW                     50.00      CR         150.00
03/09/26    INKWELL                    20.00      DR         130.00
04/09/26    WREN                       10.00      DR         120.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 -1000 WREN'],
  },
  'payments on a page whose headings nobody knows, before one that can be read': {
    text: [
      `
When        What                      Sum
02/09/26    HARLOW                    50.00
03/09/26    INKWELL                  -20.00`,
      `
Date        Description               Amount
04/09/26    WREN                      10.00
05/09/26    FINCH                    -30.00`,
    ],
    expected: ['2026-09-04 1000 WREN ?', '2026-09-05 -3000 FINCH ?', 'No statement table found on page 1.'],
  },
  'amounts on the last line, where only one payment in many takes two': {
    text: `
Date        Description               Paid out    Paid in    Balance
02 Sep 26   INKWELL                      20.00                 80.00
03 Sep 26   HARLOW                                 50.00
            WREN SUPPLIES
            INV-204                      10.00                120.00
04 Sep 26   FINCH                         5.00                115.00
05 Sep 26   MOOR                          5.00                110.00
06 Sep 26   JAY                           5.00                105.00
07 Sep 26   CITY FUEL
            YORK                          5.00                100.00`,
    expected: [
      '2026-09-02 -2000 INKWELL',
      '2026-09-03 5000 HARLOW',
      '2026-09-03 -1000 WREN SUPPLIES INV-204',
      '2026-09-04 -500 FINCH',
      '2026-09-05 -500 MOOR',
      '2026-09-06 -500 JAY',
      '2026-09-07 -500 CITY FUEL YORK',
    ],
  },
  'the number of a cheque in a column that nobody knows, close to the next one': {
    text: `
Date      Description     Cheque no  Withdrawal  Deposit
02/09/26  HARLOW             100846       20.00
03/09/26  INKWELL                                  50.00
04/09/26  WREN               100847       10.00`,
    expected: ['2026-09-02 -2000 HARLOW 100846', '2026-09-03 5000 INKWELL', '2026-09-04 -1000 WREN 100847'],
  },
  'a card whose title names only most of what stands below it, and a total of the month': {
    text: `
Credit card statement
Purchases
Date        Description                        Amount
02/09/26    INKWELL                             45.00
03/09/26    HARLOW                              20.00
09/09/26    PAYMENT RECEIVED - THANK YOU       -50.00
            Total September                     15.00`,
    expected: ['2026-09-02 -4500 INKWELL ?', '2026-09-03 -2000 HARLOW ?', '2026-09-09 5000 PAYMENT RECEIVED - THANK YOU ?'],
  },
  'a line that was cut between two pages and stands on both': {
    text: [
      `
Date        Description                        Amount
02/09/26    INKWELL                            -45.00
03/09/26    HARLOW                             -20.00`,
      `
03/09/26    HARLOW                             -20.00
04/09/26    WREN                                20.00`,
    ],
    expected: ['2026-09-02 -4500 INKWELL', '2026-09-03 -2000 HARLOW', '2026-09-03 -2000 HARLOW ?', '2026-09-04 2000 WREN'],
  },
  'the first payment without its amount, which no balance proves': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                           1,500.00
03/09/26    INKWELL                     20.00                1,480.00
04/09/26    WREN                        30.00                1,450.00
05/09/26    FINCH                       10.00                1,440.00`,
    expected: ['The amount is missing or unclear.', '2026-09-03 -2000 INKWELL', '2026-09-04 -3000 WREN', '2026-09-05 -1000 FINCH'],
  },
  'days in lines of their own, and texts behind the amounts': {
    text: `
Date        Description               Paid out    Paid in    Category
2 September 2026
            HARLOW                                  50.00    Income
            INKWELL                     20.00                Office
3 September 2026
            WREN                        10.00                Office`,
    expected: ['2026-09-02 5000 HARLOW Income', '2026-09-02 -2000 INKWELL Office', '2026-09-03 -1000 WREN Office'],
  },
  'the only payment, with a text behind its balance, above what nobody has paid yet': {
    text: `
Date        Description               Paid out    Paid in    Balance    Category
15/04/26    HARLOW                                  50.00      80.00    Income
            INV-204
            Balance carried forward                            80.00
Scheduled payments
12/05/26    FEE                          6.70
13/05/26    FEE                         14.30`,
    expected: ['2026-04-15 5000 HARLOW INV-204'],
  },
  'a spreadsheet with a fee of nothing, and balances that reach below the next heading': {
    text: `
Date        Counter party     Amount Fee    Bal Spending
02/09/26    HARLOW                50  0  1,150.00  INCOME
03/09/26    INKWELL            -20.5  0  1,129.50  OFFICE
04/09/26    WREN           -1,000.25  0    129.25  OFFICE
05/09/26    FINCH              -9.25  0    120.00  OFFICE`,
    expected: [
      '2026-09-02 5000 HARLOW 0 INCOME',
      '2026-09-03 -2050 INKWELL 0 OFFICE',
      '2026-09-04 -100025 WREN 0 OFFICE',
      '2026-09-05 -925 FINCH 0 OFFICE',
    ],
  },
  'letters and signs in columns of their own': {
    text: `
Date        Description                 Debit     Credit    Balance
02/09/26    HARLOW                                 50.00     150.00   C
03/09/26    INKWELL                     20.00                130.00   C
04/09/26    WREN                         5.00                125.00   *`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 -500 WREN'],
  },
  'years below their days, and the mark below the amount beside a text': {
    text: `
Date    Details                     Amount
02 Sep  HOTEL                        45.00
2026    52.00 EURO @ 1.16               CR
03 Sep  INKWELL                      20.00
2026    LEEDS`,
    year: 2026,
    expected: ['2026-09-02 4500 HOTEL 52.00 EURO @ 1.16', '2026-09-03 -2000 INKWELL LEEDS'],
  },
  'a day that nobody can read is not that of the payment above': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
09/13/26    INKWELL                     20.00                 130.00`,
    expected: ['2026-09-02 5000 HARLOW', 'The date is missing or unclear.'],
  },
  'a card that tells what is owed, one of its dates on two lines, a column of advice beside': {
    text: `
Transaction  Posted     Details                          Amount
Date         Date
                        Previous balance                  90.00          Lost cards
02 Sep 26    03 Sep 26  HOTEL                             45.00          0800 000000
                        52.00 EURO @ 1.16                                Day and night
09 Sep 26    09 Sep 26  PAYMENT - THANK YOU               90.00 CR
                        New balance                       45.00`,
    expected: ['2026-09-02 -4500 HOTEL 52.00 EURO @ 1.16', '2026-09-09 9000 PAYMENT - THANK YOU'],
  },
  'a payment received by a bank, and a balance that does not follow': {
    text: `
Date        Description                        Amount     Balance
02/09/26    PAYMENT RECEIVED HARLOW             50.00      150.00
03/09/26    INKWELL                            -20.00      120.00`,
    expected: ['2026-09-02 5000 PAYMENT RECEIVED HARLOW ?', '2026-09-03 -2000 INKWELL ?', 'Running balance does not match on page 1.'],
  },
  'texts that begin above the line with the day': {
    text: `
Date        Description               Paid out    Paid in    Balance
            HARLOW LETTINGS
02/09/26    INV-42                                 50.00      150.00

            INKWELL
03/09/26    BRISTOL                     20.00                 130.00`,
    expected: ['2026-09-02 5000 HARLOW LETTINGS INV-42', '2026-09-03 -2000 INKWELL BRISTOL'],
  },
  'the balance of the previous statement, which has a year as no other day has': {
    text: `
Statement date 30 January 2026
Date        Description               Paid out    Paid in    Balance
31 Dec 2025 Previous statement                                100.00
02 Jan      HARLOW                                 50.00      150.00
05 Jan      INKWELL                     20.00                 130.00`,
    expected: ['2026-01-02 5000 HARLOW', '2026-01-05 -2000 INKWELL'],
  },
  'headings that nobody knows, where the balances prove what stands below them': {
    text: `
J Moor
Booked      What for                     Minus       Plus        Left
02/09/26    HARLOW                                  50.00      150.00
03/09/26    INKWELL                      20.00                 130.00
04/09/26    WREN                         10.00                 120.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 -1000 WREN'],
  },
  'headings at the end of wide columns, and amounts at their beginning, which only balances tell apart': {
    text: `
Date        Description                Paid out         Paid in         Balance
02/09/26    HARLOW                                50.00           150.00
03/09/26    INKWELL             20.00                             130.00
04/09/26    WREN                10.00                             120.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 -1000 WREN'],
  },
  'amounts without any sign, and one balance for all payments of a day': {
    text: `
Date        Description                        Amount     Balance
01/09/26    Opening balance                                100.00
02/09/26    HARLOW                              50.00
            INKWELL                             20.00      130.00
03/09/26    WREN                                 7.00
            LARK                                 5.00
            FINCH                                4.00      122.00`,
    expected: [
      '2026-09-02 5000 HARLOW',
      '2026-09-02 -2000 INKWELL',
      '2026-09-03 -700 WREN',
      '2026-09-03 -500 LARK',
      '2026-09-03 400 FINCH',
    ],
  },
  'a first and a last balance above the table, which prove a heading that nobody knows': {
    text: `
Opening balance £100.00     Closing balance £130.00
Date        Description               Outgoings   Paid in
02/09/26    HARLOW                                 50.00
03/09/26    INKWELL                     20.00
12/10/26    Interest rate                 1.5%`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a first and a last balance that the payments do not lead to': {
    text: `
Opening balance £100.00     Closing balance £130.00
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00`,
    expected: ['2026-09-02 5000 HARLOW ?', 'Running balance does not match on page 1.'],
  },
  'cheques that are told again, below balances which prove that nothing else has moved': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
03/09/26    CHEQUE 000243               20.00                 130.00
Cheques paid
Date        Cheque number    Debit
03/09/26    000243           20.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 CHEQUE 000243'],
  },
  'the same above payments without balances: nobody knows whether there were two': {
    text: `
Date        Paid in by   Credit
02/09/26    HARLOW        50.00
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00
03/09/26    INKWELL                     20.00`,
    expected: ['2026-09-02 5000 HARLOW ?', '2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'another account without balances, below one that has them': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
03/09/26    INKWELL                     20.00                 130.00
Savings
Date        Description               Debit       Credit
04/09/26    WREN                                   70.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 7000 WREN ?'],
  },
  'footers between payments whose references stand below them': {
    text: [
      `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                 50.00      150.00
            INV-42

03/09/26    INKWELL                     20.00                 130.00
            CARD 4417

04/09/26    WREN                                   20.00      150.00


            Page 1 of 2   Example Bank plc`,
      `
Date        Description               Paid out    Paid in    Balance
05/09/26    LARK                                   30.00      180.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW INV-42', '2026-09-03 -2000 INKWELL CARD 4417', '2026-09-04 2000 WREN', '2026-09-05 3000 LARK'],
  },
  'columns of dates so narrow that the last digit of a year stands below': {
    text: `
1 to 30 September 2026
Date       Description               Paid out    Paid in
02/09/202  CAFE NO.                                50.00
6          9
03/09/202  INKWELL                     20.00
6          4417`,
    expected: ['The date is missing or unclear.', 'The date is missing or unclear.'],
  },
  'days below their payments, and a balance that is called an amount': {
    text: `
Description                              Incoming    Outgoing    Amount
Sent money to INKWELL                                  -20.00    130.00
3 September 2026  Transfer 4417
Received money from 12 MAY GARDENS          50.00                150.00
2 September 2026  Transfer 4416`,
    expected: ['2026-09-03 -2000 Sent money to INKWELL Transfer 4417', '2026-09-02 5000 Received money from 12 MAY GARDENS Transfer 4416'],
  },
  'days that are headings between the payments': {
    text: `
Description                              Money out   Money in
Wednesday 2 September 2026
12 MAY GARDENS                                          50.00
INV-42
WREN                                                    20.00
3 September 2026
INKWELL                                     20.00`,
    expected: ['2026-09-02 5000 12 MAY GARDENS INV-42', '2026-09-02 2000 WREN', '2026-09-03 -2000 INKWELL'],
  },
  'a heading of the days that nobody knows': {
    text: `
When        Description               Money out   Money in
02/09/26    12 MAY GARDENS                           50.00
            INV-42
03/09/26    INKWELL                     20.00`,
    expected: ['2026-09-02 5000 12 MAY GARDENS INV-42', '2026-09-03 -2000 INKWELL'],
  },
  'an account in euros below that in pounds, where each amount says its currency': {
    text: `
Date        Description               Paid out    Paid in    Balance
02/09/26    HARLOW                                £50.00    £150.00
03/09/26    INKWELL                    £20.00               £130.00
Account in euros
Date        Description               Paid out    Paid in    Balance
02/09/26    WREN                                  €70.00     €70.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a table that goes on beside itself': {
    text: `
1 to 30 September 2026
Date    Details            Amount    Date    Details            Amount
02 Sep  HARLOW             50.00 CR  04 Sep  WREN               70.00 CR
03 Sep  INKWELL            20.00     05 Sep  LARK                5.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL', '2026-09-04 7000 WREN', '2026-09-05 -500 LARK'],
  },
  'payments to come, below a title that nobody knows': {
    text: `
1 to 30 September 2026
What is coming up
Date        Description               Paid out    Paid in
02/10/26    RENT                       300.00
Transactions
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00
03/09/26    INKWELL                     20.00`,
    expected: ['2026-10-02 -30000 RENT ?', '2026-09-02 5000 HARLOW', '2026-09-03 -2000 INKWELL'],
  },
  'a sum of a day, where each payment has its day': {
    text: `
Date        Description               Paid out    Paid in
02/09/26    HARLOW                                 50.00
02/09/26    WREN                                   20.00
            All of Wednesday                       70.00
03/09/26    INKWELL                     20.00`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-02 2000 WREN', '2026-09-02 7000 All of Wednesday ?', '2026-09-03 -2000 INKWELL'],
  },
  'days without a month, but for a name that reads like one': {
    text: `
September 2026
Date        Description               Paid out    Paid in
2           HARLOW                                 50.00
3           INKWELL                     20.00
4           4 MARCH & SONS                         20.00`,
    expected: ['The date is missing or unclear.', 'The date is missing or unclear.', '2026-03-04 2000 & SONS ?'],
  },
  'a column so narrow that months stand below their days': {
    text: `
1 to 30 September 2026
Date  Description               Paid out    Paid in    Balance
02    HARLOW                                 50.00      150.00
Sep   INV-42
09    INKWELL                     20.00                 130.00
Sep`,
    expected: ['2026-09-02 5000 HARLOW INV-42', '2026-09-09 -2000 INKWELL'],
  },
  'balances before the texts, of which one begins with Dr': {
    text: `
Date         Balance  Description               Received       Spent
01/09/26      100.00  B/F
02/09/26      150.00  Dr Wren                      50.00
03/09/26      130.00  INKWELL                                  20.00`,
    expected: ['2026-09-02 5000 Dr Wren', '2026-09-03 -2000 INKWELL'],
  },
  'what was put aside for taxes, in an account below': {
    text: `
Date        Description                Amount    Balance
28/09/26    INKWELL                    -20.00     180.00
20/09/26    To taxes                   -10.00     200.00
18/09/26    HARLOW                      50.00     210.00
02/09/26    WREN                        60.00     160.00
Taxes
Date        Description                Amount    Balance
20/09/26    From account                10.00      10.00`,
    expected: [
      '2026-09-28 -2000 INKWELL',
      '2026-09-20 -1000 To taxes',
      '2026-09-18 5000 HARLOW',
      '2026-09-02 6000 WREN',
      '2026-09-20 1000 From account ?',
    ],
  },
  'a second account in one file': {
    text: [
      `
Date        Description               Paid out    Paid in    Balance
01/09/26    BALANCE BROUGHT FORWARD                           100.00
02/09/26    HARLOW                                 50.00      150.00`,
      `
Date        Description               Paid out    Paid in    Balance
01/09/26    BALANCE BROUGHT FORWARD                           900.00
03/09/26    INKWELL                     20.00                 880.00`,
    ],
    expected: ['2026-09-02 5000 HARLOW ?', '2026-09-03 -2000 INKWELL ?', 'Another account may begin on page 2.'],
  },
  'over New Year with the year of December': {
    text: NEW_YEAR,
    year: 2025,
    expected: ['2025-12-30 5000 HARLOW ?', '2026-01-02 -2000 INKWELL ?'],
  },
  'over New Year with the year of January, since its next one lies ahead': {
    text: NEW_YEAR,
    year: 2026,
    expected: ['2025-12-30 5000 HARLOW ?', '2026-01-02 -2000 INKWELL ?'],
  },
  'over New Year, long ago: the dates above the table tell which year was typed': {
    text: `Your account from 10 December 2023 to 9 January 2024${NEW_YEAR}`,
    year: 2024,
    expected: ['2023-12-30 5000 HARLOW ?', '2024-01-02 -2000 INKWELL ?'],
  },
  'only payments of January, and somebody typed the first year on the paper': {
    text: `
Your account from 10 December 2023 to 9 January 2024
Date        Description               Paid out    Paid in    Balance
02 Jan      HARLOW                                 50.00      150.00`,
    year: 2023,
    expected: ['2023-01-02 5000 HARLOW ?'],
  },
  'a card with payments beside purchases': {
    text: `
Credit limit 5,000.00   Previous balance 100.00   New balance 45.00
Date          Description                       Purchases   Payments
02 Sep 2026   PAYMENT RECEIVED                                100.00
04 Sep 2026   INKWELL                              45.00`,
    expected: ['2026-09-02 10000 PAYMENT RECEIVED', '2026-09-04 -4500 INKWELL'],
  },
  'a card whose headings say the opposite of its balances': {
    text: `
Credit limit 5,000.00   Previous balance 100.00   New balance 45.00
Date          Description                       Receipts    Payments
02 Sep 2026   BY TRANSFER                                     100.00
04 Sep 2026   INKWELL                              45.00`,
    expected: ['2026-09-02 -10000 BY TRANSFER ?', '2026-09-04 4500 INKWELL ?'],
  },
  'headings that begin with the same word, and go on below': {
    text: `
Date          Description                     Payments -   Payments -   Balance
                                                     out           in
02 Sep 2026   HARLOW                                           500.00    600.00
04 Sep 2026   INKWELL                              45.00                 555.00`,
    expected: ['2026-09-02 50000 HARLOW', '2026-09-04 -4500 INKWELL'],
  },
  'the sums of an account in a table of their own, and the interest of a card that charged none': {
    text: `
Statement date   Previous balance   Paid out    Paid in    New balance
30 Sep 2026      100.00             45.00       500.00     555.00

Date             Total paid in      Total paid out
30 Sep 2026      500.00             45.00

Date          Description                       Paid out    Paid in    Balance
02 Sep 2026   HARLOW                                        500.00      600.00
04 Sep 2026   INKWELL                              45.00                555.00
Type of balance                                  Rate       Interest
Purchases                                       22.94%        0.00`,
    expected: ['2026-09-02 50000 HARLOW', '2026-09-04 -4500 INKWELL'],
  },
  'an overdrawn balance in brackets above the payments, and fees to come below them': {
    text: `
Opening balance (100.00)
Closing balance (145.00)
Date          Description                       Paid out    Paid in    Balance
02 Sep 2026   HARLOW                                         50.00      (50.00)
04 Sep 2026   INKWELL                              95.00               (145.00)
Fees from 1 to 30 September                        12.50`,
    expected: ['2026-09-02 5000 HARLOW', '2026-09-04 -9500 INKWELL', 'The date is missing or unclear.'],
  },
  'the only payment, whose text ends beside its amount': {
    text: `
Date        Type             Details                           Paid in    Balance
02 Sep 2026 Faster Payment   HARLOW LETTINGS (NORTH) LIMITED 21,454.49  31,354.49
                             INV-0042`,
    expected: ['The amount is missing or unclear.'],
  },
  'no year anywhere': {
    text: `
Date        Description               Paid out    Paid in    Balance
30 Aug      HARLOW                                 50.00      150.00`,
    expected: ['The date is missing or unclear.'],
  },
  'a balance that does not follow': {
    text: `
Date        Description               Paid out    Paid in    Balance
30/08/26    HARLOW                                 50.00      150.00
31/08/26    INKWELL                     20.00                 120.00`,
    expected: ['2026-08-30 5000 HARLOW ?', '2026-08-31 -2000 INKWELL ?', 'Running balance does not match on page 1.'],
  },
  'no table, and a page without text': {
    text: ['Terms and conditions', ''],
    expected: ['No statement table found on page 1.', 'Page 2 has no readable text. Optional OCR or a structured export is required.'],
  },
}

for (const [name, { text, year, expected }] of Object.entries(cases)) {
  test(`a statement in PDF: ${name}`, () => {
    assert.deepEqual(short(read(text, { yearHint: year })), expected)
  })
}

test('a payment to a card is known in whichever way it came', () => {
  const ways = ['PAYMENT, THANK YOU', 'DEBIT CARD PAYMENT - THANK YOU', 'MOBILE APP PAYMENT RECEIVED', 'PAYMENT FROM J MOOR - THANK YOU']
  for (const way of ways) {
    const text = `Date        Description                        Amount
02/09/26    INKWELL                             45.00
09/09/26    ${way.padEnd(35)}-45.00`
    assert.deepEqual(short(read(text)), ['2026-09-02 -4500 INKWELL', `2026-09-09 4500 ${way}`])
  }
})

test('a recognised page reads as the same page with text', () => {
  const scanned = read(TWO_COLUMNS, { yearHint: 2026 }, { scanned: true })
  assert.deepEqual(short(scanned), short(read(TWO_COLUMNS, { yearHint: 2026 })))
  assert.ok(scanned.rows.every(({ source }) => source === 'ocr'))
})

test('an account in another currency gives no rows; a foreign price in a text does no harm', () => {
  const table = TWO_COLUMNS.replace('INKWELL SUPPLIES', 'USD 58.00 @ 1.29')
  assert.equal(read(table).nonSterling, false)
  assert.equal(read(table).rows[1]?.amount, -4500)
  // Some banks print what was paid abroad in a line of its own.
  const abroad = TWO_COLUMNS.replace('            CARD 4417 ', '            PAID IN NEW YORK $58.00\n            CARD 4417 ')
  assert.deepEqual(short(read(abroad)), [
    '2026-09-02 50000 HARLOW LETTINGS INV-0042 FASTER PAYMENT',
    '2026-09-04 -4500 INKWELL SUPPLIES PAID IN NEW YORK $58.00',
    '2026-09-04 -320 CARD 4417',
  ])
  const foreign = [
    `Account currency: USD\n${TWO_COLUMNS}`,
    `Closing balance on 30 September $1,451.80\n${TWO_COLUMNS}`,
    TWO_COLUMNS.replace(' 1,455.00', '$1,455.00'),
    TWO_COLUMNS.replace('   45.00', '€ 45.00'),
  ]
  for (const text of foreign) assert.deepEqual(read(text), { rows: [], warnings: [], nonSterling: true })
})

test('headings in small capitals are read, whose first letters are larger', async () => {
  const texts = typed(TWO_COLUMNS).flatMap(([x, y, text]): ReturnType<typeof typed> => {
    if (y !== 72) return [[x, y, text]]
    return [...text.toUpperCase().matchAll(/(\S)(\S*)/g)].flatMap(
      ({ 1: first = '', 2: more = '', index }): ReturnType<typeof typed> => [
        [x + index * 5.4 - 1.8, y, first, 12],
        [x + index * 5.4 + 5.4, y, more],
      ],
    )
  })
  assert.equal((await readPDF(pdf([texts]), {})).rows.length, 3)
})

test('labels for screen readers, which nobody sees, are no part of the payments', async () => {
  const texts = typed(TWO_COLUMNS)
  const labels = texts.map(([x, y]): (typeof texts)[number] => [x, y - 4, 'Paid in blank.', 0.1])
  assert.deepEqual((await readPDF(pdf([[...texts, ...labels]]), {})).rows, (await readPDF(pdf([texts]), {})).rows)
})

test('the text of a real file is read, a locked or broken one refused in words', async () => {
  const pages: unknown[] = []
  const { rows } = await readPDF(pdf([typed(TWO_COLUMNS), typed('Notes')]), {}, { progress: at => pages.push(at) })
  assert.deepEqual(
    rows.map(({ amount }) => amount),
    [50000, -4500, -320],
  )
  assert.deepEqual(pages, [
    { page: 1, pages: 2 },
    { page: 2, pages: 2 },
  ])
  await assert.rejects(readPDF(Buffer.from('%PDF-1.4 nothing')), { message: 'This file is damaged or is not a PDF.' })
  await assert.rejects(readPDF(pdf(Array.from({ length: 101 }, () => []))), { message: 'Statement PDF exceeds 100 pages.' })
})
