// Sends what is due from a business on the disk. Run as a program, it dies at one step of that.

import fs, { readFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { Socket } from 'node:net'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { setDefaultCACertificates } from 'node:tls'
import { createDelivery } from '../email/delivery.ts'
import { submit } from '../email/smtp.ts'
import { fakeHost } from '../host/fake.ts'
import { createMainSide } from './main-side.ts'
import { saver } from './saver.fake.ts'

/** Opens the business, and does what the program does by itself then. Answers how its messages stand. */
export async function sendDue(folder: string, key: Uint8Array, port: number) {
  const { state } = saver(folder, key)
  const host = fakeHost()
  // Without it the program would end with the window in which the invoice is printed.
  host.window({ kind: 'main' })
  const { main, opened, tick } = createMainSide(host, state)
  // The records know only the two ports of real servers.
  createDelivery(main, host, (account, ...rest) => submit({ ...account, port }, ...rest))
  await state.writes.run(opened)
  await tick()
  while (!main.idle()) await nextTurn()
  return main.records.email.messages.map(({ status }) => status)
}

/** A file counts once it has its name, a command once the server has it: these are the steps. The last one isn't done any more. */
function dieAt(last: number) {
  let steps = 0
  const counted = <F extends (...args: never[]) => unknown>(act: F) =>
    function (this: unknown, ...args: Parameters<F>) {
      if (++steps === last) process.kill(process.pid, 'SIGKILL')
      return act.apply(this, args)
    } as F
  fs.renameSync = counted(fs.renameSync)
  syncBuiltinESMExports()
  Socket.prototype.write = counted(Socket.prototype.write as never)
}

if (import.meta.main) {
  const [folder = '', key = '', port, certificate = '', last] = process.argv.slice(2)
  setDefaultCACertificates([readFileSync(certificate, 'utf8')])
  dieAt(Number(last))
  await sendDue(folder, Buffer.from(key, 'hex'), Number(port))
}
