/** The product's website. */
export const website = 'https://zrnpane.example'

/** Where signed installers are offered. */
export const downloadPage = `${website}/download` as const
