import { hash } from 'node:crypto'

/** What stands for a workspace on a drive, where an installed program names its computer. Every program computes it alike. */
export const workspaceCode = (id: string): string => hash('sha256', `ZRN-PORTABLE-WORKSPACE-1|${id}`)
