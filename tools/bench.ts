// npm run bench: what a person waits for, in milliseconds, on businesses of three sizes. `npm run bench -- 3000` measures only those.
import { benchBusiness } from './bench-business.ts'
import { benchCloud } from './bench-cloud.ts'
import { benchEditor } from './bench-editor.ts'
import { benchFolder } from './bench-folder.ts'
import { benchLongDay } from './bench-long-day.ts'
import { benchOriginals } from './bench-originals.ts'
import { benchPdf } from './bench-pdf.ts'
import { benchProgram } from './bench-program.ts'

const sizes = process.argv.slice(2).map(Number).filter(Boolean)
await benchBusiness(sizes.length > 0 ? sizes : undefined)
if (sizes.length === 0) {
  await benchLongDay()
  await benchProgram()
  await benchEditor()
  await benchPdf()
  await benchFolder()
  await benchOriginals()
  await benchCloud()
}
process.exit()
