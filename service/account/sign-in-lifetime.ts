/*
 * Reads and changes how long a user's sign-ins last: choosing stores a number of days on the
 * user's own row, inheriting stores null there, and both answer with the lifetime read back
 * afterwards.
 */
import { eq } from 'drizzle-orm'
import { signInLifetimeApi } from '#domain/account/api.ts'
import { signInLifetime as lifetimeOf } from '../core/access/sessions.ts'
import { serve } from '../core/http/serve.ts'
import { users } from '../core/tables.ts'

export const lifetimeRoutes = serve(signInLifetimeApi, {
  read: ({ db, user }) => lifetimeOf(db, user.id),
  choose: async ({ db, user, body }) => {
    await db.update(users).set({ signInDays: body.days }).where(eq(users.id, user.id))
    return lifetimeOf(db, user.id)
  },
  inherit: async ({ db, user }) => {
    await db.update(users).set({ signInDays: null }).where(eq(users.id, user.id))
    return lifetimeOf(db, user.id)
  },
})
