/**
 * Windows lets only the program that the user has just started or clicked bring its window to the front; others just blink in
 * the task bar. It may pass that on to whoever shows the window.
 */
export function letOthersComeForward(): void {
  const { dlopen } = process.getBuiltinModule('node:ffi')
  const anybody = 0xffff_ffff
  const calls = { AllowSetForegroundWindow: { arguments: ['u32'], return: 'i32' } } as const
  dlopen('user32.dll', calls).functions.AllowSetForegroundWindow(anybody)
}
