// Options below a text field. The field keeps the focus: arrows move the choice, Enter presses it, and screen readers follow.

export const optionsIn = (list: Element | null) => [...(list?.querySelectorAll<HTMLElement>('[role="option"]') ?? [])]

/** Marks one of the options as the one that Enter presses, or none. */
export function choose(field: Element | null, all: readonly HTMLElement[], chosen?: HTMLElement) {
  for (const option of all) option.setAttribute('aria-selected', String(option === chosen))
  if (chosen) field?.setAttribute('aria-activedescendant', chosen.id)
  else field?.removeAttribute('aria-activedescendant')
  chosen?.scrollIntoView({ block: 'nearest' })
}

/** Whether the key was meant for the options. */
export function steer(field: Element, all: readonly HTMLElement[], key: string): boolean {
  const now = all.findIndex(option => option.getAttribute('aria-selected') === 'true')
  if (all.length === 0) return false
  if (key === 'ArrowDown') choose(field, all, all[(now + 1) % all.length])
  else if (key === 'ArrowUp') choose(field, all, all.at(now <= 0 ? -1 : now - 1))
  else if (key === 'Enter' && now >= 0) all[now]?.click()
  else return false
  return true
}
