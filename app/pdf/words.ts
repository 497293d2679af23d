/**
 * Whether two texts that touch may be one word: some fonts draw the "ff" in "Cardiff" as a letter of its own, and the first letter of
 * small capitals is larger than the others.
 */
export const isOneWord = (before: string, next: string): boolean =>
  (/\p{L}$/u.test(before) && /^\p{Ll}/u.test(next)) || (/^\p{Lu}$/u.test(before) && /^\p{Lu}/u.test(next))
