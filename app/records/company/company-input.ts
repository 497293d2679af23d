import * as emailAddress from '../../shared/email-address.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { Company } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { accent } from '../documents/color.ts'
import { oneOf, text } from '../helpers.ts'
import { website } from './website.ts'

type CompanyInput = Fields<keyof Company>

/** The company form laid over the current company. Logo, counters and payment options stay as they are. */
export function companyInput(input: CompanyInput, current: Company): Company {
  if ((input.documentLanguage ?? 'en') !== 'en') throw refusal('Customer documents currently support English only.')
  return {
    ...current,
    documentLanguage: 'en',
    businessType: oneOf(['limited', 'sole'], input.businessType ?? current.businessType, 'limited'),
    soleTraderName: text(input.soleTraderName ?? current.soleTraderName, 200),
    name: text(input.name, 200),
    address: text(input.address, 3000),
    email: emailAddress.input(input.email),
    phone: text(input.phone, 200),
    companyNumber: text(input.companyNumber, 200),
    website: website(input.website),
    vatNumber: text(input.vatNumber, 200),
    // Older payment texts may be longer. A change of something else must not cut an account number off.
    bank: input.bank === undefined || input.bank === current.bank ? current.bank : text(input.bank, 200),
    terms: text(input.terms, 3000),
    logoWidth: logoWidth(input.logoWidth ?? current.logoWidth ?? 130),
    documentRendererVersion: 2,
    documentStyle: oneOf(['classic', 'clean', 'bold'], input.documentStyle, current.documentStyle ?? 'classic'),
    logoPosition: oneOf(['left', 'centre', 'right'], input.logoPosition, current.logoPosition ?? 'left'),
    documentDensity: oneOf(['comfortable', 'compact'], input.documentDensity, current.documentDensity ?? 'comfortable'),
    vatRegistered: input.vatRegistered === true,
    color: accent(input.color ?? current.color),
  }
}

function logoWidth(value: unknown): number {
  const pixels = Number(value)
  if (!Number.isInteger(pixels) || pixels < 60 || pixels > 320) throw refusal('Choose a logo width from 60 to 320 pixels.')
  return pixels
}
