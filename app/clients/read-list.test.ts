import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ClientField, Encoding } from '../shared/client-import.ts'
import { detect } from './columns.ts'
import { readList } from './list-file.ts'
import { type ReadClient, rowReader } from './read-row.ts'

const read = (text: string) => {
  const { file, table } = readList(Buffer.from(text.trimStart()), {})
  const reader = rowReader(table.headers, file.columns, table.rows)
  return table.rows.map(row => reader(row))
}
const filled = (client: ReadClient) => Object.fromEntries(Object.entries(client).filter(([, value]) => value !== ''))

// The lists that other programs export. People and firms are invented.
const cases: Record<string, { text: string; expected: Partial<ReadClient>[] }> = {
  'a web address book, with kinds beside the values': {
    text: `
First Name,Middle Name,Last Name,Organization Name,Notes,Photo,Labels,E-mail 1 - Label,E-mail 1 - Value,Phone 1 - Label,Phone 1 - Value,Address 1 - Formatted,Address 1 - Street,Address 1 - City,Address 1 - Postal Code
Tess,,Calder,,,,* myContacts,* Home,tess@example.com ::: t.calder@example.net,Mobile,07700 900104,"Ferry Cottage
Dartmouth TQ6 0AA",Ferry Cottage,Dartmouth,TQ6 0AA
Drew,,Harlow,Harlow Lettings,,,,,,,,,,,`,
    expected: [
      {
        name: 'Tess Calder',
        address: 'Ferry Cottage, Dartmouth TQ6 0AA',
        postcode: 'TQ6 0AA',
        email: 'tess@example.com',
        phone: '07700 900104',
        type: 'individual',
        firstName: 'Tess',
        lastName: 'Calder',
      },
      { name: 'Harlow Lettings', type: 'business', companyName: 'Harlow Lettings', firstName: 'Drew', lastName: 'Harlow' },
    ],
  },
  'the same in its older form, where the name is the person': {
    text: `
Name,Given Name,Additional Name,Family Name,E-mail 1 - Type,E-mail 1 - Value,Phone 1 - Type,Phone 1 - Value,Organization 1 - Name
Drew Harlow,Drew,,Harlow,Work,drew@example.com,Work,01632 960102,Harlow Lettings`,
    expected: [
      {
        name: 'Harlow Lettings',
        email: 'drew@example.com',
        phone: '01632 960102',
        type: 'business',
        companyName: 'Harlow Lettings',
        firstName: 'Drew',
        lastName: 'Harlow',
      },
    ],
  },
  'headings without blanks, a postal and a street address': {
    text: `
*ContactName,AccountNumber,EmailAddress,FirstName,LastName,POAddressLine1,POCity,POPostalCode,POCountry,SAAddressLine1,SAPostalCode,PhoneNumber,FaxNumber,BankAccountName,TaxNumber
Marram Joinery Ltd,C-12,office@example.com,Gil,Strand,PO Box 12,Truro,TR1 0AA,United Kingdom,2 Dock Road,TR3 0AA,01632 960100,01632 960101,Marram J,GB999999973`,
    expected: [
      {
        name: 'Marram Joinery Ltd',
        address: 'PO Box 12, Truro, TR1 0AA',
        postcode: 'TR1 0AA',
        email: 'office@example.com',
        phone: '01632 960100',
        type: 'business',
        firstName: 'Gil',
        lastName: 'Strand',
        vatNumber: 'GB999999973',
      },
    ],
  },
  'a report with its title, two phones in one cell and a time below': {
    text: `
Customer Contact List,,,,,
Flint & Daughter,,,,,
,,,,,
Customer full name,Phone numbers,Email,Full name,Bill address,Ship address
Harlow Lettings,Phone: 01632 960102 Mobile: 07700 900102,drew@example.com,Drew Harlow,"2 Market Place
Hexham NE46 0AA",`,
    expected: [
      {
        name: 'Harlow Lettings',
        address: '2 Market Place, Hexham NE46 0AA',
        email: 'drew@example.com',
        phone: '01632 960102',
        type: 'business',
        firstName: 'Drew',
        lastName: 'Harlow',
      },
    ],
  },
  'people and firms in the manner of a mail program': {
    text: `
First Name,Last Name,Company,E-mail Address,Business Street,Business Street 2,Business City,Business State,Business Postal Code,Home Street,Home City,Business Phone,Mobile Phone
Jonah,Reeve,,jonah@example.com,14 Chapel Hill,,Thirsk,,YO7 0AA,9 Home Lane,York,,07700 900105
,,Skylark Nursery,hello@example.org,,,,,,1 Field Road,Malton,01632 960105,`,
    expected: [
      {
        name: 'Jonah Reeve',
        address: '14 Chapel Hill, Thirsk, YO7 0AA',
        postcode: 'YO7 0AA',
        email: 'jonah@example.com',
        phone: '07700 900105',
        type: 'individual',
        firstName: 'Jonah',
        lastName: 'Reeve',
      },
      {
        name: 'Skylark Nursery',
        address: '1 Field Road, Malton',
        email: 'hello@example.org',
        phone: '01632 960105',
        type: 'business',
        companyName: 'Skylark Nursery',
      },
    ],
  },
  'a form that people fill in': {
    text: `
Surname,Forename(s),House name or number,Road,Town & postcode,Phone number(s)
Calder,Tess,Ferry Cottage,Quay Road,Dartmouth TQ6 0AA,07700 900104`,
    expected: [
      {
        name: 'Tess Calder',
        address: 'Ferry Cottage, Quay Road, Dartmouth TQ6 0AA',
        phone: '07700 900104',
        type: 'individual',
        firstName: 'Tess',
        lastName: 'Calder',
      },
    ],
  },
  'a street that is called after its town': {
    text: `
Name,Address,Town,Postcode
Skylark Nursery,12 Malton Road,Malton,YO17 0AA
Reeve Ltd,"Malton Mill, Quay Road, Malton YO17 0AB",Malton,YO17 0AB`,
    expected: [
      { name: 'Skylark Nursery', address: '12 Malton Road, Malton, YO17 0AA', postcode: 'YO17 0AA', type: 'individual' },
      { name: 'Reeve Ltd', address: 'Malton Mill, Quay Road, Malton YO17 0AB', postcode: 'YO17 0AB', type: 'business' },
    ],
  },
  'a surname beside what is called the name': {
    text: `
Name,Surname,Address (1st line),Town,Contact 1
Tess,Calder,Ferry Cottage,Dartmouth,Drew`,
    expected: [{ name: 'Tess Calder', address: 'Ferry Cottage, Dartmouth', type: 'individual', firstName: 'Tess', lastName: 'Calder' }],
  },
  'the same, where the name is whole': {
    text: `
Name,Surname
Tess Calder,Calder`,
    expected: [{ name: 'Tess Calder', type: 'individual', lastName: 'Calder' }],
  },
  'people by their surnames, among firms': {
    text: `
Display Name,First Name,Last Name
"Calder, Tess",Tess,Calder
Harlow Lettings,,`,
    expected: [
      { name: 'Tess Calder', type: 'individual', firstName: 'Tess', lastName: 'Calder' },
      { name: 'Harlow Lettings', type: 'individual' },
    ],
  },
  'no headings at all': {
    text: `
Tess Calder,"Ferry Cottage, Dartmouth, TQ6 0AA",07700 900104,tess@example.com`,
    expected: [
      {
        name: 'Tess Calder',
        address: 'Ferry Cottage, Dartmouth, TQ6 0AA',
        email: 'tess@example.com',
        phone: '07700 900104',
        type: 'individual',
      },
    ],
  },
  'no headings, and the address in several columns': {
    text: `
Tess Calder,4 Ferry Lane,Dartmouth,TQ6 0AA,07700 900104
Jo Reeve,14 Chapel Hill,,YO7 0AA,07700 900105`,
    expected: [
      { name: 'Tess Calder', address: '4 Ferry Lane, Dartmouth, TQ6 0AA', postcode: 'TQ6 0AA', phone: '07700 900104', type: 'individual' },
      { name: 'Jo Reeve', address: '14 Chapel Hill, YO7 0AA', postcode: 'YO7 0AA', phone: '07700 900105', type: 'individual' },
    ],
  },
  'name and address in one cell': {
    text: `
Customer,Phone
"Tess Calder
4 Ferry Lane
Dartmouth TQ6 0AA",07700 900104`,
    expected: [{ name: 'Tess Calder', address: '4 Ferry Lane, Dartmouth TQ6 0AA', phone: '07700 900104', type: 'individual' }],
  },
  'headings of which only one says whose address it is': {
    text: `
Name,Home address,Town,PC
Tess Calder,4 Ferry Lane,Dartmouth,TQ6 0AA`,
    expected: [{ name: 'Tess Calder', address: '4 Ferry Lane, Dartmouth, TQ6 0AA', postcode: 'TQ6 0AA', type: 'individual' }],
  },
  'a shop, which keeps names and telephones with the address': {
    text: `
User ID,Billing First Name,Billing Last Name,Billing Company,Billing Address 1,Billing City,Billing Postcode,Billing Phone,Shipping First Name,Shipping Address 1
12,Tess,Calder,,4 Ferry Lane,Dartmouth,TQ6 0AA,07700 900104,Jo,9 Far Lane
13,Gil,Strand,Marram Joinery,2 Dock Road,Truro,TR3 0AA,01632 960100,,`,
    expected: [
      {
        name: 'Tess Calder',
        address: '4 Ferry Lane, Dartmouth, TQ6 0AA',
        postcode: 'TQ6 0AA',
        phone: '07700 900104',
        type: 'individual',
        firstName: 'Tess',
        lastName: 'Calder',
      },
      {
        name: 'Marram Joinery',
        address: '2 Dock Road, Truro, TR3 0AA',
        postcode: 'TR3 0AA',
        phone: '01632 960100',
        type: 'business',
        companyName: 'Marram Joinery',
        firstName: 'Gil',
        lastName: 'Strand',
      },
    ],
  },
  'the number of the house beside its road': {
    text: `
Forename,Surname,Number,Road,Town,Postcode
Tess,Calder,4a,Ferry Lane,Dartmouth,TQ6 0AA`,
    expected: [
      {
        name: 'Tess Calder',
        address: '4a Ferry Lane, Dartmouth, TQ6 0AA',
        postcode: 'TQ6 0AA',
        type: 'individual',
        firstName: 'Tess',
        lastName: 'Calder',
      },
    ],
  },
  'headings typed by hand, the number of the house apart': {
    text: `
Surname,Forename,House No,Addr1,Town,PCode,Home Tel,Mob
Calder,Tess,4,Ferry Lane,Dartmouth,TQ6 0AA,,07700 900104`,
    expected: [
      {
        name: 'Tess Calder',
        address: '4 Ferry Lane, Dartmouth, TQ6 0AA',
        postcode: 'TQ6 0AA',
        phone: '07700 900104',
        type: 'individual',
        firstName: 'Tess',
        lastName: 'Calder',
      },
    ],
  },
  'one line of headings over another, telephones called Home and Work, initials': {
    text: `
,,Address,,,Contact,,
Initials,Surname,Street,Town,Postcode,Home,Work,Email
J,Strand,2 Dock Road,Truro,TR1 0AA,,01632 960100,gil@example.com`,
    expected: [
      {
        name: 'J Strand',
        address: '2 Dock Road, Truro, TR1 0AA',
        postcode: 'TR1 0AA',
        email: 'gil@example.com',
        phone: '01632 960100',
        type: 'individual',
        firstName: 'J',
        lastName: 'Strand',
      },
    ],
  },
  'every heading names the client, the address stands in five pieces': {
    text: `
Client Name,Client Type,Client Number,Client Address Number,Client Address Street Name,Client Address City,Client Address Post Code,Client Contact First,Client Contact Last,Client Contact Phone #s
Marram Joinery,Company,7,2,Dock Road,Truro,TR1 0AA,Gil,Strand,01632 960100`,
    expected: [
      {
        name: 'Marram Joinery',
        address: '2 Dock Road, Truro, TR1 0AA',
        postcode: 'TR1 0AA',
        phone: '01632 960100',
        type: 'business',
        firstName: 'Gil',
        lastName: 'Strand',
      },
    ],
  },
  'the main address beside others, who pays beside who answers, a rate beside VAT numbers': {
    text: `
Name,Contact Email,Accounts Email,Other Address,Other Postcode,Main Address,Main Town,Main Postcode,VAT
Wren,gil@wren.example,pay@wren.example,2 Hill Road,LS1 1AA,1 Mill Lane,York,YO1 1AA,20%
Lark,,,,,,,,GB123456789`,
    expected: [
      { name: 'Wren', address: '1 Mill Lane, York, YO1 1AA', postcode: 'YO1 1AA', email: 'pay@wren.example', type: 'individual' },
      { name: 'Lark', type: 'individual', vatNumber: 'GB123456789' },
    ],
  },
  'a second address with a postcode of its own, customers by number': {
    text: `
Customer,Name,Address,Postcode,Address 2,Postcode 2
1001,Wren,"1 Mill Lane, York",YO1 1AA,"2 Hill Road, Leeds",LS1 1AA
1002,Lark,,YO1 1AA,"2 Hill Road, Leeds",LS1 1AA`,
    expected: [
      { name: 'Wren', address: '1 Mill Lane, York, YO1 1AA', postcode: 'YO1 1AA', type: 'individual' },
      { name: 'Lark', address: '2 Hill Road, Leeds, LS1 1AA', postcode: 'LS1 1AA', type: 'individual' },
    ],
  },
  'customers by code beside their firm, and a column that says who is a customer': {
    text: `
Client,Company,Customer
WR01,Wren Ltd,Yes
LA02,Lark Ltd,No
FI03,,Yes`,
    expected: [
      { name: 'Wren Ltd', companyName: 'Wren Ltd', type: 'business' },
      { name: 'Lark Ltd', companyName: 'Lark Ltd', type: 'business' },
      { name: 'FI03', type: 'individual' },
    ],
  },
  'names turned round, and repeated above the street, a house with name and number': {
    text: `
Name,Address,House name,House number,Street,Town,Postcode
"Moor, Jane","Jane Moor
1 Mill Lane
York YO1 1AA",,,,,
"Hall, John",,Rose Cottage,4,Mill Lane,York,YO1 1AA`,
    expected: [
      { name: 'Jane Moor', address: '1 Mill Lane, York YO1 1AA', type: 'individual' },
      { name: 'John Hall', address: 'Rose Cottage, 4 Mill Lane, York, YO1 1AA', postcode: 'YO1 1AA', type: 'individual' },
    ],
  },
  'semicolons, the postcode first, a type that is one, an address from abroad': {
    text: `
Postcode;Town;Street;Client;Type;Country
LS1 1AA;Leeds;10 High Street;Acme;Business;England
10115;Berlin;Invalidenstr. 1;Greta Wren;Individual;Germany`,
    expected: [
      { name: 'Acme', address: '10 High Street, Leeds, LS1 1AA', postcode: 'LS1 1AA', type: 'business' },
      { name: 'Greta Wren', address: 'Invalidenstr. 1, Berlin, Germany, 10115', postcode: '10115', type: 'individual' },
    ],
  },
}

for (const [name, { text, expected }] of Object.entries(cases)) {
  test(`a client list: ${name}`, () =>
    assert.deepEqual(
      read(text).map(({ client }) => filled(client)),
      expected,
    ))
}

test('a second table in the file takes no clients away from the first', () => {
  const { table } = readList(Buffer.from('Name,Phone\nWren,01904 960100\n\nName,Phone,Email\nLark,01904 960101,lark@example.com'), {})
  assert.deepEqual(table.rows[0], ['Wren', '01904 960100'])
})

test('headings as people type them', () => {
  const headings: [ClientField, string[]][] = [
    ['name', ['Clients', 'Name of client', 'Names']],
    ['phone', ['Contact Number', 'Contact No.', 'Mobile Telephone', 'Tel No.', 'Evening phone']],
    ['address', ['1st Line of Address', 'Address line one', 'Street & number', 'Correspondence Address', 'Property address']],
    ['firstName', ['Christian name']],
    ['companyName', ['Trading as']],
    ['vatNumber', ['VAT Registration', 'VAT Reg. No.']],
    ['notes', ['Additional notes', 'Memo']],
    // The client's code, and not a telephone.
    ['' as ClientField, ['Customer Number', 'Client No']],
  ]
  for (const [field, typed] of headings)
    for (const heading of typed) assert.deepEqual(detect([heading], [[field === 'vatNumber' ? 'GB123456789' : '7']]), [field], heading)
})

test('e-mail addresses and phone numbers that suffered on their way', () => {
  const rows = read(`
Name,Email,Phone
A,None,1632960100
B,Wren <wren@example.com>; two@example.com,4.41633E+11
C,wren@,'07700 900105
D,,01632 960100 / 07700 900105`)
  assert.deepEqual(
    rows.map(({ client: { email, phone }, notes, error }) =>
      [email, phone, ...notes, error?.slice(0, 20)].filter(value => value !== undefined),
    ),
    [
      ['', '01632960100', 'Empty email placeholder ignored.', 'The 0 in front of the phone number was put back.'],
      ['wren@example.com', '', 'The phone number was cut off by a spreadsheet.'],
      ['wren@', '07700 900105', 'Enter one valid plai'],
      ['', '01632 960100', 'Only the first phone number is imported.'],
    ],
  )
})

test('letters of a Ukrainian and a Polish spreadsheet are right once its encoding is chosen', () => {
  const name = (bytes: number[], encoding: Encoding) =>
    readList(Buffer.concat([Buffer.from('Name;Email\r\n'), Buffer.from(bytes)]), { encoding }).table.rows[0]?.[0]
  assert.deepEqual([name([0xb2, 0xe2, 0xe0, 0xed], 'windows-1251'), name([0xa3, 0x75, 0x6b], 'windows-1250')], ['Іван', 'Łuk'])
})
