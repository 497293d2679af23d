import { spawn } from 'node:child_process'
import { refusal } from '../../shared/refusal.ts'

const NO_PROGRAM = 'No program on this computer can open this file.'

/** Some systems keep the starter running as long as the program that it opened. */
const TAKEN = 4_000

/** Hands something to the program that the user has chosen for it. */
async function hand(what: string): Promise<void> {
  const options = { stdio: 'ignore', detached: true } as const
  const child =
    process.platform === 'win32'
      ? spawn('rundll32.exe', ['url.dll,FileProtocolHandler', what], options)
      : spawn('xdg-open', [what], options)
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  child.on('error', () => reject(refusal(NO_PROGRAM)))
  child.on('exit', status => (status === 0 ? resolve() : reject(refusal(NO_PROGRAM))))
  const timer = setTimeout(resolve, TAKEN)
  try {
    await promise
  } finally {
    clearTimeout(timer)
    child.unref()
  }
}

export async function openAddress(address: string): Promise<void> {
  const { protocol, href } = new URL(address)
  if (protocol !== 'https:' && protocol !== 'mailto:') throw new Error('Only https and mailto addresses can be opened.')
  await hand(href)
}

/** Answers the error text, empty for success. */
export const openFolder = (path: string): Promise<string> =>
  hand(path).then(
    () => '',
    (error: Error) => error.message,
  )
