const ERROR_ICON = 0x10
const IN_FRONT = 0x1_0000

/** A message in Windows' own box, for when there is no browser to show one. Nothing else happens until the user has closed it. */
export function systemBox(title: string, text: string): void {
  const { dlopen } = process.getBuiltinModule('node:ffi')
  const calls = { MessageBoxW: { arguments: ['pointer', 'buffer', 'buffer', 'u32'], return: 'i32' } } as const
  const [message, caption] = [text, title].map(words => Buffer.from(`${words}\0`, 'utf16le')) as [Buffer, Buffer]
  dlopen('user32.dll', calls).functions.MessageBoxW(0n, message, caption, ERROR_ICON | IN_FRONT)
}
