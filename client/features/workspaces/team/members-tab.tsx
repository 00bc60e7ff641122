import { UserPlusIcon } from '@phosphor-icons/react/UserPlus'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#client/ui/alert-dialog.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type Invitation, roleLabel, type WorkspaceMemberListItem } from '#domain/workspaces/members.ts'
import { ConfirmByNameDialog } from '../profile/confirm-by-name-dialog.tsx'
import { InviteDialog } from './invite-dialog.tsx'
import { MemberRow } from './member-row.tsx'
import { RolesPanel } from './roles-panel.tsx'
import {
  useInvitationActions,
  useMemberActions,
  useMembers,
  usePendingInvitations,
  useWorkspaceRoles,
} from './use-team.ts'

export function MembersTab() {
  const { isPending, isError, refetch } = useMembers()
  const { canViewRoles, capabilities, assignableRoles } = useWorkspaceRoles()
  const canInvite = capabilities.can_invite && assignableRoles.length > 0
  if (isPending) return <LoadingIndicator size="large" tone="muted" className="py-16" />
  if (isError) return <ErrorState title="无法加载团队成员" onRetry={() => void refetch()} />
  return (
    <div className="grid gap-4">
      <MembersCard canInvite={canInvite} />
      {canViewRoles && <RolesPanel />}
      {!canInvite && <p className="text-center text-muted-foreground text-sm">当前角色没有邀请成员权限</p>}
    </div>
  )
}

function MembersCard({ canInvite }: { canInvite: boolean }) {
  const { data: members = [] } = useMembers()
  const { data: pending = [] } = usePendingInvitations()
  const [isInviting, setInviting] = useState(false)
  const [leaving, setLeaving] = useState<WorkspaceMemberListItem | null>(null)
  const [heir, setHeir] = useState<WorkspaceMemberListItem | null>(null)
  return (
    <Card>
      <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
        <div>
          <CardTitle>团队成员</CardTitle>
          <CardDescription>管理工作区成员及其权限角色</CardDescription>
        </div>
        {canInvite && (
          <Button type="button" onClick={() => setInviting(true)}>
            <UserPlusIcon aria-hidden />
            邀请成员
          </Button>
        )}
      </CardHeader>
      <CardContent className="grid gap-4">
        {members.length === 0 && pending.length === 0 ? (
          <EmptyState
            variant="inline"
            icon={UsersThreeIcon}
            title="暂无其他成员"
            description={canInvite && '点击右上角"邀请成员"邀请同事加入'}
          />
        ) : (
          <ul className="divide-y">
            {members.map((member) => (
              <MemberRow
                key={member.id}
                member={member}
                onRemove={() => setLeaving(member)}
                onTransfer={() => setHeir(member)}
              />
            ))}
          </ul>
        )}
        {pending.length > 0 && <PendingInvitations invitations={pending} hasHeading={members.length > 0} />}
      </CardContent>
      <InviteDialog open={isInviting} onOpenChange={setInviting} />
      {leaving && <RemovalDialog member={leaving} onClose={() => setLeaving(null)} />}
      {heir && <TransferDialog member={heir} onClose={() => setHeir(null)} />}
    </Card>
  )
}

const expiry = new Intl.DateTimeFormat('zh-CN', { month: 'long', day: 'numeric' })

function PendingInvitations({ invitations, hasHeading }: { invitations: Invitation[]; hasHeading: boolean }) {
  const { capabilities } = useWorkspaceRoles()
  const { cancel } = useInvitationActions()
  return (
    <section className="grid gap-1">
      {hasHeading && <h2 className="font-medium text-body">待接受邀请 ({invitations.length})</h2>}
      <ul className="divide-y">
        {invitations.map(({ id, invited_email: email, role, role_display_name, expires_at }) => (
          <li key={id} className="flex flex-wrap items-center gap-3 py-2.5">
            <span
              aria-hidden
              className="flex size-9 shrink-0 items-center justify-center rounded-full border border-dashed font-medium text-muted-foreground"
            >
              {email.charAt(0).toUpperCase()}
            </span>
            <div className="min-w-0 flex-1 basis-40">
              <p className="truncate text-muted-foreground">{email}</p>
              <p className="text-muted-foreground text-xs">待接受 · 有效期至 {expiry.format(new Date(expires_at))}</p>
            </div>
            <Badge variant="outline">{roleLabel(role, role_display_name)}</Badge>
            {capabilities.can_manage_invitations && (
              <Button
                type="button"
                variant="ghost"
                size="icon-sm"
                title="取消邀请"
                aria-label={`取消邀请 ${email}`}
                disabled={cancel.isPending}
                onClick={() => cancel.mutate(id)}
              >
                <XIcon aria-hidden />
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  )
}

interface MemberDialogProps {
  member: WorkspaceMemberListItem
  onClose: () => void
}

function RemovalDialog({ member, onClose }: MemberDialogProps) {
  const { remove } = useMemberActions()
  return (
    <AlertDialog open onOpenChange={(open) => !open && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>确认移除成员</AlertDialogTitle>
          <AlertDialogDescription>
            确定要将 <strong className="font-medium">{member.display_name || member.email}</strong>{' '}
            从工作区移除吗？此操作不可撤销。
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={remove.isPending}>取消</AlertDialogCancel>
          <AlertDialogAction
            variant="destructive"
            disabled={remove.isPending}
            onClick={() => remove.mutate(member.user_id)}
          >
            移除
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}

function TransferDialog({ member, onClose }: MemberDialogProps) {
  const name = useWorkspace().currentWorkspace?.name ?? ''
  const { transfer } = useMemberActions()
  return (
    <ConfirmByNameDialog
      open
      onOpenChange={(open) => !open && onClose()}
      title="转移工作区所有权"
      prompt={`请输入工作区名称「${name}」以确认：`}
      name={name}
      action="转移所有权"
      onConfirm={() => transfer.mutate(member.user_id)}
    >
      将当前工作区所有权转移给 {member.display_name || member.email || '该成员'}
      。对方成为拥有者，你降为管理员并失去所有权相关操作。
    </ConfirmByNameDialog>
  )
}
