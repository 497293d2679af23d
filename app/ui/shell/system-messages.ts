import { pageText } from '../common/translator.ts'
import { pose } from '../common/question.ts'

let open: ReturnType<typeof pose> | null = null
let serial = 0

/** Nothing reaches the page below, but the question can be copied. */
function takes(event: KeyboardEvent) {
  const command = event.ctrlKey || event.metaKey
  if (!command && event.key !== 'F1' && event.key !== 'F5') return false
  event.stopImmediatePropagation()
  if (!command || !/^[ac]$/i.test(event.key)) event.preventDefault()
  return true
}

/** What the buttons of a question say, where "Cancel" and "Continue" could be taken for its opposite. */
export interface Answers {
  yes?: string
  no?: string
  /** It can't be undone. */
  danger?: boolean
}

/** Escape means the first button. While one message is open, or on its way out, that is also the answer to another. */
function show(title: string, message: string, buttons: readonly string[], danger = false): Promise<number> {
  if (open) return Promise.resolve(0)
  return new Promise(resolve => {
    const question = pose(
      {
        marks: { class: 'question-back exit-choice-backdrop zrn-confirm-backdrop', 'data-zrn-confirm': ++serial },
        title,
        text: message,
        buttons,
        main: buttons.length - 1,
        danger,
        cancel: 0,
        takes,
      },
      answer => {
        for (const button of question.layer.querySelectorAll('button')) button.disabled = true
        resolve(answer)
        // The click or key that answered is over by then, and can't hit what lies below.
        requestAnimationFrame(() =>
          requestAnimationFrame(() => {
            question.remove()
            open = null
          }),
        )
      },
    )
    open = question
  })
}

/** Asks before something far-reaching is done. */
const ask = async (question: string, { yes = pageText('Continue'), no = pageText('Cancel'), danger }: Answers = {}) =>
  (await show(pageText('Please confirm'), question, [no, yes], danger)) === 1

/** Says something that only wants to be read. */
async function tell(title: string, message: string) {
  await show(title, message, [pageText('Close')])
}

/** Answers no for the user, who is gone: what was asked may name a client. */
function cancel() {
  open?.answer(0)
  open?.layer.remove()
}

export const confirm = Object.assign(ask, { cancel, tell })

declare global {
  /** For whoever works on the page from outside. Screens import `confirm`. */
  var ZRNConfirm: typeof confirm
}
globalThis.ZRNConfirm = confirm
