import { legal } from './legal.ts'

export const { action, modal, notice, submit } = legal
