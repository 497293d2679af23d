import { pageText } from '../texts/translator.ts'
import { pose } from './question.ts'

const CONTINUE = 1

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

/** Asks before something far-reaching is done. While one such question is open, or on its way out, the answer to another is no. */
function ask(message: string): Promise<boolean> {
  if (open) return Promise.resolve(false)
  return new Promise(resolve => {
    const question = pose(
      {
        marks: { class: 'question-back exit-choice-backdrop zrn-confirm-backdrop', 'data-zrn-confirm': ++serial },
        title: pageText('Please confirm'),
        text: message,
        buttons: [pageText('Cancel'), pageText('Continue')],
        main: CONTINUE,
        cancel: 0,
        takes,
      },
      answer => {
        for (const button of question.layer.querySelectorAll('button')) button.disabled = true
        resolve(answer === CONTINUE)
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

/** Answers no for the user, who is gone: what was asked may name a client. */
function cancel() {
  open?.answer(0)
  open?.layer.remove()
}

export const confirm = Object.assign(ask, { cancel })

declare global {
  var ZRNConfirm: typeof confirm
}
globalThis.ZRNConfirm = confirm
