/*
 * Serves what signed-in people do with their own account, from reading the profile to closing it.
 * Reading and changing select the same columns, so both answer with the same shape. Handlers that
 * count attempts or do slow work open several short transactions: what is counted first stays
 * counted if a later step fails.
 */
import { eq, getTableColumns, sql } from 'drizzle-orm'
import type { Context } from 'hono'
import { type Profile, profileApi } from '#domain/account/api.ts'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { LARGEST_FILE } from '#domain/files.ts'
import { sessionEnded } from '../core/access/access.ts'
import { countAttempt } from '../core/access/attempts.ts'
import { clashesWith } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { apart, serve } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import { apiOrigin, type Settings } from '../core/settings.ts'
import { users } from '../core/tables.ts'
import { drawAvatar, readAvatar, removeAvatars, storeAvatar } from './avatars.ts'
import { exportData } from './data-export.ts'
import { eraseAccount } from './erasure.ts'
import { checkMailCode, sendMailCode, spendMailCode } from './mail-codes.ts'
import { recordOwnAct } from './own-act.ts'
import { checkOwnPassword } from './passwords.ts'
import { clearSessionCookie, renewSessionCookie } from './session-cookie.ts'

const exports = { most: 10, minutes: 60 }
/** Drawing one can take a second of a processor. */
const pictures = { most: 20, minutes: 15 }

/** Pictures are named by their path; the client asks for the whole address. */
const pictureAddress = (path: string, http: Context, settings: Settings): string =>
  apiOrigin(settings, http.req.url) + path

/**
 * Used for `select` and for `returning`. Both subqueries run within that one statement, and the
 * limit is null when no such setting is stored.
 */
const own = {
  ...getTableColumns(users),
  uploadLimit: sql<number | null>`(select value from system_settings where key = 'max_upload_size_bytes')`,
  isOperator: sql<boolean>`is_super_admin or exists (select from console_role_holders where user_id = users.id)`,
}
/**
 * Written by hand beside `own`, so a computed column added there has to be added here too.
 */
type Own = typeof users.$inferSelect & { isOperator: boolean; uploadLimit: number | null }

const profileFields = fields('id email name is_super_admin is_operator zuzezu_user_id')

/**
 * Without a stored limit the client is told the largest file size that the code knows.
 */
const toProfile = (row: Own, http: Context, settings: Settings): Profile => ({
  ...profileFields.toPayload(row),
  avatar_url: row.avatarUrl && pictureAddress(row.avatarUrl, http, settings),
  terms_accepted_version: row.termsVersion,
  max_upload_size_bytes: row.uploadLimit ?? LARGEST_FILE,
})

function checkUnbound(email: string): void {
  if (!isMessagingAppAccount(email)) throw refuse(409, 'EMAIL_BOUND', '账号已绑定邮箱，不能重复绑定')
}
const takenElsewhere = () => refuse(409, 'EMAIL_TAKEN', '该邮箱已被其他账号使用，请更换邮箱')

export const profileRoutes = serve(profileApi, {
  own: async ({ db, user, http, service }) => {
    const [row] = await db.select(own).from(users).where(eq(users.id, user.id))
    if (!row) throw sessionEnded()
    await renewSessionCookie(db, http, service.settings, user.sessionId)
    return toProfile(row, http, service.settings)
  },

  change: async ({ db, user, body, http, service, record }) => {
    const { name, avatar_url: picture } = body
    // Null and absent differ: null deletes the pictures and clears the column, while an absent
    // value is undefined, which drizzle leaves out of the update.
    if (picture === null) await removeAvatars(db, user.id)
    const [row] = await db.update(users).set({ name, avatarUrl: picture }).where(eq(users.id, user.id)).returning(own)
    if (!row) throw sessionEnded()
    record({ action: 'update', entityType: 'user', entityId: user.id })
    return toProfile(row, http, service.settings)
  },

  uploadAvatar: apart(async ({ body, user, now, http, service, transact }) => {
    // Counted and committed before the drawing, so an upload that turns out to be no picture uses
    // up an attempt as well.
    await transact((db) => countAttempt(db, `avatar:${user.id}`, pictures, now))
    // Drawn between the two transactions, so none stays open for that second of work.
    const images = await drawAvatar(body.get('avatar'))
    return transact(async (db) => {
      const avatarUrl = await storeAvatar(db, user.id, images, now)
      await db.update(users).set({ avatarUrl }).where(eq(users.id, user.id))
      return { avatar_url: pictureAddress(avatarUrl, http, service.settings) }
    })
  }),
  avatar: ({ db, params }) => readAvatar(db, params.name),

  sendEmailCode: async ({ db, user, body, now }) => {
    checkUnbound(user.email)
    const mail = { from: user.id, to: body.email, subject: 'Zelmora 邮箱绑定验证码 / Verification code' } as const
    // The purpose contains the user's id, and the check below builds the same one, so a code is
    // tied to the account that asked for it.
    await sendMailCode(db, `bind:${user.id}`, mail, now)
    return { success: true }
  },
  verifyEmailCode: apart(async ({ user, body, now, origin, transact }) => {
    checkUnbound(user.email)
    const purpose = `bind:${user.id}` as const
    await checkMailCode(transact, purpose, { ...body, from: user.id }, now)
    await transact(async (db) => {
      // Nothing looks beforehand whether the address is free. The unique index decides, which also
      // settles two accounts that bind the same address at once.
      await db.update(users).set({ email: body.email }).where(eq(users.id, user.id))
      await spendMailCode(db, purpose, body.email)
      await recordOwnAct(db, user.id, 'bind_email', origin, now)
    }).catch((error) => {
      // Caught outside the transaction, when the address, the code and the record have already
      // been rolled back together. Other errors pass through unchanged.
      throw clashesWith(error, 'users_email') ? takenElsewhere() : error
    })
    return { success: true }
  }),

  dataExport: apart(async ({ user, now, origin, service, transact }) => {
    // Commits before the export begins, so an export broken off halfway still counts towards the
    // ten an hour.
    await transact((db) => countAttempt(db, `export:${user.id}`, exports, now))
    return exportData({ service, user, address: origin.address, requestId: origin.requestId, now })
  }),

  erase: apart(async ({ user, body, now, origin, http, service, transact }) => {
    const [row] = await transact((db) => db.select().from(users).where(eq(users.id, user.id)))
    // Only accounts with a password are asked for it. Wrong ones count towards the same limit as
    // in changing the password, and a missing one is checked as empty.
    if (row?.passwordHash) await checkOwnPassword(transact, user.id, body.password ?? '', now)
    const status = await transact(async (db) => {
      // Closing and its record commit together or not at all.
      const erased = await eraseAccount(db, user.id, now)
      await recordOwnAct(db, user.id, 'erase_account', origin, now)
      return erased
    })
    // Comes after the commit: if closing is refused, as for the owner of a company, the browser
    // keeps its session.
    clearSessionCookie(http, service.settings)
    return { status }
  }),

  acceptTerms: async ({ db, user }) => {
    // The version comes from the server, so a client can't accept any but the current terms.
    await db.update(users).set({ termsVersion: CURRENT_TERMS_VERSION }).where(eq(users.id, user.id))
    return { terms_accepted_version: CURRENT_TERMS_VERSION }
  },
})
