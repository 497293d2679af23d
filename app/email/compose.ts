import MailComposer from 'nodemailer/lib/mail-composer'
import { filename } from '../documents/filename.ts'
import { sellerName } from '../records/documents/readiness.ts'
import type { BusinessDocument, EmailMessage } from '../shared/records.ts'

const LARGEST = 20 * 1024 * 1024

type Contents = Pick<EmailMessage, 'recipient' | 'subject' | 'text' | 'messageId'>

/** Domains travel in small letters, however somebody has typed them. */
const isSame = (one: unknown, other: string) => String(one).toLowerCase() === other.toLowerCase()

/** A message as it travels: one recipient, the letter and the PDF. */
export async function compose(
  { recipient, subject, text, messageId }: Contents,
  document: BusinessDocument,
  sender: string,
  pdf: Uint8Array,
): Promise<Buffer> {
  const node = new MailComposer({
    from: { name: sellerName(document.company), address: sender },
    to: { name: '', address: recipient },
    subject,
    text,
    ...(messageId && { messageId }),
    attachments: [{ filename: filename(document), content: Buffer.from(pdf), contentType: 'application/pdf' }],
    disableFileAccess: true,
    disableUrlAccess: true,
  }).compile()
  const { from, to } = node.getEnvelope()
  if (!isSame(from, sender) || to.length !== 1 || !isSame(to[0], recipient)) throw new Error('The message has another sender or recipient.')
  const message = await node.build()
  if (message.length > LARGEST) throw new Error('The message is too large.')
  return message
}
