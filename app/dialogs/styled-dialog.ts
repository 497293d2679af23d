import type { AppWindow, Host, MessageBoxOptions } from '../host/host.ts'
import type { Message } from '../shared/dialog.ts'
import { languageOf } from '../shared/languages.ts'
import { ask, lookOf } from './dialog-window.ts'

/** An unanswered question must not hold up the program for ever. */
const PATIENCE = 5 * 60_000

interface MessageService {
  window: Host['window']
  /** Puts the texts of a message into the user's language. */
  translate(options: MessageBoxOptions): MessageBoxOptions
  language(): string
}

interface MessageResult {
  /** The number of the pressed button. */
  response: number
  checkboxChecked: boolean
}

const whole = (value: unknown): value is number => Number.isInteger(value)

/** Message boxes in the program's own look. The window that one belongs to may be left out. */
export function create({ window, translate, language }: MessageService) {
  const message = (...given: [parent: AppWindow | undefined, options: MessageBoxOptions] | [options: MessageBoxOptions]) => {
    const [parent, options] = given.length === 1 ? [undefined, given[0]] : given
    const texts = translate({ ...options, buttons: options.buttons?.length ? options.buttons : ['OK'] })
    const { buttons = [], title = '', defaultId, cancelId, primaryId } = texts
    const content: Omit<Message, 'id'> = {
      locale: languageOf(language()),
      title: title || 'ZRN Pane',
      message: texts.message || '',
      detail: texts.detail || '',
      buttons,
      defaultId: whole(defaultId) ? defaultId : 0,
      cancelId: whole(cancelId) ? cancelId : buttons.length - 1,
      primaryId: primaryId ?? defaultId ?? 0,
      checkboxLabel: texts.checkboxLabel || '',
      checkboxChecked: texts.checkboxChecked === true,
    }
    return ask<MessageResult>(
      { window },
      {
        parent,
        size: { width: 560, height: 440 },
        look: lookOf(parent),
        content,
        limit: PATIENCE,
        cancelled: { response: content.cancelId, checkboxChecked: false },
        answer: ({ response, checkboxChecked }) =>
          whole(response) && response >= 0 && response < buttons.length
            ? { response, checkboxChecked: checkboxChecked === true }
            : undefined,
      },
    )
  }
  return { message }
}
