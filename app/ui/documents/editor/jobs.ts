import type { Choice } from '../../../shared/builders.ts'
import { select } from '../../../shared/builders.ts'
import { features } from '../../../shared/presentation.ts'
import type { Shell } from '../../shell/shell.ts'
import type { Editor } from './editor.ts'

/** The client's jobs, and those that belong to nobody yet. As long as no client is chosen, everybody's. */
export const jobChoices = ({ D }: Shell, { clientId }: Editor): Choice[] => [
  ['', '—'],
  ...D()
    .jobs.filter(job => !clientId || !job.clientId || job.clientId === clientId)
    .map(({ id, title, name }): Choice => [id, title || name]),
]

/** The job that the document is for; nothing in a business that has no jobs. */
export const jobLink = (shell: Shell, editor: Editor) =>
  features(shell.D()).jobs &&
  shell.D().jobs.length > 0 &&
  select(shell.T('Link to job · optional'), 'jobId', jobChoices(shell, editor), editor.jobId)
