import { eq } from 'drizzle-orm'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import { preferences, profile, registration, session } from '#domain/account/api.ts'
import { CURRENT_TERMS_VERSION } from '#domain/account/rules.ts'
import { UserPreferences } from '#domain/preferences.ts'
import { sessionEnded } from '../core/access.ts'
import { clearAttempts, countAttempt, forgiveAttempt } from '../core/attempts.ts'
import { clashesWith } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { sendMail } from '../core/mail.ts'
import { hashPassword, isPassword } from '../core/passwords.ts'
import { refuse } from '../core/refusal.ts'
import { apart, serve } from '../core/serve.ts'
import { accessByCookie, endSessionOf, openSession, renewSession } from '../core/sessions.ts'
import { users } from '../core/tables.ts'
import { isMailCode, newMailCode, spendMailCode } from './mail-codes.ts'
import { readPreferences, savePreferences } from './preferences.ts'

const sessionCookie = 'zelm_session'
const cookieRules = { httpOnly: true, secure: true, sameSite: 'Lax', path: '/api/auth' } as const

const perAccount = { most: 20, minutes: 15 }
const perAddress = { most: 200, minutes: 15 }

export const sessionRoutes = serve(session, {
  login: apart(async ({ body, now, origin, service, http, transact }) => {
    const [account, address] = [`login:${body.email}`, `login-from:${origin.address}`]
    await transact((db) => countAttempt(db, address, perAddress, now))
    await transact((db) => countAttempt(db, account, perAccount, now))
    const [user] = await transact((db) => db.select().from(users).where(eq(users.email, body.email)))
    if (!(await isPassword(body.password, user?.passwordHash)) || !user) {
      throw refuse(400, 'INVALID_CREDENTIALS', 'Invalid credentials')
    }
    if (user.bannedAt) throw refuse(403, 'ACCOUNT_BANNED', '该账户已被停用，请联系客服')
    const opened = await transact(async (db) => {
      await clearAttempts(db, account)
      await forgiveAttempt(db, address)
      return openSession(db, user.id, origin, service.settings, now)
    })
    setCookie(http, sessionCookie, opened.cookie, { ...cookieRules, expires: opened.expiresAt })
    const { accessToken, refreshToken } = opened
    return { accessToken, refreshToken, termsAcceptedVersion: user.termsVersion }
  }),

  refresh: apart(async ({ body, now, service, transact }) => {
    const renewed = await transact((db) => renewSession(db, body.token, service.settings, now))
    if (!renewed) throw sessionEnded()
    return renewed
  }),

  shared: async ({ db, now, service, http }) => ({
    accessToken: await accessByCookie(db, getCookie(http, sessionCookie), service.settings, now),
  }),

  logout: async ({ body, db, now, http }) => {
    await endSessionOf(db, { token: body?.token, cookie: getCookie(http, sessionCookie) }, now)
    deleteCookie(http, sessionCookie, cookieRules)
    return { success: true }
  },
})

export const registrationRoutes = serve(registration, {
  /** Says nothing about whether the address has an account; its owner learns it from the mail. */
  sendCode: async ({ body, db, now, service }) => {
    if (!service.settings.REGISTRATION_OPEN) throw refuse(403, 'REGISTRATION_CLOSED', '当前未开放注册，请联系管理员')
    const code = await newMailCode(db, 'register', body.email, now)
    const text = `您的验证码是 ${code}，10 分钟内有效。如果不是您本人操作，请忽略这封邮件。`
    await sendMail(db, { to: body.email, subject: 'Zelmora 注册验证码', text }, now)
    return { success: true }
  },

  register: apart(async ({ body, now, service, transact }) => {
    if (!service.settings.REGISTRATION_OPEN) throw refuse(403, 'REGISTRATION_CLOSED', '当前未开放注册，请联系管理员')
    if (!(await transact((db) => isMailCode(db, 'register', body.email, body.code, now)))) {
      throw refuse(400, 'INVALID_CODE', '验证码错误或已过期，请重新获取')
    }
    const passwordHash = await hashPassword(body.password)
    await transact(async (db) => {
      const user = {
        id: newId(),
        email: body.email,
        name: body.name,
        passwordHash,
        termsVersion: CURRENT_TERMS_VERSION,
      }
      await db.insert(users).values(user)
      await spendMailCode(db, 'register', body.email)
    }).catch((error) => {
      throw clashesWith(error, 'users_email') ? refuse(409, 'EMAIL_TAKEN', '该邮箱已注册，请直接登录') : error
    })
    return { success: true }
  }),
})

export const profileRoutes = serve(profile, {
  own: async ({ db, user }) => {
    const [row] = await db.select().from(users).where(eq(users.id, user.id))
    if (!row) throw sessionEnded()
    return {
      id: row.id,
      email: row.email,
      name: row.name,
      avatar_url: row.avatarUrl,
      is_super_admin: row.isSuperAdmin,
      zuzezu_user_id: null,
      terms_accepted_version: row.termsVersion,
    }
  },
  acceptTerms: async ({ db, user }) => {
    await db.update(users).set({ termsVersion: CURRENT_TERMS_VERSION }).where(eq(users.id, user.id))
    return { terms_accepted_version: CURRENT_TERMS_VERSION }
  },
})

export const preferenceRoutes = serve(preferences, {
  read: async ({ db, user }) => ({ preferences: await readPreferences(db, user.id) }),
  save: async ({ db, user, body, now }) => {
    const changed = UserPreferences.safeParse(body.preferences)
    if (!changed.success) throw refuse(400, 'INVALID_PREFERENCES', '无法识别这项个人设置，请刷新页面后重试')
    return { preferences: await savePreferences(db, user.id, changed.data, now) }
  },
})
