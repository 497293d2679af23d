import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ofxStatement, qifStatement } from './other-formats.ts'
import type { Statement } from './statement-row.ts'

const short = ({ rows, nonSterling }: Statement) =>
  nonSterling
    ? 'other currency'
    : rows.map(row => (row.valid ? `${row.date} ${row.amount} ${row.description} (${row.reference}) ${row.externalId}`.trim() : row.error))

const PAYMENTS = ['2026-10-01 5000 Harlow & Co (INV-9) f1', '2026-10-02 -431 Inkwell (4417) f2']

test('an OFX file reads the same with and without end tags', () => {
  const old = `OFXHEADER:100
<OFX><BANKMSGSRSV1><STMTTRNRS><STMTRS><CURDEF>GBP<BANKACCTFROM><ACCTID>00012345</BANKACCTFROM>
<BANKTRANLIST><DTSTART>20261001
<STMTTRN><TRNTYPE>CREDIT<DTPOSTED>20261001120000[0:GMT]<TRNAMT>50.00<FITID>f1<NAME>Harlow &amp; Co<MEMO>INV-9
</STMTTRN>
<STMTTRN><TRNTYPE>DEBIT<DTPOSTED>20261002<TRNAMT>-4.31<FITID>f2<CHECKNUM>4417<NAME>Inkwell
</STMTTRN></BANKTRANLIST><LEDGERBAL><BALAMT>45.69</LEDGERBAL></STMTRS></STMTTRNRS></BANKMSGSRSV1></OFX>`
  const xml = old
    .replaceAll(/<(CURDEF|DTPOSTED|TRNAMT|FITID|CHECKNUM|NAME|MEMO|TRNTYPE)>([^<\n]*)/g, '<$1>$2</$1>')
    .replace('OFXHEADER:100', '<?xml version="1.0"?>')
  assert.deepEqual(short(ofxStatement(old)), PAYMENTS)
  assert.deepEqual(short(ofxStatement(xml)), PAYMENTS)
  assert.equal(short(ofxStatement(old.replace('GBP', 'EUR'))), 'other currency')

  const two = old + old.replace('00012345', '777').replace(/<STMTTRN>[^]*?<\/STMTTRN>/, '')
  assert.deepEqual(ofxStatement(two).accounts, ['00012345', '777'])
  assert.deepEqual([short(ofxStatement(two)), short(ofxStatement(two, '777'))], [PAYMENTS, PAYMENTS.slice(1)])
})

test('a QIF file: the day first, a year after an apostrophe, lists of other things left out', () => {
  const text = "!Type:Cat\nNFood\n^\n!Type:Bank\nD01/10'26\nT1,050.00\nPHarlow\nMINV-9\n^\nD2/10/2026\nT-4.31\nPInkwell\n^\nDsoon\nT1\n^\n"
  assert.deepEqual(short(qifStatement(text)), [
    '2026-10-01 105000 Harlow (INV-9)',
    '2026-10-02 -431 Inkwell ()',
    'The date is missing or unclear.',
  ])
  const monthFirst = "!Type:Bank\nD10/ 1'26\nT1\nPA\n^\nD10/31'26\nT-1\nPB\n^"
  assert.deepEqual(short(qifStatement(monthFirst)), ['2026-10-01 100 A ()', '2026-10-31 -100 B ()'])
})
