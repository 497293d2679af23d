import { buffer } from 'node:stream/consumers'
import { createGzip } from 'node:zlib'
import { freeBuffer } from '../../shared/free-buffer.ts'
import type { Responder, SchemeResponse } from '../host.ts'
import { fromBrowser, isOwn, toBrowser } from './addresses.ts'
import type { Session } from './pipe.ts'

// Windows and downloads that the page wants to open are refused before anything flashes up. Without `allow-modals` the
// window's close button can't be refused.
const PROGRAM_PAGE = {
  'content-security-policy': 'sandbox allow-scripts allow-same-origin allow-forms allow-modals',
  'permissions-policy': 'display-capture=(), usb=(), serial=(), hid=(), local-fonts=()',
}
// Figures and pictures: no script of their own and nothing from elsewhere.
const PLAIN_PAGE = {
  'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:; sandbox allow-scripts",
}

const HTML = { 'content-type': 'text/html;charset=utf-8' }

interface InterceptionOptions {
  mainFrame: string
  /** The page that the window is for, and its text if it has no address of its own. */
  page(): { address: string; html?: string }
  /** Only pages of the program itself may load anything. */
  program: boolean
  respond: Responder
  /** The page itself can't be had. */
  failed(reason: string): void
}

interface Paused {
  requestId: string
  request: { url: string; method: string }
  resourceType: string
  frameId: string
}

/** On its way to the page a text is copied and written as Base64 several times. Compressed, that is a tenth of the work. */
async function compress(pieces: readonly Buffer[]): Promise<Buffer> {
  const zip = createGzip({ level: 1 })
  const compressed = buffer(zip)
  for (const piece of pieces) {
    await new Promise(next => zip.write(piece, next))
    freeBuffer(piece)
  }
  zip.end()
  return compressed
}

/** Answers every request of a page. Nothing reaches a network. */
export function intercept(session: Session, { mainFrame, page, program, respond, failed }: InterceptionOptions) {
  const offered = new Map<string, Promise<Buffer>>()
  let last = 0

  async function find({ request, resourceType, frameId }: Paused): Promise<SchemeResponse | 'blocked' | 'stay'> {
    const address = fromBrowser(request.url)
    const text = offered.get(address)
    if (text !== undefined) {
      offered.delete(address)
      return { status: 200, body: await text }
    }
    const { address: own, html } = page()
    if (resourceType === 'Document' && frameId === mainFrame) {
      // Failing the request would replace the page, and all that is typed into it, by an error page.
      if (address !== own) return 'stay'
      const answer = html === undefined ? await respond({ address, method: request.method }) : { status: 200, body: html, headers: HTML }
      if (answer.status !== 200) failed(String(answer.body))
      return answer
    }
    return isOwn(address) && program ? respond({ address, method: request.method }) : 'blocked'
  }

  const answerRequest = async (paused: Paused) => {
    const { requestId, resourceType } = paused
    const reply = (method: string, params: object) => session.send(method, { requestId, ...params }).catch(() => {})
    const answer = await find(paused).catch((): SchemeResponse => ({ status: 500, body: '' }))
    if (answer === 'blocked') return reply('Fetch.failRequest', { errorReason: 'BlockedByClient' })
    if (answer === 'stay') return reply('Fetch.fulfillRequest', { responseCode: 204 })
    const trusted = program && !fromBrowser(paused.request.url).startsWith('fernlight://document/')
    const policy = resourceType !== 'Document' ? {} : trusted ? PROGRAM_PAGE : PLAIN_PAGE
    return reply('Fetch.fulfillRequest', {
      responseCode: answer.status,
      responseHeaders: [...Object.entries(answer.headers ?? {}), ...Object.entries(policy)].map(([name, value]) => ({ name, value })),
      body: Buffer.from(answer.body).toString('base64'),
    })
  }
  session.on('Fetch.requestPaused', (paused: Paused) => void answerRequest(paused))

  return {
    /** Keeps a text for the page to fetch, once and compressed; answers its address. */
    offer(pieces: readonly Buffer[]) {
      const address = new URL(`/reply/${++last}`, toBrowser(page().address)).href
      const compressed = compress(pieces)
      compressed.catch(() => {})
      offered.set(fromBrowser(address), compressed)
      return address
    },
  }
}
