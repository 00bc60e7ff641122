/*
 * Serves the account's HTTP API: signing in and out, registration, the person's own profile, and
 * preferences. Plain handlers work on one `db`, while those wrapped in `apart` get `transact` and
 * set their own transaction borders. That lets a counted attempt stay counted when a later step
 * refuses, and keeps password hashing and picture drawing out of open transactions. The session
 * cookie links the groups: `own` renews it, `logout` and `erase` clear it.
 */
import { eq } from 'drizzle-orm'
import type { Context } from 'hono'
import { type Profile, preferences, profile, registration, session } from '#domain/account/api.ts'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { UserPreferences } from '#domain/preferences.ts'
import { sessionEnded } from '../core/access.ts'
import { clearAttempts, countAttempt, forgiveAttempt } from '../core/attempts.ts'
import { recordAct } from '../core/audit.ts'
import { clashesWith, type Db } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { sendMail } from '../core/mail.ts'
import { hashPassword, isPassword } from '../core/passwords.ts'
import { refuse } from '../core/refusal.ts'
import { apart, serve } from '../core/serve.ts'
import { accessByCookie, endSessionOf, renewSession } from '../core/sessions.ts'
import { apiOrigin, type Settings } from '../core/settings.ts'
import { readSystemSettings } from '../core/system-settings.ts'
import { users } from '../core/tables.ts'
import { drawAvatar, readAvatar, removeAvatars, storeAvatar } from './avatars.ts'
import { exportData } from './data-export.ts'
import { eraseAccount } from './erasure.ts'
import { countMail, isMailCode, newMailCode, spendMailCode } from './mail-codes.ts'
import { readPreferences, savePreferences } from './preferences.ts'
import { checkOwnPassword } from './security-routes.ts'
import {
  clearSessionCookie,
  enterOrChallenge,
  lockUser,
  renewSessionCookie,
  sessionCookie,
  signInAttempts,
} from './sign-in.ts'

const perVisitor = { most: 20, minutes: 15 }
/** Far more than one visitor has, or a stranger could lock the owner out. */
const perAccount = { most: 200, minutes: 15 }
/**
 * Counted under the network address alone, whatever account is tried, so trying one password on
 * many accounts meets a limit too.
 */
const perAddress = { most: 200, minutes: 15 }
const exports = { most: 10, minutes: 60 }

export const sessionRoutes = serve(session, {
  login: apart(async ({ body, now, origin, service, http, transact }) => {
    const { visitor, account } = signInAttempts(body.email, origin.address)
    const address = `login-from:${origin.address}`
    // One answer for an unknown address, a wrong password and a password changed meanwhile, so it
    // does not tell which accounts exist.
    const refused = () => refuse(400, 'INVALID_CREDENTIALS', 'Invalid credentials')
    const [user] = await transact(async (db) => {
      // All three are committed before the password is looked at; thrown inside this transaction,
      // the refusal would take the counts back.
      await countAttempt(db, visitor, perVisitor, now)
      await countAttempt(db, account, perAccount, now)
      await countAttempt(db, address, perAddress, now)
      return db.select().from(users).where(eq(users.email, body.email))
    })
    // The password is checked before `!user` is asked, so an unknown address goes through the same
    // step to the same refusal.
    if (!(await isPassword(body.password, user?.passwordHash)) || !user) throw refused()
    return transact(async (db) => {
      const present = await lockUser(db, user.id)
      // The password was checked outside any transaction and may have been changed since. The
      // locked row must still hold the hash that was checked; if the row is gone, `undefined` does
      // not match either.
      if (present?.passwordHash !== user.passwordHash) throw refused()
      await clearAttempts(db, visitor)
      await clearAttempts(db, account)
      // Clearing this count like the two above would let someone with one account of their own
      // reset it between guesses at others.
      await forgiveAttempt(db, address)
      // An account with a second factor gets an `mfa_token` here instead of a session.
      return enterOrChallenge(db, present, { http, origin, service, now })
    })
  }),

  refresh: apart(async ({ body, now, service, transact }) => {
    // The refusal is thrown after this transaction has ended, so whatever `renewSession` wrote is
    // kept even when it renews nothing.
    const renewed = await transact((db) => renewSession(db, body.token, service.settings, now))
    if (!renewed) throw sessionEnded()
    return renewed
  }),

  shared: async ({ db, now, service, http }) => ({
    accessToken: await accessByCookie(db, sessionCookie(http), service.settings, now),
  }),

  logout: async ({ body, db, now, http, service }) => {
    // The body may be missing altogether; then the cookie alone names the session.
    await endSessionOf(db, { token: body?.token, cookie: sessionCookie(http) }, now)
    clearSessionCookie(http, service.settings)
    return { success: true }
  },
})

async function checkRegistrationOpen(db: Db, isOpen: boolean): Promise<void> {
  // Both switches must allow it. A stored setting that is unset does not close registration, only
  // `false` does.
  const { registration_enabled: isEnabled } = await readSystemSettings(db, 'registration_enabled')
  if (!isOpen || isEnabled === false) throw refuse(403, 'REGISTRATION_CLOSED', '当前未开放注册，请联系管理员')
}

/**
 * The ten minutes are merely stated here. The mail code functions decide how long a code holds, so
 * a change there has to reach this text.
 */
const mailText = (code: string) => `您的验证码是 ${code}，10 分钟内有效。如果不是您本人操作，请忽略这封邮件。`
const wrongMailCode = () => refuse(400, 'INVALID_CODE', '验证码错误或已过期，请重新获取')

export const registrationRoutes = serve(registration, {
  /** Says nothing about whether the address has an account; its owner learns it from the mail. */
  sendCode: async ({ body, db, now, origin, service }) => {
    await checkRegistrationOpen(db, service.settings.REGISTRATION_OPEN)
    await countMail(db, { from: origin.address, to: body.email }, now)
    const code = await newMailCode(db, 'register', body.email, now)
    await sendMail(db, { to: body.email, subject: 'Zelmora 注册验证码', text: mailText(code) }, now)
    return { success: true }
  },

  register: apart(async ({ body, now, service, transact }) => {
    await transact((db) => checkRegistrationOpen(db, service.settings.REGISTRATION_OPEN))
    // The result leaves the transaction before anything is thrown, so a guess that `isMailCode`
    // may have noted is not rolled back with the refusal.
    if (!(await transact((db) => isMailCode(db, 'register', body.email, body.code, now)))) throw wrongMailCode()
    const passwordHash = await hashPassword(body.password)
    await transact(async (db) => {
      const user = {
        id: newId(),
        email: body.email,
        name: body.name,
        passwordHash,
        termsVersion: CURRENT_TERMS_VERSION,
      }
      // If this fails, the spending below is undone with it and the code can be used again.
      await db.insert(users).values(user)
      await spendMailCode(db, 'register', body.email)
    }).catch((error) => {
      // The constraint is what finds a taken address; only that clash is worded as 409, and other
      // errors go on as they are.
      throw clashesWith(error, 'users_email') ? refuse(409, 'EMAIL_TAKEN', '该邮箱已注册，请直接登录') : error
    })
    return { success: true }
  }),
})

/** Pictures are named by their path; the client asks for the whole address. */
const pictureAddress = (path: string, http: Context, settings: Settings): string =>
  apiOrigin(settings, http.req.url) + path

/**
 * Picks the fields that a client may see, so the password hash stays behind. Only a stored picture
 * path gets the origin put before it; an empty value passes through as it is.
 */
const toProfile = (row: typeof users.$inferSelect, http: Context, settings: Settings): Profile => ({
  id: row.id,
  email: row.email,
  name: row.name,
  avatar_url: row.avatarUrl && pictureAddress(row.avatarUrl, http, settings),
  is_super_admin: row.isSuperAdmin,
  zuzezu_user_id: row.zuzezuUserId,
  terms_accepted_version: row.termsVersion,
})

/**
 * The address itself tells whether a mailbox is bound: as long as `isMessagingAppAccount`
 * recognises it, binding is open.
 */
function checkUnbound(email: string): void {
  if (!isMessagingAppAccount(email)) throw refuse(409, 'EMAIL_BOUND', '账号已绑定邮箱，不能重复绑定')
}
const takenElsewhere = () => refuse(409, 'EMAIL_TAKEN', '该邮箱已被其他账号使用，请更换邮箱')

export const profileRoutes = serve(profile, {
  own: async ({ db, user, http, service }) => {
    const [row] = await db.select().from(users).where(eq(users.id, user.id))
    // A session whose user row is gone counts as ended.
    if (!row) throw sessionEnded()
    await renewSessionCookie(db, http, service.settings, user.sessionId)
    return toProfile(row, http, service.settings)
  },

  change: async ({ db, user, body, http, service, record }) => {
    const { name, avatar_url: picture } = body
    // `null` asks for removal, so the stored pictures go as well. A field left out is `undefined`,
    // which drizzle skips in `set`, so a change of name alone keeps the picture.
    if (picture === null) await removeAvatars(db, user.id)
    const [row] = await db.update(users).set({ name, avatarUrl: picture }).where(eq(users.id, user.id)).returning()
    if (!row) throw sessionEnded()
    record({ action: 'update', entityType: 'user', entityId: user.id })
    return toProfile(row, http, service.settings)
  },

  uploadAvatar: apart(async ({ body, user, now, http, service, transact }) => {
    // Drawn before the transaction opens, so that no connection is held during the work and a bad
    // file is refused before anything is written.
    const images = await drawAvatar(body.get('avatar'))
    return transact(async (db) => {
      // Pictures and path are written together, so the row does not point to pictures that failed
      // to be stored.
      const avatarUrl = await storeAvatar(db, user.id, images, now)
      await db.update(users).set({ avatarUrl }).where(eq(users.id, user.id))
      return { avatar_url: pictureAddress(avatarUrl, http, service.settings) }
    })
  }),
  avatar: ({ db, params }) => readAvatar(db, params.name),

  sendEmailCode: async ({ db, user, body, now }) => {
    checkUnbound(user.email)
    // The sender is the signed-in user here, not the network address as in registration.
    await countMail(db, { from: user.id, to: body.email }, now)
    // The purpose contains the user's id, so a code mailed for this binding serves neither another
    // person nor a registration.
    const code = await newMailCode(db, `bind:${user.id}`, body.email, now)
    await sendMail(db, { to: body.email, subject: 'Zelmora 邮箱绑定验证码', text: mailText(code) }, now)
    return { success: true }
  },
  verifyEmailCode: apart(async ({ user, body, now, origin, transact }) => {
    checkUnbound(user.email)
    const purpose = `bind:${user.id}` as const
    if (!(await transact((db) => isMailCode(db, purpose, body.email, body.code, now)))) throw wrongMailCode()
    // New address, spent code and log entry stand or fall together.
    await transact(async (db) => {
      await db.update(users).set({ email: body.email }).where(eq(users.id, user.id))
      await spendMailCode(db, purpose, body.email)
      const act = { action: 'bind_email', entityType: 'user', entityId: user.id }
      await recordAct(db, { ...origin, userId: user.id, workspaceId: undefined }, act, now)
    }).catch((error) => {
      // Someone else may have taken the address while the mail was under way; the constraint
      // notices it only now.
      throw clashesWith(error, 'users_email') ? takenElsewhere() : error
    })
    return { success: true }
  }),

  dataExport: apart(async ({ user, now, origin, service, transact }) => {
    // Committed before the export starts, so a failed export also uses up one of the ten in an
    // hour.
    await transact((db) => countAttempt(db, `export:${user.id}`, exports, now))
    return exportData({ database: service.database, user, address: origin.address, now })
  }),

  erase: apart(async ({ user, body, now, origin, http, service, transact }) => {
    const [row] = await transact((db) => db.select().from(users).where(eq(users.id, user.id)))
    // An account without a password has none to confirm and goes straight on. For the others the
    // check runs in transactions apart from the erasure.
    if (row?.passwordHash) await checkOwnPassword(transact, user.id, body.password ?? '', now)
    const status = await transact(async (db) => {
      // Erasure and log entry share a transaction, so neither is kept without the other.
      const erased = await eraseAccount(db, user.id, now)
      const act = { action: 'erase_account', entityType: 'user', entityId: user.id }
      await recordAct(db, { ...origin, userId: user.id, workspaceId: undefined }, act, now)
      return erased
    })
    // Comes after the commit: if the erasure fails, the person keeps the cookie.
    clearSessionCookie(http, service.settings)
    return { status }
  }),

  acceptTerms: async ({ db, user }) => {
    await db.update(users).set({ termsVersion: CURRENT_TERMS_VERSION }).where(eq(users.id, user.id))
    return { terms_accepted_version: CURRENT_TERMS_VERSION }
  },
})

export const preferenceRoutes = serve(preferences, {
  read: async ({ db, user }) => ({ preferences: await readPreferences(db, user.id) }),
  save: async ({ db, user, body, now }) => {
    // The parsed data is saved, not the raw body. `safeParse` reports a mismatch instead of
    // throwing, which leaves room for the worded 400.
    const changed = UserPreferences.safeParse(body.preferences)
    if (!changed.success) throw refuse(400, 'INVALID_PREFERENCES', '无法识别这项个人设置，请刷新页面后重试')
    return { preferences: await savePreferences(db, user.id, changed.data, now) }
  },
})
