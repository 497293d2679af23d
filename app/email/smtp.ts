// Takes one message to a mail server. Nobody but this file knows how, and what its errors mean.

import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { Readable } from 'node:stream'
import SMTPConnection from 'nodemailer/lib/smtp-connection'
import type { SmtpTest } from '../shared/email.ts'
import type { ProviderError, Smtp } from '../shared/records.ts'
import { type Letter, type Submission, whenStopped } from './submission.ts'

type Fault = Error & { code?: string; originalCode?: string; command?: string; responseCode?: number }

const PATIENCE_TO_CONNECT = 15_000
/**
 * For a message as a whole, however often its server says something in between. Some look for viruses before they answer: whoever
 * hangs up on them never learns that they took it.
 */
const PATIENCE = 120_000

/** Finds the server as all programs on this computer do: the library would ask name servers itself, which some networks forbid. */
async function dial({ host, port }: Smtp, signal: AbortSignal): Promise<Socket> {
  const socket = connect({ host, port, autoSelectFamilyAttemptTimeout: 2000 })
  try {
    await once(socket, 'connect', { signal: AbortSignal.any([signal, AbortSignal.timeout(PATIENCE_TO_CONNECT)]) })
    return socket
  } catch (error) {
    socket.destroy()
    throw error
  }
}

const talk = (connection: Socket, { host, port, secure }: Smtp) =>
  new SMTPConnection({
    connection,
    host,
    port,
    secure,
    // Without it a password would travel in the clear where somebody removes the server's offer of encryption on the way.
    requireTLS: !secure,
    tls: { minVersion: 'TLSv1.2', rejectUnauthorized: true },
    connectionTimeout: PATIENCE_TO_CONNECT,
    greetingTimeout: PATIENCE_TO_CONNECT,
    // Silence counts against the limit of the whole talk, as slowness does.
    socketTimeout: PATIENCE + PATIENCE_TO_CONNECT,
    // What is still in the buffers must not leave after somebody has stopped it.
    socketCloseTimeout: 0,
    logger: false,
  })

/** Logs in. From here on the callback of each step tells its failure; `fault` is for what comes between them. */
async function open(server: SMTPConnection, { user, password }: Smtp, fault: Promise<never>) {
  const step = (work: (done: (error?: Error | null) => void) => void) =>
    Promise.race([fault, new Promise<void>((resolve, reject) => work(error => (error ? reject(error) : resolve())))])
  await step(done => server.connect(done))
  await step(done => server.login({ user, pass: password }, done))
}

/** What a failed connection or login means, whose message hasn't left. */
function reason({ code, originalCode = '' }: Fault): Exclude<SmtpTest['code'], 'VERIFIED'> {
  if (code === 'EAUTH') return 'AUTH'
  if (code === 'ETLS' || /CERT|TLS|SSL|SIGNATURE/.test(originalCode)) return 'TLS'
  return code === 'EPROTOCOL' ? 'REJECTED' : 'CONNECTION'
}

/** Runs `work` with a connection of its own, which ends with it, after `patience` or when somebody stops it. */
async function connected<T>(
  account: Smtp,
  signal: AbortSignal,
  patience: number,
  work: (server: SMTPConnection, fault: Promise<never>) => Promise<T>,
  isLeaving = () => false,
) {
  const { promise: fault, reject } = Promise.withResolvers<never>()
  fault.catch(() => {})
  const limit = setTimeout(() => reject(Object.assign(new Error('The server takes too long.'), { code: 'ETIMEDOUT' })), patience)
  let server: SMTPConnection | undefined
  try {
    server = talk(await dial(account, signal), account)
    server.on('error', reject)
    whenStopped(signal, () => reject(signal.reason as Error), isLeaving)
    const result = await work(server, fault)
    if (REFUSAL.test(await farewell(server, fault))) throw new Error('The server took it and refused it.')
    return result
  } finally {
    clearTimeout(limit)
    server?.close()
  }
}

/** But for 421, with which a server may end a talk at any time. */
const REFUSAL = /^(?!421)[45]/

/**
 * Takes leave, and answers what the server says to that. Where it had said yes before it had the whole message, its true answer to
 * the message comes here.
 */
async function farewell(server: SMTPConnection, fault: Promise<never>): Promise<string> {
  server.lastServerResponse = false
  const ended = once(server, 'end', { signal: AbortSignal.timeout(PATIENCE_TO_CONNECT) })
  server.quit()
  await Promise.race([ended, fault]).catch(() => {})
  return server.lastServerResponse || ''
}

/** Connects and logs in, and sends nothing. */
export async function verify(account: Smtp, signal: AbortSignal): Promise<SmtpTest['code']> {
  try {
    await connected(account, signal, 30_000, (server, fault) => open(server, account, fault))
    return 'VERIFIED'
  } catch (error) {
    signal.throwIfAborted()
    return reason(error as Fault)
  }
}

/** Hands a message over, once. It never throws: whatever happens has an outcome. */
export async function submit(account: Smtp, { sender, recipient, message }: Letter, signal: AbortSignal): Promise<Submission> {
  let loggedIn = false
  let leaving = false
  const bytes = Readable.from(
    (function* () {
      // The server has taken the addresses and asks for the message.
      leaving = true
      yield message
    })(),
  )
  const send = async (server: SMTPConnection, fault: Promise<never>) => {
    await open(server, account, fault)
    loggedIn = true
    const envelope = { from: sender, to: [recipient], size: message.length }
    const sent = new Promise<SMTPConnection.SentMessageInfo>((resolve, reject) =>
      server.send(envelope, bytes, (error, info) => (error ? reject(error) : resolve(info))),
    )
    return Promise.race([sent, fault])
  }
  try {
    const { accepted, response, serverMessageId } = await connected(account, signal, PATIENCE, send, () => leaving)
    if (!accepted.includes(recipient)) return { status: 'uncertain', error: null }
    const [, queued = null] = /\b(?:queued as|id=)\s*([\w.-]{1,100})/i.exec(response) ?? []
    return { status: 'accepted', providerMessageId: serverMessageId ?? queued }
  } catch (thrown) {
    const error = thrown as Fault
    if (!leaving) return signal.aborted ? { status: 'stopped' } : { status: 'failed', error: refused(error, loggedIn) }
    // After the message only an answer to it tells that the server didn't take it.
    const isAnswer = error.code === 'EMESSAGE' && isRefusal(error.responseCode)
    return isAnswer ? { status: 'failed', error: refused(error, loggedIn) } : { status: 'uncertain', error: null }
  } finally {
    bytes.destroy()
  }
}

const isRefusal = (code: number | undefined): code is number => code !== undefined && code >= 400 && code <= 599

/** Only what holds no words of the server: those may name people. */
function refused(error: Fault, loggedIn: boolean): ProviderError {
  const { command = '', responseCode } = error
  if (loggedIn && error.code !== 'ECONNECTION' && error.code !== 'ETIMEDOUT' && error.code !== 'ESOCKET') {
    return { code: 'REJECTED', command: command.slice(0, 40), responseCode: isRefusal(responseCode) ? responseCode : 550 }
  }
  const code = reason(error)
  return code === 'AUTH' ? { code, command: 'AUTH', responseCode: 535 } : { code, command: 'CONN', responseCode: 421 }
}
