import { pageStorage } from '../page/storage.ts'

export const colours = {
  dark: { background: '#101827', overlay: { color: '#0e1522', symbolColor: '#edf3fd' } },
  light: { background: '#f4f6fa', overlay: { color: '#edeff3', symbolColor: '#1a2a43' } },
}

/** For the window until its page is there: the page's last theme, or the system's. */
export function emptyWindow(folder: string): string {
  const theme = pageStorage(folder).values()['zrn-startup-theme']
  const { dark, light } = colours
  return theme === 'dark' || theme === 'light' ? colours[theme].background : `light-dark(${light.background}, ${dark.background})`
}
