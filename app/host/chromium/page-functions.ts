import type { BridgeGiven, GuardGiven, PdfPagesGiven } from './messages.ts'

type PageFunction<Given> = (given: Given) => void

// Typed for the page and its globals, so this side loads them without their types and only passes on their text.
const load = async <Given>(name: string) => (await import(`./page/${name}.ts`)).default as PageFunction<Given>

export const bridge = await load<BridgeGiven>('bridge')
export const guard = await load<GuardGiven>('guard')
export const pdfPages = await load<PdfPagesGiven>('pdf-pages')

export const script = <Given>(run: PageFunction<Given>, given: Given) => `(${String(run)})(${JSON.stringify(given)})`
