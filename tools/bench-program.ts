// How long the program takes to show its first screen and to answer, beside what the bare browser takes.
import { type Browser, startBrowser, switches } from '../app/host/chromium/browser.ts'
import { startProgram } from '../test/program.ts'
import { prepareBrowser } from './browser.ts'
import { buildPage } from './build-page.ts'
import { median } from './median.ts'

const RUNS = 7
const CALLS = 200

/** In the page: when its last large text was painted, in milliseconds since 1970. */
const PAINTED = `new Promise(done => new PerformanceObserver((list, observer) => {
  observer.disconnect()
  done(performance.timeOrigin + list.getEntries().at(-1).startTime)
}).observe({ type: 'largest-contentful-paint', buffered: true }))`

const ANSWERED = `(async () => {
  const start = performance.now()
  for (let call = 0; call < ${CALLS}; call++) await desktop.activityPing()
  return (performance.now() - start) / ${CALLS}
})()`

/** From its start to its first painted page. */
export async function bareBrowser(): Promise<number> {
  const start = Date.now()
  const browser = await startBrowser({ page: 'data:text/html,<h1>ZRN Pane</h1>' })
  try {
    return (await painted(browser)) - start
  } catch {
    // It was still on its way to its page.
    return (await painted(browser)) - start
  } finally {
    await browser.end()
  }
}

async function painted({ browser, session }: Browser): Promise<number> {
  const { targetInfos } = await browser.send<{ targetInfos: { targetId: string; type: string }[] }>('Target.getTargets')
  const page = targetInfos.find(({ type }) => type === 'page')
  const { sessionId } = await browser.send<{ sessionId: string }>('Target.attachToTarget', { targetId: page?.targetId, flatten: true })
  const { result } = await session(sessionId).send<{ result: { value: number } }>('Runtime.evaluate', {
    expression: PAINTED,
    awaitPromise: true,
  })
  return result.value
}

async function program(): Promise<[painted: number, answered: number]> {
  const start = Date.now()
  const running = await startProgram({ alone: 2_000 })
  try {
    await running.page.getByRole('button').first().waitFor()
    return [(await running.page.evaluate<number>(PAINTED)) - start, await running.page.evaluate<number>(ANSWERED)]
  } finally {
    await running.end()
  }
}

export async function benchProgram() {
  prepareBrowser()
  await buildPage()
  switches.set('headless', '')
  const alone: number[] = []
  const shown: number[] = []
  const answered: number[] = []
  for (let run = 0; run < RUNS; run++) {
    alone.push(await bareBrowser())
    const times = await program()
    shown.push(times[0])
    answered.push(times[1])
  }
  const bare = median(alone)
  const whole = median(shown)
  console.log(`\nfirst screen             ${whole.toFixed(0)} ms, of which the bare browser takes ${bare.toFixed(0)}`)
  console.log(`one call and its answer  ${median(answered).toFixed(2)} ms`)
  if (whole - bare > bare) console.error("The program's own share of the start is larger than the browser's.")
}

if (import.meta.main) await benchProgram()
