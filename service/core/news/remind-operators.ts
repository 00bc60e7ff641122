import { and, eq, exists, isNull, or, sql } from 'drizzle-orm'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import { consoleRoleHolders, consoleRoles } from '../access/tables.ts'
import type { Db } from '../database/database.ts'
import { users } from '../tables.ts'
import { type MailSubject, sendMail } from './mail.ts'
import { operatorReminders } from './tables.ts'

interface OperatorReminder {
  /** What it is about, by which a repeated job knows it again. */
  about: string
  text: string
}

/** Whoever may do in the console what a code allows, or what only super-administrators may. */
export const operatorsWith = (db: Db, code: ConsoleCode | 'super') =>
  db
    .select({ id: users.id, email: users.email })
    .from(users)
    .where(
      and(
        isNull(users.bannedAt),
        isNull(users.erasedAt),
        or(
          eq(users.isSuperAdmin, true),
          exists(
            db
              .select({ held: sql`1` })
              .from(consoleRoleHolders)
              .innerJoin(consoleRoles, eq(consoleRoles.id, consoleRoleHolders.roleId))
              .where(and(eq(consoleRoleHolders.userId, users.id), sql`${code} = any(${consoleRoles.permissions})`)),
          ),
        ),
      ),
    )

/** One mail to everybody who holds a code of the console, with what he hasn't been told yet. */
export async function remindOperators(
  db: Db,
  code: ConsoleCode,
  { subject, reminders, advice }: { subject: MailSubject; reminders: readonly OperatorReminder[]; advice: string },
  now: Date,
): Promise<void> {
  if (reminders.length === 0) return
  for (const { id: userId, email } of await operatorsWith(db, code)) {
    const news = await db
      .insert(operatorReminders)
      .values(reminders.map(({ about }) => ({ userId, about, createdAt: now })))
      .onConflictDoNothing()
      .returning({ about: operatorReminders.about })
    const lines = reminders.filter(({ about }) => news.some((one) => one.about === about)).map(({ text }) => text)
    if (lines.length > 0) await sendMail(db, { to: email, subject, text: `${lines.join('\n')}\n\n${advice}` }, now)
  }
}
