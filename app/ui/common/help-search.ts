import type { UxContext } from '../context.ts'

/** Opens help with a word already typed into its search. */
export function searchHelp(ux: UxContext, text: string) {
  ux.navigate('help')
  const box = document.querySelector<HTMLInputElement>('#help-topic-search')
  if (!box) return
  box.value = text
  box.dispatchEvent(new Event('input', { bubbles: true }))
}
