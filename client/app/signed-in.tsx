import { RequireAuth } from '#client/core/auth/require-auth.tsx'

/** Visitors who only sign in don't need the guard and what it shows. */
export default RequireAuth
