// One sign for one meaning, everywhere. A new one is a row here: own name -> name in the icon set (`lucide-static`).
export const icons = {
  home: 'house',
} as const

export type Icon = keyof typeof icons
