// No browser opens `fernlight://` pages. Behind this file they are https pages of a name that can't exist, all answered here.

const NAME = '.fernlight.invalid'

export const toBrowser = (address: string) => address.replace(/^fernlight:\/\/([a-z]+)/, `https://$1${NAME}`)

export const fromBrowser = (address: string) => address.replace(/^https:\/\/([a-z]+)\.fernlight\.invalid(?=[/?#]|$)/, 'fernlight://$1')

/** The browser gives a page a new process only when it comes from another site. */
export const ELSEWHERE = 'https://elsewhere.invalid/'

export const isOwn = (address: string) => address.startsWith('fernlight://')
