import { countAttempt, networkOf } from '../access/attempts.ts'
import type { Db } from '../database/database.ts'
import { newId } from '../ids.ts'
import { outbox } from './tables.ts'

export interface Mail {
  to: string
  subject: string
  text: string
}

/** Leaves only when the caller's transaction commits. */
export const sendMail = (db: Db, mail: Mail, now: Date) =>
  db.insert(outbox).values({
    id: newId(now.getTime()),
    recipient: mail.to,
    subject: mail.subject,
    text: mail.text,
    createdAt: now,
    dueAt: now,
  })

const mailsFrom = { most: 100, minutes: 60 }
const mailsTo = { most: 10, minutes: 60 }

/** For mails to an address that somebody typed: nobody may flood a mailbox from here, nor many of them. */
export async function countMail(db: Db, { from, to }: { from: string; to: string }, now: Date): Promise<void> {
  await countAttempt(db, `mail-from:${networkOf(from)}`, mailsFrom, now)
  await countAttempt(db, `mail-to:${to}`, mailsTo, now)
}
