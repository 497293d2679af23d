/** The words of an English text that are shown. What follows ` @` only tells two meanings of one word apart: `From @sender`. */
export const shown = (english: string): string => english.replace(/ @[a-z ]+$/, '')
