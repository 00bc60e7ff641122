import { adminAccessApi } from '#domain/admin/api.ts'
import { serve } from '../core/http/serve.ts'

export const adminRoutes = serve(adminAccessApi, {
  own: ({ operator }) => ({ is_super_admin: operator.isSuper, permissions: [...operator.codes] }),
})
