import { UserPlusIcon } from '@phosphor-icons/react/UserPlus'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { roleLabel } from '#domain/role-label.ts'
import type { Invitation, WorkspaceMemberListItem } from '#domain/workspaces/members.ts'
import { ConfirmByNameDialog } from '../profile/confirm-by-name-dialog.tsx'
import { type InvitationDraft, InviteDialog } from './invite-dialog.tsx'
import { MembersTable } from './members-table.tsx'
import { RolesPanel } from './roles-panel.tsx'
import {
  useCancelInvitation,
  useMembers,
  usePendingInvitations,
  useRemoveMember,
  useTransferOwnership,
  useWorkspaceRoles,
} from './use-team.ts'

export function MembersTab() {
  const members = useMembers()
  const pending = usePendingInvitations().data ?? []
  const { canViewRoles, capabilities, assignableRoles } = useWorkspaceRoles()
  const canInvite = capabilities.can_invite && assignableRoles.length > 0
  const [isInviting, setInviting] = useState(false)
  const [draft, setDraft] = useState<InvitationDraft | null>(null)
  const [leaving, setLeaving] = useState<WorkspaceMemberListItem | null>(null)
  const [heir, setHeir] = useState<WorkspaceMemberListItem | null>(null)
  return (
    <div className="grid grid-cols-1 gap-3">
      <Card>
        <CardBar title="团队成员" note="管理工作区成员及其权限角色">
          {canInvite && (
            <Button type="button" size="sm" onClick={() => setInviting(true)}>
              <UserPlusIcon aria-hidden />
              邀请成员
            </Button>
          )}
        </CardBar>
        <MembersTable
          list={members}
          onRemove={setLeaving}
          onTransfer={setHeir}
          empty={
            pending.length === 0 && {
              icon: UsersThreeIcon,
              title: '暂无其他成员',
              description: canInvite && '点击右上角"邀请成员"邀请同事加入',
            }
          }
        />
        {pending.length > 0 && <PendingInvitations invitations={pending} hasHeading={members.data?.length !== 0} />}
      </Card>
      {canViewRoles && <RolesPanel />}
      {members.data && !canInvite && (
        <p className="text-center text-muted-foreground text-sm">当前角色没有邀请成员权限</p>
      )}
      {isInviting && (
        <InviteDialog
          draft={draft}
          onClose={(kept) => {
            setDraft(kept)
            setInviting(false)
          }}
        />
      )}
      {leaving && <RemovalDialog member={leaving} onClose={() => setLeaving(null)} />}
      {heir && <TransferDialog member={heir} onClose={() => setHeir(null)} />}
    </div>
  )
}

const columns: Column<Invitation>[] = [
  { title: '邮箱', value: ({ invited_email }) => invited_email },
  {
    title: '有效期',
    value: ({ expires_at }) => `待接受 · 有效期至 ${momentText(expires_at, 'writtenDayOfYear')}`,
    isQuiet: true,
  },
  { title: '角色', value: ({ role, role_display_name }) => roleLabel(role, role_display_name), width: 'w-48' },
]

function PendingInvitations({ invitations, hasHeading }: { invitations: Invitation[]; hasHeading: boolean }) {
  const { capabilities } = useWorkspaceRoles()
  const cancelling = useCancelInvitation()
  const cancelButton = ({ id, invited_email }: Invitation) => (
    <Button
      type="button"
      variant="ghost"
      size="icon-sm"
      title="取消邀请"
      aria-label={`取消邀请 ${invited_email}`}
      disabled={cancelling.isPendingOn(id)}
      onClick={() => cancelling.mutate({ params: { id } })}
    >
      <XIcon aria-hidden />
    </Button>
  )
  return (
    <section className="border-t">
      {hasHeading && <CardBar title={`待接受邀请 (${invitations.length})`} />}
      <DataTable
        label="待接受邀请"
        list={listed(invitations)}
        columns={columns}
        keyOf={({ id }) => id}
        actions={capabilities.can_manage_invitations ? cancelButton : undefined}
        empty=""
      />
    </section>
  )
}

interface MemberDialogProps {
  member: WorkspaceMemberListItem
  onClose: () => void
}

function RemovalDialog({ member, onClose }: MemberDialogProps) {
  const removal = useRemoveMember()
  return (
    <ConfirmDialog
      title="确认移除成员"
      action="移除"
      onConfirm={() => removal.mutateAsync({ params: { user_id: member.user_id } })}
      onClose={onClose}
    >
      确定要将 <strong className="font-semibold">{member.display_name || member.email}</strong>{' '}
      从工作区移除吗？此操作不可撤销。
    </ConfirmDialog>
  )
}

function TransferDialog({ member, onClose }: MemberDialogProps) {
  const name = useWorkspace().currentWorkspace?.name ?? ''
  const transfer = useTransferOwnership()
  return (
    <ConfirmByNameDialog
      title="转移工作区所有权"
      prompt={`请输入工作区名称「${name}」以确认：`}
      name={name}
      action="转移所有权"
      onConfirm={() => transfer.mutateAsync(member.user_id)}
      onClose={onClose}
    >
      将当前工作区所有权转移给 {member.display_name || member.email || '该成员'}
      。对方成为拥有者，你降为管理员并失去所有权相关操作。
    </ConfirmByNameDialog>
  )
}
