/** Official pages on what an invoice must show, by the name under which the page asks for them. */
export const invoiceGuidance = {
  general: 'https://www.gov.uk/invoicing-and-taking-payment-from-customers/invoices-what-they-must-include',
  vat: 'https://www.gov.uk/guidance/record-keeping-for-vat-notice-70021',
} as const
