/** A program that comes with Windows, by its full path: a file of that name beside ours must not take its place. */
export const windowsProgram = (name: string, { SystemRoot = 'C:\\Windows' }: { SystemRoot?: string | undefined }): string =>
  `${SystemRoot}\\System32\\${name}`
