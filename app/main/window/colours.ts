import { pageStorage } from '../page/storage.ts'

export const colours = {
  dark: { background: '#101827', overlay: { color: '#0e1522', symbolColor: '#edf3fd' } },
  light: { background: '#f4f6fa', overlay: { color: '#edeff3', symbolColor: '#1a2a43' } },
}

/** For the window until its page is there: in the page's last theme, or in that of new businesses. */
export function emptyWindow(folder: string): string {
  const theme = pageStorage(folder).values()['zrn-startup-theme']
  const { dark, light } = colours
  if (theme === 'auto') return `light-dark(${light.background}, ${dark.background})`
  return theme === 'light' ? light.background : dark.background
}
