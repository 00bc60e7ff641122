/*
 * Lets people replace a password by a mailed link or, while signed in, by giving the present one.
 * Asking for a link stores the hash of a new token and mails the token itself; the reset finds the
 * row again through the same hash. Password hashing runs between transactions, so the transaction
 * that writes repeats its condition and refuses if the row has changed meanwhile. The check of
 * one's own password is shared with other routes that ask for it.
 */
import { setTimeout } from 'node:timers/promises'
import { and, eq, gt, ne } from 'drizzle-orm'
import { passwordsApi } from '#domain/account/api.ts'
import { sessionEnded } from '../core/access/access.ts'
import { clearAttempts, countAttempt } from '../core/access/attempts.ts'
import { hashPassword, isPassword } from '../core/access/passwords.ts'
import { sessions } from '../core/access/tables.ts'
import { apart, serve, type Transact } from '../core/http/serve.ts'
import { countMailFrom, countMailTo, sendMail } from '../core/news/mail.ts'
import { refuse } from '../core/refusal.ts'
import { hashOf, newSecret } from '../core/secrets.ts'
import { publicAddress } from '../core/settings.ts'
import { users } from '../core/tables.ts'
import { knownBrowser } from './known-browser.ts'
import { checkMailCode, spendMailCode } from './mail-codes.ts'
import { recordOwnAct } from './own-act.ts'
import { setPassword, signOut } from './sign-in.ts'
import { passwordResets } from './tables.ts'
import { ownPasswordCode } from './typed-password.ts'

/**
 * The mail text promises one hour in both languages, so a change here has to change both
 * sentences.
 */
const hour = 3_600_000
const guesses = { most: 10, minutes: 15 }
/** Longer than writing a mail takes: the time mustn't tell whether there was one to write. */
const answerTime = 150

/**
 * A reset that also needs a code doesn't count here, so it never holds back a mailed link. A row
 * that expires exactly now is already dead.
 */
const isLiveFor = (userId: string, now: Date) =>
  and(eq(passwordResets.userId, userId), eq(passwordResets.needsCode, false), gt(passwordResets.expiresAt, now))

const wrongPassword = () => refuse(400, 'WRONG_PASSWORD', '当前密码不正确')

/** For whoever is signed in, who may guess their own password so often only. Gives the hash that it was checked by. */
export async function checkOwnPassword(
  transact: Transact,
  userId: string,
  password: string,
  now: Date,
): Promise<string | null> {
  // Counting commits in its own transaction before the password is compared. In one transaction
  // with the check, the throw for a wrong password would roll the count back.
  const subject = `password:${userId}`
  await transact((db) => countAttempt(db, subject, guesses, now))
  const [user] = await transact((db) => db.select().from(users).where(eq(users.id, userId)))
  if (!user) throw sessionEnded()
  if (!(await isPassword(password, user.passwordHash))) throw wrongPassword()
  // A right password wipes the count, so nine slips followed by a success leave the full ten
  // guesses.
  await transact((db) => clearAttempts(db, subject))
  return user.passwordHash
}

export const passwordRoutes = serve(passwordsApi, {
  /** Neither answer nor time tells whether the address has an account. */
  forgot: apart(async ({ body, now, origin, service, http, transact }) => {
    // The timer starts before the work and is awaited after it. Work of 40 ms is followed by 110
    // ms of waiting, not by another 150.
    const answerDue = setTimeout(answerTime)
    await transact(async (db) => {
      // Both counts come before the look at the users table, so an unknown address is counted just
      // like a known one.
      await countMailFrom(db, 'reset', origin.address, now)
      // However often strangers ask, the owner's own browser has its own count.
      const receiver = knownBrowser(http, service.settings, body.email) ?? body.email
      const isEnough = await countMailTo(db, 'reset', receiver, now)
      const [user] = await db.select().from(users).where(eq(users.email, body.email))
      // Returning instead of throwing lets the counts commit and leads to the same answer as a
      // mail that was sent.
      if (!user || user.bannedAt) return
      // Of the many that have been sent, one still works; the page says where to look.
      if (isEnough && (await db.$count(passwordResets, isLiveFor(user.id, now))) > 0) return
      const token = newSecret()
      const expiresAt = new Date(now.getTime() + hour)
      await db.insert(passwordResets).values({ tokenHash: hashOf(token), userId: user.id, expiresAt })
      const link = publicAddress(service.settings, `/reset-password?token=${token}`)
      // Owners of companies in the United States read no Chinese.
      const text = [
        `请在 1 小时内打开以下链接设置新密码。\nOpen this link within an hour to choose a new password.\n${link}`,
        '如果不是您本人操作，请忽略这封邮件，您的密码不会改变。',
        'If you did not ask for it, ignore this email; your password stays as it is.',
      ].join('\n\n')
      await sendMail(db, { to: user.email, subject: 'Zelmora 重置密码 / Reset your password', text }, now)
    })
    await answerDue
    return { success: true }
  }),

  reset: apart(async ({ body, now, origin, transact }) => {
    // The lookup and the later delete share this condition and the same `now`, so a link can't
    // expire between them while the new password is being hashed.
    const live = and(eq(passwordResets.tokenHash, hashOf(body.token)), gt(passwordResets.expiresAt, now))
    // An unknown, an expired and a spent token all get this one answer.
    const refused = () => refuse(400, 'INVALID_RESET_TOKEN', '重置链接无效或已过期，请重新申请')
    const [asked] = await transact((db) =>
      db
        .select({ userId: users.id, email: users.email, needsCode: passwordResets.needsCode })
        .from(passwordResets)
        .innerJoin(users, eq(users.id, passwordResets.userId))
        .where(live),
    )
    if (!asked) throw refused()
    const purpose = ownPasswordCode(asked.userId)
    // For such a reset the link alone is not enough: a code for the account's own address must
    // match too. A missing code is checked as an empty one.
    if (asked.needsCode) {
      const given = { email: asked.email, code: body.code ?? '', from: asked.userId }
      await checkMailCode(transact, purpose, given, now)
    }
    const passwordHash = await hashPassword(body.password)
    await transact(async (db) => {
      // The delete claims the token. Of two requests with the same link, the second finds no row
      // left and is refused before it can set its password.
      const [spent] = await db.delete(passwordResets).where(live).returning()
      if (!spent) throw refused()
      await setPassword(db, spent.userId, passwordHash, now)
      await spendMailCode(db, purpose, asked.email)
      await recordOwnAct(db, spent.userId, 'reset_password', origin, now)
    })
    return { success: true }
  }),

  change: apart(async ({ body, now, origin, user, transact }) => {
    const checked = await checkOwnPassword(transact, user.id, body.current_password, now)
    const passwordHash = await hashPassword(body.new_password)
    await transact(async (db) => {
      // Of two who change it at once, the second no longer knows the present one.
      const stillPresent = and(eq(users.id, user.id), eq(users.passwordHash, checked ?? ''))
      const changed = await db.update(users).set({ passwordHash, isPasswordTyped: false }).where(stillPresent)
      // The throw undoes the whole transaction, so no session ends and no act is recorded for a
      // change that did not happen.
      if (changed.rowCount !== 1) throw wrongPassword()
      // Links mailed earlier go too; otherwise one could still replace the password just chosen.
      await db.delete(passwordResets).where(eq(passwordResets.userId, user.id))
      // The condition spares the session that asks, so this device stays signed in.
      await signOut(db, user.id, now, ne(sessions.id, user.sessionId))
      await recordOwnAct(db, user.id, 'change_password', origin, now)
    })
    return { success: true }
  }),
})
