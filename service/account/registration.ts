/*
 * Opens accounts in two steps: `sendCode` mails a code to the address, and `register` takes it
 * back with a name and a password and inserts the user. Both begin by asking whether registration
 * is open. `register` runs in several short transactions, so none is held open while the password
 * is hashed.
 */
import { registrationApi } from '#domain/account/api.ts'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { hashPassword } from '../core/access/passwords.ts'
import { readSystemSettings } from '../core/access/system-settings.ts'
import { clashesWith, type Db } from '../core/database/database.ts'
import { apart, serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { mailboxFor } from '../core/news/mailbox.ts'
import { refuse } from '../core/refusal.ts'
import { users } from '../core/tables.ts'
import { checkMailCode, sendMailCode, spendMailCode } from './mail-codes.ts'

async function checkRegistrationOpen(db: Db, isOpen: boolean): Promise<void> {
  // Either switch closes registration. The stored one does so only when it is exactly `false`;
  // unset, it leaves the decision to the server's setting.
  const { registration_enabled: isEnabled } = await readSystemSettings(db, 'registration_enabled')
  if (!isOpen || isEnabled === false) throw refuse(403, 'REGISTRATION_CLOSED', '当前未开放注册，请联系管理员')
}

export const registrationRoutes = serve(registrationApi, {
  /** Says nothing about whether the address has an account; its owner learns it from the mail. */
  sendCode: async ({ body, db, now, origin, service, http }) => {
    await checkRegistrationOpen(db, service.settings.REGISTRATION_OPEN)
    const mail = { from: origin.address, to: body.email, subject: 'Zelmora 注册验证码 / Verification code' } as const
    await sendMailCode(db, 'register', mail, now)
    return { success: true, mailbox: mailboxFor(http, service) }
  },

  register: apart(async ({ body, now, origin, service, transact }) => {
    await transact((db) => checkRegistrationOpen(db, service.settings.REGISTRATION_OPEN))
    await checkMailCode(transact, 'register', { ...body, from: origin.address }, now)
    const passwordHash = await hashPassword(body.password)
    await transact(async (db) => {
      const user = {
        id: newId(),
        email: body.email,
        name: body.name,
        passwordHash,
        termsVersion: CURRENT_TERMS_VERSION,
      }
      // Insert and spending share a transaction: if the insert fails, the code is not spent.
      await db.insert(users).values(user)
      await spendMailCode(db, 'register', body.email)
    }).catch((error) => {
      // Nothing above looks for an existing account; the constraint on the address decides, even
      // between two simultaneous requests. Other errors pass through unchanged.
      throw clashesWith(error, 'users_email') ? refuse(409, 'EMAIL_TAKEN', '该邮箱已注册，请直接登录') : error
    })
    return { success: true }
  }),
})
