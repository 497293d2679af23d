import type { Responder } from '../../host.ts'
import { toBrowser } from '../addresses.ts'
import { pdfPages, script } from '../page-functions.ts'
import type { Place } from '../places.ts'
import { openTab } from '../tab.ts'

const PAGE = 'fernlight://app/paper'
/** Small print stays sharp. */
const DOTS_PER_INCH = 300

/** The pages of a PDF as pictures, since Windows itself can't print one. The place is given back. */
export async function drawPages(place: Place, respond: Responder, pdf: Uint8Array): Promise<string[]> {
  const page = { status: 200, headers: { 'content-type': 'text/html' }, body: '<!doctype html>' }
  const tab = openTab(place.session, place.mainFrame, {
    program: true,
    respond: request => (request.address === PAGE ? page : respond(request)),
  })
  try {
    await tab.load(PAGE)
    const given = {
      file: Buffer.from(pdf).toString('base64'),
      assets: toBrowser('fernlight://app/pdf-assets/'),
      dotsPerInch: DOTS_PER_INCH,
    }
    return (await tab.evaluate(script(pdfPages, given))) as string[]
  } finally {
    place.close()
  }
}
