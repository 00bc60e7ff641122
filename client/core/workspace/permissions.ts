import { createContext, useContext, useMemo } from 'react'
import { mayOperate, type Operator } from '#domain/admin/codes.ts'
import { type Endpoint, isForConsole, needsNoWorkspace } from '#domain/endpoint.ts'
import { hasPermission, MemberManagementPermissions } from '#domain/permissions.ts'
import type { WorkspaceMember } from './store.ts'
import { useWorkspace } from './workspace-provider.tsx'

/** Whoever works in the platform's console; elsewhere nobody does. */
export const OperatorContext = createContext<Operator | null>(null)

/** The codes alone decide; a role grants nothing by itself. */
function permissionFlags(member: Pick<WorkspaceMember, 'role' | 'permissions'> | null, operator: Operator | null) {
  const role = member?.role ?? null
  const holds = (code: string): boolean => hasPermission(member?.permissions ?? [], code)
  return {
    role,
    isMember: role !== null,
    isOwner: role === 'owner',
    isAdmin: role === 'admin',
    isMemberRole: role === 'member',
    isViewer: role === 'viewer',
    isEmployee: role === 'employee',
    canView: holds('reports:view'),
    canEdit: holds('entries:edit'),
    canDelete: holds('entries:delete'),
    canApprove: holds('entries:approve'),
    canPost: holds('entries:post'),
    canViewPayroll: holds('payroll:view'),
    canManagePayroll: holds('payroll:manage'),
    canReviewContracts: holds('contracts:review'),
    canViewAudit: holds('audit:view'),
    canExport: holds('reports:export'),
    canUseAI: holds('ai:use'),
    canReconcile: holds('entries:edit'),
    canManageMembers: MemberManagementPermissions.some(holds),
    canManageSettings: holds('workspace:editsettings'),
    canDeleteWorkspace: holds('workspace:delete'),
    canTransferWorkspace: holds('workspace:owner_transfer'),
    hasPermission: holds,
    /** Whether the service would let the member do this: its endpoint says who may. */
    may: ({ access }: Pick<Endpoint, 'access'>): boolean => {
      if (isForConsole(access)) return operator !== null && mayOperate(access, operator)
      return needsNoWorkspace(access) || (access === 'member' ? role !== null : [access].flat().some(holds))
    },
  }
}

export type MemberPermissionFlags = ReturnType<typeof permissionFlags>

/** Whether it is known what the user may see. What is known holds while it is read again. */
export function useIsMemberKnown(): boolean {
  const { currentMember, memberLoading } = useWorkspace()
  return currentMember !== null || !memberLoading
}

export function usePermissions(): MemberPermissionFlags {
  const { currentMember } = useWorkspace()
  const operator = useContext(OperatorContext)
  return useMemo(() => permissionFlags(currentMember, operator), [currentMember, operator])
}
