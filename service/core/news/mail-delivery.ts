import { asc, eq, lte } from 'drizzle-orm'
import { logError } from '../log.ts'
import type { Service } from '../service.ts'
import type { Mail } from './mail.ts'
import { outbox } from './tables.ts'

export type Postman = (mail: Mail) => Promise<unknown>

const minute = 60_000
const triesAtMost = 8
/** A code or a link that comes a day late helps nobody. */
const tooLate = 24 * 60 * minute

export function postmanOf({ MAIL_URL, MAIL_FROM }: Service['settings']): Postman | undefined {
  if (!MAIL_URL) return undefined
  const transport = import('nodemailer').then(({ createTransport }) => createTransport(MAIL_URL))
  return async ({ to, subject, text }) => (await transport).sendMail({ from: MAIL_FROM, to, subject, text })
}

/** Empties the outbox. Several processes may do so at once: each takes mails that no other holds. */
export async function deliverMails(service: Service, post: Postman): Promise<void> {
  while (await deliverNext(service, post));
}

const deliverNext = ({ database, now }: Service, post: Postman): Promise<boolean> =>
  database.transact({}, async (db) => {
    const time = now()
    const [mail] = await db
      .select()
      .from(outbox)
      .where(lte(outbox.dueAt, time))
      .orderBy(asc(outbox.dueAt), asc(outbox.id))
      .limit(1)
      .for('update', { skipLocked: true })
    if (!mail) return false
    // A link or a code is its recipient's alone as soon as nobody has to send it any more.
    const settle = (change: { dueAt: Date | null; sentAt?: Date; tries?: number }) =>
      db
        .update(outbox)
        .set({ ...change, ...(!change.dueAt && { text: '' }) })
        .where(eq(outbox.id, mail.id))
    if (time.getTime() - mail.createdAt.getTime() > tooLate) {
      await settle({ dueAt: null })
      return true
    }
    try {
      await post({ to: mail.recipient, subject: mail.subject, text: mail.text })
      await settle({ dueAt: null, sentAt: time })
    } catch (error) {
      logError(error, { job: 'mail' })
      const tries = mail.tries + 1
      const next = tries < triesAtMost ? new Date(time.getTime() + 2 ** tries * minute) : null
      await settle({ tries, dueAt: next })
    }
    return true
  })
