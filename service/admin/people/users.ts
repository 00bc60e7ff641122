import { eq } from 'drizzle-orm'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { platformUsersApi } from '#domain/admin/people/users.ts'
import { eraseAccount, setPassword, signOut } from '../../account/index.ts'
import { hashPassword } from '../../core/access/passwords.ts'
import { logAct, recordAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { sendMail } from '../../core/news/mail.ts'
import { existingId, refuse } from '../../core/refusal.ts'
import { publicAddress, type Settings } from '../../core/settings.ts'
import { users } from '../../core/tables.ts'
import { findUsers } from './find-users.ts'
import { lockSubject, type Person } from './rank.ts'
import { setSuperAdmin } from './super-admins.ts'

/** Whoever didn't ask for it must learn that somebody else knows the password now. */
async function tellOfNewPassword(db: Db, { id, email }: Person, settings: Settings, now: Date): Promise<void> {
  const event = { action: 'password_set_by_support', entityType: 'user', entityId: id } as const
  await recordAct(db, { userId: id, workspaceId: undefined, address: '', requestId: '', source: 'job' }, event, now)
  const text = [
    '平台客服已为您的账号设置一次性密码，所有设备均已退出登录。用它登录时，我们会把验证码发到此邮箱，凭验证码即可设置您自己的密码。您也可以直接在以下页面设置：',
    'Our support has set a one-time password for your account and signed out all devices. When you sign in with it, we mail you a code with which you choose your own. You can also choose one here:',
    publicAddress(settings, '/forgot-password'),
    '请勿将验证码告诉任何人，包括客服。如果您没有提出过这一请求，请立即自行设置密码并联系客服。',
    'Tell nobody the code, not even our support. If you did not ask for this, choose a new password at once and contact support.',
  ].join('\n\n')
  await sendMail(db, { to: email, subject: 'Zelmora 密码已由客服重置 / Your password was reset by support', text }, now)
}

export const platformUserRoutes = serve(platformUsersApi, {
  list: ({ db, query, now }) => findUsers(db, query, now),

  ban: async (call) => {
    const { db, now } = call
    const { id, bannedAt } = await lockSubject(db, call, '封禁')
    if (!bannedAt) await db.update(users).set({ bannedAt: now }).where(eq(users.id, id))
    await signOut(db, id, now)
    return { id }
  },

  unban: async (call) => {
    const { id } = await lockSubject(call.db, call, '解封')
    await call.db.update(users).set({ bannedAt: null }).where(eq(users.id, id))
    return { id }
  },

  setSuperAdmin: async ({ db, params, body, user }) => {
    const id = existingId(params.id, '用户')
    await setSuperAdmin(db, user.id, id, body.is_super_admin)
    return { id }
  },

  resetPassword: apart(async (call) => {
    const { body, now, service, transact } = call
    const lock = async (db: Db) => {
      const person = await lockSubject(db, call, '重置', '请在“安全设置”中修改密码')
      if (!isMessagingAppAccount(person.email)) return person
      throw refuse(409, 'NO_MAILBOX', '该用户未绑定邮箱，收不到设置密码所需的验证码，请让其通过微信登录')
    }
    await transact(lock)
    const passwordHash = await hashPassword(body.new_password)
    return transact(async (db) => {
      const person = await lock(db)
      await setPassword(db, person.id, passwordHash, now, { isPasswordTyped: true })
      await logAct(db, { action: 'set_password', entityType: 'user', entityId: person.id })
      await tellOfNewPassword(db, person, service.settings, now)
      return { id: person.id }
    })
  }),

  /** In the person's own name: only so the companies in which they are a member are to be seen. */
  erase: apart((call) => {
    const { params, user, now, origin, service } = call
    const userId = existingId(params.id, '用户')
    return service.database.transact({ userId, now }, async (db) => {
      const person = await lockSubject(db, call, '注销')
      if (person.isSuperAdmin)
        throw refuse(409, 'IS_SUPER_ADMIN', '该用户是超级管理员，请先移除其超级管理员权限，再注销')
      const status = await eraseAccount(db, userId, now)
      const { address, requestId } = origin
      const act = { action: 'erase_account', entityType: 'user', entityId: userId } as const
      await recordAct(db, { userId: user.id, workspaceId: undefined, address, requestId }, act, now)
      return { erasure_status: status }
    })
  }),
})
