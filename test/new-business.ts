import type { TestContext } from 'node:test'
import { type ProgramOptions, type Running, startProgram } from './program.ts'

/** The program with a new business open, whose owner has accepted the terms. */
export async function newBusiness(t: TestContext, options?: ProgramOptions): Promise<Running> {
  const program = await startProgram(options)
  t.after(program.end)
  const { page } = program
  await page.getByRole('button', { name: 'Create business' }).click()
  await page.getByLabel('Business name').fill('Rowan Garden Care')
  await page.keyboard.press('Enter')
  await page.getByLabel('Repeat password').fill('correct horse')
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Review terms' }).click()
  await page.getByLabel('I have read and accept these terms').check()
  await page.getByRole('button', { name: 'Record acceptance' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  return program
}
