const LONGEST = 80
/** With its number behind it. */
const LONGEST_NUMBERED = 68

/** The name, or with a number behind it where something else is called so already. */
export function freeName(name: string, isTaken: (name: string) => boolean): string {
  const whole = name.trim().slice(0, LONGEST)
  for (let number = 1; ; number++) {
    const free = number === 1 ? whole : `${whole.slice(0, LONGEST_NUMBERED).trimEnd()} (${number})`
    if (!isTaken(free)) return free
  }
}
