import { RequireAuth } from '#client/core/workspace/require-auth.tsx'

/** Visitors who only sign in don't need the guard and what it shows. */
export default RequireAuth
