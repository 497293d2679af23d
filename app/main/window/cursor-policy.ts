import type { Host } from '../../host/host.ts'

const FEATURE = 'HideCursorWhileTyping'

/** In a form the pointer stays visible while somebody types. True when that took a change; the system's settings stay alone. */
export function configure({ switches }: Pick<Host, 'switches'>, platform: string): boolean {
  if (platform !== 'win32') return false
  const listed = (switches.get('disable-features') ?? '').split(',').flatMap(name => name.trim() || [])
  if (listed.includes(FEATURE)) return false
  switches.set('disable-features', [...listed, FEATURE].join())
  return true
}
