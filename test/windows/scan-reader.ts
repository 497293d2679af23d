// Runs on Windows' Node.js: prints what the engine in a folder reads in a picture that lies there.

import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { FOLDER, ocrRuntime } from '../../app/recognition/ocr-runtime.ts'

const [folder = ''] = process.argv.slice(2)
const reader = ocrRuntime({ resources: folder, inventory: join(folder, `${FOLDER}.json`) })?.(new AbortController().signal)
console.log(JSON.stringify(await reader?.read(readFileSync(join(folder, 'scan.png')), 'image')))
await reader?.close()
