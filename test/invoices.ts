// Invoices as many hands would lay them out, with what is read of each: all else is left to a person.
import type { PreviewFields } from '../app/shared/document-preview.ts'

interface Invoice {
  name: string
  reads: { [F in keyof PreviewFields]?: string | number }
  page: string
}

const STYLE = `@page { size: A4; margin: 16mm } body { font: 10pt "Liberation Sans", Arial, sans-serif; margin: 0 }
  td, th { padding: 4px 8px; vertical-align: top } th { text-align: left } h1 { font-size: 20pt }
  .items { width: 100%; border-collapse: collapse; margin: 16px 0 } .items :is(td, th):last-child, .r { text-align: right }
  .row { display: flex; justify-content: space-between } .g { display: grid; grid-template-columns: 1fr 1fr 1fr; gap: 12px }
  .sum { margin-left: auto; width: 45% } .sum td:last-child { text-align: right }`
const page = (body: string, more = '') => `<!doctype html><meta charset="utf-8"><style>${STYLE} ${more}</style>${body}`
const cells = (tag: string, texts: readonly string[]) => texts.map(text => `<${tag}>${text}</${tag}>`).join('')
const rows = (texts: readonly (readonly string[])[]) => texts.map(row => `<tr>${cells('td', row)}</tr>`).join('')
const table = (headings: string[], items: string[][]) => `<table class="items"><tr>${cells('th', headings)}</tr>${rows(items)}</table>`
const sum = (amounts: [label: string, amount: string][]) => `<table class="sum">${rows(amounts)}</table>`

export const invoices: readonly Invoice[] = [
  {
    name: 'stacked meta',
    reads: { reference: 'INV-0042', issuedOn: '2024-03-05', dueOn: '2024-04-04', netPence: 50000, vatPence: 10000, totalPence: 60000 },
    page: page(
      `<div class=row><div><h1>TAX INVOICE</h1><div style="margin-left:30px">Acme Trading Ltd<br>12 High Street<br>Leeds<br>LS1 4AB<br>GBR</div></div>
  <div><b>Invoice Date</b><br>5 Mar 2024<br><br><b>Invoice Number</b><br>INV-0042<br><br><b>Reference</b><br>PO 991<br><br><b>VAT Number</b><br>123456789</div>
  <div>Brown Gardens Ltd<br>Unit 4 Mill Lane<br>York<br>YO1 7AA<br>United Kingdom</div></div>` +
        table(['Description', 'Quantity', 'Unit Price', 'VAT', 'Amount GBP'], [['Garden clearance', '10.00', '50.00', '20%', '500.00']]) +
        sum([
          ['Subtotal', '500.00'],
          ['TOTAL VAT 20%', '100.00'],
          ['<b>TOTAL GBP</b>', '<b>600.00</b>'],
        ]) +
        `<p><b>Due Date: 4 Apr 2024</b><br>Bank: Sort code 00-00-00 Account number 12345678`,
    ),
  },
  {
    name: 'two columns, meta table right',
    reads: {
      reference: '1042',
      issuedOn: '2024-03-15',
      dueOn: '2024-04-14',
      customer: 'Mrs J Patel',
      customerAddress: '7 Elm Close, Bristol BS1 5TR',
      totalPence: 24000,
      supplier: 'Tom Hill Plumbing',
    },
    page: page(
      `<h1>Invoice</h1><div class=row><div>Tom Hill Plumbing<br>3 Station Road<br>Bristol BS2 0AA<br>tom@hillplumbing.example<br>07700 900123</div>
   <table><tr><td>Invoice number<td>1042<tr><td>Invoice date<td>15/03/2024<tr><td>Due date<td>14/04/2024</table></div>
   <p><b>Bill to</b><br>Mrs J Patel<br>7 Elm Close<br>Bristol BS1 5TR</p>` +
        table(
          ['Description', 'Hours', 'Rate', 'Amount'],
          [
            ['Fix leaking tap', '2', '£45.00', '£90.00'],
            ['New boiler valve', '1', '£150.00', '£150.00'],
          ],
        ) +
        sum([['Total', '£240.00']]),
    ),
  },
  {
    name: 'net vat gross',
    reads: {
      reference: '2024/117',
      issuedOn: '2024-05-04',
      dueOn: '2024-06-03',
      customer: 'Northern Foods PLC',
      customerAddress: 'Park House, 1 Canal Street, Manchester M1 2AB',
      customerEmail: 'accounts@northernfoods.example',
      netPence: 120000,
      vatPence: 24000,
      totalPence: 144000,
    },
    page: page(
      `<div class=r><b>Keller Design Limited</b><br>22 Queen Street<br>London EC1A 1BB<br>VAT Reg No GB 123 4567 89</div><h1>INVOICE</h1>
  <div class=row><div>Invoice to:<br>Northern Foods PLC<br>Park House<br>1 Canal Street<br>Manchester M1 2AB<br>accounts@northernfoods.example</div><div>Invoice No: 2024/117<br>Date: 04/05/2024<br>Payment due: 03/06/2024</div></div>` +
        table(
          ['Item', 'Qty', 'Price', 'Total'],
          [
            ['Brand guidelines', '1', '£800.00', '£800.00'],
            ['Logo files', '2', '£200.00', '£400.00'],
          ],
        ) +
        sum([
          ['Net total', '£1,200.00'],
          ['VAT @ 20%', '£240.00'],
          ['Total due', '£1,440.00'],
        ]) +
        '<p>Terms: 30 days. Thank you for your business.',
    ),
  },
  {
    name: 'subtotal includes vat',
    reads: { reference: 'A1009', issuedOn: '2024-06-12', vatPence: 2000, totalPence: 12000 },
    page: page(
      `<h1>VAT Invoice</h1>Shop &amp; Sons Ltd<br>Order 5531<br>Invoice number: A1009<br>Invoice date: 12 June 2024` +
        table(['Description', 'Qty', 'Amount'], [['Oak shelf', '2', '£120.00']]) +
        sum([
          ['Subtotal', '£120.00'],
          ['Shipping', '£0.00'],
          ['Total', '£120.00'],
          ['Includes VAT', '£20.00'],
          ['VAT', '£20.00'],
        ]),
    ),
  },
  {
    name: 'total is net',
    reads: {
      reference: '5001',
      issuedOn: '2024-07-30',
      dueOn: '2024-08-29',
      customer: 'Beech Homes Ltd',
      customerAddress: 'The Old Mill, Mill Road, Kendal LA9 4AA',
      netPence: 100000,
      vatPence: 20000,
      totalPence: 120000,
      supplier: 'K Roofing',
    },
    page: page(
      `<div class=row><div><b>K Roofing</b><br>Unit 9 Dale Park<br>Kendal LA9 6BB</div><div>INVOICE<br>Invoice No 5001<br>Invoice Date 30/07/2024<br>Due Date 29/08/2024</div></div><p>Bill To:<br>Beech Homes Ltd<br>The Old Mill<br>Mill Road<br>Kendal LA9 4AA` +
        table(['Description', 'Amount'], [['Re-felt flat roof', '£1,000.00']]) +
        sum([
          ['Total', '£1,000.00'],
          ['VAT 20%', '£200.00'],
          ['Amount due', '£1,200.00'],
        ]),
    ),
  },
  {
    name: 'deposit paid',
    reads: {
      reference: 'INV-310',
      issuedOn: '2024-08-08',
      dueOn: '2024-08-22',
      customer: 'Lee Wong',
      customerAddress: '2 Bridge Street, Cardiff CF10 1AA',
      customerEmail: 'lee.wong@mail.example',
      totalPence: 90000,
      supplier: 'Snap Photography',
    },
    page: page(
      `<h1>Invoice #INV-310</h1><div class=row><div>From<br>Snap Photography<br>Studio 2, Bay Road<br>Cardiff CF11 9XX</div><div>Bill to<br>Lee Wong<br>2 Bridge Street<br>Cardiff CF10 1AA<br>lee.wong@mail.example</div><div>Issued on 8 August 2024<br>Due date 22 August 2024</div></div>` +
        table(['Description', 'Amount'], [['Wedding photography', '£900.00']]) +
        sum([
          ['Total', '£900.00'],
          ['Deposit paid', '-£300.00'],
          ['Amount due', '£600.00'],
        ]),
    ),
  },
  {
    name: 'header row of values',
    reads: {
      reference: 'SI-20881',
      issuedOn: '2024-09-17',
      dueOn: '2024-10-17',
      customer: 'Harbour Cafe Ltd',
      customerAddress: '5 Quay Street, Poole BH15 1AA',
      netPence: 34550,
      vatPence: 6910,
      totalPence: 41460,
      supplier: 'Coast Wholesale Ltd',
    },
    page: page(
      `<div class=row><div><b>Coast Wholesale Ltd</b><br>Dock Road<br>Poole BH15 4ZZ<br>Tel: 01202 555555</div><h1>SALES INVOICE</h1></div><p>Invoice To<br>Harbour Cafe Ltd<br>5 Quay Street<br>Poole BH15 1AA` +
        table(
          ['Invoice No', 'Invoice Date', 'Account', 'Order No', 'Due Date'],
          [['SI-20881', '17/09/2024', 'HARB01', '4417', '17/10/2024']],
        ) +
        table(
          ['Code', 'Description', 'Qty', 'Price', 'Net', 'VAT'],
          [
            ['CF1', 'Coffee beans 1kg', '20', '12.50', '250.00', '50.00'],
            ['CU8', 'Paper cups', '3', '31.83', '95.50', '19.10'],
          ],
        ) +
        sum([
          ['Net Amount', '£345.50'],
          ['VAT Amount', '£69.10'],
          ['Invoice Total', '£414.60'],
        ]),
    ),
  },
  {
    name: 'two vat rates',
    reads: {
      reference: '99-A',
      issuedOn: '2024-10-25',
      dueOn: '2024-11-24',
      customer: 'Village Hall Trust',
      customerAddress: 'Church Lane, Otley LS21 1AA',
      netPence: 30000,
      vatPence: 4000,
      totalPence: 34000,
      supplier: 'Bright Heating Ltd',
    },
    page: page(
      `<h1>Invoice</h1><div class=row><div>Bill to:<br>Village Hall Trust<br>Church Lane<br>Otley LS21 1AA</div><div>Supplier: Bright Heating Ltd<br>Invoice number 99-A<br>Invoice date 25 October 2024<br>Due date 24 November 2024</div></div>` +
        table(
          ['Description', 'VAT rate', 'Amount'],
          [
            ['Boiler service', '20%', '£166.67'],
            ['Insulation', '5%', '£133.33'],
          ],
        ) +
        sum([
          ['Subtotal', '£300.00'],
          ['VAT 20%', '£33.33'],
          ['VAT 5%', '£6.67'],
          ['Total', '£340.00'],
        ]),
    ),
  },
  {
    name: 'delivery and discount',
    reads: {
      reference: 'W-778',
      issuedOn: '2024-12-13',
      dueOn: '2024-12-27',
      customer: 'Rosie Finch',
      customerAddress: '21 Park Road, Bath BA1 2XY',
      vatPence: 2100,
      totalPence: 12600,
      supplier: 'Lamp Workshop',
    },
    page: page(
      `<h1>Invoice W-778</h1><p>Lamp Workshop<br>Mill House<br>Bath BA2 3AA</p><p>Customer<br>Rosie Finch<br>21 Park Road<br>Bath BA1 2XY</p><p>Invoice number: W-778<br>Invoice date: 13 December 2024<br>Due date: 27 December 2024` +
        table(['Description', 'Total'], [['Desk lamp', '£100.00']]) +
        sum([
          ['Subtotal', '£100.00'],
          ['Delivery', '£5.00'],
          ['VAT (20%)', '£21.00'],
          ['Total', '£126.00'],
        ]),
    ),
  },
  {
    name: 'previous balance',
    reads: {
      reference: '3320',
      issuedOn: '2024-01-31',
      dueOn: '2024-02-14',
      customer: 'Olive Tree Deli',
      customerAddress: '30 Market Square, Ely CB7 4AA',
      netPence: 15000,
      vatPence: 3000,
      totalPence: 18000,
      supplier: 'Fresh Linen Co',
    },
    page: page(
      `<h1>Invoice</h1><p>Fresh Linen Co<br>Unit 3 Fen Road<br>Ely CB6 1ZZ<p>Bill to<br>Olive Tree Deli<br>30 Market Square<br>Ely CB7 4AA<p>Invoice No. 3320<br>Date of issue 31/01/2024<br>Payment due date 14/02/2024` +
        table(['Description', 'Amount'], [['Linen hire January', '£150.00']]) +
        sum([
          ['Net', '£150.00'],
          ['VAT', '£30.00'],
          ['Invoice total', '£180.00'],
          ['Previous balance', '£90.00'],
          ['Balance due', '£270.00'],
        ]),
    ),
  },
  {
    name: 'reverse charge cis',
    reads: {
      reference: 'CIS-12',
      issuedOn: '2024-02-20',
      dueOn: '2024-03-21',
      customer: 'Tower Construction Ltd',
      customerAddress: 'Tower Court, 88 Broad Street, Birmingham B1 1AA',
      netPence: 200000,
      totalPence: 200000,
      supplier: 'P Mason Brickwork',
    },
    page: page(
      `<h1>Invoice</h1><div class=row><div>P Mason Brickwork<br>6 Kiln Lane<br>Dudley DY1 1AA</div><div>Invoice number: CIS-12<br>Invoice date: 20/02/2024<br>Due date: 21/03/2024</div></div><p>Bill to:<br>Tower Construction Ltd<br>Tower Court<br>88 Broad Street<br>Birmingham B1 1AA` +
        table(['Description', 'Amount'], [['Brickwork plot 4', '£2,000.00']]) +
        sum([
          ['Net', '£2,000.00'],
          ['VAT 20%', '£400.00'],
          ['Total', '£2,000.00'],
          ['CIS deduction 20%', '£400.00'],
          ['Amount payable', '£1,600.00'],
        ]) +
        '<p>Reverse charge: Customer to account for VAT to HMRC',
    ),
  },
  {
    name: 'wide meta row',
    reads: {
      reference: '000123',
      issuedOn: '2024-06-06',
      dueOn: '2024-07-06',
      customer: 'Dr A. O’Neill',
      customerAddress: 'Surgery House, 4 Main Street, Belfast BT1 1AA',
      netPence: 45000,
      vatPence: 9000,
      totalPence: 54000,
    },
    page: page(
      `<div style="text-align:center"><b>Clean Rooms NI Ltd</b><br>10 Dock Street, Belfast BT2 2BB</div><p><div class=row><span>Invoice Number: 000123</span><span>Invoice Date: 6 June 2024</span><span>Due Date: 6 July 2024</span></div><p>Bill to: Dr A. O’Neill<br>Customer address: Surgery House, 4 Main Street, Belfast BT1 1AA` +
        table(['Description', 'Qty', 'Unit', 'Amount (£)'], [['Deep clean', '3', '150.00', '450.00']]) +
        sum([
          ['Sub-total', '£450.00'],
          ['VAT at 20%', '£90.00'],
          ['Total payable', '£540.00'],
        ]),
    ),
  },
  {
    name: 'vat summary table',
    reads: {
      reference: 'WB2201',
      issuedOn: '2024-12-19',
      dueOn: '2025-01-18',
      customer: 'Barn Conversions Ltd',
      customerAddress: 'Top Farm, Long Lane, Skipton BD23 1AA',
      netPence: 52500,
      vatPence: 10500,
      totalPence: 63000,
      supplier: 'Dales Timber Ltd',
    },
    page: page(
      `<div class=row><div><b>Dales Timber Ltd</b><br>Saw Mill<br>Skipton BD23 2BB</div><div>VAT No: GB987654321<br>Company No: 01234567</div></div><h1>INVOICE</h1><div class=row><div>Customer:<br>Barn Conversions Ltd<br>Top Farm<br>Long Lane<br>Skipton BD23 1AA</div><div><table><tr><td>Invoice No<td>WB2201<tr><td>Date<td>19/12/2024<tr><td>Due<td>18/01/2025<tr><td>Your ref<td>PO-66</table></div></div>` +
        table(['Description', 'Qty', 'Rate', 'VAT %', 'Net'], [['Oak beams', '5', '105.00', '20.00', '525.00']]) +
        `<div class=row><table><tr><td>VAT Rate<td>Net<td>VAT<tr><td>20.00%<td>525.00<td>105.00</table>` +
        sum([
          ['Total Net', '£525.00'],
          ['Total VAT', '£105.00'],
          ['Total Gross', '£630.00'],
        ]) +
        '</div>',
    ),
  },
  {
    name: 'inc/ex vat',
    reads: {
      reference: 'INV-2001',
      customer: 'Lark Ltd',
      customerAddress: '4 Moor Lane, York, YO1 9AA',
      netPence: 25000,
      vatPence: 5000,
      totalPence: 30000,
    },
    page: page(
      `<h1 style="letter-spacing:.4em">INVOICE</h1><div class=row><div>Invoice To<br><b>Lark Ltd</b><br>4 Moor Lane<br>York<br>YO1 9AA</div><div>Deliver To<br>Site Office<br>Plot 9<br>Selby<br>YO8 1AA</div><div>Invoice No: INV-2001<br>Order No: 5531<br>Date: 05/03/2024</div></div>` +
        table(['Description', 'Ex VAT', 'VAT', 'Inc VAT'], [['Fence panels', '£250.00', '£50.00', '£300.00']]) +
        sum([
          ['Total (ex VAT)', '£250.00'],
          ['VAT @ 20%', '£50.00'],
          ['Total (inc VAT)', '£300.00'],
        ]),
    ),
  },
  {
    name: 'other invoices at the end',
    reads: {
      reference: '7781',
      issuedOn: '2024-06-14',
      dueOn: '2024-07-14',
      customer: 'Corner Stores',
      customerAddress: '22 Low Road, Rugby CV21 1AA',
      netPence: 10000,
      vatPence: 2000,
      totalPence: 12000,
    },
    page: page(
      `<h1>Invoice</h1><div class=row><div>Customer:<br>Corner Stores<br>22 Low Road<br>Rugby CV21 1AA</div><div>Invoice No. 7781<br>Invoice date 14/06/2024<br>Due date 14/07/2024</div></div>` +
        table(['Description', 'Amount'], [['Crisps', '£100.00']]) +
        sum([
          ['Net', '£100.00'],
          ['VAT', '£20.00'],
          ['Total', '£120.00'],
        ]) +
        `<p>Other unpaid invoices` +
        table(
          ['Invoice No', 'Invoice Date', 'Due Date', 'Outstanding'],
          [
            ['7702', '14/05/2024', '14/06/2024', '£80.00'],
            ['7650', '14/04/2024', '14/05/2024', '£55.00'],
          ],
        ),
    ),
  },
  {
    name: 'many subtotals',
    reads: {
      reference: 'P-55',
      issuedOn: '2024-09-30',
      customer: 'Ashford Theatre Trust',
      customerAddress: 'Stage Door, Bank Street, Ashford TN23 1AA',
      vatPence: 11000,
      totalPence: 66000,
    },
    page: page(
      `<h1>Invoice</h1><div class=row><p>Billed to:<br>Ashford Theatre Trust<br>Stage Door<br>Bank Street<br>Ashford TN23 1AA<p>Invoice number: P-55<br>Invoice date: 30 September 2024</div><b>Labour</b>` +
        table(
          ['Description', 'Amount'],
          [
            ['Rigging', '£300.00'],
            ['Subtotal', '£300.00'],
          ],
        ) +
        '<b>Materials</b>' +
        table(
          ['Description', 'Amount'],
          [
            ['Cable', '£250.00'],
            ['Subtotal', '£250.00'],
          ],
        ) +
        sum([
          ['VAT 20%', '£110.00'],
          ['Total', '£660.00'],
        ]),
    ),
  },
  {
    name: 'order and invoice side by side',
    reads: {
      reference: '90021',
      issuedOn: '2024-11-04',
      dueOn: '2024-12-04',
      customer: 'Gull Marine',
      customerAddress: 'Slipway 3, Harbour Road, Falmouth TR11 1AA',
      netPence: 84000,
      vatPence: 16800,
      totalPence: 100800,
    },
    page: page(
      `<h1>INVOICE</h1><div class=g><div>Order No: 5540</div><div>Invoice No: 90021</div><div>Account No: GULL1</div><div>Order date: 28/10/2024</div><div>Invoice date: 04/11/2024</div><div>Due date: 04/12/2024</div></div><p>Customer<br>Gull Marine<br>Slipway 3<br>Harbour Road<br>Falmouth TR11 1AA` +
        table(['Item', 'Description', 'Qty', 'Unit price', 'Total'], [['R10', 'Rope 10mm', '100', '£8.40', '£840.00']]) +
        sum([
          ['Net amount', '£840.00'],
          ['VAT amount', '£168.00'],
          ['Invoice total', '£1,008.00'],
        ]),
    ),
  },
  {
    name: 'deposit invoice',
    reads: { reference: 'DEP-3', issuedOn: '2024-06-03', customer: 'Tom & Amy Reed' },
    page: page(
      `<h1>Deposit invoice</h1><p>Invoice number: DEP-3<br>Invoice date: 3 June 2024<br>Bill to: Tom &amp; Amy Reed` +
        table(['Description', 'Amount'], [['Wedding cake, total price £480.00, deposit 25%', '£120.00']]) +
        sum([
          ['Deposit due now', '£120.00'],
          ['Balance due 1 August', '£360.00'],
        ]),
    ),
  },
  {
    name: 'period dates',
    reads: {
      reference: 'SUB-1009',
      issuedOn: '2024-09-01',
      dueOn: '2024-09-15',
      customer: 'Studio Nine LLP',
      customerAddress: 'Floor 2, 9 Wharf Street, Leeds LS2 7AA',
      netPence: 4000,
      totalPence: 4800,
      supplier: 'Cloudy Backup Ltd',
    },
    page: page(
      `<div class=row><h1>Invoice</h1><table><tr><td>Invoice number<td>SUB-1009<tr><td>Date of issue<td>September 1, 2024<tr><td>Date due<td>September 15, 2024</table></div><div class=row><div><b>Cloudy Backup Ltd</b><br>Data House<br>Reading RG1 1AA<br>United Kingdom</div><div><b>Bill to</b><br>Studio Nine LLP<br>Floor 2<br>9 Wharf Street<br>Leeds LS2 7AA<br>United Kingdom<br>pay@studionine.example</div></div><h2>£48.00 due September 15, 2024</h2>` +
        table(
          ['Description', 'Qty', 'Unit price', 'Tax', 'Amount'],
          [['Backup plan<br>Sep 1 – Oct 1, 2024', '1', '£40.00', '20%', '£40.00']],
        ) +
        sum([
          ['Subtotal', '£40.00'],
          ['Total excluding tax', '£40.00'],
          ['VAT - United Kingdom (20% on £40.00)', '£8.00'],
          ['Total', '£48.00'],
          ['Amount due', '£48.00'],
        ]),
    ),
  },
  {
    name: 'centred, serif, labels above',
    reads: {
      reference: '2024-05',
      issuedOn: '2024-10-31',
      dueOn: '2024-11-30',
      customer: 'Bell & Sons Ltd',
      customerAddress: 'The Foundry, Iron Lane, Sheffield S1 1AA',
      netPence: 150000,
      vatPence: 30000,
      totalPence: 180000,
    },
    page: page(
      `<center><h1>Ada Brook, Architect</h1>The Loft, 3 Hill Street, Sheffield S10 1AA</center><table style="width:100%;text-align:center;margin-top:20px"><tr><th style="text-align:center">INVOICE NUMBER<th style="text-align:center">DATE<th style="text-align:center">DUE DATE<tr><td>2024-05<td>31 October 2024<td>30 November 2024</table><p><b>BILL TO</b><br>Bell &amp; Sons Ltd<br>The Foundry<br>Iron Lane<br>Sheffield S1 1AA` +
        table(['DESCRIPTION', 'AMOUNT'], [['Stage 2 fee', '£1,500.00']]) +
        sum([
          ['SUBTOTAL', '£1,500.00'],
          ['VAT (20%)', '£300.00'],
          ['TOTAL', '£1,800.00'],
        ]),
      'body{font-family:"Liberation Serif"}',
    ),
  },
  {
    name: 'customer reference near number',
    reads: { reference: 'INV0099', issuedOn: '2024-02-29', dueOn: '2024-03-30', netPence: 900000, vatPence: 180000, totalPence: 1080000 },
    page: page(
      `<div class=row><div><h1>INVOICE</h1>Harper Finance Plc<br>Level 5<br>40 Bank Street<br>London E14 1AA</div><div class=r>Invoice Number<br><b>INV0099</b><br>Purchase Order<br><b>45001234</b><br>Invoice Date<br><b>29 Feb 2024</b><br>Due Date<br><b>30 Mar 2024</b></div></div>` +
        table(['Description', 'Days', 'Rate', 'Amount'], [['Consulting', '10', '£900.00', '£9,000.00']]) +
        sum([
          ['Subtotal', '£9,000.00'],
          ['VAT', '£1,800.00'],
          ['Amount Due', '£10,800.00'],
        ]),
    ),
  },
  {
    name: 'part paid with total to pay',
    reads: { reference: '741', issuedOn: '2024-03-18', customer: 'Nina Shah' },
    page: page(
      `<h1>Invoice</h1><p>Invoice number: 741<br>Invoice date: 18 March 2024<br>Bill to: Nina Shah<p>Kitchen fitting £3,000.00<br>Less deposit received £1,000.00<br><b>Total to pay £2,000.00</b>`,
    ),
  },
  {
    name: 'us tax id, uk pounds, mdy',
    reads: {
      reference: 'A-5',
      customer: 'Elm School',
      customerAddress: '1 Elm Road, Luton LU2 2AA',
      totalPence: 20000,
      supplier: 'Play Kits Ltd',
    },
    page: page(
      `<div><p>Play Kits Ltd<br>7 Toy Street<br>Luton LU1 1AB</div><p>Bill to<br>Elm School<br>1 Elm Road<br>Luton LU2 2AA<p>Invoice number: A-5<br>Invoice date: 05/04/2024<br>Due date: 06/03/2024` +
        table(['Description', 'Amount'], [['Kits', '£200.00']]) +
        sum([['Total', '£200.00']]),
    ),
  },
  {
    name: 'customer with address on one line',
    reads: { reference: '2024-31', totalPence: 8000 },
    page: page(
      `<h2>INVOICE</h2>Invoice number: 2024-31<br>Date: 2 April 2024<br>Bill to: Sarah Jones, 8 Church Lane, Hull HU1 1AA<p>Garden tidy £80.00<p>Total: £80.00`,
    ),
  },
  {
    name: 'phone bill',
    reads: { reference: '00918273', issuedOn: '2024-06-19', vatPence: 904 },
    page: page(
      `<h2>VAT invoice</h2><table><tr><td>Account number<td>8012345678<tr><td>Invoice number<td>00918273<tr><td>Invoice date<td>19 June 2024</table><table class="items"><tr><td>Line rental<td class=n>£25.00<tr><td>Calls<td class=n>£20.20<tr><td>Total charges before VAT<td class=n>£45.20<tr><td>VAT at 20%<td class=n>£9.04<tr><td><b>Total this month</b><td class=n><b>£54.24</b><tr><td>Balance from last bill<td class=n>£51.00<tr><td>Payment received, thank you<td class=n>-£51.00<tr><td><b>Total now due</b><td class=n><b>£54.24</b></table>`,
    ),
  },
  {
    name: 'order confirmation words',
    reads: { reference: '402-1', issuedOn: '2024-01-16', totalPence: 1999, supplier: 'Gadget Store' },
    page: page(
      `<h2>Invoice</h2>Order number: 026-1234567<br>Order date: 15 January 2024<br>Invoice # 402-1<br>Invoice date 16 January 2024<br>Sold by: Gadget Store<table class="items"><tr><th>Description<th>Unit price (excl. VAT)<th>VAT rate<th>Unit price (incl. VAT)<th class=n>Item subtotal (incl. VAT)<tr><td>Cable<td>£16.66<td>20%<td>£19.99<td class=n>£19.99</table><table style="margin-left:50%"><tr><td>Shipping charges<td class=n>£0.00<tr><td>Invoice total<td class=n>£19.99</table><table style="margin-left:50%"><tr><td>VAT rate<td>Item subtotal (excl. VAT)<td>VAT subtotal<tr><td>20%<td>£16.66<td>£3.33<tr><td>Total<td>£16.66<td>£3.33</table>`,
    ),
  },
  {
    name: 'instalments',
    reads: { reference: 'COURSE-7', issuedOn: '2024-02-13', totalPence: 120000 },
    page: page(
      `<h2>Invoice</h2>Invoice number: COURSE-7<br>Invoice date: 13 February 2024<p>Course fee £1,200.00<br>Total £1,200.00<p>1st payment due 1 March 2024 £400.00<br>2nd payment due 1 April 2024 £400.00<br>3rd payment due 1 May 2024 £400.00`,
    ),
  },
  {
    name: 'two currencies side by side',
    reads: { reference: 'TR-1', issuedOn: '2024-05-29' },
    page: page(
      `<h2>Invoice</h2>Invoice number: TR-1<br>Invoice date: 29 May 2024<table class="items"><tr><th>Description<th class=n>EUR<th class=n>GBP<tr><td>Total<td class=n>€120.00<td class=n>£100.00</table>`,
    ),
  },
  {
    name: 'number in the title, seller only on top',
    reads: {
      reference: '1042',
      issuedOn: '2025-05-14',
      customer: 'Mrs J Patel',
      customerAddress: '7 Elm Close, Hereford HR2 6TR',
      totalPence: 18500,
    },
    page: page(
      `<h1>Green Thumb Gardens</h1>14 Orchard Lane, Hereford HR1 2AB<h2>Invoice 1042</h2>Date: 14 May 2025<p>Bill to:<br>Mrs J Patel<br>7 Elm Close<br>Hereford HR2 6TR` +
        table(
          ['Description', 'Amount'],
          [
            ['Hedge cutting', '£120'],
            ['Green waste', '£65'],
          ],
        ) +
        '<p><b>Total £185</b><p>Sort code 20-11-22, account 40012345',
    ),
  },
  {
    name: 'coloured strip, no heading',
    reads: {
      reference: 'SC31',
      issuedOn: '2025-08-31',
      customer: 'Fenland Dental Practice',
      customerAddress: '18 High Street, Wymondham NR18 0AA',
      totalPence: 41600,
    },
    page: page(
      `<div class=row style="background:#247;color:#fff"><b>Sparkle Cleaning</b><span>Invoice SC31</span></div><p>Date: 31 August 2025<p>Invoice to<br>Fenland Dental Practice<br>18 High Street<br>Wymondham NR18 0AA` +
        table(['Description', 'Hours', 'Rate', 'Amount'], [['Evening cleans', '26', '16.00', '416.00']]) +
        '<p>Total £416.00',
    ),
  },
  {
    name: 'typewriter, an order date first, a drawn ff',
    reads: {
      reference: 'INV-77',
      issuedOn: '2024-03-15',
      customer: 'Rosie Finch',
      customerAddress: '21 Park Road, Cardiff CF10 1AA',
      totalPence: 9000,
      supplier: 'K Roofing',
    },
    page: page(
      `<div class=row><div>K Roofing<br>Unit 9 Dale Park<br>Kendal LA9 6BB</div><div>INVOICE<br>Order date: 12/03/2024<br>Invoice no: INV-77<br>Invoice date: 15/03/2024</div></div><p>Bill to:<br>Rosie Finch<br>21 Park Road<br><span style='font-family:"DejaVu Sans"'>Cardiff CF10 1AA</span></p>` +
        table(['Description', 'Amount'], [['New gutter', '£90.00']]) +
        '<p>Total £90.00',
      'body{font-family:"Liberation Mono"}',
    ),
  },
]
