/*
 * Writes a mail as a row of the outbox, due from the moment it is written; nothing here sends it.
 */
import type { Db } from './database.ts'
import { newId } from './ids.ts'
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
