/** The product's website. */
export const website = 'https://zrnpane.example'

/** Who answers when the program can't help. */
export const supportAddress = 'support@zrnpane.example'

export const makersNotice = '© 2026 ZRN Pane'

/** Where signed installers are offered. */
export const downloadPage = `${website}/download` as const
