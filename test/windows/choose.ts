import type { Page } from 'playwright-core'

/** The window that opens next. Ask for it before whatever opens it. */
export const nextWindow = (page: Page): Promise<Page> => page.context().waitForEvent('page')

/** Types a place into the window for choosing a file or a folder. */
export async function choose(chooser: Page, label: 'Chosen folder' | 'File name', path: string): Promise<void> {
  // Until the folder is read, it changes what is typed.
  await chooser.locator('#way button').first().waitFor()
  const field = chooser.getByLabel(label)
  await field.fill(path)
  await field.press('Enter')
}
