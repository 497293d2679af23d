/** Official pages on what an invoice must show, by the name under which the page asks for them. */
export const invoiceGuidance = {
  general: 'https://www.gov.uk/invoicing-and-taking-payment-from-customers/invoices-what-they-must-include',
  vat: 'https://www.gov.uk/guidance/record-keeping-for-vat-notice-70021',
} as const

/** Official pages on what a sole trader pays, and on keeping records digitally. */
export const soleGuidance = {
  payments: 'https://www.gov.uk/understand-self-assessment-bill/payments-on-account',
  mtd: 'https://www.gov.uk/guidance/use-making-tax-digital-for-income-tax',
} as const
