import assert from 'node:assert/strict'
import { once } from 'node:events'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { get, type IncomingMessage } from 'node:http'
import { delimiter, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { CLIENT, type identityServer } from '../app/google/identity-server.fake.ts'
import { internet } from '../app/google/network.fake.ts'
import { homeFolder } from './home.ts'
import { recordOpened } from './opened.ts'
import { until } from './screen.ts'

type Internet = Parameters<typeof internet>

/** A pretended Google for the real program: the environment that leads it there, and somebody who signs in with their browser. */
export async function googleBrowser(
  t: Internet[0],
  google: ReturnType<typeof identityServer>,
  answer = google.answer,
  names?: Internet[2],
) {
  const { port, certificates } = await internet(t, answer, names)
  const home = homeFolder()
  const [trusted, client] = [join(home, 'google.pem'), join(home, 'client.json')]
  writeFileSync(trusted, certificates)
  writeFileSync(client, JSON.stringify({ version: 1, ...CLIENT }))
  // Under wine the addresses that are opened arrive outside.
  const opened = process.env['TEST_OPENED'] ?? recordOpened(home)
  return {
    env: {
      PATH: `${home}${delimiter}${process.env['PATH']}`,
      GOOGLE_PORT: String(port),
      GOOGLE_CLIENT: client,
      NODE_EXTRA_CA_CERTS: trusted,
      NODE_OPTIONS: `--import ${pathToFileURL(join(import.meta.dirname, 'google-port.ts')).href}`,
    },
    /** Has the program open Google, goes there and comes back. Answers the page with which the program takes them in. */
    async signIn(begin: () => Promise<unknown>): Promise<IncomingMessage> {
      rmSync(opened, { force: true })
      await begin()
      const address = await until(() => (existsSync(opened) ? readFileSync(opened, 'utf8').trim() : ''))
      assert.equal(new URL(address).origin, 'https://accounts.google.com')
      const [page] = (await once(get(google.authorize(address), { agent: false }), 'response')) as [IncomingMessage]
      return page
    },
  }
}
