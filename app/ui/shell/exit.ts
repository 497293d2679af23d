import { editorForm } from '../documents/editor/fields.ts'
import * as exitChoice from './exit-choice.ts'
import { openRecords } from './overtaken.ts'
import { isMini, type Shell } from './shell.ts'

const IDLE_WITHIN = 15_000
const LOOK_EVERY = 20
const MOST_FORMS = 20

const wait = (ms: number) => new Promise(done => setTimeout(done, ms))

/** What the main side asks before the program ends, installs an update or locks because nobody is there. */
export function exitGuard(shell: Shell) {
  const { page } = shell
  const inspect = () => ({ dirty: shell.exitDraft() !== null || shell.waitingWork() !== undefined, busy: shell.page.busy })

  /** What is unsaved once running work is over. It waits for that, but not for ever. */
  async function settled() {
    const end = performance.now() + IDLE_WITHIN
    while (shell.page.busy && performance.now() < end) await wait(LOOK_EVERY)
    return inspect()
  }

  async function saveWaiting() {
    for (let work = shell.waitingWork(); work; work = shell.waitingWork()) {
      const { save } = work
      let isSaved = false
      await shell.run(async () => {
        isSaved = await save()
      })
      if (!isSaved) return false
    }
    return true
  }

  return {
    inspect,
    settled,
    choose: (kind: string) => exitChoice.ask(kind, shell.T),

    /** Sends the unsaved forms as if their buttons were pressed, and saves what waits besides. True once nothing is left. */
    async save() {
      for (let sent = 0; sent < MOST_FORMS; sent++) {
        const form = shell.exitDraft()
        if (!form) return saveWaiting()
        if (!form.isConnected) {
          // It waits below a dialog that holds nothing unsaved.
          shell.close()
          continue
        }
        if (!form.reportValidity()) return false
        form.requestSubmit()
        const { busy } = await settled()
        if (busy || shell.exitDraft() === form) return false
      }
      return false
    },

    /**
     * Nobody is there to be asked. An invoice or a quotation that is being written becomes a draft, which can be changed and deleted.
     * Everything else that is typed would count at once, also a change of an issued invoice. After `until` the business is locked, and
     * somebody may have opened it again. Answers what can't be a draft, or not yet: its user goes on with it after the next login. So does
     * all that is written where an open question holds up the saves.
     */
    async keepDraft(until = Number.POSITIVE_INFINITY, { isHeldUp = false } = {}) {
      if (!isHeldUp) await settled()
      if (Date.now() >= until) return undefined
      while (page.below.some(({ modal }) => modal.type === 'editor')) shell.close()
      const form = editorForm()
      if (!form || !page.state || !shell.editorChanged()) return undefined
      const { id } = page.state.currentUser
      // In the small edition the first draft can't be deleted, and settles the VAT status.
      if (!isHeldUp && !page.editor?.financialConfirmed && !(isMini(shell) && shell.D().documents.length === 0)) {
        // A day that is half typed is left out. What else can't be read is refused as always.
        form.noValidate = true
        form.requestSubmit()
        const { busy } = await settled()
        if (busy || !page.state) return undefined
      }
      if (!editorForm()) {
        page.draftKeptFor = id
        return undefined
      }
      page.unfinishedFor = [...page.unfinishedFor, id]
      return page.editor ? { ...page.editor, stored: openRecords(shell).at(-1) } : undefined
    },
  }
}

declare global {
  /** Called by the main side. */
  var ZRNExit: ReturnType<typeof exitGuard>
}
