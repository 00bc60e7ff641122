import { type ReactNode, useEffect, useState } from 'react'
import { useIsMemberKnown, usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Alert } from '#client/ui/alert.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import type { PermissionCode } from '#domain/permissions.ts'

interface SectionGateProps {
  requiredPermission?: PermissionCode
  requiredPermissions?: readonly PermissionCode[]
  /** Else one of them is enough. */
  requireAll?: boolean
  /** Shown to whoever may not see the content. */
  fallback?: ReactNode
  loadingFallback?: ReactNode
  children: ReactNode
}

/** Most memberships are known before anybody could read that they are being looked up. */
function LateLine() {
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), 1000)
    return () => clearTimeout(timer)
  }, [])
  return isLate && <LoadingLine label="正在确认工作区权限…" className="px-table-cell-x py-2" />
}

/** Shows a section of the home page to those members who may see it. */
export function DashboardSectionGate({
  requiredPermission,
  requiredPermissions = requiredPermission ? [requiredPermission] : [],
  requireAll = false,
  fallback = null,
  loadingFallback = <LateLine />,
  children,
}: SectionGateProps) {
  const { currentMember, memberError } = useWorkspace()
  const isMemberKnown = useIsMemberKnown()
  const { isMember, hasPermission } = usePermissions()
  if (!isMemberKnown) return loadingFallback
  if (!currentMember && memberError) return <Alert variant="destructive">无法确认工作区权限，请刷新后重试。</Alert>
  if (!isMember) return fallback
  const isOpen = requireAll
    ? requiredPermissions.every(hasPermission)
    : requiredPermissions.length === 0 || requiredPermissions.some(hasPermission)
  return isOpen ? children : fallback
}
