/*
 * Checks the second step between password and session, and lets a signed-in person set it up, look
 * at it and switch it off. `verify` serves people without a session: the `mfa_token` from the
 * sign-in leads to the user, and a right code ends in `enter`. Both `verify` and `disable` count
 * the attempt in a transaction of its own before they look at the code, so a refusal leaves the
 * count standing.
 */
import { secondFactorApi } from '#domain/account/api.ts'
import { sessionEnded } from '../core/access/access.ts'
import { clearAttempts, countAttempt } from '../core/access/attempts.ts'
import { apart, serve } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import { recordOwnAct } from './own-act.ts'
import {
  backupCodesLeft,
  beginEnrolment,
  closeChallenge,
  endProtection,
  finishEnrolment,
  isProtected,
  spendSecondFactor,
  tryChallenge,
  wrongCode,
} from './second-factor.ts'
import { enter, lockUser } from './sign-in.ts'

/**
 * `verify` and `disable` count under the same key, so wrong codes at either add up towards these
 * ten.
 */
const tries = { most: 10, minutes: 15 }

export const secondFactorRoutes = serve(secondFactorApi, {
  verify: apart(async ({ body, now, origin, service, http, transact }) => {
    const userId = await transact((db) => tryChallenge(db, body.mfa_token, now))
    const subject = `mfa:${userId}`
    await transact((db) => countAttempt(db, subject, tries, now))
    return transact(async (db) => {
      // The lock makes simultaneous requests for one person take turns, so a code cannot open two
      // sessions.
      const user = await lockUser(db, userId)
      if (!user) throw sessionEnded()
      const { isRight, replacement } = await spendSecondFactor(db, userId, body.code, now)
      // The sign-in page knows this very message.
      if (!isRight) throw refuse(400, 'INVALID_CODE', 'Invalid code')
      await clearAttempts(db, subject)
      await closeChallenge(db, body.mfa_token)
      const signedIn = await enter(db, user, { http, origin, service, now })
      // Set when a recovery code was spent: the new code that takes its place, told only in this
      // answer.
      return replacement ? { ...signedIn, replacement_backup_code: replacement } : signedIn
    })
  }),

  status: async ({ db, user }) => ({ mfa_enabled: await isProtected(db, user.id) }),
  remaining: async ({ db, user }) => ({ remaining: await backupCodesLeft(db, user.id) }),
  setup: ({ db, user }) => beginEnrolment(db, user.id, user.email),
  verifySetup: async ({ db, user, body, now, record }) => {
    record({ action: 'enable_mfa', entityType: 'user', entityId: user.id })
    return { backup_codes: await finishEnrolment(db, user.id, body.code, now) }
  },
  disable: apart(async ({ user, body, now, origin, transact }) => {
    const subject = `mfa:${user.id}`
    await transact((db) => countAttempt(db, subject, tries, now))
    await transact(async (db) => {
      const { isRight } = await spendSecondFactor(db, user.id, body.code, now)
      if (!isRight) throw wrongCode()
      // Clearing the count, ending the protection and the log entry are committed together with
      // the spent code.
      await clearAttempts(db, subject)
      await endProtection(db, user.id)
      await recordOwnAct(db, user.id, 'disable_mfa', origin, now)
    })
    return { success: true }
  }),
})
