/*
 * Decides who gets to see the console. The service's answer about the operator's own permissions
 * is kept under one query key, from which both the outer guard and the check for single
 * permissions read. The guard for super-administrators goes by the profile of the signed-in user
 * instead.
 */
import { ShieldWarningIcon } from '@phosphor-icons/react/ShieldWarning'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { failureFrom } from '#client/core/errors/classify.ts'
import { call } from '#client/core/request/call.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { adminAccess } from '#domain/admin/api.ts'

export const useAdminPermissions = () =>
  useQuery({
    queryKey: ['admin-permissions'],
    // The signal lets the query break off a request that nobody waits for any longer.
    queryFn: ({ signal }) => call(adminAccess.own, { signal }),
  })

/**
 * Answers no to everything until the permissions have arrived. A super-administrator passes for
 * each code, even with an empty list.
 */
export function useHasAdminPermission(): (code: string) => boolean {
  const { data } = useAdminPermissions()
  return (code) => data !== undefined && (data.is_super_admin || data.permissions.includes(code))
}

const Refused = ({ children }: { children: ReactNode }) => (
  <main className="flex min-h-dvh flex-col items-center justify-center gap-3 bg-background p-6 text-center">
    <ShieldWarningIcon aria-hidden className="size-12 text-warning" />
    <h1 className="font-semibold text-xl">访问被拒绝</h1>
    <p className="text-muted-foreground">{children}</p>
  </main>
)

/** Lets the platform's operators in. What has been shown stays while the service is asked again. */
export function AdminGuard({ children }: { children: ReactNode }) {
  const { data, error, refetch } = useAdminPermissions()
  // Asked before `error`: when a later request fails, the query holds both the old data and the
  // error.
  if (data) return children
  if (!error) return <LoadingIndicator size="large" tone="primary" className="min-h-dvh" />
  // A failure without a status counts as 0 and so leads to the retry, as a 503 does. A 403 is a
  // refusal, which repeating would not change.
  const { status = 0 } = failureFrom(error)
  if (status >= 400 && status < 500) {
    return <Refused>该页面仅限超级管理员访问。如需权限，请联系系统管理员。</Refused>
  }
  return (
    <main className="flex min-h-dvh items-center p-4">
      <ErrorState
        variant="page"
        title="暂时无法确认访问权限"
        message="请检查网络后重试。"
        onRetry={() => void refetch()}
      />
    </main>
  )
}

/**
 * `=== true` also refuses while there is no user.
 */
export function SuperAdminGuard({ children }: { children: ReactNode }) {
  const { user } = useAuth()
  return user?.is_super_admin === true ? children : <Refused>该页面仅限超级管理员访问。</Refused>
}
