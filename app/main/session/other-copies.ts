// Whole copies of the open business at other places, under its own key: one that goes along on a trip, and that one coming home.
import { hash } from 'node:crypto'
import type { OtherCopy } from '../../carrier.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { atomic } from '../../vault/durable-write.ts'
import { envelope } from '../../vault/envelope.ts'
import { type Container, open } from '../../vault/originals/container.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { realPlace } from '../../vault/originals/plain-path.ts'
import { openVault, sealRecords } from '../../vault/seal.ts'
import { read } from '../../vault/vault-copy.ts'
import { type ProcessState, requireSession } from '../process.ts'
import { rules } from '../record-modules.ts'
import { copying } from '../saving/copying.ts'
import { sealCurrent } from '../saving/vault-file.ts'

/** Writes a complete copy of the open business, with all its originals and these records, and proves it. */
export async function writeCopy(state: ProcessState, file: string, records: BusinessRecords): Promise<void> {
  const { key, salt, recovery } = requireSession(state)
  const content = sealCurrent({ db: records, key, salt, recovery })
  if (state.originals) {
    await copying('backup', state.originals.file, realPlace(file), key)
    const copy = open(realPlace(file), key, rules)
    try {
      copy.write(content)
    } finally {
      copy.close()
    }
    await copying('verifyOriginals', realPlace(file), key)
  } else atomic(file, content.whole, { makesFolder: false })
  openOther(state, file).close()
}

/** Opens another copy of the open business, to be read. */
export function openOther(state: ProcessState, file: string): OtherCopy {
  const { key } = requireSession(state)
  const bytes = read(file)
  const digest = hash('sha256', bytes)
  const sealed = envelope(bytes)
  let store: Container | undefined = isContainer(file) ? open(realPlace(file), key, rules, { readOnly: true }) : undefined
  const close = () => {
    store?.close()
    store = undefined
  }
  try {
    const readRecords = () => rules.migrate(openVault(sealed, key, rules))
    const records = store ? store.run(readRecords) : readRecords()
    if (store) store.run(() => rules.validate(records))
    else rules.validate(records)
    return {
      records,
      originals: store,
      isUnchanged: () => hash('sha256', read(file)) === digest,
      async prove() {
        if (store) await copying('verifyOriginals', store.file, key)
      },
      save(changed) {
        close()
        const content = sealRecords(changed, key, sealed.salt, sealed.recovery)
        if (!isContainer(file)) {
          atomic(file, content.whole, { makesFolder: false, validate: written => openVault(written, key, rules) })
          return
        }
        const written = open(realPlace(file), key, rules)
        try {
          written.write(content)
        } finally {
          written.close()
        }
      },
      close,
    }
  } catch (error) {
    close()
    throw error
  }
}
