import { spawn } from 'node:child_process'
import { refusal } from '../../shared/refusal.ts'
import { windowsProgram } from '../../shared/windows-program.ts'
import type { WindowsDesktop } from './windows/desktop.ts'

const NO_PROGRAM = 'No program on this computer can open this file.'

/** Some systems keep the starter running as long as the program that it opened. */
const TAKEN = 4_000

/** Hands something to the program that the user has chosen for it. Only Windows' own way tells truly whether that went well. */
async function hand(what: string, windows: WindowsDesktop | undefined, folder = false): Promise<void> {
  if (windows?.ready) {
    if (await windows.open(what, folder)) return
    throw refusal(NO_PROGRAM)
  }
  const options = { stdio: 'ignore', detached: true } as const
  const child =
    process.platform === 'win32'
      ? spawn(windowsProgram('rundll32.exe', process.env), ['url.dll,FileProtocolHandler', what], options)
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

export async function openAddress(address: string, windows?: WindowsDesktop): Promise<void> {
  const { protocol, href } = new URL(address)
  if (protocol !== 'https:' && protocol !== 'mailto:') throw new Error('Only https and mailto addresses can be opened.')
  await hand(href, windows)
}

/** Answers the error text, empty for success. */
export const openFolder = (path: string, windows?: WindowsDesktop): Promise<string> =>
  hand(path, windows, true).then(
    () => '',
    (error: Error) => error.message,
  )
