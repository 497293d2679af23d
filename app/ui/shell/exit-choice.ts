import type { Translate } from '../../shared/texts/index.ts'
import { pose } from '../common/question.ts'

/** What the main side understands: the place of a button in these lists. */
const questions = {
  unsaved: {
    title: 'Unsaved changes',
    text: 'Save your changes before exiting?',
    buttons: ['Save and exit', 'Discard and exit', 'Cancel'],
    main: 0,
    cancel: 2,
  },
  close: {
    title: 'Close ZRN Pane?',
    text: 'Reminders pause after full Exit. Scheduled email needs internet and an unlocked session.',
    buttons: ['Cancel', 'Keep in tray', 'Exit completely'],
    main: 2,
    cancel: 0,
  },
} as const

export type Kind = keyof typeof questions

let open: { kind: Kind; choice: Promise<number>; cancel(): void } | null = null

/** Asks what shall happen to unsaved work, or to the program when its window is closed. Asked twice, both get one answer. */
export function ask(kind: string, T: Translate): Promise<number | null> {
  if (!Object.hasOwn(questions, kind)) return Promise.resolve(null)
  const { title, text, buttons, main, cancel } = questions[kind as Kind]
  if (open) return open.kind === kind ? open.choice : Promise.resolve(cancel)

  const { promise, resolve } = Promise.withResolvers<number>()
  const question = pose(
    {
      marks: { class: 'question-back exit-choice-backdrop', 'data-exit-kind': kind },
      title: T(title),
      text: T(text),
      buttons: buttons.map(label => T(label)),
      main,
      cancel,
    },
    choice => {
      open = null
      question.remove()
      resolve(choice)
    },
  )
  open = { kind: kind as Kind, choice: promise, cancel: () => question.answer(cancel) }
  return promise
}

export const cancel = () => open?.cancel()

export const active = () => open !== null
