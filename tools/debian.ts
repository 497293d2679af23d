import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

export const isDebian = () => existsSync('/etc/debian_version')

/** Installs packages, perhaps with options before them, where nobody has to be asked: on Debian, as root. */
export function installPackages(what: string, ...names: string[]) {
  if (!isDebian() || process.getuid?.() !== 0) return
  console.log(`Installing ${what}`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  for (const step of [['update'], ['install', '--yes', ...names]])
    spawnSync('apt-get', ['--quiet=2', ...step], { stdio: ['ignore', 'ignore', 'inherit'], env })
}
