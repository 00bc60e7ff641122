import { adminAccessApi } from '#domain/admin/api.ts'
import { serve } from '../core/http/serve.ts'

/** Super-administrators are the only operators as yet, and need no single permissions. */
export const adminRoutes = serve(adminAccessApi, {
  own: () => ({ is_super_admin: true, permissions: [] }),
})
