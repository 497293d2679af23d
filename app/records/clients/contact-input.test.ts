import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business } from '../../main/sample.fake.ts'
import { shownWebsite } from '../../shared/website.ts'
import { clientInput } from './client-input.ts'
import { companyInput } from '../company/company-input.ts'

test('the client form becomes a checked record', () => {
  const client = clientInput({ name: ' Ann ', website: 'ann.example/shop', hourlyRate: '45.5', series: 'ab-12 c', type: 'firm' })
  assert.deepEqual(
    [client.name, client.website, client.hourlyRate, client.series, client.type, client.active],
    ['Ann', 'https://ann.example/shop', 4550, 'AB12C', 'individual', true],
  )
  assert.equal('additionalAddress' in client, false)
  assert.equal(clientInput({ name: 'Ann', active: 'off' }).active, false)
  for (const [input, message] of [
    [{ name: '' }, 'Add the client name.'],
    [{ name: 'Ann', email: 'ann@example.com, bob@example.com' }, 'Enter a valid client email.'],
    [{ name: 'Ann', additionalAddress: null }, 'Enter a second address of up to 1,000 characters.'],
    [{ name: 'Ann', website: 'ftp://ann.example' }, 'Enter a valid website URL.'],
  ] as const) {
    assert.throws(() => clientInput(input), { message })
  }
})

test('a website stays as it is when its form is saved again', () => {
  const stored = [
    'ann.example/shop',
    'http://ann.example',
    'https://müller.example',
    'https://ann.example?from=card',
    'https://ann.example:8443',
  ]
  for (const typed of stored) {
    const { website } = clientInput({ name: 'Ann', website: typed })
    assert.equal(clientInput({ name: 'Ann', website: shownWebsite(website) }).website, website)
  }
  assert.equal(shownWebsite('https://ann.example/shop'), 'ann.example/shop')
})

test('the company form changes what it shows and keeps everything else', () => {
  const { company } = business({ vatRegistered: true, businessType: 'sole', bank: 'IBAN '.repeat(60), nextInvoice: 7 })
  const saved = companyInput({ ...company, name: 'New', color: 'red', documentStyle: 'loud', logoWidth: '200' }, company)
  assert.deepEqual(
    [saved.name, saved.color, saved.documentStyle, saved.logoWidth, saved.businessType, saved.nextInvoice, saved.bank],
    ['New', '#2652df', 'classic', 200, 'sole', 7, company.bank],
  )
  const look = { logoWidth: 320, documentStyle: 'bold', logoPosition: 'right', documentDensity: 'compact', color: '#00ff7F' }
  const chosen = { ...look, businessType: 'limited', soleTraderName: 'Ann Hill', vatRegistered: true, bank: 'New account' }
  assert.partialDeepStrictEqual(companyInput({ ...company, ...chosen }, company), chosen)
  assert.equal(Object.keys(saved).join().startsWith(Object.keys(company).join()), true, 'members keep their places')
  assert.equal(companyInput({ name: 'New' }, company).vatRegistered, false, 'an unticked box is not sent')
  for (const logoWidth of [59, 321, '', 100.5]) assert.throws(() => companyInput({ logoWidth }, company), /^Error: Choose a logo width/)
  assert.throws(() => companyInput({ documentLanguage: 'de' }, company), /English only/)
})
