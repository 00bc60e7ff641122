/*
 * Turns news into mail as each person's stored settings say. Immediate news goes straight to the
 * outbox; other news waits as digest rows with a due time, until a later run deletes the due rows
 * and writes one mail per person from them. Both steps use the db they are given, so rows and
 * mails stand or fall with the caller's transaction.
 */
import { and, eq, lte, sql } from 'drizzle-orm'
import {
  type MailedEvent,
  mailDueAt,
  NOTIFICATION_SETTINGS_TYPE,
  normalizeNotificationSettings,
} from '#domain/account/notifications.ts'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import type { Db } from '../database/database.ts'
import { newId } from '../ids.ts'
import { userSettings, users } from '../tables.ts'
import { type MailSubject, sendMail } from './mail.ts'
import { mailDigests } from './tables.ts'

export interface News {
  userId: string
  event: keyof typeof subjects
  title: string
  text: string
}

/**
 * The keys are also the events that `News` accepts. A title never becomes a subject, it goes into
 * the text.
 */
const subjects = {
  journal_entry_created: 'Zelmora：有新的记账凭证',
  journal_entry_approved: 'Zelmora：您的凭证有审核结果',
  period_closed: 'Zelmora：会计期间已结账',
} as const satisfies Partial<Record<MailedEvent, MailSubject>>

/** Mails news to a person as they wish: not at all, at once, or together with other news. */
export async function mailNews(db: Db, { userId, event, title, text }: News, now: Date): Promise<void> {
  // The left join keeps people who have stored no settings; null then goes to the normalizer.
  const [person] = await db
    .select({ email: users.email, stored: userSettings.settings })
    .from(users)
    .leftJoin(userSettings, and(eq(userSettings.userId, users.id), eq(userSettings.type, NOTIFICATION_SETTINGS_TYPE)))
    .where(eq(users.id, userId))
  const wishes = normalizeNotificationSettings(person?.stored)
  if (!person || isMessagingAppAccount(person.email) || !wishes.email[event]) return
  if (wishes.frequency === 'immediate') {
    await sendMail(db, { to: person.email, subject: subjects[event], text: `${title}\n\n${text}`.trim() }, now)
  } else {
    const dueAt = mailDueAt(wishes.frequency, now)
    await db
      .insert(mailDigests)
      .values({ id: newId(now.getTime()), userId, subject: title, text, dueAt, createdAt: now })
  }
}

/** Puts each person's due news into one mail. The rows go as the mail is written, so it is written once. */
export async function mailDigestsDue(db: Db, now: Date): Promise<void> {
  // Of two runs at once, the second waits for the first one's row locks and then finds the rows
  // gone. Titles "one" and "two" become "one", its text, an empty line, "two" and its text.
  const { rows } = await db.execute<{ email: string; count: number; text: string }>(sql`
    with due as (delete from ${mailDigests} where ${lte(mailDigests.dueAt, now)} returning *)
    select u.email, count(*)::int as count,
      string_agg(due.subject || E'\\n' || due.text, E'\\n\\n' order by due.id) as text
    from due join ${users} u on u.id = due.user_id group by u.id, u.email`)
  for (const { email, count, text } of rows) {
    await sendMail(db, { to: email, subject: `Zelmora：您有 ${count} 条通知`, text }, now)
  }
}
