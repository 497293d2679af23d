import type { Pence, VatRate } from './common.ts'

export type BusinessType = 'limited' | 'sole'
type DocumentStyle = 'classic' | 'clean' | 'bold'
type LogoPosition = 'left' | 'centre' | 'right'
type DocumentDensity = 'compact' | 'comfortable'

/** A saved way to pay the business. Documents keep a copy of theirs. */
export interface PaymentOption {
  id: string
  label: string
  type: 'bank' | 'cash' | 'card' | 'other'
  text: string
  accountName: string
  bankName: string
  accountNumber: string
  sortCode: string
}

/** The business's identity and document settings. Every document keeps its own copy. */
export interface Company {
  name: string
  address: string
  email: string
  phone: string
  companyNumber: string
  vatRegistered: boolean
  vatNumber: string
  /** Payment details as one free text, from before there were payment options. */
  bank: string
  /** Empty, or a data address of a PNG, JPEG or WebP image. */
  logo: string
  color: string
  terms: string
  nextInvoice: number
  nextQuote: number
  documentRendererVersion?: number
  documentLanguage?: string
  paymentMethods?: PaymentOption[]
  defaultPaymentMethodId?: string
  paymentMethodsMigrated?: boolean
  businessType?: BusinessType
  soleTraderName?: string
  website?: string
  logoWidth?: number
  documentStyle?: DocumentStyle
  logoPosition?: LogoPosition
  documentDensity?: DocumentDensity
  financialYearStart?: string
}

/** A saved line for invoices. `price` in pounds is kept for display; `pricePence` counts. */
export interface Service {
  id: string
  description: string
  price: number
  pricePence: Pence
  vat: VatRate
  unit?: string
}
